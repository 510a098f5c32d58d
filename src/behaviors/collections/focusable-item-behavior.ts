/*
 * Holds the focus state of an item's container and raises a trigger when it changes. The
 * collection writes isFocused, and the setter passes real changes to raiseFocusTriggers. For a
 * shown item the trigger follows at once; for a hidden one a single listener waits for the
 * visibility to change and then reports the state of that moment. Disposal removes the listener.
 */
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementContainer } from '../../runtime/element/element-container';

/** The container of an item that its collection puts in focus. */
export class FocusableItemBehavior {
  static readonly className = 'FocusableItemBehavior';

  /**
   * The focus behaviour of the collection checks this flag before it moves a container into or out
   * of focus.
   */
  isFocusable = true;
  /** Whether the item will tell of its focus when it is shown. */
  pendingFocusTriggers = false;
  shownListener?: () => void;

  @Property({
    displayName: 'Is focused',
    description: 'Indicates whether or not the current item has focus.',
    type: Boolean,
    defaultValue: false,
    readOnly: true,
  })
  _isFocused!: boolean;

  get isFocused(): boolean {
    return this._isFocused;
  }

  set isFocused(isFocused: boolean) {
    // Collections may write the same value again, for instance when a container is set to an item,
    // and that must not raise a trigger twice.
    if (isFocused !== this._isFocused) {
      this._isFocused = isFocused;
      this.raiseFocusTriggers(isFocused);
    }
  }

  @Trigger({
    name: 'MovedIntoFocus',
    displayName: 'Item moved into focus',
    description: 'Items in focus can be opened and accept trigger events',
    raisedBeforeLoad: true,
  })
  raiseMovedIntoFocus(): void {}

  @Trigger({
    name: 'MovedOutOfFocus',
    displayName: 'Item moved out of focus',
    description: 'Raised when item moved out of focus',
    raisedBeforeLoad: true,
  })
  raiseMovedOutOfFocus(): void {}

  /** A hidden item waits until it is shown, and then tells only what holds by that time. */
  raiseFocusTriggers(isFocused: boolean): void {
    if (this.isShown.resultingValue !== false) {
      if (isFocused) {
        this.raiseMovedIntoFocus();
      } else {
        this.raiseMovedOutOfFocus();
      }
    } else if (!this.pendingFocusTriggers) {
      this.pendingFocusTriggers = true;
      this.shownListener ??= () => {
        this.disposeFocusableItemBehavior();
        // Cleared before the next call. If the item turns out to be still hidden, that call has to
        // subscribe again, and a flag left at true would stop it.
        this.pendingFocusTriggers = false;
        this.raiseFocusTriggers(this.isFocused);
      };
      this.isShown.subscribeToResultingValueChanged(this.shownListener);
    }
  }

  @LifeCycleHook({ hookType: 'element:dispose' })
  disposeFocusableItemBehavior(): void {
    if (this.shownListener) {
      this.isShown.unsubscribeFromResultingValueChanged(this.shownListener);
    }
  }
}

export interface FocusableItemBehavior extends Pick<ElementContainer, 'isShown'> {}
