/*
 * Shows one item of a pinboard with its content, its gestures and its bars. The container holds
 * the lasting state, such as the pin state, and the view follows its changes: some set up the
 * gestures anew, and a change of the export state redraws the button. The bars call back into this
 * view, which passes pinning to the container, closing to the container and the item's collection,
 * and exporting to the item. The code of the bars is loaded when the first item needs it, and then
 * shared by all items.
 */
import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, type Type } from '@angular/core';
import type { ShareableBehavior } from '../../behaviors/sharing/shareable-behavior';
import type { ToolsBarBehavior } from '../../behaviors/items/tools-bar-behavior';
import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { ETweeningTypes, VisibilityAnimationType } from '../../core/animation/enumerations';
import {
  ContainerContentRelations,
  EPinState,
  EPinboardContainerType,
} from '../../core/element-json/enumerations';
import { LoggerService } from '../../core/logging/logger-service';
import { RenderEngine } from '../../core/pipeline/render-engine';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { ContainerBoxDirective } from '../base/container-box-directive';
import { ElementContainerComponent } from '../base/element-container-component';
import { ElementContentDirective } from '../base/element-content-directive';
import { Manipulation } from './manipulation';
import { pickUpTiming } from './pick-up-animation';

/**
 * The behaviours are partial because an item may lack them, so their members are read and called
 * as optional.
 */
type Item = KorvelElement & Partial<ToolsBarBehavior & ShareableBehavior>;

/** What decides which gestures the item takes. */
const gestureConditions = new Set([
  'isVisibleToInteractivity.resultingValue',
  'containerContentRelation',
  'type',
  '_pinState',
  'allowTranslate',
  'allowRotate',
  'allowResize',
]);

/**
 * Lasts half a second like the pick-up, but starts and ends gently.
 */
const closeTiming: AnimationConfiguration = {
  ...pickUpTiming,
  tweeningTypes: ETweeningTypes.EaseInOut,
};

/**
 * Shared by all views of this module: once one of them has loaded the bars, the others get them
 * without waiting.
 */
let barsView: Type<unknown> | null = null;

