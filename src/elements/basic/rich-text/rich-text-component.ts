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
      [class.unselectable]="needsSwipeGestureHandler()"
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

    .unselectable {
      user-select: none;
    }
  `,
})
export class RichTextComponent extends AssetComponentBase<RichText> {
  @ViewChild('content', { static: true }) private content!: ElementRef<HTMLElement>;

  protected override followElement(element: RichText): void {
    const applyText = () => {
      this.content.nativeElement.replaceChildren(confineStyles(sanitizeMarkup(element.text ?? '')));
    };
    this.subscriptions.watch(element, 'text', applyText);
    applyText();
    this.subscriptions.listen(this.content.nativeElement, 'mousedown', (press) => {
      // With the focus, the next Enter would follow the link again.
      if (press.composedPath().some((node) => node instanceof HTMLAnchorElement)) {
        press.preventDefault();
      }
    });
    if (this.needsSwipeGestureHandler()) {
      // The browser's own drag of a link or a picture would end the swipe.
      this.subscriptions.listen(this.content.nativeElement, 'dragstart', (event) =>
        event.preventDefault(),
      );
    }
  }
}

/** No rule reaches out of a shadow tree. Its host is a box of its own, since rules can reach that. */
function confineStyles(content: DocumentFragment): Node {
  if (!content.querySelector('style')) {
    return content;
  }
  const host = document.createElement('div');
  host.style.height = '100%';
  host.attachShadow({ mode: 'open' }).append(content);
  return host;
}
