/*
 * Draws a scene as a background box that holds one container view for each visible item. The scene
 * itself is the owner of the background. Items are tracked by korvelId, so an item keeps its view
 * when others come, go or change places.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Scene } from '../../runtime/experience/scene';
import { CollectionComponent } from '../base/collection-component';
import { RegisterComponent } from '../base/component-registry';
import { ElementContainerComponent } from '../base/element-container-component';
import { BackgroundComponent } from './background-component';

@RegisterComponent({ model: Scene })
@Component({
  selector: 'korvel-scene',
  imports: [BackgroundComponent, ElementContainerComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <korvel-background class="scene" [owner]="element">
      @for (item of element.visibleItems; track item.korvelId) {
        <korvel-element-container [element]="item" />
      }
    </korvel-background>
  `,
})
export class SceneComponent extends CollectionComponent<Scene> {}
