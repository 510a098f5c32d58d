/*
 * Draws a toggle button as a native button element whose looks follow the model. The checked state
 * picks the background and is told to assistive technology, while the pressed state adds a class
 * and a coloured mask for as long as it lasts. The class body is empty, so its handling of input
 * is inherited from the shared toggle base.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RegisterComponent } from '../../../views/base/component-registry';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { TextSubcomponentComponent } from '../../../views/shared/text/text-subcomponent-component';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { ToggleComponentBase } from '../shared/toggle-component-base';
import { ToggleButton } from './toggle-button';

/**
 * The decorators run on import, so a bare import of this module is enough to register the view.
 */
@RegisterComponent({ model: ToggleButton })
@Component({
  selector: 'korvel-toggle-button',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CssColorPipe, OutlinedBoxDirective, TextSubcomponentComponent],
  template: `
    <button
      #button
      type="button"
      class="toggle-button pressable"
      [attr.aria-pressed]="element.isChecked"
      [style.background]="
        (element.isChecked ? element.checkedColor : element.backgroundColor) | cssColor
      "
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
})
export class ToggleButtonComponent extends ToggleComponentBase<ToggleButton> {}
