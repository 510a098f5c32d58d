/*
 * Renders an image button as a focusable box holding a picture and a text. Presses change the
 * element's state, and the template picks the picture from that state.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RegisterComponent } from '../../../views/base/component-registry';
import { TextSubcomponentComponent } from '../../../views/shared/text/text-subcomponent-component';
import { MultiTouchButtonComponent } from '../shared/multi-touch-button-component';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { PictureComponent } from '../shared/picture-component';
import { ImageButton } from './image-button';

/**
 * The pressed picture is used only while the button is pressed and only if it is not empty;
 * otherwise the released one stays. A div with the button role gets no clicks from the keyboard by
 * itself, hence the handlers for Enter and Space. When disabled, a null tabindex removes the
 * attribute and takes it out of the tab order.
 */
@RegisterComponent({ model: ImageButton })
@Component({
  selector: 'korvel-image-button',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [OutlinedBoxDirective, PictureComponent, TextSubcomponentComponent],
  template: `
    <div
      #button
      id="image-button"
      class="pressable"
      role="button"
      [attr.tabindex]="element.enable ? 0 : null"
      [outlinedBox]="element"
      [class.disabled]="!element.enable"
      (keydown.enter)="button.click()"
      (keydown.space)="button.click()"
    >
      <korvel-picture
        [element]="element"
        [address]="(element.isPressed && element.pressedImage) || element.releasedImage"
      />
      <korvel-text-subcomponent class="text" [element]="element" />
    </div>
  `,
  styleUrl: '../shared/button.css',
})
export class ImageButtonComponent extends MultiTouchButtonComponent<ImageButton> {}
