import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ContainerBoxDirective } from '../../../views/base/container-box-directive';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { ElementContentDirective } from '../../../views/base/element-content-directive';

/** An item on the canvas. One that is not shown takes no room. */
@Component({
  selector: 'korvel-scroll-container',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ContainerBoxDirective, ElementContentDirective],
  template: `
    @if (element.container; as box) {
      <div
        #container
        class="genericContainerForAll"
        [containerBox]="box"
        [isSelected]="isSelected"
        [style.display]="box.isShown.resultingValue ? null : 'none'"
        [style.transform]="box.transform"
        [style.transform-origin]="box.transformOrigin"
        [style.transition]="box.transition"
        [style.opacity]="box.appliedOpacity"
        [style.filter]="element.containerAsAny.filter"
      >
        <ng-container [elementContent]="element" />
      </div>
    }
  `,
})
export class ScrollItemContainerComponent extends ElementContainerComponent {}
