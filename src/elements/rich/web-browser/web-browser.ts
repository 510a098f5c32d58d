/*
 * Keeps the current address of a web browser and the addresses behind and ahead of it, and raises
 * triggers when they change. New addresses pass through the setter of currentURL, which completes,
 * checks and records them; backward() and forward() move entries between two stacks without it. A
 * reload empties the address and restores it from a timer, and #address bridges that gap.
 * isFrameElsewhere is set from outside; it lets openUrl() load an address again that the setter
 * would ignore as unchanged.
 */
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { Action } from '../../../core/declaration/action';
import { Asset } from '../../../core/declaration/asset';
import { Parameter } from '../../../core/declaration/parameters';
import { Property } from '../../../core/declaration/property';
import { Trigger } from '../../../core/declaration/trigger';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { WebBrowserSettings } from './web-browser-settings';

/**
 * Merges with the class of the same name and adds types only. A behavior that joins the list in
 * the decorator must be added here as well, or TypeScript won't know its members.
 */
export interface WebBrowserModel extends TapBehavior, GestureDetectedBehavior {}

/** Shows web pages, and keeps their history. */
@Asset({
  name: 'WebBrowser',
  behaviors: [TapBehavior, GestureDetectedBehavior],
  detachContainerType: EPinboardContainerType.Pin,
})
export class WebBrowserModel extends WebBrowserSettings {
  static override readonly className: string = 'WebBrowserModel';

  /** The default opens nothing by itself. */
  @Property({
    displayName: 'Home page',
    description: 'Home page',
    type: String,
    defaultValue: deploymentSettings.homePage,
  })
  _homePage!: string;

  /**
   * Empty before the first address and for a moment during a reload. Writing it directly goes past
   * the whitelist and the history, as #travel() and #showAtOnce() do.
   */
  @Property({
    displayName: 'Current URL',
    description: 'Current URL',
    type: String,
    defaultValue: '',
    readOnly: true,
  })
  _currentURL!: string;

  /**
   * Both arrays are changed in place, because #travel() gets them as arguments. The current
   * address is kept apart and enters one of them when it is left.
   */
  readonly #backHistory: string[] = [];
  readonly #forwardHistory: string[] = [];
  /** For the moment in which the current address is empty. */
  #reload:
    { address: string; timer: ReturnType<typeof setTimeout>; isReported: boolean } | undefined;
  /** Whether a form or a script has led the view's frame away from the current address. */
  isFrameElsewhere = false;

  get homePage(): string {
    return this._homePage;
  }

  /**
   * Stores the home page even when the whitelist refuses to show it. An address that is already
   * current changes nothing, wherever the frame is.
   */
  set homePage(address: string) {
    this._homePage = address;
    this.currentURL = this._homePage;
  }

  get currentURL(): string {
    return this._currentURL;
  }

  set currentURL(given: string | null | undefined) {
    const address = toAddress(given);
    // During a reload, #address is the page being reloaded, so a binding that repeats it then adds
    // no entry to the history.
    if (address === '' || address === this.#address) {
      return;
    }
    if (!this.#isAllowed(address)) {
      this.raiseForbiddenUrlRequested();
      return;
    }
    // At the first address there is nothing to go back to, and an empty entry would be one that
    // #travel() can't show.
    if (this.#address) {
      this.#backHistory.push(this.#address);
    }
    this._currentURL = address;
    // A new address ends the way forward: after a, b and backward(), opening c leaves a behind and
    // nothing ahead.
    this.#forwardHistory.length = 0;
    this.raiseUrlChanged(address);
  }

  /**
   * The trigger methods have empty bodies: a call raises the trigger by way of the decorator,
   * under the name given there.
   */
  @Trigger({
    name: 'BrowsedBack',
    displayName: 'Is browsed back',
    description: 'Raised when the Web browser is navigated backward.',
  })
  raiseBrowsedBack(): void {}

  @Trigger({
    name: 'BrowsedForward',
    displayName: 'Is browsed forward',
    description: 'Raised when the Web browser is navigated forward.',
  })
  raiseBrowsedForward(): void {}

  @Trigger({
    name: 'Reloaded',
    displayName: 'Is reloaded',
    description: 'Raised when a user refreshes the Web browser.',
  })
  raiseReloaded(): void {}

