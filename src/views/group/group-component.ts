/*
 * Draws the visible items of a group, each in its own container, and cuts off what stands out. The
 * template first lets the stack arrange the items, then asks it for each one's level, which that
 * call has worked out. The isolated box keeps these levels from mixing with the page around it.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Group } from '../../runtime/containers/group';
import { CollectionComponent } from '../base/collection-component';
import { RegisterComponent } from '../base/component-registry';
import { ItemStack } from '../layer/item-stack';
import { GroupContainerComponent } from './group-container-component';

@RegisterComponent({ model: Group })
@Component({
  selector: 'korvel-group',
  imports: [GroupContainerComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <div class="collectionGroup">
      @for (item of stack.arrange(element.visibleItems); track item.korvelId) {
        <korvel-group-container [element]="item" [style.z-index]="stack.levelOf(item)" />
      }
    </div>
  `,
  styles: `
    .collectionGroup {
      position: relative;
      isolation: isolate;
      width: 100%;
      height: 100%;
      overflow: hidden;
    }
  `,
})
export class GroupComponent extends CollectionComponent<Group> {
  protected readonly stack = new ItemStack();
}
