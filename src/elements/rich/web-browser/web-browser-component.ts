import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ELoadingState } from '../../../behaviors/shared/enumerations';
import { DesktopShell } from '../../../core/platform/desktop-shell';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { WebBrowserControlsComponent } from '../../../views/controls/web-browser-controls-component';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { SafePipe } from '../../../views/shared/safe-pipe';
import { BrowsedDocument } from './browsed-document';
import { findFramingRefusal } from './embedding-check';
import { WebBrowserModel, isPartOf } from './web-browser';

@RegisterComponent({ model: WebBrowserModel })
@Component({
  selector: 'korvel-web-browser',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [InteractiveComponentDirective, SafePipe, WebBrowserControlsComponent],
  templateUrl: 'web-browser-component.html',
  styleUrl: 'web-browser-component.css',
})
export class WebBrowserComponent extends AssetComponentBase<WebBrowserModel> {
  isContentInteractive = true;
  /** That of the page before, until the outcome of a load is known. */
  protected loadingState: `${ELoadingState}` = ELoadingState.Unloaded;
  protected errorMessage = '';

  readonly #content: BrowsedDocument = new BrowsedDocument(this);
  /** The address that the desktop shell has reported as failed, until the frame is given one again. */
  #errorUrl: string | undefined;
  /** Whether the frame has loaded the current address: whatever it loads next is another page. */
  #hasArrived = false;
  /** The one that has loaded something. Of a page of another origin, it tells nothing. */
  #frame: HTMLIFrameElement | undefined;
  /** The embedding checks under way, oldest first. */
  readonly #checks: AbortController[] = [];

  protected override followElement(browser: WebBrowserModel): void {
    let given = browser.currentURL;
    this.#hasArrived = browser.isFrameElsewhere = false;
    this.subscriptions.watch(browser, 'currentURL', () => {
      if (browser.currentURL !== given) {
        if (!isPartOf(this.#frame?.contentDocument?.URL ?? '', browser.currentURL)) {
          this.#hasArrived = browser.isFrameElsewhere = false;
        }
        given = browser.currentURL;
        this.#errorUrl = undefined;
        this.changeDetector.detectChanges();
      }
    });
    const onShellError = (_event: unknown, address: unknown, description: unknown) => {
      if (address === browser.currentURL) {
        this.#errorUrl = browser.currentURL;
        this.onLoadError(String(description));
      }
    };
    const { channel } = DesktopShell;
    channel?.on('iframe error', onShellError);
    this.subscriptions.add(() => {
      channel?.removeListener('iframe error', onShellError);
      this.#dropChecks();
      this.#content.release();
    });
  }

  protected async onLoad(frame: HTMLIFrameElement): Promise<void> {
    const { currentURL } = this.element;
    if (frame.contentDocument?.URL === 'about:blank' || this.#errorUrl === currentURL) {
      return;
    }
    this.#frame = frame;
    this.element.isFrameElsewhere = this.#hasArrived;
    this.#hasArrived = true;
    // At once: while the check waits for its answer, a link could lead past the whitelist.
    this.#content.takeOver(frame);
    const check = new AbortController();
    this.#checks.push(check);
    const refusal = await findFramingRefusal(currentURL, check.signal);
    if (check.signal.aborted) {
      return;
    }
    this.#dropChecks(this.#checks.indexOf(check) + 1);
    if (refusal) {
      this.#showFailure(refusal, refusal);
    } else {
      this.loadingState = ELoadingState.Loaded;
      this.element.raiseLoaded();
      this.changeDetector.detectChanges();
    }
  }

  protected onLoadError(description = ''): void {
    this.#dropChecks();
    this.#showFailure(
      `This webpage failed to load. Here is the error message: ${description}\nPlease verify that the URL you’ve used is correct.`,
      description,
    );
  }

  #showFailure(message: string, reason: string): void {
    this.loadingState = ELoadingState.Failed;
    this.errorMessage = message;
    this.element.raiseFailedToLoad(reason);
    this.changeDetector.detectChanges();
  }

  /** The slow answer for an earlier page must not overrule what is known of a later one. */
  #dropChecks(count = this.#checks.length): void {
    this.#checks.splice(0, count).forEach((check) => check.abort());
  }
}
