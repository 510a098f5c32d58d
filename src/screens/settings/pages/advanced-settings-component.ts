import { Component, input } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { SettingsPageComponent } from './settings-page-component';

@Component({
  selector: 'settings-advanced',
  imports: [MatCheckbox],
  template: `
    <h3>Snapshots</h3>
    <mat-checkbox
      [checked]="useCastToTakeScreenshot() === true"
      (change)="
        valueChanged.emit({ field: ESettingName.UseCastToTakeScreenshot, value: $event.checked })
      "
    >
      Enable snapshots for Fennick monitoring
    </mat-checkbox>
    <p>If activated, your device will ask you to cast all information displayed on your screen.</p>
  `,
  styleUrl: './settings-page.css',
})
export class AdvancedSettingsComponent extends SettingsPageComponent {
  readonly useCastToTakeScreenshot = input<boolean>();
}
