/*
 * Draws a button model as a native button and turns pointer events into presses on the model. One
 * pointerdown listener lasts as long as the element is followed, while those for the end of a
 * press are added by the press and dropped with it. Letting go over the button reports a release;
 * leaving it or a cancelled pointer ends the press without one.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RegisterComponent } from '../../../views/base/component-registry';
import { Subscriptions } from '../../../views/base/subscriptions';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { TextSubcomponentComponent } from '../../../views/shared/text/text-subcomponent-component';
import { ButtonComponentBase } from '../shared/button-component-base';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { Button } from './button';

/**
 * The text ignores pointers, so that a press lands on the button itself and the offsets in
 * onPointerMove count from its edge. Without touch-action none the browser could take the touch
 * for scrolling and cancel the press.
 */
@RegisterComponent({ model: Button })
@Component({
  selector: 'korvel-button',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CssColorPipe, OutlinedBoxDirective, TextSubcomponentComponent],
  template: `
    <button
      #button
      type="button"
      class="button pressable"
      [style.background]="element.backgroundColor | cssColor"
      [outlinedBox]="element"
      [disabled]="!element.enable"
      [class.disabled]="!element.enable"
      [class.pressed]="element.isPressed"
    >
      @if (element.isPressed) {
        <div class="mask" [style.background]="element.pressedColor | cssColor"></div>
      }
      <korvel-text-subcomponent class="text" [element]="element" />
    </button>
  `,
  styleUrl: '../shared/button.css',
  styles: `
    .button {
      touch-action: none;
    }

    .text {
      pointer-events: none;
    }
  `,
})
export class ButtonComponent extends ButtonComponentBase<Button> {
  /** What is listened to while the button is held. */
  readonly #press = new Subscriptions();

  onPressed(event: PointerEvent): void {
    if (!this.element.enable) {
      return;
    }
    this.element.isPressed = true;
    this.element.raiseButtonPressed();
    const button = this.button.nativeElement;
    this.#press.listen(button, 'pointerup', this.onReleased);
    this.#press.listen(button, 'pointerleave', this.onPointerLeave);
    this.#press.listen(button, 'pointercancel', this.onPointerLeave);
    // Not a standard DOM event: it comes only if the program dispatches it.
    this.#press.listen(button, 'presscancel', this.onPointerLeave);
    if (event.pointerType === 'touch') {
      this.#press.listen(button, 'pointermove', this.onPointerMove);
    }
  }

  /**
   * An arrow function keeps its `this` when passed as a listener. A press already ended on the
   * model raises no release.
   */
  readonly onReleased = (): void => {
    this.#press.end();
    if (this.element.isPressed) {
      this.element.isPressed = false;
      this.element.raiseButtonReleased();
    }
  };

  readonly onPointerLeave = (): void => {
    this.#press.end();
    this.element.isPressed = false;
  };

  /** A finger never leaves the node that it came down on, as far as events go. */
  readonly onPointerMove = ({ offsetX, offsetY }: PointerEvent): void => {
    const { clientWidth, clientHeight } = this.button.nativeElement;
    if (offsetX < 0 || offsetX > clientWidth || offsetY < 0 || offsetY > clientHeight) {
      this.onPointerLeave();
    }
  };

  protected override followElement(element: Button): void {
    super.followElement(element);
    this.subscriptions.listen(this.button.nativeElement, 'pointerdown', this.onPressed.bind(this));
    // Listeners of a press under way go along with the others.
    this.subscriptions.add(() => this.#press.end());
  }
}
