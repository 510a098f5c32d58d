/*
 * Holds the steps of a visit, each of which acts on cells and then waits for what the screen
 * shows. The local round goes from the hall to "World" in the order of the scenes, as the visitor
 * can only move forward and a step out of order would cost a whole round. News and guest book
 * outlast a single step, so several checks depend on what was told or written before them.
 */
import { expect } from 'vitest';
import { readScrollPosition } from '../support/collections';
import { tapKeys } from '../support/keyboard';
import { expectPage } from '../support/media';
import { scenes } from './scenes';
import type { Visitor } from './visitor';

interface Guest {
  /** The rows that she finds in the guest book. */
  earlierGuests: number;
  /**
   * Chooses between tapping the keys of the on-screen keyboard and typing on the page's own.
   */
  typesOnScreen: boolean;
}

/** Uses each type that needs no network once, and signs the guest book. Ends in the scene "World". */
export async function useWhatIsLocal(visitor: Visitor, guest: Guest): Promise<void> {
  await useBasics(visitor);
  await useMedia(visitor);
  await useCollections(visitor);
  // Has no `goTo` of its own and needs the scene "Collections", in which the step before has
  // ended.
  await signGuestBook(visitor, guest);
  await useLogic(visitor);

  await visitor.goTo('World');
  await visitor.sees('Base').toBe('Open today');
  const frame = visitor.page.frameLocator('korvel-html iframe');
  // The stored link has no target, so this waits until the player has prepared the link.
  await visitor.touch.tap(frame.locator('a[target]'));
  await visitor.seesNews('Soup');
  await visitor.tap('Like');
}

/** In the scene "World". */
export async function useWhatIsRemote(visitor: Visitor): Promise<void> {
  const { page, touch } = visitor;
  await visitor.sees('Me').toBe('Greenwich');
  await page.getByText('@stargazer').waitFor();

  const tower = page.locator('korvel-map').getByText('Tower');
  const readTower = async () => (await tower.boundingBox())?.x ?? NaN;
  // One degree at zoom 6 is 256 * 2 ** 6 / 360 = 45.5 pixels. The pin is 120 wide and centred on
  // its place, so its left edge lies 60 further left.
  await expect.poll(readTower).toBeCloseTo(visitor.at('Map').x + 45.5 - 60, -1);
  await touch.drag(visitor.at('Map', 40, 50), visitor.at('Map', 0, 50));
  // The drag takes the pin 40 pixels to the left, from about -14.5 to -54.5 beside the middle of
  // the map, well past the limit of -40.
  await expect.poll(readTower).toBeLessThan(visitor.at('Map').x - 40);
  await touch.tap(tower);
  await visitor.seesNews('Tower');

  const site = page.frameLocator('korvel-web-browser iframe');
  await touch.tap(site.getByText('Second'));
  await site.getByText('Page /second').waitFor();

  const clip = page.frameLocator('korvel-youtube iframe');
  await clip.getByText('clip cued').waitFor();
  // Only once the clip is cued, so that the action finds a player that can start.
  await visitor.tap('Play');
  await clip.getByText('clip playing').waitFor();

  await visitor.tap('Mail');
  await visitor.seesNews('Sent');
}

/** Until then a finger moves the tray, and not the carousel in it. */
export async function pinTray({ page, touch }: Visitor): Promise<void> {
  await touch.tap(page.getByText('Handle'));
  await page.getByRole('button', { name: 'Pin' }).tap();
  await page.getByRole('button', { name: 'Pin', pressed: true }).waitFor();
  // The change reaches the carousel through the group, a frame at a time.
  await page.evaluate(async () => {
    // Without this pause a drag that follows at once could still move the tray.
    for (let frame = 0; frame < 6; frame++) await new Promise(requestAnimationFrame);
  });
}

async function useBasics(visitor: Visitor): Promise<void> {
  await visitor.goTo('Basics');
  const listWidths = (all: HTMLImageElement[]) => all.map((image) => image.naturalWidth);
  // Exactly one picture is shown, and 300 is the natural width of the drawings, so it has really
  // loaded.
  await expect
    .poll(() => visitor.page.locator('korvel-image img.shown').evaluateAll(listWidths))
    .toEqual([300]);
  // Each tap has to replace the name told by the one before, so a type that stays silent is
  // noticed.
  for (const type of Object.keys(scenes.Basics)) {
    await visitor.tap(type);
    await visitor.seesNews(type);
  }
}

