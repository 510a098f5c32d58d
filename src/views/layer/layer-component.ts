/*
 * Draws the visible items of a layer, each in a pinboard container, without a box around them all.
 * As in a group, the stack settles the page order before the levels are read.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Layer } from '../../runtime/containers/layer';
import { CollectionComponent } from '../base/collection-component';
import { RegisterComponent } from '../base/component-registry';
import { PinboardContainerComponent } from '../pinboard/pinboard-container-component';
import { ItemStack } from './item-stack';

@RegisterComponent({ model: Layer })
@Component({
  selector: 'korvel-layer',
  imports: [PinboardContainerComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @for (item of stack.arrange(element.visibleItems); track item.korvelId) {
      <korvel-pinboard-container [element]="item" [style.z-index]="stack.levelOf(item)" />
    }
  `,
})
export class LayerComponent extends CollectionComponent<Layer> {
  /**
   * One for each view, as it remembers which items this view has drawn.
   */
  protected readonly stack = new ItemStack();
}
