/*
 * Writes five look properties of the element onto the host view as custom style properties, once
 * after the first render and again at each change.
 */
import { Directive, Input, booleanAttribute } from '@angular/core';
import type { MediaControlsStyleBehavior } from '../../behaviors/media/media-controls-style-behavior';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { ButtonStyleComponent } from './button-style-component';

export type StyledElement = KorvelElement & MediaControlsStyleBehavior;

/** The base of the bars whose look is their element's. `controls.css` draws their panel and buttons. */
@Directive()
export abstract class ControlsComponent<
  Model extends StyledElement = StyledElement,
> extends ButtonStyleComponent<Model> {
  /**
   * A bare attribute counts as true, the text "false" as false.
   */
  @Input({ transform: booleanAttribute }) forceDisplayControls = false;

  /**
   * An override has to call this too, or these five are neither written nor followed.
   */
  protected override followElement(): void {
    this.followStyle(this.element, [
      'controlsFillColor',
      'controlsOutlineColor',
      'controlsRadius',
      'controlsFlat',
      'controlsShadow',
    ]);
  }
}
