import { Component, input } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { SettingsPageComponent } from './settings-page-component';

@Component({
  selector: 'settings-korvel-only',
  imports: [MatCheckbox],
  template: `
    <h3>Logs</h3>
    <mat-checkbox
      [checked]="showLogs() === true"
      (change)="valueChanged.emit({ field: ESettingName.ShowLogs, value: $event.checked })"
    >
      Display logs panel
    </mat-checkbox>
  `,
  styleUrl: './settings-page.css',
})
export class KorvelOnlySettingsComponent extends SettingsPageComponent {
  readonly showLogs = input<boolean>();
}
