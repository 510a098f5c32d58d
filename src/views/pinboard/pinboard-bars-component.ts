/*
 * Joins the two bars of a pinboard item in one view, which the item's view loads when it first
 * needs a bar. It keeps no state: the item's view decides which bars show, and the pin, close and
 * export events of the bars become calls on that same view.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { DisplayBarComponent } from './display-bar-component';
import type { PinboardContainerComponent } from './pinboard-container-component';
import { ToolsBarComponent } from './tools-bar-component';

/** The bars around an item of a layer. */
@Component({
  selector: 'korvel-pinboard-bars',
  imports: [DisplayBarComponent, ToolsBarComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (component.isDisplayBarShown()) {
      <korvel-display [component]="component" (pin)="component.pin()" (close)="component.close()" />
    }
    @if (component.isToolsBarShown()) {
      <korvel-tools [component]="component" (export)="component.export()" />
    }
  `,
})
export class PinboardBarsComponent {
  @Input({ required: true }) component!: PinboardContainerComponent;
}
