import { EnvironmentService } from '../../../core/environment/environment-service';
import { Platform } from '../../../core/platform/platform';
import type { AssetComponentBase } from '../../../views/base/asset-component-base';
import { FramedDocument } from '../shared/framed-document';
import { ENewTabLinksBehavior } from './web-browser-settings';
import { type WebBrowserModel, isPartOf } from './web-browser';

/** A link as its page wrote it. */
interface Link {
  target: string | null;
  href: string;
  /** Absent unless it leads to a web page. */
  webAddress: string | undefined;
  isWithinPage: boolean;
}

/** Its links are followed by the model, never by the frame, so that history and whitelist apply. */
export class BrowsedDocument extends FramedDocument<AssetComponentBase<WebBrowserModel>> {
  readonly #links = new WeakMap<EventTarget, Link>();

  protected override takeLink(link: Element): void {
    const href = link.getAttribute('href');
    // A link that the page moves is added a second time.
    if (!href || this.#links.has(link)) {
      return;
    }
    const webAddress = toWebAddress(href, link.baseURI);
    const isWithinPage = isPartOf(link.ownerDocument.URL, webAddress ?? '');
    this.#links.set(link, { target: link.getAttribute('target'), href, webAddress, isWithinPage });
    // eslint-disable-next-line no-restricted-syntax -- This web view follows every link that has an address.
    if (webAddress && EnvironmentService.platform === Platform.Tizen) {
      link.setAttribute('target', '_self');
      link.removeAttribute('href');
    } else if (webAddress) {
      link.setAttribute('target', '_blank');
    }
  }

  protected override followDocument(content: Document, page: Window): void {
    const onClick = (click: Event) => this.#onClick(click, page);
    this.subscriptions.listen(page, 'click', onClick, { capture: true });
    // The middle button would open a window, whatever the whitelist says.
    const refuse = (click: Event) => this.#findLink(click)?.webAddress && click.preventDefault();
    this.subscriptions.listen(page, 'auxclick', refuse, { capture: true });
    const observer = new MutationObserver((changes) => {
      for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
        if (node.nodeType === Node.ELEMENT_NODE) {
          this.takeElement(node as Element);
        }
      }
    });
    observer.observe(content.body ?? content, { childList: true, subtree: true });
    this.subscriptions.add(() => observer.disconnect());
  }

  #findLink(click: Event): Link | undefined {
    return click
      .composedPath()
      .map((node) => this.#links.get(node))
      .find(Boolean);
  }

  #onClick(click: Event, page: Window): void {
    const link = this.#findLink(click);
    if (!link) {
      return;
    }
    const browser = this.view.element;
    if (link.webAddress) {
      click.preventDefault();
      if (link.target === '_blank' && browser.openNewTabLinks === ENewTabLinksBehavior.Ignore) {
        return;
      }
      if (browser.allowNavigation && link.webAddress === browser.currentURL && link.isWithinPage) {
        // Nothing changes for the model, but the visitor may have scrolled. A link to "#" is a button.
        if (!link.webAddress.endsWith('#')) {
          page.location.replace(link.webAddress);
        }
      } else if (browser.allowNavigation && link.isWithinPage) {
        // The answer to a form may have the address of the form, which a request would load again.
        browser.currentURL = link.webAddress;
      } else if (browser.allowNavigation) {
        browser.openUrl(link.webAddress);
      }
    }
    browser.raiseLinkClicked(link.href);
  }
}

function toWebAddress(href: string, base: string): string | undefined {
  try {
    const address = new URL(href, base).href;
    return /^https?:/.test(address) ? address : undefined;
  } catch {
    // It is no address.
    return undefined;
  }
}
