import { Directive } from '@angular/core';
import type { ToggleButtonBehavior } from '../../../behaviors/buttons/toggle-button-behavior';
import { ElementViews } from '../../../runtime/element/element-views';
import { distanceBetween } from '../../../views/gestures/finger-strokes';
import { tapTolerance } from '../../../views/gestures/tap-limits';
import type { ButtonElement } from './button-component-base';
import { MultiTouchButtonComponent } from './multi-touch-button-component';

/** Only a release on the button toggles it, but a press that moves off it is "Released" too. */
@Directive()
export abstract class ToggleComponentBase<
  Model extends ButtonElement & ToggleButtonBehavior,
> extends MultiTouchButtonComponent<Model> {
  /** Where the pointers came down, by their identifiers. */
  readonly #starts = new Map<number, PointerEvent>();
  /** Whether a visitor has moved the button with the box that it lies in. */
  #isMoved = false;

  override onPointerDown(event: PointerEvent): void {
    if (!this.element.isPressed) {
      this.#starts.clear();
      this.#isMoved = false;
    }
    this.#starts.set(event.pointerId, event);
    super.onPointerDown(event);
  }

  override onPointerMove(event: PointerEvent): void {
    const start = this.#starts.get(event.pointerId);
    if (start && distanceBetween(start, event) >= tapTolerance) {
      const views = [...ElementViews.around(this.elementReference.nativeElement)];
      this.#isMoved ||= views.some(({ element }) => element?.containerAsAny?.isManipulable?.());
    }
    super.onPointerMove(event);
  }

  protected override pressByKey(): void {
    this.element.raiseButtonPressed();
    this.element.toggleCheckUncheck();
    this.element.raiseButtonReleased();
  }

  protected override release(): void {
    if (!this.#isMoved) {
      this.element.toggleCheckUncheck();
    }
    super.release();
  }

  protected override abandonPress(): void {
    this.element.raiseButtonReleased();
    super.abandonPress();
  }
}
