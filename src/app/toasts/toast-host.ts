/*
 * Creates and deletes toasts on behalf of the static functions of the service, which are unset
 * until this directive is constructed. Its own list keeps the order of the toasts, and the
 * position of each follows from the measured heights of the older ones.
 */
import { Directive, inject, ViewContainerRef } from '@angular/core';
import { isPresent } from '../../core/utils/is-present';
import { ToastComponent } from './toast-component';
import { ToastService, type ToastReference, type ToastRequest } from './toast-service';

const distanceFromWindow = 50;
const distanceBetweenToasts = 15;

/** The place in the page where toasts are put; stacks them from the bottom of the window. */
@Directive({ selector: 'ng-template[toast-host]' })
export class ToastHost {
  /** The toasts shown, the oldest first. */
  private readonly toastComponents: ToastReference[] = [];
  private readonly container = inject(ViewContainerRef);

  constructor() {
    ToastService.createToast = (request) => this.createToast(request);
    ToastService.deleteToast = (toast) => {
      this.deleteToast(toast);
    };
  }

  private createToast(request: ToastRequest): ToastReference {
    const toast = this.container.createComponent(ToastComponent);
    toast.setInput('toastTitle', request.toastTitle);
    toast.setInput('toastMessage', request.toastMessage);
    toast.setInput('iconSVG', request.iconSVG);
    toast.setInput('backgroundColor', request.backgroundColor);
    toast.setInput('toastErrorCode', request.toastErrorCode?.toString());
    toast.setInput('callbackOnRemoved', request.callbackOnRemoved);
    // Worked out before the toast joins the list, or it would count its own height.
    toast.setInput('bottomPosition', getBottomAbove(this.toastComponents));
    this.toastComponents.push(toast);
    // The next toast is placed by the height that this one has on the page.
    toast.changeDetectorRef.detectChanges();
    return toast;
  }

  private deleteToast(toast: ToastReference | null | undefined): void {
    if (!isPresent(toast)) {
      return;
    }
    const position = this.toastComponents.indexOf(toast);
    if (position >= 0) {
      this.toastComponents.splice(position, 1);
    }
    // A toast that was deleted before is found neither here nor in the list, so deleting it twice
    // does nothing.
    const place = this.container.indexOf(toast.hostView);
    if (place >= 0) {
      this.container.remove(place);
      this.toastComponents.forEach((remaining, index) => {
        // Only older toasts count, so those below the gap stay and those above it move down.
        remaining.setInput('bottomPosition', getBottomAbove(this.toastComponents.slice(0, index)));
      });
    }
  }
}

/**
 * Above toasts of 40 and 60 pixels the bottom is 50 + 40 + 15 + 60 + 15 = 180; without toasts it
 * is 50.
 */
function getBottomAbove(toasts: ToastReference[]): number {
  return toasts.reduce((bottom, toast) => {
    const { offsetHeight } = toast.location.nativeElement as HTMLElement;
    return bottom + offsetHeight + distanceBetweenToasts;
  }, distanceFromWindow);
}