  @Trigger({
    name: 'LinkClicked',
    displayName: 'Link is clicked',
    description: 'Raised when a link has been clicked.',
  })
  raiseLinkClicked(
    @Parameter({ name: 'url', displayName: 'URL', description: 'URL', type: String }) _url: string,
  ): void {}

  @Trigger({
    name: 'UrlChanged',
    displayName: 'URL changed',
    description: 'Raised when the URL has been changed.',
  })
  raiseUrlChanged(
    @Parameter({ name: 'url', displayName: 'URL', description: 'URL', type: String }) _url: string,
  ): void {}

  /**
   * Neither this nor raiseFailedToLoad() is called in this class, which has no frame to watch.
   */
  @Trigger({
    name: 'Loaded',
    displayName: 'Webpage is loaded',
    description: 'Raised when the webpage has been loaded.',
  })
  raiseLoaded(): void {}

  @Trigger({
    name: 'FailedToLoad',
    displayName: 'Website fails to load',
    description: 'Raised when a website fails to load.',
  })
  raiseFailedToLoad(
    @Parameter({ name: 'reason', displayName: 'Reason', description: 'Reason', type: String })
    _reason: string,
  ): void {}

  @Trigger({
    name: 'ForbiddenUrlRequested',
    displayName: 'Detects submission of blacklisted URL',
    description: 'Raised when the user attempts to navigate to a website not in the whitelist.',
  })
  raiseForbiddenUrlRequested(): void {}

  @Action({ displayName: 'Backward', description: 'Go back in the Web browser.' })
  backward(): void {
    // Raised only if there was an entry to go to. UrlChanged isn't raised for such a move, as the
    // setter is not involved.
    if (this.#travel(this.#backHistory, this.#forwardHistory)) {
      this.raiseBrowsedBack();
    }
  }

  @Action({ displayName: 'Forward', description: 'Go forward in the Web browser.' })
  forward(): void {
    if (this.#travel(this.#forwardHistory, this.#backHistory)) {
      this.raiseBrowsedForward();
    }
  }