/** An item of a layer, which visitors may move, pin, close and export. */
@Component({
  selector: 'korvel-pinboard-container',
  imports: [ContainerBoxDirective, ElementContentDirective, NgComponentOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (pinboardContainer; as box) {
      <div
        #container
        [containerBox]="box"
        [isSelected]="isSelected"
        [style.display]="box.isShown.resultingValue ? null : 'none'"
        [style.opacity]="box.isShown.resultingValue ? box.appliedOpacity : 0"
        [style.transform]="box.transform"
      >
        <div class="genericContainerForAll elementContainer" [style.filter]="box.filter">
          <ng-container [elementContent]="element" />
        </div>
        @if (isDisplayBarShown() || isToolsBarShown()) {
          <ng-container *ngComponentOutlet="getBars(); inputs: { component: this }" />
        }
      </div>
    }
  `,
})
export class PinboardContainerComponent extends ElementContainerComponent {
  /** Follows the button at once, and the sharing queue when that has answered. */
  isExported = false;

  /**
   * Exists only while the item may take gestures.
   */
  #manipulation: Manipulation | undefined;
  /**
   * Change detection calls getBars again and again, and this keeps each view to one request. After
   * a failed import the same view doesn't ask again.
   */
  #areBarsRequested = false;

  get pinboardContainer(): PinboardContainer {
    return this.element.container as PinboardContainer;
  }

  get isPinned(): boolean {
    return this.pinboardContainer.pinState === EPinState.Pinned;
  }

  isPinButtonShown(): boolean {
    return this.pinboardContainer.type === EPinboardContainerType.Pin;
  }

  isCloseButtonShown(): boolean {
    const { showCloseButton, type } = this.pinboardContainer;
    return showCloseButton && type !== EPinboardContainerType.Static;
  }

  isDisplayBarShown(): boolean {
    return this.isPinButtonShown() || this.isCloseButtonShown();
  }

  isToolsBarShown(): boolean {
    return Boolean((this.element as Item).showExportButton);
  }

  /**
   * Works as a switch: any state other than Pinned becomes Pinned. Drawing at once lets the button
   * follow the press without waiting for an update of the container.
   */
  pin(): void {
    this.pinboardContainer.pinState = this.isPinned ? EPinState.Unpinned : EPinState.Pinned;
    this.changeDetector.detectChanges();
  }

  async export(): Promise<void> {
    const item: Item = this.element;
    // Must come before the choice below, which reads the new state: from false it turns true, and
    // so requestExport is called.
    this.#setExported(!this.isExported);
    await (this.isExported ? item.requestExport?.() : item.cancelExport?.());
  }

  /** An item that was opened out of a collection goes for good, but only when it has faded. */
  async close(): Promise<void> {
    // Kept for the whole of the closing, so that the item removed after the fade is the one that
    // was closed.
    const item = this.element;
    // Set before the fade, so the item counts as closed while it can still be seen.
    item.closed = true;
    try {
      await this.pinboardContainer.hide(false, VisibilityAnimationType.FadeAndZoom, closeTiming);
    } catch {
      // It has logged its failure.
    }
    // A placed item stays in its collection, hidden; only a detached one is taken out, and also
    // when the hiding has failed.
    if (item.detached) {
      (item.parent as KorvelCollection | null)?.removeSource(item);
    }
  }

  override onPointerDown(event: PointerEvent): void {
    super.onPointerDown(event);
    this.#manipulation?.onPointerDown(event);
  }

  /**
   * Watches the container and the item first, then takes over their present state, since a view
   * may be made for an item that is already exported. The gestures are removed together with the
   * subscriptions.
   */
  protected override followElement(item: KorvelElement): void {
    const { pinboardContainer: container, subscriptions } = this;
    subscriptions.watchAll(container, (name) => {
      if (gestureConditions.has(name)) {
        this.#setUpGestures();
      } else if (name === 'exported') {
        this.#setExported(container.exported);
      }
    });
    if ('showExportButton' in item) {
      // The setting belongs to the item, but the bar is drawn by the view of its container, so
      // that is what has to be updated.
      subscriptions.watch(item, 'showExportButton', () => {
        RenderEngine.askComponentUpdate(container);
      });
    }
    subscriptions.add(() => this.#removeGestures());
    this.#setExported(container.exported);
    this.#setUpGestures();
  }

  /** Nothing while they are being loaded. */
  protected getBars(): Type<unknown> | null {
    if (!barsView && !this.#areBarsRequested) {
      this.#areBarsRequested = true;
      const container = this.pinboardContainer;
      import('./pinboard-bars-component').then(
        ({ PinboardBarsComponent }) => {
          barsView = PinboardBarsComponent;
          RenderEngine.askComponentUpdate(container);
        },
        (failure: unknown) => LoggerService.error('player', 'Fail to load the item bars.', failure),
      );
    }
    return barsView;
  }

  /**
   * Both the button and the queue come through here. When the queue confirms what the button has
   * already shown, the value is the same and nothing is drawn again.
   */
  #setExported(isExported: boolean): void {
    if (isExported !== this.isExported) {
      this.isExported = isExported;
      this.changeDetector.detectChanges();
    }
  }

  #setUpGestures(): void {
    const container = this.pinboardContainer;
    if (
      this.container &&
      container.isManipulable() &&
      container.isVisibleToInteractivity.resultingValue &&
      container.containerContentRelation !== ContainerContentRelations.ContainerExclusive
    ) {
      // An existing manipulation is kept and only binds its gestures anew, so a changed condition,
      // such as allowRotate, doesn't replace it.
      this.#manipulation ??= new Manipulation(this.element, this.container);
      this.#manipulation.bindAllowedGestures();
    } else {
      this.#removeGestures();
    }
  }

  /**
   * May be called when there is nothing to remove. Forgetting the destroyed manipulation makes the
   * next set-up create a new one.
   */
  #removeGestures(): void {
    this.#manipulation?.destroy();
    this.#manipulation = undefined;
  }
}
