import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Point, TouchScreen } from '../support/touch-screen';
import { placeCell } from './cells';
import { headlinePlace, newsPlace } from './experience';
import { scenes, type SceneName } from './scenes';

/** Finds her way through the experience by the names of scenes and cells. */
export class Visitor {
  constructor(
    readonly page: Page,
    readonly touch: TouchScreen,
    private scene: SceneName = 'Hall',
  ) {}

  /** From headline to headline. */
  async goTo(wanted: SceneName): Promise<void> {
    const names = Object.keys(scenes) as SceneName[];
    for (;;) {
      // Waits until the scene takes touches.
      await this.page.getByText(`Scene ${this.scene}`).click({ trial: true, timeout: 60_000 });
      if (this.scene === wanted) return;
      await this.touch.tap(headlinePlace);
      this.scene = names[(names.indexOf(this.scene) + 1) % names.length];
    }
  }

  /** A point of the scene in which she is, measured from the middle of a cell. */
  at(cell: string, right = 0, down = 0): Point {
    const { x, y } = placeCell(scenes[this.scene], cell);
    return { x: x + right, y: y + down };
  }

  tap(cell: string): Promise<void> {
    return this.touch.tap(this.at(cell));
  }

  /** The text of a cell. */
  sees(cell: string) {
    return expect.poll(() => this.read(this.at(cell)), { message: cell, interval: 50 });
  }

  seesNews(news: string): Promise<void> {
    return expect.poll(() => this.read(newsPlace)).toBe(news);
  }

  private read(place: Point): Promise<string | undefined> {
    return this.page.evaluate(
      ({ x, y }) =>
        document
          .elementsFromPoint(x, y)
          .find((node) => node.matches('korvel-text'))
          ?.textContent.trim(),
      place,
    );
  }
}
