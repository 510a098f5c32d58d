/*
 * Checks how presses on a card's buttons exclude each other: a download against a second download,
 * and a deletion against both. The presses are made without waiting in between, as within one
 * frame, so the guards have to take hold before the first await.
 */
import { TestBed } from '@angular/core/testing';
import { DialogService } from '../../../core/errors/dialog-service';
import { EExperienceKind } from '../../../core/storage/experience-kind';
import { useDevice } from '../../../testing/stand-ins/device';
import { PublishedExperience } from '../../../testing/stand-ins/published-experience';
import { CardDownloads } from './card-downloads';

let cloud: PublishedExperience;

beforeEach(() => {
  useDevice();
  cloud = new PublishedExperience();
  cloud.publish(1, { 'a.png': ['a', 1] });
});

function openCard() {
  const downloads = TestBed.inject(CardDownloads);
  const press = () => downloads.download({ id: 'X1', name: 'XP' }, EExperienceKind.MINE, false);
  return { downloads, press };
}

it('starts once for two presses in one frame, and again for a retry', async () => {
  cloud.server.isGone = true;
  const showError = vi.spyOn(DialogService, 'showError').mockReturnValue(undefined);
  onTestFinished(() => showError.mockRestore());
  const { downloads, press } = openCard();

  // The first press sets the state to 0 before it awaits anything, so the second finds a number
  // and returns without a download or an error of its own.
  await Promise.all([press(), press()]);
  expect(showError).toHaveBeenCalledOnce();

  cloud.server.isGone = false;
  // Subscribed before the retry, since a Subject does not repeat what it has already sent.
  const isDownloaded = new Promise((resolve) => downloads.changes.subscribe(resolve));
  const [, actions, , , onClosed] = showError.mock.lastCall!;
  // The Retry action only notes the choice; the new download starts when the closing callback
  // runs, so both are called, in this order.
  (actions as { callback?: () => void }[]).at(-1)!.callback!();
  (onClosed as () => void)();
  expect(await isDownloaded).toEqual({ id: 'X1', isDownloaded: true });
});

it('does nothing else with an experience while it is being deleted', async () => {
  const { downloads, press } = openCard();
  await press();
  // Forgets the requests of the first download, so that the empty list at the end speaks for the
  // three presses alone.
  cloud.server.requests = [];
  const presses = [downloads.delete('X1'), downloads.delete('X1'), press()];
  expect(await Promise.all(presses)).toEqual([true, false, undefined]);
  expect(cloud.server.requests).toEqual([]);
});
