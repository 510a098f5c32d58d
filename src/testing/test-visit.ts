import { onTestFinished, vi } from 'vitest';
import { isElement } from '../core/declaration/brands';
import { IdentifiableService } from '../core/declaration/identifiable-service';
import type { ElementConfiguration, ElementJson } from '../core/element-json/records';
import { ExperienceService } from '../core/experience/experience-service';
import type { KorvelElement } from '../runtime/element/korvel-element';
import type { Experience } from '../runtime/experience/experience';
import { SerializationService } from '../runtime/serialization/serialization-service';
import { asset } from './element-records';
import { TestActor } from './types/test-actor';
import type { TestClock } from './test-clock';
import { TestStage } from './test-stage';

/** The record of a `TestActor`. */
export function actor(name: string, rest?: Partial<ElementConfiguration>): ElementConfiguration {
  return asset('TestActor', name, rest);
}

/**
 * A visitor at an experience that plays without views, on the kit's clock. The test fails if anything
 * of the experience is left over at its end.
 */
export class TestVisit {
  readonly stage = TestStage.open();
  /** What the actors have said. */
  readonly story = TestActor.listen();
  /** What was written to the console. */
  readonly printed: string[] = [];
  experience!: Experience;

  constructor() {
    const log = vi.spyOn(console, 'log').mockImplementation((line) => this.printed.push(line));
    onTestFinished(() => log.mockRestore());
  }

  /** Plays the experience until its first scene has loaded. */
  static async begin(json: ElementJson): Promise<TestVisit> {
    const visit = new TestVisit();
    visit.build(json);
    await visit.clock.settle();
    return visit;
  }

  get clock(): TestClock {
    return this.stage.clock;
  }

  get sceneName(): string | undefined {
    return this.experience.currentScene?.name;
  }

  /** As the experience's view does it. */
  build(json: ElementJson): Experience {
    this.experience = this.stage.keep(SerializationService.deserialize(json));
    ExperienceService.getInstance().experience = this.experience;
    return this.experience;
  }

  /** The living elements of that name, the oldest first. */
  findAll<T extends KorvelElement = TestActor>(name: string): T[] {
    return IdentifiableService.getAllIdentifiables().filter(
      (object): object is T => isElement(object) && object.name === name,
    );
  }

  find<T extends KorvelElement = TestActor>(name: string): T {
    const found = this.findAll<T>(name);
    if (found.length !== 1) {
      throw new Error(`${found.length} elements are named '${name}'.`);
    }
    return found[0];
  }

  /** Taps an actor, and waits for all that follows, animations and delayed actions included. */
  async tap(name: string): Promise<void> {
    this.find(name).raiseTapped();
    await this.clock.settle();
  }

  async press(key: string): Promise<void> {
    const focused = document.activeElement ?? document.body;
    focused.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    await this.clock.settle();
  }

  /** Goes to a scene without a transition. */
  async enter(sceneName: string): Promise<void> {
    this.experience.goToScene(sceneName);
    await this.clock.settle();
  }

  /** "Entering", "Entered", "Leaving" and "Left" since the last call. */
  takeSceneTriggers(): string[] {
    return this.stage.triggers
      .splice(0)
      .filter((raised) => /: (Entering|Entered|Leaving|Left)$/.test(raised));
  }
}
