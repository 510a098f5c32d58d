/*
 * Turns an item's centre, size and limits into an absolutely positioned box, and decides from its
 * type and pin state who receives gestures. Changes to the position, size or limits run the layout
 * computors, which limit the size first and then derive left and top. The pin actions go through
 * the pinState setter, which raises the matching trigger. Whether the item can be moved, and
 * whether a collection in it takes its items' gestures, both rest on the same private check for
 * looseness.
 */
import { DisplayBarBehavior } from '../../behaviors/items/display-bar-behavior';
import { DragDropTriggerBehavior } from '../../behaviors/input/drag-drop-trigger-behavior';
import { ManipulationBehavior } from '../../behaviors/items/manipulation-behavior';
import { Action } from '../../core/declaration/action';
import { Inject } from '../../core/declaration/behavior-injection';
import { Computor } from '../../core/declaration/computor';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import {
  ContainerContentRelations,
  EPinState,
  EPinboardContainerType,
} from '../../core/element-json/enumerations';
import { defineInitialValues } from '../element/initial-values';
import type { KorvelElement } from '../element/korvel-element';
import { Group } from './group';
import { VisualAssetContainer } from './visual-asset-container';

export interface PinboardContainer
  extends ManipulationBehavior, DragDropTriggerBehavior, DisplayBarBehavior {}

/** The container of an item on a layer. Its position is its centre. */
@Inject({ behaviors: [ManipulationBehavior, DragDropTriggerBehavior, DisplayBarBehavior] })
export class PinboardContainer extends VisualAssetContainer {
  static override readonly className: string = 'PinboardContainer';

  @Property({
    displayName: 'Type',
    type: EPinboardContainerType,
    defaultValue: EPinboardContainerType.Free,
  })
  type!: EPinboardContainerType;
  /**
   * Change this through pinState: writing it directly raises neither "Pinned" nor "Unpinned".
   */
  @InternalProperty({ affectRendering: true }) _pinState!: EPinState;

  @SizeLimit('Minimum width', 0, 'Minimal width of the container') minWidth!: number;
  @SizeLimit('Maximum width', 4000) maxWidth!: number;
  @SizeLimit('Minimum height', 0, 'Minimal height of the container') minHeight!: number;
  @SizeLimit('Maximum height', 4000) maxHeight!: number;

  /** Whether the item is exported through the tools bar. */
  @InternalProperty({ affectRendering: true }) exported!: boolean;

  constructor() {
    super();
    this.position = 'absolute';
    // This agrees with the default type Free, for which computeLocalContainerContentRelation gives
    // the same result.
    this.localContainerContentRelation = ContainerContentRelations.ContainerFocused;
  }

  get pinState(): EPinState {
    return this._pinState;
  }

  set pinState(pinState: EPinState) {
    // Setting the same state again must not raise a trigger a second time.
    if (pinState === this._pinState) {
      return;
    }
    // The state is stored before the trigger is raised, so whatever reacts to the trigger already
    // reads the new state.
    this._pinState = pinState;
    if (pinState === EPinState.Pinned) {
      this.raisePinned();
    } else {
      this.raiseUnpinned();
    }
  }

  isManipulable(): boolean {
    // A single permission is enough: an item that may only be resized still counts as manipulable.
    return this.#isLoose && (this.allowTranslate || this.allowRotate || this.allowResize);
  }

  /**
   * The width has to be limited before left is derived from it. With x 500, width 900 and a
   * maximum of 600, the width becomes 600 and left 200; in the other order left would be 50. The
   * method writes width, one of its own inputs, but limiting a limited value again changes
   * nothing, so a repeated run settles.
   */
  @Computor({ inputs: ['x', 'width', 'minWidth', 'maxWidth'] })
  computeHorizontalLayout(): void {
    this.computeWidth();
    this.computeLeft();
  }

