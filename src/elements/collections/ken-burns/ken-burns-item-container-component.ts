/*
 * Draws one slide, laid over its whole box, with the stacking order, transform, opacity and filter
 * of its container model. The opacity is the applied one, so a fade leaves the item's own setting
 * alone. The content is inert: it takes neither focus nor clicks.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { ElementContentDirective } from '../../../views/base/element-content-directive';

@Component({
  selector: 'korvel-ken-burns-container',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ElementContentDirective],
  template: `
    @if (element?.container; as box) {
      <div
        class="KenBurnsContainer"
        inert
        [style.z-index]="box.zIndex"
        [style.transform]="box.transform"
        [style.opacity]="box.appliedOpacity"
        [style.filter]="element.containerAsAny.filter"
      >
        <ng-container [elementContent]="element" />
      </div>
    }
  `,
  styles: `
    .KenBurnsContainer {
      position: absolute;
      inset: 0;
      will-change: transform, opacity;
    }
  `,
})
export class KenBurnsItemContainerComponent extends ElementContainerComponent {}
