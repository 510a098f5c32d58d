import { Directive } from '@angular/core';
import type { ToggleButtonBehavior } from '../../../behaviors/buttons/toggle-button-behavior';
import type { ButtonElement } from './button-component-base';
import { MultiTouchButtonComponent } from './multi-touch-button-component';

/** Only a release on the button toggles it, but a press that moves off it is "Released" too. */
@Directive()
export abstract class ToggleComponentBase<
  Model extends ButtonElement & ToggleButtonBehavior,
> extends MultiTouchButtonComponent<Model> {
  protected override release(): void {
    this.element.toggleCheckUncheck();
    super.release();
  }

  protected override abandonPress(): void {
    this.element.raiseButtonReleased();
    super.abandonPress();
  }
}
