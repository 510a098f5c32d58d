import { Dialog } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { DialogService } from '../core/errors/dialog-service';
import { openDialog } from './dialogs/open-dialog';
import { ToastHost } from './toasts/toast-host';

/** The root of all views. It lives as long as the page. */
@Component({
  selector: 'korvel-root',
  imports: [RouterOutlet, ToastHost],
  template: `
    <router-outlet />
    <ng-template toast-host />
  `,
})
export class AppComponent {
  constructor() {
    const dialog = inject(Dialog);
    DialogService.dialogHandler = (request) => {
      openDialog(dialog, request);
    };
  }
}
