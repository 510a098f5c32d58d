/*
 * Draws one carousel item in a box that takes its transform, transition, opacity and filter from
 * the element's container model, so an item is moved by changing that model. Nothing is rendered
 * while the element has no container.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { ContainerBoxDirective } from '../../../views/base/container-box-directive';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { ElementContentDirective } from '../../../views/base/element-content-directive';

@Component({
  selector: 'korvel-carousel-container',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ContainerBoxDirective, ElementContentDirective],
  template: `
    @if (element?.container; as box) {
      <div
        #container
        [containerBox]="box"
        [isSelected]="isSelected"
        [class.oneSided]="!isItemsBackDisplayed"
        [style.transform]="box.transform"
        [style.transition]="box.transition"
        [style.opacity]="box.opacity"
        [style.filter]="element.containerAsAny.filter"
      >
        <div class="draggable-wrapper"><ng-container [elementContent]="element" /></div>
      </div>
    }
  `,
  styles: `
    .oneSided {
      backface-visibility: hidden;
    }

    .draggable-wrapper {
      position: relative;
    }
  `,
})
export class CarouselItemContainerComponent extends ElementContainerComponent {
  /**
   * When false, the box hides its back face, so an item turned more than 90 degrees from the
   * viewer disappears.
   */
  @Input() isItemsBackDisplayed = true;
}
