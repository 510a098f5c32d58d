import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { TextSubcomponentComponent } from '../../../views/shared/text/text-subcomponent-component';
import { Text } from './text';

@RegisterComponent({ model: Text })
@Component({
  selector: 'korvel-text',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [TextSubcomponentComponent],
  template: '<korvel-text-subcomponent class="text" [element]="element" />',
  styles: `
    :host {
      position: relative;
      user-select: text;
    }
  `,
})
export class TextComponent extends AssetComponentBase<Text> {}
