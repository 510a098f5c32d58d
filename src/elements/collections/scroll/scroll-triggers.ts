/*
 * Declares the triggers by which a scroll collection reports movement, along with the direction
 * names and a parameter helper that the scroll actions share. The trigger methods have empty
 * bodies, as calling one is what raises it. ScrollableGroupCollection calls them: #setOffset for
 * thresholds and limits, updateScrollOffset and beforeScrollCallback for a movement,
 * reportScrollEnd for its end.
 */
import { ParameterList } from '../../../behaviors/shared/pointer-parameters';
import { EPropagationMode } from '../../../core/declaration/tree-event';
import { Trigger } from '../../../core/declaration/trigger';

/**
 * Two readings are in use. #directionTo names the move of the offset, so a horizontal change from
 * 0 to 50 is LeftMovedRight; onPanEnd names the move of the finger, which for that same change is
 * RightMovedLeft.
 */
export enum EScrollMoveDirection {
  TopMovedDown = 'TopMovedDown',
  BottomMovedUp = 'BottomMovedUp',
  LeftMovedRight = 'LeftMovedRight',
  RightMovedLeft = 'RightMovedLeft',
}

/**
 * Percentage comes before pixels here, the reverse of the threshold triggers.
 */
type AxisReport = [direction: EScrollMoveDirection | undefined, percentage: number, pixels: number];

/**
 * The type is passed as a value: a constructor such as Number, or an enum object.
 */
export function toParameter<Type>(name: string, displayName: string, type: Type, ending = '.') {
  return { name, displayName, description: displayName + ending, type };
}

const ThresholdParameters = ParameterList([
  toParameter('scrollThreshold', 'Scroll Threshold', Number),
  toParameter('scrollPercentage', 'Scroll Percentage', Number),
]);

/** What a scroll collection tells of its movements. */
export class ScrollTriggers {
  static readonly className = 'ScrollTriggers';

  /**
   * Raised whenever #setOffset lowers the horizontal offset, with the new position in both units;
   * no distance is compared here. #setOffset puts the method's name together from More or Less and
   * the axis, so the four threshold methods must keep this naming pattern.
   */
  @Trigger({
    name: 'IsScrolledLessThanHorizontalThreshold',
    displayName: 'Horizontal scroll is less than',
    description:
      "Raised when this collection's canvas is scrolled to a position whose horizontal offset is less than the specified distance.",
    propagationMode: EPropagationMode.Standard,
  })
  @ThresholdParameters
  raiseIsScrolledLessThanHorizontalThreshold(_pixels: number, _percentage: number): void {}

  @Trigger({
    name: 'IsScrolledMoreThanHorizontalThreshold',
    displayName: 'Horizontal scroll is more than',
    description:
      "Raised when this collection's canvas is scrolled to a position whose horizontal offset is more than the specified distance.",
    propagationMode: EPropagationMode.Standard,
  })
  @ThresholdParameters
  raiseIsScrolledMoreThanHorizontalThreshold(_pixels: number, _percentage: number): void {}

  @Trigger({
    name: 'IsScrolledLessThanVerticalThreshold',
    displayName: 'Vertical scroll is less than',
    description:
      "Raised when this collection's canvas is scrolled to a position whose vertical offset is less than the specified distance.",
    propagationMode: EPropagationMode.Standard,
  })
  @ThresholdParameters
  raiseIsScrolledLessThanVerticalThreshold(_pixels: number, _percentage: number): void {}

  @Trigger({
    name: 'IsScrolledMoreThanVerticalThreshold',
    displayName: 'Verical scroll is more than',
    description:
      "Raised when this collection's canvas is scrolled to a position whose vertical offset is more than the specified distance.",
    propagationMode: EPropagationMode.Standard,
  })
  @ThresholdParameters
  raiseIsScrolledMoreThanVerticalThreshold(_pixels: number, _percentage: number): void {}

  /**
   * Carries one direction even for a diagonal move, where the horizontal one wins.
   * updateScrollOffset raises it before writing, so the offsets still hold the former position at
   * that moment.
   */
  @Trigger({
    name: 'IsScrolling',
    displayName: 'Is being scrolled',
    description: 'Raised when this collection is being scrolled.',
    propagationMode: EPropagationMode.Standard,
  })
  @ParameterList([toParameter('scrollingDirection', 'Scrolling Direction', EScrollMoveDirection)])
  raiseIsScrolling(_direction: EScrollMoveDirection): void {}

  /**
   * The arguments must follow the order of this list: three for the horizontal axis, then three
   * for the vertical one. A direction is undefined where no move is reported on that axis.
   */
  @Trigger({
    name: 'IsViewportScrolled',
    displayName: 'Scroll is completed',
    description: 'Raised when this collection is no longer being scrolled.',
    propagationMode: EPropagationMode.Standard,
  })
  @ParameterList([
    toParameter('horizontalDirection', 'Horizontal direction', EScrollMoveDirection),
    toParameter('horizontalPercentage', 'Horizontal offset(%)', Number, ''),
    toParameter('scrollX', 'Horizontal offset(px)', Number, ''),
    toParameter('verticalDirection', 'Vertical direction', EScrollMoveDirection),
    toParameter('verticalPercentage', 'Vertical offset(%)', Number, ''),
    toParameter('scrollY', 'Vertical offset(px)', Number, ''),
  ])
  raiseIsViewportScrolled(..._axes: [...AxisReport, ...AxisReport]): void {}

  /**
   * Raised when a change leaves the vertical percentage at 100 or more, whatever the unit. A
   * further change beyond the end raises it again.
   */
  @Trigger({
    name: 'IsBottomLimitReached',
    displayName: 'Reaches bottom boundary',
    description: 'Raised when this collection is scrolled to the bottom edge of the canvas.',
    propagationMode: EPropagationMode.Standard,
  })
  raiseIsBottomLimitReached(): void {}

  @Trigger({
    name: 'IsLeftLimitReached',
    displayName: 'Reaches left boundary',
    description: 'Raised when this collection is scrolled to the left edge of the canvas.',
    propagationMode: EPropagationMode.Standard,
  })
  raiseIsLeftLimitReached(): void {}

  @Trigger({
    name: 'IsRightLimitReached',
    displayName: 'Reaches right boundary',
    description: 'Raised when this collection is scrolled to the right edge of the canvas.',
    propagationMode: EPropagationMode.Standard,
  })
  raiseIsRightLimitReached(): void {}

  @Trigger({
    name: 'IsTopLimitReached',
    displayName: 'Reaches top boundary',
    description: 'Raised when this collection is scrolled to the top edge of the canvas.',
    propagationMode: EPropagationMode.Standard,
  })
  raiseIsTopLimitReached(): void {}
}
