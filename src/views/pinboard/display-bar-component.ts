/*
 * Draws the pin and close buttons of one item and passes their clicks on as outputs. Which buttons
 * appear, and whether the pin looks pressed, is asked of the item's container component, while
 * colours, shape and icons follow the pinboard's container. The bar changes neither of them
 * itself.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Output } from '@angular/core';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { ButtonStyleComponent } from '../controls/button-style-component';
import type { PinboardContainerComponent } from './pinboard-container-component';

/** Along the top edge of an item: pin on the left, close on the right. */
@Component({
  selector: 'korvel-display',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (buttonsDisplayed) {
      <div #buttonDiv class="strip" [class.interactive]="isInteractive">
        @if (component.isPinButtonShown()) {
          <button
            class="pin"
            aria-label="Pin"
            [class.pinned]="component.isPinned"
            [attr.aria-pressed]="component.isPinned"
            (click)="emitClick($event, pin)"
          ></button>
        }
        @if (component.isCloseButtonShown()) {
          <button class="close" aria-label="Close" (click)="emitClick($event, close)"></button>
        }
      </div>
    }
  `,
  styleUrls: ['bar-button.css', 'display-bar-component.css'],
})
export class DisplayBarComponent extends ButtonStyleComponent<
  KorvelElement,
  PinboardContainerComponent
> {
  /**
   * Carries no value and leaves isPinned alone: the button looks pinned only once the component
   * says so.
   */
  @Output() readonly pin = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  /**
   * The style is taken from the pinboard's container, not the item's own, so bars given the same
   * pinboard look alike.
   */
  protected override followElement(): void {
    this.followStyle(this.component.pinboardContainer, [
      'displayButtonsFillColor',
      'displayButtonsOutlineColor',
      'displayButtonsPressedColor',
      'displayButtonsCheckedColor',
      'displayButtonsRadius',
      'displayButtonsFlat',
      'displayButtonsShadow',
      'closeButtonIcon',
      'pinButtonIcon',
      'unpinButtonIcon',
    ]);
  }
}
