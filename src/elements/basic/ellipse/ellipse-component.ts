/*
 * Draws an Ellipse as one div: the outlined-box directive receives the element with its ellipse
 * flag on, and the background comes from the element's colour through a pipe. The class body is
 * empty because the template needs only the inherited element.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { Ellipse } from './ellipse';

@RegisterComponent({ model: Ellipse })
@Component({
  selector: 'korvel-ellipse',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CssColorPipe, OutlinedBoxDirective],
  template: `
    <div
      class="ellipse"
      [outlinedBox]="element"
      [isEllipse]="true"
      [style.background]="element.backgroundColor | cssColor"
    ></div>
  `,
})
export class EllipseComponent extends AssetComponentBase<Ellipse> {}
