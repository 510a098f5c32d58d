import { DIALOG_DATA } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import type { DialogRequest } from '../../core/errors/dialog-service';
import { DialogFrame } from './dialog-frame';

/** Shows its message as plain text. */
@Component({
  selector: 'error-dialog',
  imports: [DialogFrame],
  template: `
    <korvel-dialog-frame>
      <div class="message">{{ request.message }}</div>
    </korvel-dialog-frame>
  `,
  styles: '.message { white-space: pre-line; }',
})
export class ErrorDialogComponent {
  protected readonly request = inject<DialogRequest>(DIALOG_DATA);
}