  @Action({ displayName: 'Open URL', description: 'Open a new URL in the Web browser.' })
  openUrl(
    @Parameter({ name: 'url', displayName: 'URL', description: 'URL', type: String }) url: string,
  ): void {
    // A binding that brings the same address again must not throw the visitor out of a page; a request may.
    const address = toAddress(url);
    // Must be worked out before the assignment below, which changes #address. An address that
    // differs only behind "#" counts too: the frame might merely scroll within the wrong document.
    // For another page, the new address is enough.
    const leadsBack =
      this.isFrameElsewhere && (address === this.#address || isPartOf(this.#address, address));
    this.currentURL = url;
    // Not when the whitelist has refused it.
    if (leadsBack && address === this.#address) {
      // Not reported, so Reloaded stays reserved for reload().
      this.#loadAgain(false);
    }
  }

  @Action({ displayName: 'Reload', description: 'Reload the current page in the Web browser.' })
  reload(): void {
    this.#loadAgain(true);
  }

  @Action({
    displayName: 'Change home page',
    description: 'Replace current content with new content located at a specific URI.',
  })
  changeHomePage(
    @Parameter({
      name: 'homePage',
      displayName: 'Home Page',
      description: 'Home Page',
      type: String,
    })
    homePage: string,
  ): void {
    // Writes the field and not the homePage accessor, which would pass the address on by itself: a
    // refused one would then raise ForbiddenUrlRequested twice.
    this._homePage = homePage;
    this.openUrl(homePage);
  }

  // Experiences refer to the following, but the triggers are never raised and the actions do nothing.

  @Trigger({
    name: 'LoadingStopped',
    displayName: 'Loading is stopped',
    description: 'Raised when a user stops a webpage from loading.',
  })
  raiseLoadingStopped(): void {}

  @Trigger({
    name: 'UnsecureNavigationDetected',
    displayName: 'Security certificate problem is detected',
    description: "Raised when an issue is detected with a website's security certificate.",
  })
  raiseUnsecureNavigationDetected(
    @Parameter({ name: 'reason', displayName: 'Reason', description: 'Reason', type: String })
    _reason: string,
  ): void {}

  @Trigger({
    name: 'KeyboardHidden',
    displayName: 'Keyboard is hidden',
    description: 'Raised when the keyboard is hidden.',
  })
  raiseKeyboardHidden(): void {}

  @Trigger({
    name: 'KeyboardShown',
    displayName: 'Keyboard is shown',
    description: 'Raised when the keyboard becomes visible.',
  })
  raiseKeyboardShown(): void {}

  @Trigger({
    name: 'ForbiddenLinkClick',
    displayName: 'Detects disallowed navigation',
    description:
      "Raised when the 'Allow Navigation' property is set to false and the user clicks a link.",
  })
  raiseForbiddenLinkClick(): void {}

  @Action({ displayName: 'Clear cookies', description: 'Clear the cookies of the Web browser.' })
  clearCookies(): void {}

  @Action({ displayName: 'Stop loading', description: 'Stop the page load in the Web browser.' })
  stopLoading(): void {}

  @Action({
    displayName: 'Hide keyboard',
    description: 'Close the Web browser-associated keyboard.',
  })
  hideKeyboard(): void {}

  @Action({
    displayName: 'Show keyboard',
    description: 'Open the Web browser-associated keyboard.',
  })
  showKeyboard(): void {}

  override dispose(): void {
    // A timer still waiting would change the address of a disposed element and notify about it.
    clearTimeout(this.#reload?.timer);
    super.dispose();
  }

  /** The page that the browser is at, also in the middle of a reload. */
  get #address(): string {
    // An address that is set during a reload wins over the remembered one, so the timer then shows
    // the new page.
    return this._currentURL || (this.#reload?.address ?? '');
  }

  /** Both histories end with the address that is nearest. */
  #travel(towards: string[], away: string[]): boolean {
    const address = towards.pop();
    if (address) {
      // Must come before the assignment, after which #address would be the new page. At b with a
      // behind it, backward() takes a from one stack, puts b on the other and shows a.
      away.push(this.#address);
      this._currentURL = address;
    }
    return address !== undefined;
  }

  /** Takes the frame back to the current address, in a moment without any. */
  #loadAgain(isReported: boolean): void {
    // A second request joins the waiting one. If either is a real reload, Reloaded is raised, and
    // only once.
    if (this.#reload) {
      this.#reload.isReported ||= isReported;
      return;
    }
    const timer = setTimeout(() => {
      // Read before #reload is cleared, since #address falls back on it while the current address
      // is empty.
      const address = this.#address;
      const wasReload = this.#reload?.isReported;
      // Cleared before the trigger is raised, so that a reload asked for from then on begins anew
      // instead of joining one that is over.
      this.#reload = undefined;
      this.#showAtOnce(address);
      if (wasReload) {
        this.raiseReloaded();
      }
    });
    // Remembers the address before the next line empties it. The timer can't run earlier, as this
    // method finishes first.
    this.#reload = { address: this._currentURL, timer, isReported };
    this.#showAtOnce('');
  }

  /** Within one display frame, the two changes of a reload would cancel each other. */
  #showAtOnce(address: string): void {
    this._currentURL = address;
    this.notifyPropertyChanged('currentURL', address, true);
  }

  #isAllowed(address: string): boolean {
    // " a.test; .invalid/b," gives "a.test" and ".invalid/b". Empty pieces must go: every address
    // contains the empty text, so a single trailing comma would allow them all.
    const pieces = (this.navigationWhitelist ?? '')
      .split(/[,;]/)
      .map((piece) => piece.trim())
      .filter(Boolean);
    return pieces.length === 0 || pieces.some((piece) => address.includes(piece));
  }
}

/** Without a scheme it is taken as a secure one. */
function toAddress(given: string | null | undefined): string {
  const text = String(given ?? '');
  return text === '' || /^https?:\/\//i.test(text) ? text : `https://${text}`;
}

/** Given such an address, a frame that shows the page loads nothing: it scrolls. */
export function isPartOf(page: string, address: string): boolean {
  // A page ending in "?ü" and an address ending in "?%C3%BC#part" match. Without a "#" the result
  // is false even for the same page, because the frame would load it again.
  return address.includes('#') && toPage(address) === toPage(page);
}

/** As the browser writes it: with the slash behind a host, and without blanks and umlauts. */
function toPage(address: string): string {
  try {
    return new URL(address).href.split('#')[0];
  } catch {
    // What can't be parsed is compared as it was written, so this never throws.
    return address.split('#')[0];
  }
}
