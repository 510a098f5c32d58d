/*
 * Shows a text element by handing it to the shared text subcomponent, and chooses the classes
 * around it from the element's state. One class gives the scroll indicators a positioned box, the
 * other stops selection while swipes are awaited. Without them the wrapper has no box of its own.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ETextOverflow } from '../../../behaviors/text/text-behavior';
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
      [class.scrollable]="isScrollable()"
      [class.swiped]="needsSwipeGestureHandler()"
      [element]="element"
    />
  `,
  styles: `
    :host {
      user-select: text;
    }

    .text {
      display: contents;
    }

    /* Only the scroll indicators need a positioned box. */
    .scrollable {
      display: block;
      position: relative;
      height: 100%;
    }

    /* A swipe would select words, and the next one would drag those. */
    .swiped {
      user-select: none;
    }
  `,
})
export class TextComponent extends AssetComponentBase<Text> {
  /**
   * The template asks again at every check, so a changed `overflow` switches the box without a
   * subscription.
   */
  protected isScrollable(): boolean {
    return this.element.overflow === ETextOverflow.SCROLLBAR;
  }
}
