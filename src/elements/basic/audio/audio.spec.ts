/*
 * Plays sounds in the browser and compares the state that the model reports with the native audio
 * tag. Each test opens its own TestScreen, shows one element and waits for a part of the view to
 * appear, since loading takes its time.
 */
import type { ConfigurationValues } from '../../../core/element-json/records';
import { serveBlob, serveMedium } from '../../../testing/test-media';
import { TestScreen } from '../../../testing/test-screen';
import { userEvent } from 'vitest/browser';
import type { Audio } from './audio';
import './audio-component';

let screen: TestScreen;
/**
 * Looked up at each call, because a remade view has another tag.
 */
const media = () => screen.find<HTMLAudioElement>('audio');
const untilThere = (selector: string) =>
  screen.clock.until(() => screen.findAll(selector).length > 0, 20);
const show = (properties: ConfigurationValues) =>
  screen.show<Audio>({ type: 'Audio', name: 'sound', properties });

// Sounds may play only after real input.
beforeAll(() => userEvent.keyboard('a'));

beforeEach(() => {
  screen = TestScreen.open();
});

it('is played and paused by its bar, which always shows, and by nothing else', async () => {
  const audio = await show({
    source: await serveMedium('tone.mp3'),
    showControls: false,
    isLoop: true,
  });
  await untilThere('.play');
  // A hidden tag is passed over by the hit test, so no pointer can reach its native controls.
  expect(document.elementsFromPoint(20, 280)).not.toContain(media());
  await screen.visitor.tap(screen.find('.play'));
  expect([audio.playableState, media().paused]).toEqual(['Playing', false]);
  // The loop keeps the sound from ending meanwhile, so the pause button must still be there.
  await screen.clock.advance(6000);
  await screen.visitor.tap(screen.find('.pause'));
  expect([audio.playableState, media().paused]).toEqual(['Paused', true]);
});

it('falls silent with its view, and starts by itself in the next one', async () => {
  const audio = await show({
    source: await serveMedium('tone.mp3'),
    isAutoplay: true,
    isLoop: true,
  });
  await untilThere('.pause');
  // Held on to, because media() would no longer find this tag once the views are remade.
  const former = media();
  await screen.remakeViews(() => {
    expect([audio.playableState, audio.playableElement, former.paused]).toEqual([
      'Stopped',
      null,
      true,
    ]);
  });
  await untilThere('.pause');
  expect(media().paused).toBe(false);
});

it.each([
  ['no sound', 1],
  ['', 0],
])('with the content "%s" shows %i placeholders and no bar', async (content, count) => {
  const audio = await show({ source: content && serveBlob(content) });
  // Both contents end in this state; they differ only in the placeholder.
  await screen.clock.until(() => audio.playableState === 'Error', 20);
  expect([screen.findAll('media-error').length, screen.findAll('.bar')]).toEqual([count, []]);
});
