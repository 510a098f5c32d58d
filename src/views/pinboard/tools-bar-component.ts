/*
 * Draws the export button of an item and styles it by the item's own settings. Whether it looks
 * pressed is read from the item's view; a click only sends an event, and the state comes back
 * through that view.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Output } from '@angular/core';
import type { ToolsBarBehavior } from '../../behaviors/items/tools-bar-behavior';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { ButtonStyleComponent } from '../controls/button-style-component';
import type { PinboardContainerComponent } from './pinboard-container-component';

/**
 * The constant type keeps the exact names, so each of them can be used as a key of the element.
 */
const settings = [
  'toolButtonsFillColor',
  'toolButtonsOutlineColor',
  'toolButtonsPressedColor',
  'toolButtonsActivatedColor',
  'toolButtonsRadius',
  'toolButtonsFlat',
  'toolButtonsShadow',
  'exportButtonIcon',
  'exportButtonIconSelected',
] as const;

/** Along the left edge of an item: the export button. */
@Component({
  selector: 'korvel-tools',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (buttonsDisplayed) {
      <div #buttonDiv class="tools" [class.interactive]="isInteractive">
        <button
          class="export tool"
          aria-label="Export"
          [class.exported]="component.isExported"
          [attr.aria-pressed]="component.isExported"
          (click)="emitClick($event, export)"
        ></button>
      </div>
    }
  `,
  styleUrls: ['bar-button.css', 'tools-bar-component.css'],
})
export class ToolsBarComponent extends ButtonStyleComponent<
  KorvelElement & Partial<ToolsBarBehavior>,
  PinboardContainerComponent
> {
  /**
   * The template hands this emitter to emitClick, and the bars around it answer the event by
   * calling export on the item's view.
   */
  @Output() readonly export = new EventEmitter<void>();

  /**
   * The order matters: the settings are followed first, and then the falsy ones are cleared. A
   * radius of 0 is thus written as null, while a radius of 8 is left alone.
   */
  protected override followElement(): void {
    this.followStyle(this.element, settings);
    // Experiences are designed with this: a stored 0 or false leaves the look to the experience's style.
    for (const name of settings.filter((setting) => !this.element[setting])) {
      this.writeStyle(name, null);
    }
  }
}
