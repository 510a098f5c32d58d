/*
 * Turns a scroll request into a pair of target offsets in the collection's own unit and hands the
 * pair to the collection's animated scroll. The methods run with the collection as their this,
 * since ScrollActions is one of its behaviors, and so read offsets, ranges and conversions
 * straight from it. Each request ends in animateTo; scrollToAsset gets there through scrollTo. The
 * collection is imported as a type, because it loads this module at run time and a real import
 * would close a circle.
 */
import { AnimationConfiguration } from '../../../core/animation/animation-configuration';
import { Action } from '../../../core/declaration/action';
import { Parameter } from '../../../core/declaration/parameters';
import { ETranslateDirection } from '../../../core/element-json/enumerations';
import { toParameter } from './scroll-triggers';
import type { ScrollableGroupCollection as Canvas } from './scrollable-group-collection';

export enum EScrollOffsetUnit {
  Percentage = 'Percentage',
  Pixels = 'Pixels',
}

const { Horizontal, Vertical } = ETranslateDirection;

/**
 * These decorators are shared by the methods below. The last argument replaces the full stop that
 * toParameter would append to the description.
 */
const UnitParameter = Parameter(toParameter('eUnit', 'Unit', EScrollOffsetUnit, ''));
const XParameter = Parameter(toParameter('x', 'X', Number, ''));
const YParameter = Parameter(toParameter('y', 'Y', Number, ''));
const ConfigurationParameter = Parameter({
  name: 'configuration',
  displayName: 'Configuration',
  description: 'Configuration of the animation',
  type: AnimationConfiguration,
});

/** The animated scrolls of a scroll collection. */
export class ScrollActions {
  static readonly className = 'ScrollActions';

  /**
   * The horizontal offset is passed on as it stands, so the move is purely vertical. maxOffset
   * gives the end in the current unit: 100 for Percentage, or 400 for Pixels with a canvas 600
   * high in a viewport of 200.
   */
  @Action({
    displayName: 'Scroll to bottom boundary',
    description: 'Scroll to the bottom edge of the canvas.',
  })
  scrollToBottom(
    this: Canvas,
    @ConfigurationParameter configuration?: AnimationConfiguration,
  ): Promise<void> {
    return animateTo(
      this,
      this.scrollViewerHorizontalOffset,
      this.maxOffset(Vertical),
      configuration,
    );
  }

  @Action({
    displayName: 'Scroll to left boundary',
    description: 'Scroll to the left edge of the canvas.',
  })
  scrollToLeft(
    this: Canvas,
    @ConfigurationParameter configuration?: AnimationConfiguration,
  ): Promise<void> {
    return animateTo(this, 0, this.scrollViewerVerticalOffset, configuration);
  }

  @Action({
    displayName: 'Scroll to right boundary',
    description: 'Scroll to the right edge of the canvas.',
  })
  scrollToRight(
    this: Canvas,
    @ConfigurationParameter configuration?: AnimationConfiguration,
  ): Promise<void> {
    return animateTo(
      this,
      this.maxOffset(Horizontal),
      this.scrollViewerVerticalOffset,
      configuration,
    );
  }

  @Action({
    displayName: 'Scroll to top boundary',
    description: 'Scroll to the top edge of the canvas.',
  })
  scrollToTop(
    this: Canvas,
    @ConfigurationParameter configuration?: AnimationConfiguration,
  ): Promise<void> {
    return animateTo(this, this.scrollViewerHorizontalOffset, 0, configuration);
  }

  /**
   * Each distance is converted before it is added, as the sum must be in one unit: with 800 pixels
   * of range and offsets in Percentage, 80 pixels at offset 25 give 35. The target is not clamped
   * here; postScrollCallback has keepOnCanvas bring it back.
   */
  @Action({
    displayName: 'Scroll by',
    description: 'Modify the existing canvas offset by adding the specified X and Y values.',
  })
  scrollBy(
    this: Canvas,
    @UnitParameter eUnit: EScrollOffsetUnit,
    @XParameter x: number,
    @YParameter y: number,
    @ConfigurationParameter configuration?: AnimationConfiguration,
  ): Promise<void> {
    return animateTo(
      this,
      this.scrollViewerHorizontalOffset + this.toOwnUnit(x, Horizontal, eUnit),
      this.scrollViewerVerticalOffset + this.toOwnUnit(y, Vertical, eUnit),
      configuration,
    );
  }

  @Action({
    displayName: 'Scroll to a point',
    description:
      'Scroll the specified point in the canvas to the upped left corner of the viewport.',
  })
  scrollTo(
    this: Canvas,
    @UnitParameter eUnit: EScrollOffsetUnit,
    @XParameter x: number,
    @YParameter y: number,
    @ConfigurationParameter configuration?: AnimationConfiguration,
  ): Promise<void> {
    return animateTo(
      this,
      this.toOwnUnit(x, Horizontal, eUnit),
      this.toOwnUnit(y, Vertical, eUnit),
      configuration,
    );
  }

  @Action({
    displayName: 'Scroll to an item',
    description:
      'Scroll the specified item - identified by its Name property - to the center of the viewport.',
  })
  async scrollToAsset(
    this: Canvas,
    @Parameter(toParameter('strAssetName', 'Asset name', String, '')) strAssetName: string,
    @ConfigurationParameter configuration?: AnimationConfiguration,
  ): Promise<void> {
    // The first visible item of that name wins. With no match, or no container, the promise
    // resolves without a scroll.
    const box = this.visibleItems.find(({ name }) => name === strAssetName)?.container;
    if (box) {
      // Half the difference in size brings the two centres together: left 750 and width 100 in a
      // viewport of 400 give 750 + (100 - 400) / 2 = 600. Near the canvas' left edge the result
      // can be negative.
      const x = (box.left ?? 0) + ((box.appliedWidth ?? 0) - this.viewportSize(Horizontal)) / 2;
      const y = (box.top ?? 0) + ((box.appliedHeight ?? 0) - this.viewportSize(Vertical)) / 2;
      await this.scrollTo(EScrollOffsetUnit.Pixels, x, y, configuration);
    }
  }
}

function animateTo(
  canvas: Canvas,
  x: number,
  y: number,
  configuration?: AnimationConfiguration,
): Promise<void> {
  return canvas._scrollTo(
    { scrollViewerHorizontalOffset: x, scrollViewerVerticalOffset: y },
    configuration,
  );
}
