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
  template: `
    <korvel-text-subcomponent
      class="text"
      [class.swiped]="needsSwipeGestureHandler()"
      [element]="element"
    />
  `,
  styles: `
    :host {
      position: relative;
      user-select: text;
    }

    /* A swipe would select words, and the next one would drag those. */
    .swiped {
      user-select: none;
    }
  `,
})
export class TextComponent extends AssetComponentBase<Text> {}
