/*
 * Shows the device's name, the application's version, the account's mail address and the legal
 * notice in a dialog. The version and the notice are read while the fields are set up, so they are
 * there from the first rendering. The name and the address start empty and are filled by an
 * asynchronous read that the constructor starts.
 */
import { DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { LEGAL_NOTICE_TEXT } from '../../app/legal-notice';
import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import { LoggerService } from '../../core/logging/logger-service';
import { SystemInfoService } from '../../core/platform/system-info-service';

@Component({
  selector: 'about',
  imports: [MatIcon, MatIconButton],
  template: `
    <header>
      <img src="assets/korvel-player-logo.svg" alt="Korvel Player" />
      <button matIconButton type="button" aria-label="Close" (click)="close()">
        <mat-icon>close</mat-icon>
      </button>
    </header>
    <div class="body">
      <h2><mat-icon>info_outline</mat-icon>About Player</h2>
      <p class="name">{{ playerName() }}</p>
      <p>Version {{ version }}</p>
      <p>{{ email() }}</p>
      <small>{{ legalNotice }}</small>
    </div>
  `,
  styleUrl: './about-panel-component.css',
  host: { class: 'screen-sheet' },
})
export class AboutPanelComponent {
  protected readonly playerName = signal('');
  protected readonly version = SystemInfoService.getInstance().getApplicationVersion();
  protected readonly email = signal('');
  protected readonly legalNotice = LEGAL_NOTICE_TEXT;

  private readonly dialog = inject(DialogRef);

  constructor() {
    // A constructor cannot await, so a failure has to be caught here or it would end as an
    // unhandled rejection. The panel stays open with whatever had been set before.
    this.identify().catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to identify the player.', failure);
    });
  }

  protected close(): void {
    this.dialog.close();
  }

  private async identify(): Promise<void> {
    // The name is set before the account is asked for, so it stays visible when that second read
    // fails. If reading the name fails, the account is not asked for at all.
    this.playerName.set(await SystemInfoService.getInstance().getDeviceName());
    this.email.set((await VexaCommunicationService.getAccountInfo())?.userMail ?? '');
  }
}
