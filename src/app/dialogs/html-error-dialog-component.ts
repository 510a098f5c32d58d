import { DIALOG_DATA } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import type { DialogRequest } from '../../core/errors/dialog-service';
import { DialogFrame } from './dialog-frame';

/** Shows its message as HTML, without what could run. */
@Component({
  selector: 'error-html-dialog',
  imports: [DialogFrame],
  template: `
    <korvel-dialog-frame>
      <div [innerHTML]="request.message"></div>
    </korvel-dialog-frame>
  `,
})
export class HtmlErrorDialogComponent {
  protected readonly request = inject<DialogRequest>(DIALOG_DATA);
}
