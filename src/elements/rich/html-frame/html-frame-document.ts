/*
 * Takes over links, initial focus and taps in the document of an HTML frame. `takeLink` records
 * each link in `#links`, and `isTap` looks up the click's target there, so a click on the link
 * itself is reported as a link and not as a tap.
 */
import type { AssetComponentBase } from '../../../views/base/asset-component-base';
import { FramedDocument } from '../shared/framed-document';
import type { HTMLModel } from './html-frame';

/** Its links lead nowhere: the experience decides what they do. */
export class HTMLFrameDocument extends FramedDocument<AssetComponentBase<HTMLModel>> {
  readonly #links = new WeakSet<EventTarget>();

  protected override get scale(): number {
    return this.view.experienceService.scale;
  }

  protected override takeLink(link: Element): void {
    this.#links.add(link);
    link.setAttribute('target', '_blank');
    this.subscriptions.listen(link, 'click', (click) => {
      click.stopImmediatePropagation();
      click.preventDefault();
      // A span inside a link has no address of its own, so the link's is reported.
      this.view.element.raiseLinkClicked(addressOf(click.target) || addressOf(link));
    });
  }

  protected override followDocument(content: Document): void {
    const field = content.querySelector<HTMLElement>('input[autofocus], textarea[autofocus]');
    // Also gets null when no field asks for focus.
    this.beginEdit(field);
    field?.focus();
  }

  /** A picture inside a link is tapped; the link's own text is not. */
  protected override isTap({ target }: MouseEvent): boolean {
    return !target || !this.#links.has(target);
  }
}

function addressOf(node: EventTarget | null): string {
  const { href } = (node ?? {}) as { href?: string | SVGAnimatedString };
  // SVG links hold their address in an object, whose `baseVal` is the string; HTML links give the
  // string directly.
  return (typeof href === 'object' ? href.baseVal : href) ?? '';
}
