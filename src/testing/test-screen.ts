import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  type ComponentRef,
  EnvironmentInjector,
  type Type,
  createComponent,
  inject,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { onTestFinished } from 'vitest';
import type { Class } from '../core/declaration/metadata-store';
import type { ElementConfiguration } from '../core/element-json/records';
import { ExperienceService } from '../core/experience/experience-service';
import { LoggerService } from '../core/logging/logger-service';
import { Pipeline } from '../core/pipeline/pipeline';
import { RenderEngine } from '../core/pipeline/render-engine';
import { PinboardContainer } from '../runtime/containers/pinboard-container';
import type { ElementContainer } from '../runtime/element/element-container';
import type { KorvelElement } from '../runtime/element/korvel-element';
import { ElementContainerComponent } from '../views/base/element-container-component';
import { followItemTouches } from '../views/base/item-touches';
import { Subscriptions } from '../views/base/subscriptions';
import { clickWithEachFinger } from '../views/gestures/presses';
import { finishLayout } from './test-clock';
import { TestStage } from './test-stage';
import { Visitor } from './visitor';

@Component({
  selector: 'test-screen',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ElementContainerComponent],
  template: `
    @for (element of elements; track element) {
      <korvel-element-container [element]="element" />
    }
  `,
})
class RootComponent {
  readonly changeDetector = inject(ChangeDetectorRef);
  elements: KorvelElement[] = [];
}

/**
 * A stage whose elements are drawn as in the player: nothing refreshes them but the render engine and
 * they themselves. The test fails if a view throws, or leaves anything behind.
 */
export class TestScreen {
  readonly stage = TestStage.open();
  readonly clock = this.stage.clock;
  readonly triggers = this.stage.triggers;
  readonly visitor = new Visitor(this.clock);
  /** Lies over the whole page. */
  readonly page = document.body.appendChild(document.createElement('div'));
  private readonly components: ComponentRef<unknown>[] = [];
  private readonly root = this.create(RootComponent).instance;

  private constructor() {}

  /** The scale is the number of page pixels for one of the experience. */
  static open({ scale = 1 } = {}): TestScreen {
    const screen = new TestScreen();
    const debug = vi.spyOn(LoggerService, 'debug');
    screen.page.style.cssText = 'position: fixed; inset: 0; overflow: hidden';
    Object.assign(ExperienceService.getInstance(), { scale, offsetX: 0, offsetY: 0 });
    RenderEngine.rootComponent = screen.root;
    Pipeline.registerEngine(RenderEngine);
    const subscriptions = new Subscriptions();
    clickWithEachFinger(subscriptions);
    followItemTouches(screen.page, subscriptions);
    onTestFinished(() => {
      subscriptions.end();
      screen.components.forEach((component) => component.destroy());
      screen.page.remove();
      RenderEngine.rootComponent = undefined;
      ExperienceService.getInstance().scale = 1;
      const failures = debug.mock.calls.filter((call) => String(call[2]).includes('RenderEngine'));
      debug.mockRestore();
      expect(failures, 'failures of views').toEqual([]);
    });
    return screen;
  }

  /**
   * Builds an element and draws it. Unless its record says otherwise it is fixed, and fills 300 by 300
   * pixels in the top left corner. The test imports the module of the type's view.
   */
  async show<T extends KorvelElement>(
    configuration: ElementConfiguration,
    Container: Class<ElementContainer> = PinboardContainer,
  ): Promise<T> {
    const { width = 300, height = 300 } = configuration.container ?? {};
    const place = { type: 'Static', x: Number(width) / 2, y: Number(height) / 2 };
    const container = {
      ...(Container === PinboardContainer && place),
      ...configuration.container,
    };
    const element = await this.stage.add<T>({ ...configuration, container }, Container);
    await this.draw([...this.root.elements, element]);
    return element;
  }

  /** Draws a component by itself, detached like the rest. */
  mount<T extends object>(type: Type<T>, members: Partial<T> = {}): ComponentRef<T> {
    const component = this.create(type);
    Object.assign(component.instance, members);
    component.changeDetectorRef.detectChanges();
    return component;
  }

  /** Destroys the views of the shown elements and makes new ones, as a return to a scene does. */
  async remakeViews(meanwhile?: () => unknown): Promise<void> {
    const { elements } = this.root;
    await this.draw([]);
    await meanwhile?.();
    await this.draw(elements);
  }

  /** As when the window gets another size. */
  async rescale(scale: number): Promise<void> {
    ExperienceService.getInstance().scale = scale;
    window.dispatchEvent(new Event('resize'));
    await this.draw(this.root.elements);
    await finishLayout();
    await this.clock.settle();
  }

  /** The first node that matches, which must be there. */
  find<T extends HTMLElement = HTMLElement>(selector: string): T {
    const node = this.page.querySelector<T>(selector);
    if (!node) {
      throw new Error(`Nothing on the screen matches "${selector}"`);
    }
    return node;
  }

  findAll<T extends HTMLElement = HTMLElement>(selector: string): T[] {
    return [...this.page.querySelectorAll<T>(selector)];
  }

  /** The host of the element's view. */
  viewOf(element: KorvelElement): HTMLElement {
    if (!element.snapshotableComponent) {
      throw new Error(`"${element.name}" has no view`);
    }
    return element.snapshotableComponent;
  }

  private create<T>(type: Type<T>): ComponentRef<T> {
    const component = createComponent(type, {
      environmentInjector: TestBed.inject(EnvironmentInjector),
    });
    this.page.append(component.location.nativeElement as Node);
    this.components.push(component);
    return component;
  }

  private async draw(elements: KorvelElement[]): Promise<void> {
    this.root.elements = elements;
    this.components[0].changeDetectorRef.detectChanges();
    await this.clock.settle();
  }
}
