/*
 * Draws a Rectangle as a single div. The directive takes the outline, round corners and shadow
 * from the element, while the template binds only the background, which the pipe turns into CSS.
 * The class adds nothing to its base.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { Rectangle } from './rectangle';

@RegisterComponent({ model: Rectangle })
@Component({
  selector: 'korvel-rectangle',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CssColorPipe, OutlinedBoxDirective],
  template: `
    <div
      class="rectangle"
      [outlinedBox]="element"
      [style.background]="element.backgroundColor | cssColor"
    ></div>
  `,
})
export class RectangleComponent extends AssetComponentBase<Rectangle> {}
