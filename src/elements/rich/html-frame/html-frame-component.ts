/*
 * Builds one source document from the html and css of an HTMLModel for display in a frame. Changes
 * to either property meet in `#scheduleRebuild`, whose timer replaces `computedSrcDoc` and has the
 * view drawn again. `content` looks after the document inside the frame and is released together
 * with the timer when the subscriptions end.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { SafePipe } from '../../../views/shared/safe-pipe';
import { HTMLModel } from './html-frame';
import { HTMLFrameDocument } from './html-frame-document';

/** Milliseconds after the last change, so that a burst of them makes one document. */
const rebuildDelay = 150;

@RegisterComponent({ model: HTMLModel })
@Component({
  selector: 'korvel-html',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [InteractiveComponentDirective, SafePipe],
  templateUrl: 'html-frame-component.html',
  styles: `
    div {
      transform-origin: top left;
    }

    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: none;
      user-select: text;
    }
  `,
})
export class HTMLComponent extends AssetComponentBase<HTMLModel> {
  isContentInteractive = true;
  protected computedSrcDoc = '';
  protected readonly content: HTMLFrameDocument = new HTMLFrameDocument(this);
  #rebuildTimer: ReturnType<typeof setTimeout> | undefined;

  protected override followElement(element: HTMLModel): void {
    this.subscriptions.watch(element, 'html', () => this.#scheduleRebuild());
    this.subscriptions.watch(element, 'css', () => this.#scheduleRebuild());
    this.subscriptions.add(() => {
      clearTimeout(this.#rebuildTimer);
      this.content.release();
    });
    // The first document takes the same path as later ones, so it too comes only after the delay.
    this.#scheduleRebuild();
  }

  #scheduleRebuild(): void {
    // Each change starts the wait anew: changes at 0, 50 and 100 ms give one document at 250 ms.
    clearTimeout(this.#rebuildTimer);
    this.#rebuildTimer = setTimeout(() => {
      const { css, html } = this.element;
      // The element's css follows the built-in rule, so it can override the size and margin. Null
      // or undefined becomes an empty string, not the word "null" in the page.
      this.computedSrcDoc = `<style>html,body { width:100%; height:100%; margin: 0px } ${css ?? ''}</style>${html ?? ''}`;
      this.changeDetector.detectChanges();
    }, rebuildDelay);
  }
}
