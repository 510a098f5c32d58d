import { ChangeDetectionStrategy, Component } from '@angular/core';
import { CollectionComponent } from '../../../views/base/collection-component';
import { RegisterComponent } from '../../../views/base/component-registry';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { AssetGridCollection } from './asset-grid-collection';

@RegisterComponent({ model: AssetGridCollection })
@Component({
  selector: 'korvel-asset-grid',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ElementContainerComponent, ScalePipe],
  template: `
    <div class="cells" [style.gap]="element.itemSpacing | scale: 'px' : experienceService.scale">
      @for (item of element.visibleItems; track item.korvelId) {
        <korvel-element-container [element]="item" />
      }
    </div>
  `,
  styles: `
    .cells {
      display: flex;
      flex-wrap: wrap;
      align-content: flex-start;
      height: 100%;
      overflow: auto;
      scrollbar-width: none;
    }
  `,
})
export class AssetGridComponent extends CollectionComponent<AssetGridCollection> {}
