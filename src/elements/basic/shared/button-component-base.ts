import { Directive, type ElementRef, ViewChild } from '@angular/core';
import type { ButtonBehavior } from '../../../behaviors/buttons/button-behavior';
import type { TextInputBehavior } from '../../../behaviors/text/text-input-behavior';
import { ElementViews } from '../../../runtime/element/element-views';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import type { GestureEvent } from '../../../views/gestures/gesture-event';

export type ButtonElement = KorvelElement & ButtonBehavior;

/** The base of the views of all buttons. Their template marks what is pressed with `#button`. */
@Directive()
export abstract class ButtonComponentBase<
  Model extends ButtonElement,
> extends AssetComponentBase<Model> {
  @ViewChild('button', { static: true }) protected button!: ElementRef<HTMLElement>;

  /** An enabled button keeps its taps from the views around it. */
  override onTap(event: GestureEvent, bubbling = false): void {
    if (this.element.enable) {
      event.stopPropagation();
    } else {
      super.onTap(event, bubbling);
    }
  }

  protected pressByKey(): void {
    this.element.simulateTap();
  }

  protected override needsTapHandler(): boolean {
    return true;
  }

  protected override followElement(element: Model): void {
    const button = this.button.nativeElement;
    const host = this.elementReference.nativeElement;
    this.subscriptions.listen(host, 'pointerdown', judgeEditedText, { capture: true });
    // Enter, Space and assistive software send a click, and nothing before it.
    this.subscriptions.listen<MouseEvent>(button, 'click', ({ detail }) => {
      if (detail === 0 && element.enable) {
        judgeEditedText();
        this.pressByKey();
      }
    });
    // A button that kept the focus would be pressed again by the next Enter or Space, such as a scanner's.
    this.subscriptions.listen(button, 'mousedown', (press) => press.preventDefault());
    // A press that leads to another scene is never released in this view.
    this.subscriptions.add(() => (element.isPressed = false));
  }
}

/** A text is judged when its field loses the focus, which buttons leave there. */
function judgeEditedText(): void {
  const [view] = ElementViews.around(document.activeElement);
  (view?.element as Partial<TextInputBehavior> | null | undefined)?.judgeText?.();
}
