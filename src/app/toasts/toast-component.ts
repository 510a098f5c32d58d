/*
 * Draws one toast from its inputs and plays its closing. The button and outside callers both go
 * through `closeToast`, which sets a class at once and calls the callback after a delay. The
 * component doesn't remove itself: that is left to the callback.
 */
import { Component, DestroyRef, inject, input, signal } from '@angular/core';

const closingDuration = 400;

@Component({
  selector: 'korvel-toast',
  template: `
    @if (iconSVG()) {
      <img [src]="iconSVG()" alt="" />
    }
    @if (toastTitle()) {
      <strong>{{ toastTitle() }}</strong>
    }
    <div class="message" [innerHTML]="toastMessage()"></div>
    @if (toastErrorCode()) {
      <small>Code: {{ toastErrorCode() }}</small>
    }
    <button type="button" aria-label="Close" (click)="closeToast()">
      <svg viewBox="0 0 24 24" aria-hidden="true"><path d="M6 6l12 12M18 6L6 18" /></svg>
    </button>
  `,
  styleUrl: './toast-component.css',
  host: {
    role: 'alert',
    '[class.titled]': 'toastTitle()',
    '[class.closing]': 'isClosing()',
    '[style.background-color]': 'backgroundColor()',
    '[style.bottom.px]': 'bottomPosition()',
  },
})
export class ToastComponent {
  readonly toastTitle = input<string>();
  readonly toastMessage = input('');
  readonly iconSVG = input<string>();
  readonly backgroundColor = input<string>();
  readonly toastErrorCode = input<string>();
  readonly callbackOnRemoved = input<() => void>();
  /** The distance from the bottom of the window. */
  readonly bottomPosition = input(0);

  protected readonly isClosing = signal(false);
  private closingTimer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // A toast that is destroyed while it closes must not call its callback afterwards.
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.closingTimer);
    });
  }

  closeToast(): void {
    this.isClosing.set(true);
    // The first timer is kept, so a second click neither prolongs the closing nor calls the
    // callback twice.
    this.closingTimer ??= setTimeout(() => this.callbackOnRemoved()?.(), closingDuration);
  }
}
