import { BackgroundOutlineBehavior } from '../../behaviors/appearance/background-outline-behavior';
import { Inject } from '../../core/declaration/behavior-injection';
import { EBackgroundType } from '../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { KorvelCollection } from '../collections/korvel-collection';
import type { KorvelElement } from '../element/korvel-element';
import { type VisibilityRequestListener, VisualAssetContainer } from './visual-asset-container';

export interface FreeLayoutCollection extends BackgroundOutlineBehavior {}

/**
 * A collection whose items say themselves where they stand. It draws them in the order of
 * `visibleItems`, and no background, so that touches between them reach what lies behind.
 */
@Inject({ behaviors: [BackgroundOutlineBehavior] })
export class FreeLayoutCollection extends KorvelCollection {
  static override readonly className: string = 'FreeLayoutCollection';

  readonly #adoptedContainers = new WeakSet<VisualAssetContainer>();

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this.backgroundType = EBackgroundType.None;
  }

  /** Entering a scene applies the record again, with whatever background it names. */
  override applyConfiguration(...args: Parameters<KorvelCollection['applyConfiguration']>): void {
    super.applyConfiguration(...args);
    this.backgroundType = EBackgroundType.None;
  }

  /** Runs for every item whenever the items change. */
  override setContainerToItem(item: KorvelElement): void {
    super.setContainerToItem(item);
    const { container } = item;
    if (container instanceof VisualAssetContainer && !this.#adoptedContainers.has(container)) {
      this.#adoptedContainers.add(container);
      this.adoptContainer(item, container);
    }
  }

  showOrHideOthers(
    item: KorvelElement,
    ...[show, animationType, configuration]: Parameters<VisibilityRequestListener>
  ): void {
    for (const other of this.visibleItems) {
      if (other !== item && other.container instanceof VisualAssetContainer) {
        other.container.setVisibility(show, false, animationType, configuration, true);
      }
    }
  }

  /** Changes the order of drawing only; the sources keep theirs. */
  changeItemPosition(item: KorvelElement, toBack: boolean): void {
    const { visibleItems } = this;
    if (visibleItems.includes(item) && item !== visibleItems.at(toBack ? 0 : -1)) {
      const others = visibleItems.filter((other) => other !== item);
      this.visibleItems = toBack ? [item, ...others] : [...others, item];
      RenderEngine.askComponentUpdate(this);
    }
  }

  /** Called once for each container of an item. */
  protected adoptContainer(item: KorvelElement, container: VisualAssetContainer): void {
    container.subscribeToChangeVisibilityRequested(item.korvelId, (...request) => {
      this.showOrHideOthers(item, ...request);
    });
    container.subscribeToChangeItemOrderRequested((toBack) => {
      this.changeItemPosition(item, toBack);
    });
  }
}
