/*
 * Renders an image toggle button as a native button whose picture follows two flags of the
 * element, checked and pressed. The template asks for the picture address again at each change
 * detection, so the view stores no state of its own for it.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RegisterComponent } from '../../../views/base/component-registry';
import { TextSubcomponentComponent } from '../../../views/shared/text/text-subcomponent-component';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { PictureComponent } from '../shared/picture-component';
import { ToggleComponentBase } from '../shared/toggle-component-base';
import { ImageToggleButton } from './image-toggle-button';

/**
 * The native button brings keyboard clicks and focus with it, and its disabled attribute blocks
 * both. The checked state is also exposed as aria-pressed, while the pressed class follows the
 * momentary press.
 */
@RegisterComponent({ model: ImageToggleButton })
@Component({
  selector: 'korvel-image-toggle-button',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [OutlinedBoxDirective, PictureComponent, TextSubcomponentComponent],
  template: `
    <button
      #button
      type="button"
      id="image-toggle-button"
      class="pressable"
      [attr.aria-pressed]="element.isChecked"
      [outlinedBox]="element"
      [disabled]="!element.enable"
      [class.disabled]="!element.enable"
      [class.pressed]="element.isPressed"
    >
      <korvel-picture [element]="element" [address]="getImage()" />
      <korvel-text-subcomponent class="text" [element]="element" />
    </button>
  `,
  styleUrl: '../shared/button.css',
})
export class ImageToggleButtonComponent extends ToggleComponentBase<ImageToggleButton> {
  /**
   * Checked is decided first, then pressed: a checked button under a finger gives
   * pressedCheckedImage. There is no fallback between the four, so a cleared picture yields an
   * empty address.
   */
  getImage(): string {
    const { element } = this;
    if (element.isChecked) {
      return element.isPressed ? element.pressedCheckedImage : element.releasedCheckedImage;
    }
    return element.isPressed ? element.pressedUncheckedImage : element.releasedUncheckedImage;
  }
}
