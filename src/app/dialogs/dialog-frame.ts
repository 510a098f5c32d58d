import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import type { DialogAction, DialogRequest } from '../../core/errors/dialog-service';
import { isPresent } from '../../core/utils/is-present';

const okAction: DialogAction = { name: 'OK', displayName: 'OK', isDefaultChoice: true };

/** What all dialogs have around their message. */
@Component({
  selector: 'korvel-dialog-frame',
  template: `
    <h2>{{ request.title }}</h2>
    <div class="body">
      <ng-content />
      @if (hasCode) {
        <p class="code">Code: {{ request.code }}</p>
      }
    </div>
    <div class="actions">
      @for (action of actions; track $index) {
        <button type="button" [class.default]="action.isDefaultChoice" (click)="choose(action)">
          {{ action.displayName }}
        </button>
      }
    </div>
  `,
  styleUrl: './dialog-frame.css',
})
export class DialogFrame {
  protected readonly request = inject<DialogRequest>(DIALOG_DATA);
  protected readonly hasCode = isPresent(this.request.code);
  protected readonly actions = this.request.actions?.length ? this.request.actions : [okAction];
  private readonly reference = inject(DialogRef);

  protected choose({ callback }: DialogAction): void {
    try {
      callback?.();
    } finally {
      this.reference.close();
    }
  }
}