async function useMedia(visitor: Visitor): Promise<void> {
  const { page, touch } = visitor;
  await visitor.goTo('Media');
  // Without a graphics card, the first 3D picture holds the page for a while.
  const model = page.locator('model-viewer.loaded');
  await model.waitFor({ timeout: 90_000 });
  // The sign depends on the direction of the turn. Only its size counts here.
  const readAngle = () =>
    model.evaluate((node: HTMLElement & { getCameraOrbit(): { theta: number } }) =>
      Math.abs(node.getCameraOrbit().theta),
    );
  await touch.drag(visitor.at('Model', -40), visitor.at('Model', 40));
  await expect.poll(readAngle).toBeGreaterThan(0.3);

  await touch.tap(page.getByAltText('play'));
  // The audio starts after this, or "Heard" could replace "Seen" before it is read.
  await visitor.seesNews('Seen');
  await touch.tap(page.locator('korvel-audio').getByLabel('Play', { exact: true }));

  await expectPage(page, visitor.at('Document', 0, -50), 1);
  await touch.drag(visitor.at('Document', 100), visitor.at('Document', -100));
  await expectPage(page, visitor.at('Document', 0, -50), 2);
  // The book opens with page 1 on the right. A tap there turns it, and page 2 appears on the left.
  await expectPage(page, visitor.at('Book', 70), 1);
  await touch.tap(visitor.at('Book', 70));
  await expectPage(page, visitor.at('Book', -70), 2);
  // The tone ends at some time while the pages are turned. The variable keeps the word until it is
  // read here.
  await visitor.seesNews('Heard');

  const isFilming = () =>
    page
      .locator('korvel-webcam video')
      .evaluate((video: HTMLVideoElement) => video.videoWidth > 0 && !video.paused);
  await expect.poll(isFilming).toBe(true);
  await visitor.tap('Webcam');
  await expect.poll(isFilming).toBe(false);
}

async function useCollections(visitor: Visitor): Promise<void> {
  const { page, touch } = visitor;
  await visitor.goTo('Collections');
  await visitor.sees('Flow focus').toBe('1');
  await touch.drag(visitor.at('Flow', 50), visitor.at('Flow', -50));
  await visitor.sees('Flow focus').toBe('2');
  await pinTray(visitor);
  await touch.drag(visitor.at('Tray', 50, 30), visitor.at('Tray', -50, 30));
  await visitor.sees('Carousel focus').toBe('2');
  await touch.drag(visitor.at('Canvas', 50), visitor.at('Canvas', -50));
  await expect.poll(() => readScrollPosition(page.locator('korvel-scroll'))).toEqual([100, 0]);

  // `played` is a list of time ranges and is empty until a video has run. More than one must have
  // run, so the file with the hash in its name is among those checked.
  const countPlayed = (all: HTMLVideoElement[]) => all.filter(({ played }) => played.length).length;
  await expect
    .poll(() => page.locator('korvel-asset-grid video').evaluateAll(countPlayed))
    .toBeGreaterThan(1);
  // 90 right of the middle is 240 within the grid, and at 150 per film this is the second.
  await touch.tap(visitor.at('Films', 90));
  await visitor.seesNews('Film 2');

  // The inner swap has to reach its second label before the outer one moves on, through the video
  // to "Last" and round to "First". The video shows no text, so the polling simply passes over it.
  for (const shown of ['Second', 'Last', 'First']) await visitor.sees('Show').toBe(shown);
  await page.locator('korvel-ken-burns img[src*="teal"]').first().waitFor();
  await visitor.tap('Tickets');
  await visitor.sees('Tickets').toBe('1');
}

async function signGuestBook(visitor: Visitor, guest: Guest): Promise<void> {
  const { page, touch } = visitor;
  await visitor.sees('Guests').toBe(String(guest.earlierGuests));
  // Near the right edge of the cell, beyond the invitation, to bring up the text input behind it.
  await touch.tap(visitor.at('Form', 130));
  const field = page.locator('korvel-text-input textarea');
  await field.click({ trial: true });
  await touch.tap(field);
  // Any key leads to the next scene, so typing must not begin before the field has the focus.
  await page.locator('textarea:focus').waitFor();
  await (guest.typesOnScreen ? tapKeys(page, touch, 'zoe') : page.keyboard.type('zoe'));
  await expect.poll(() => field.inputValue()).toBe('zoe');
  await visitor.tap('Guests');
  await visitor.sees('Guests').toBe(String(guest.earlierGuests + 1));
  // Reads row 2, which is "zoe" in the first round and still is in the second, when another "zoe"
  // becomes row 3. The count above is what proves the new row.
  await visitor.sees('Guest').toBe('zoe');
}

async function useLogic(visitor: Visitor): Promise<void> {
  await visitor.goTo('Logic');
  const results = {
    Stopwatch: /^[1-9]/,
    Clock: /^2\d{3}$/,
    Two: /^true$/,
    Three: /^true$/,
    Countdown: /^59$/,
    Lot: /^Prize$/,
    Die: /^[1-6]$/,
    Basket: /^6$/,
    Counter: /^5$/,
    Line: /^Hello world$/,
    Word: /^sunrise$/,
  };
  // All are tapped before any is read, so the stopwatch and the countdown run meanwhile. After one
  // second 1:00:00 has become 59 minutes.
  for (const cell of Object.keys(results)) await visitor.tap(cell);
  for (const [cell, result] of Object.entries(results)) await visitor.sees(cell).toMatch(result);
}
