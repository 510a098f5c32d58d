import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Layer } from '../../runtime/containers/layer';
import { CollectionComponent } from '../base/collection-component';
import { RegisterComponent } from '../base/component-registry';
import { ElementContainerComponent } from '../base/element-container-component';

/** Its items stand where their containers say; visitors can't move them yet. */
@RegisterComponent({ model: Layer })
@Component({
  selector: 'korvel-layer',
  imports: [ElementContainerComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @for (item of element.visibleItems; track item.korvelId) {
      <korvel-element-container [element]="item" />
    }
  `,
})
export class LayerComponent extends CollectionComponent<Layer> {}
