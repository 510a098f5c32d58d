import { Dialog } from '@angular/cdk/dialog';
import { createNoopScrollStrategy } from '@angular/cdk/overlay';
import type { Injector, Type } from '@angular/core';
import type { DialogRequest } from '../../core/errors/dialog-service';
import { LoggerService } from '../../core/logging/logger-service';
import { ErrorDialogComponent } from './error-dialog-component';
import { HtmlErrorDialogComponent } from './html-error-dialog-component';

/** A visitor closes a dialog only by its buttons: whoever asked for it relies on an answer. */
export function openDialog(injector: Injector, request: DialogRequest): void {
  const component: Type<unknown> = request.isHtml ? HtmlErrorDialogComponent : ErrorDialogComponent;
  const reference = injector.get(Dialog).open(component, {
    data: request,
    role: 'alertdialog',
    ariaLabel: request.title,
    // A link in the message would otherwise come first, and the Enter key would open it.
    autoFocus: '.actions button',
    disableClose: true,
    closeOnNavigation: false,
    scrollStrategy: createNoopScrollStrategy(),
  });
  const withdraw = () => reference.close();
  request.signal?.addEventListener('abort', withdraw);
  reference.closed.subscribe(() => {
    request.signal?.removeEventListener('abort', withdraw);
    LoggerService.info('player', `Dialog '${request.title}' has been closed.`);
    request.onClose?.();
  });
}
