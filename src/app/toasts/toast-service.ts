import type { ComponentRef } from '@angular/core';
import type { ToastComponent } from './toast-component';

export interface ToastRequest {
  toastTitle?: string;
  /** HTML. */
  toastMessage: string;
  /** The address of a picture. */
  iconSVG?: string;
  backgroundColor: string;
  toastErrorCode?: number;
  /** Called once the toast has closed; deletes it, as a rule. */
  callbackOnRemoved?: () => void;
}

export type ToastReference = ComponentRef<ToastComponent>;

/**
 * Small notices at the bottom of the window. None closes by itself: whoever shows one for a while closes it
 * with the `closeToast` of its instance.
 */
export class ToastService {
  /** How long a toast stays that goes by itself, in milliseconds. */
  static readonly DEFAULT_TOAST_TIMEOUT = 10_000;

  /** Both are installed by the root of all views. */
  static createToast: (request: ToastRequest) => ToastReference;
  static deleteToast: (toast: ToastReference | null | undefined) => void;
}
