import { Component, input } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { SettingsPageComponent } from './settings-page-component';

@Component({
  selector: 'settings-keyboard',
  imports: [MatCheckbox],
  template: `
    <h3>Keyboard</h3>
    @if (hasChoice) {
      <mat-checkbox
        [checked]="keyboard() === true"
        (change)="valueChanged.emit({ field: ESettingName.Keyboard, value: $event.checked })"
      >
        Enable Korvel virtual keyboard
      </mat-checkbox>
    } @else {
      <p>Use native OS keyboard</p>
    }
  `,
  styleUrl: './settings-page.css',
})
export class KeyboardSettingsComponent extends SettingsPageComponent {
  readonly keyboard = input<boolean>();

  protected readonly hasChoice = EnvironmentService.traits.hasKeyboardChoice;
}
