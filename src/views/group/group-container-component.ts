/*
 * Draws one item of a group in two nested boxes, so that the transform that follows from the
 * group's size and the item's own never overwrite each other. All values are read from the item's
 * container while the template is checked; nothing is stored here. A hidden item keeps its nodes
 * and gets no display, so its content survives until it is shown again.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { GroupItemContainer } from '../../runtime/containers/group-item-container';
import { ContainerBoxDirective } from '../base/container-box-directive';
import { ElementContainerComponent } from '../base/element-container-component';
import { ElementContentDirective } from '../base/element-content-directive';

/** An item of a group: the outer box takes the group's scale, the inner one the item's own transform. */
@Component({
  selector: 'korvel-group-container',
  imports: [ContainerBoxDirective, ElementContentDirective],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (groupContainer; as box) {
      <div
        #container
        [containerBox]="box"
        [isSelected]="isSelected"
        [style.display]="box.isShown.resultingValue ? null : 'none'"
        [style.opacity]="box.isShown.resultingValue ? box.appliedOpacity : 0"
        [style.transform]="box.groupTransform"
        [style.transform-origin]="box.transformOrigin"
        [style.transition]="box.transition"
        [style.filter]="box.filter"
      >
        <div class="genericContainerForAll transformLayer" [style.transform]="box.transform">
          <ng-container [elementContent]="element" />
        </div>
      </div>
    }
  `,
})
export class GroupContainerComponent extends ElementContainerComponent {
  /**
   * The cast is unchecked: whoever passes the element must give it a group's container. With null
   * the template draws nothing.
   */
  protected get groupContainer(): GroupItemContainer | null {
    return this.element.container as GroupItemContainer | null;
  }
}