  /**
   * Works like the horizontal layout: the height is limited first, since top depends on it.
   */
  @Computor({ inputs: ['y', 'height', 'minHeight', 'maxHeight'] })
  computeVerticalLayout(): void {
    this.computeHeight();
    this.computeTop();
  }

  computeWidth(): void {
    this.width = this.#limit(this.width, this.minWidth, this.maxWidth);
  }

  computeHeight(): void {
    this.height = this.#limit(this.height, this.minHeight, this.maxHeight);
  }

  computeLeft(): void {
    this.left = this.x - this.width / 2;
  }

  computeTop(): void {
    this.top = this.y - this.height / 2;
  }

  override computeLocalContainerContentRelation(): void {
    // The pin state counts for the type Pin alone; a Free item stays ContainerFocused whatever the
    // state is.
    const isFixed =
      this.type === EPinboardContainerType.Static ||
      (this.type === EPinboardContainerType.Pin && this.pinState === EPinState.Pinned);
    this.localContainerContentRelation = isFixed
      ? ContainerContentRelations.ContentFocused
      : ContainerContentRelations.ContainerFocused;
  }

  /** While a collection can be moved, touching one of its items moves the whole. Not so in a group. */
  computeChildCollectionContainerContentOverride(
    collection: KorvelElement,
  ): ContainerContentRelations | null {
    // Null means that there is no override, so the items' relation is then decided without this
    // container.
    return this.#isLoose && !(collection instanceof Group)
      ? ContainerContentRelations.ContainerExclusive
      : null;
  }

  @Trigger({
    name: 'Pinned',
    displayName: 'Is pinned',
    description: 'Raised when this asset has been pinned.',
  })
  raisePinned(): void {}

  @Trigger({
    name: 'Unpinned',
    displayName: 'Is unpinned',
    description: 'Raised when this asset has been unpinned.',
  })
  raiseUnpinned(): void {}

  @Action({ displayName: 'Turn Pin mode on', description: 'Turn Pin mode on.' })
  turnPinModeOn(): void {
    // Items of another type ignore the action, so they keep their state and raise nothing.
    if (this.type === EPinboardContainerType.Pin) {
      this.pinState = EPinState.Pinned;
    }
  }

  @Action({ displayName: 'Turn Pin mode off', description: 'Turn Pin mode off.' })
  turnPinModeOff(): void {
    if (this.type === EPinboardContainerType.Pin) {
      this.pinState = EPinState.Unpinned;
    }
  }

  /**
   * Static items are never loose, and items of type Pin are loose only while unpinned. Permissions
   * are left to isManipulable.
   */
  get #isLoose(): boolean {
    return (
      this.type === EPinboardContainerType.Free ||
      (this.type === EPinboardContainerType.Pin && this.pinState === EPinState.Unpinned)
    );
  }

  /** The maximum wins over the minimum. Static items have neither, nor has a binding without a value yet. */
  #limit(size: number, minimum: number | null, maximum: number | null): number {
    // With size 400, minimum 500 and maximum 300, the size is first raised to 500 and then cut to
    // 300. A missing minimum counts as 0 and a missing maximum as no limit. For static items the
    // only bound is the largest safe integer, which turns an infinite size into a finite one.
    return this.type === EPinboardContainerType.Static
      ? Math.min(size, Number.MAX_SAFE_INTEGER)
      : Math.min(Math.max(size, minimum ?? 0), maximum ?? Infinity);
  }
}

// Starting as Unpinned means that a first call of turnPinModeOff raises nothing.
defineInitialValues(PinboardContainer, { _pinState: EPinState.Unpinned, exported: false });

/**
 * Declares a numeric property that cannot go below 0. It has to stay a function declaration: the
 * class above uses it as a decorator before execution gets here, which works only because such
 * declarations are hoisted.
 */
function SizeLimit(
  displayName: string,
  defaultValue: number,
  description?: string,
): PropertyDecorator {
  return Property({ displayName, description, type: Number, defaultValue, minValue: 0 });
}
