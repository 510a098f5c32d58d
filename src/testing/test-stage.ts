import { onTestFinished } from 'vitest';
import { BindingOrigins } from '../core/binding/binding-origins';
import { BindingService } from '../core/binding/binding-service';
import { Factory } from '../core/declaration/factory';
import { IdentifiableService } from '../core/declaration/identifiable-service';
import type { Class } from '../core/declaration/metadata-store';
import type { ElementConfiguration } from '../core/element-json/records';
import { DeserializationStrategy } from '../runtime/collections/deserialization-strategy';
import { ElementContainer } from '../runtime/element/element-container';
import { ElementManager } from '../runtime/element/element-manager';
import type { KorvelElement } from '../runtime/element/korvel-element';
import { startListenerCount } from './listener-count';
import type { TestClock } from './test-clock';
import { disposeQueued, startTestPipeline } from './test-pipeline';
import { recordTriggers } from './trigger-log';

/** What a running experience holds. */
export interface Holdings {
  objects: number;
  bindings: number;
  listeners: number;
  timers: number;
}

/**
 * A place for elements that have no view. At the end of the test they are removed, and the test fails if
 * anything of them is left over.
 */
export class TestStage {
  /** The triggers raised so far: the names of the element and of the event. */
  readonly triggers = recordTriggers();
  private readonly countListeners = startListenerCount();
  private readonly elements = new Set<KorvelElement>();

  private constructor(readonly clock: TestClock) {}

  static open(): TestStage {
    const stage = new TestStage(startTestPipeline());
    const before = stage.countHoldings();
    onTestFinished(async ({ task }) => {
      await stage.remove(...stage.elements);
      // Timers that end by themselves may still do so.
      await stage.clock.advance(60_000);
      // The runner's picture of a failure leaves listeners behind, which nobody should go looking for.
      if (task.result?.state !== 'fail') {
        expect(stage.countHoldings(), 'left over when the test ended').toEqual(before);
      }
    });
    return stage;
  }

  /** Builds an element and lets it load. */
  async add<T extends KorvelElement>(
    configuration: ElementConfiguration,
    Container?: Class<ElementContainer>,
  ): Promise<T> {
    const element = this.build<T>(configuration, Container);
    await this.clock.settle();
    return element;
  }

  /** Builds an element with its items, as its parent would. It gets a container if its record has one. */
  build<T extends KorvelElement>(
    configuration: ElementConfiguration,
    Container: Class<ElementContainer> = ElementContainer,
  ): T {
    const element = DeserializationStrategy.deserializeItem(configuration, configuration) as T;
    this.elements.add(element);
    if (configuration.container) {
      element.container = Factory.createFromConstructor(Container);
    }
    return element;
  }

  /** An element that was built elsewhere goes at the end of the test like the others. */
  keep<T extends KorvelElement>(element: T): T {
    this.elements.add(element);
    return element;
  }

  /** Deletes elements with their containers. */
  async remove(...elements: KorvelElement[]): Promise<void> {
    for (const element of elements) {
      this.elements.delete(element);
      ElementManager.deleteElement(element);
    }
    await disposeQueued(this.clock);
  }

  countHoldings(): Holdings {
    return {
      objects: IdentifiableService.countIdentifiables(),
      bindings: BindingService.registeredBindings.length + BindingOrigins.count,
      listeners: this.countListeners(),
      timers: this.clock.waitingTimers,
    };
  }
}
