import type { CDPSession, Locator, Page } from 'playwright-core';

/** A place on the page, or the middle of something that is shown. */
export type Place = Point | Locator;

export interface Point {
  x: number;
  y: number;
}

/** The page's touch screen. Its events are the browser's own, so they hit what a real finger would. */
export class TouchScreen {
  private readonly contacts = new Map<number, Point>();

  private constructor(
    private readonly page: Page,
    private readonly session: CDPSession,
  ) {}

  static async of(page: Page): Promise<TouchScreen> {
    return new TouchScreen(page, await page.context().newCDPSession(page));
  }

  async tap(place: Place, finger = 0): Promise<void> {
    const point = await toPoint(place);
    // Sent together: on a busy machine, waiting between the two would make a long press of it.
    await Promise.all([this.send('touchStart', finger, point), this.send('touchEnd', finger)]);
  }

  /** The finger rests before it is lifted, so that nothing is thrown. */
  async drag(from: Place, to: Place): Promise<void> {
    await this.press(from);
    await this.move(to);
    await this.page.waitForTimeout(150);
    await this.release();
  }

  /** Lets go in motion. */
  async flick(from: Point, to: Point): Promise<void> {
    await this.press(from);
    await this.move({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 }, 0, 4);
    // Sent together: on a busy machine, the finger would come to rest between the two.
    await Promise.all([this.send('touchMove', 0, to), this.release()]);
  }

  /** Several fingers are told apart by their numbers. */
  async press(place: Place, finger = 0): Promise<void> {
    await this.send('touchStart', finger, await toPoint(place));
  }

  async move(place: Place, finger = 0, steps = 8): Promise<void> {
    const from = this.contacts.get(finger);
    if (!from) throw new Error(`Finger ${finger} is not on the screen.`);
    const to = await toPoint(place);
    for (let step = 1; step <= steps; step++) {
      await this.send('touchMove', finger, {
        x: from.x + ((to.x - from.x) * step) / steps,
        y: from.y + ((to.y - from.y) * step) / steps,
      });
    }
  }

  release(finger = 0): Promise<void> {
    return this.send('touchEnd', finger);
  }

  private async send(
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    finger: number,
    point?: Point,
  ): Promise<void> {
    if (point) this.contacts.set(finger, point);
    // An end names the fingers that go; the other events, all that are down.
    const touchPoints = [...this.contacts]
      .filter(([id]) => point || id === finger)
      .map(([id, contact]) => ({ id, ...contact }));
    if (!point) this.contacts.delete(finger);
    await this.session.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
}

async function toPoint(place: Place): Promise<Point> {
  if ('x' in place) return place;
  await place.waitFor();
  const box = await place.boundingBox();
  if (!box) throw new Error(`${place} is not shown.`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}
