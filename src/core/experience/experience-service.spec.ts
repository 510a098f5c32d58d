/*
 * Checks how ExperienceService scales a design to the page, converts pointer positions, and keeps
 * or forgets its state. The helpers size the body and add markup for one test, and undo both when
 * it finishes. The service reads real layout, so the expected numbers follow from the sizes and
 * styles set here.
 */
import { onTestFinished } from 'vitest';
import { EnvironmentService } from '../environment/environment-service';
import { DatabaseService } from '../storage/database-service';
import { EExperienceKind } from '../storage/experience-kind';
import { ExperienceService } from './experience-service';

interface Size {
  width: number;
  height: number;
}

function play(design: Size, page: Size): ExperienceService {
  const { style } = document.body;
  const formerStyle = style.cssText;
  onTestFinished(() => {
    style.cssText = formerStyle;
  });
  // Without a margin the body begins at the page's origin, so client and body coordinates agree; a
  // minimum height could override the tested one.
  style.cssText = `margin: 0; min-height: 0; width: ${page.width}px; height: ${page.height}px`;
  const service = new ExperienceService();
  service.updateExperienceScale({
    configuration: { container: design },
    updateVirtualKeyboardScale: vi.fn(),
  });
  return service;
}

function show(html: string): Element {
  const host = document.createElement('div');
  host.innerHTML = html;
  document.body.prepend(host);
  onTestFinished(() => {
    host.remove();
  });
  return host;
}

// In the first case the ratios are 1.5 and about 1.05, so width decides: 1280 / 1920 = 2/3, and
// (1024 - 720) / 2 = 152 remains above. In the second, height decides: 1080 / 1920 = 0.5625, and
// (1920 - 607.5) / 2 = 656.25 remains at the left.
it.each([
  [
    { width: 1920, height: 1080 },
    { width: 1280, height: 1024 },
    { scale: 2 / 3, offsetX: 0, offsetY: 152 },
    'translateY(152px)',
  ],
  [
    { width: 1080, height: 1920 },
    { width: 1920, height: 1080 },
    { scale: 0.5625, offsetX: 656.25, offsetY: 0 },
    'translateX(656.25px)',
  ],
])('fits a design of %o into a page of %o', (design, page, expected, transform) => {
  const service = play(design, page);
  expect(service).toMatchObject(expected);
  const frame = show('<div class="experienceContainer"></div>').querySelector('div');
  service.centerExperience();
  expect(frame?.style.transform).toBe(transform);
});

it('tells where a pointer is in the experience, the asset and its nearest parent', () => {
  const service = play({ width: 200, height: 200 }, { width: 100, height: 300 });
  const host = show(`
    <korvel-layer style="position: absolute; left: 10px; top: 110px">
      <korvel-group style="position: absolute; left: 10px; top: 10px">
        <i style="position: absolute; left: 5px; top: 5px"></i>
      </korvel-group>
    </korvel-layer>`);
  const asset = host.querySelector('i');
  // The scale is 0.5 with 100 pixels above, so the pointer is at 50 / 0.5 = 100 both ways. The
  // asset begins at 25, 125 and the group at 20, 120, which gives 25 / 0.5 = 50 and 30 / 0.5 = 60.
  expect(service.getManipulationCoordinates(asset, 50, 150, 7.4, 8.6)).toEqual({
    screenX: 7,
    screenY: 9,
    playerX: 100,
    playerY: 100,
    assetX: 50,
    assetY: 50,
    parentX: 60,
    parentY: 60,
  });
  // The host lies in none of the parent elements, so its parent position is NaN rather than 0.
  expect(service.getManipulationCoordinates(host, 50, 150, 0, 0)).toMatchObject({
    playerX: 100,
    parentX: NaN,
  });
});

it('tells it from the other side after the screen was flipped', () => {
  const service = play({ width: 200, height: 200 }, { width: 100, height: 300 });
  const host = show(
    '<i style="position: absolute; left: 10px; top: 110px; width: 40px; height: 30px"></i>',
  );
  Object.assign(service.experience!, { orientation: 180 });
  onTestFinished(() => service.reset());
  // Half a turn about the page's middle (50, 150) takes 20, 120 to 80, 180, hence 160, 160. The
  // asset's box is turned about its own middle (30, 125), which gives 40, 130, hence 60, 40.
  expect(service.getManipulationCoordinates(host.querySelector('i'), 20, 120, 7, 9)).toMatchObject({
    screenX: 7,
    screenY: 9,
    playerX: 160,
    playerY: 160,
    assetX: 60,
    assetY: 40,
  });
  const onPage = service.convertExperiencePositionToScreenPosition(160, 160);
  expect([Math.round(onPage.x), Math.round(onPage.y)]).toEqual([20, 120]);
});

it('forgets the experience, but not where its files are', () => {
  const service = play({ width: 1, height: 1 }, { width: 1, height: 1 });
  service.experienceId = '12';
  service.experienceUrl = 'https://files.example/12';
  service.reset();
  expect(service).toMatchObject({
    experience: null,
    experienceId: null,
    experienceUrl: 'https://files.example/12',
  });
});

it('notes when an experience was opened, and keeps the rest of its record', async () => {
  const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
  const record = {
    experienceId: '12',
    experienceInfo: { id: '12', name: 'Zoo' },
    experienceKind: EExperienceKind.MINE,
  };
  await experiences.put(record);
  const start = new Date();
  ExperienceService.updateXpLastOpeningDate('12');
  // The database runs its transactions one after the other.
  const stored = await experiences.get('12');
  // Deleted before the checks, so that a failing one leaves no record behind.
  await experiences.delete('12');
  expect(stored).toMatchObject(record);
  expect(stored?.lastOpeningDate?.getTime()).toBeGreaterThanOrEqual(start.getTime());
});
