import { computed, signal } from '@angular/core';
import {
  ToastService,
  type ToastReference,
  type ToastRequest,
} from '../../app/toasts/toast-service';
import type { ErrorCode } from '../../core/errors/error-code';
import { I18nService } from '../../core/errors/i18n-service';

const iconSVG = 'assets/login/wifi-off.svg';

/** A toast about the connection that is never shown twice at a time. */
export class Notice {
  readonly isShown = computed(() => this.toast() !== undefined);

  private readonly toast = signal<ToastReference | undefined>(undefined);
  private timer?: ReturnType<typeof setTimeout>;
  private isClosing = false;

  /** Without a duration it stays until it is closed. */
  private constructor(
    private readonly request: ToastRequest,
    private readonly duration?: number,
  ) {}

  static ofBeingOffline(): Notice {
    const toastMessage = '<p><b>You are offline</b>, please check your connection</p>';
    return new Notice({ toastMessage, iconSVG, backgroundColor: '#1e1451' });
  }

  static ofError(code: ErrorCode): Notice {
    const { title, message } = I18nService.getErrorMessages(code);
    const texts = { toastTitle: title, toastMessage: `<p>${message}</p>`, toastErrorCode: code };
    return new Notice(
      { ...texts, iconSVG, backgroundColor: '#B44545' },
      ToastService.DEFAULT_TOAST_TIMEOUT,
    );
  }

  show(): void {
    // A connection may break again before the last notice has slid out.
    if (this.isClosing) {
      this.remove();
    }
    if (this.toast()) {
      return;
    }
    this.toast.set(
      ToastService.createToast({ ...this.request, callbackOnRemoved: () => this.remove() }),
    );
    if (this.duration) {
      this.timer = setTimeout(() => this.close(), this.duration);
    }
  }

  /** Lets it slide out. */
  close(): void {
    this.isClosing = true;
    this.toast()?.instance.closeToast();
  }

  remove(): void {
    clearTimeout(this.timer);
    ToastService.deleteToast(this.toast());
    this.toast.set(undefined);
    this.isClosing = false;
  }
}
