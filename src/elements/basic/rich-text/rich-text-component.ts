import { ChangeDetectionStrategy, Component, type ElementRef, ViewChild } from '@angular/core';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { RichText } from './rich-text';
import { sanitizeMarkup } from './sanitize-markup';

/** The markup has lengths of its own, so it is laid out in the size of the design and scaled as a whole. */
@RegisterComponent({ model: RichText })
@Component({
  selector: 'korvel-rich-text',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <div
      #content
      class="container"
      [style.width.px]="element.container?.appliedWidth"
      [style.height.px]="element.container?.appliedHeight"
      [style.transform]="'scale(' + experienceService.scale + ')'"
    ></div>
  `,
  styles: `
    :host {
      position: relative;
    }

    .container {
      position: absolute;
      transform-origin: top left;
      user-select: text;
    }
  `,
})
export class RichTextComponent extends AssetComponentBase<RichText> {
  @ViewChild('content', { static: true }) private content!: ElementRef<HTMLElement>;

  protected override followElement(element: RichText): void {
    const applyText = () => {
      this.content.nativeElement.replaceChildren(sanitizeMarkup(element.text ?? ''));
    };
    this.subscriptions.watch(element, 'text', applyText);
    applyText();
  }
}
