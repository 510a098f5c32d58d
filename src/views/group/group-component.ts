import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Group } from '../../runtime/containers/group';
import { CollectionComponent } from '../base/collection-component';
import { RegisterComponent } from '../base/component-registry';
import { GroupContainerComponent } from './group-container-component';

@RegisterComponent({ model: Group })
@Component({
  selector: 'korvel-group',
  imports: [GroupContainerComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <div class="collectionGroup">
      @for (item of element.visibleItems; track item.korvelId) {
        <korvel-group-container [element]="item" />
      }
    </div>
  `,
  styles: `
    .collectionGroup {
      position: relative;
      width: 100%;
      height: 100%;
      overflow: hidden;
    }
  `,
})
export class GroupComponent extends CollectionComponent<Group> {}
