import type { Dialog } from '@angular/cdk/dialog';
import { createNoopScrollStrategy } from '@angular/cdk/overlay';
import type { Type } from '@angular/core';
import type { DialogRequest } from '../../core/errors/dialog-service';
import { LoggerService } from '../../core/logging/logger-service';
import { ErrorDialogComponent } from './error-dialog-component';
import { HtmlErrorDialogComponent } from './html-error-dialog-component';

/** Only its buttons close a dialog: whoever asked for it relies on an answer. */
export function openDialog(dialog: Dialog, request: DialogRequest): void {
  const component: Type<unknown> = request.isHtml ? HtmlErrorDialogComponent : ErrorDialogComponent;
  const reference = dialog.open(component, {
    data: request,
    role: 'alertdialog',
    ariaLabel: request.title,
    // A link in the message would otherwise come first, and the Enter key would open it.
    autoFocus: '.actions button',
    disableClose: true,
    closeOnNavigation: false,
    scrollStrategy: createNoopScrollStrategy(),
  });
  reference.closed.subscribe(() => {
    LoggerService.info('player', `Dialog '${request.title}' has been closed.`);
    request.onClose?.();
  });
}
