import { Component, inject, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { EnvironmentService } from '../../core/environment/environment-service';
import { PlayerEnvironment } from '../../core/environment/player-environment';
import { EnvironmentSwitchService } from './environment-switch-service';

/** Lies over the login screen or the dashboard, whose theme it takes. */
@Component({
  selector: 'korvel-environment-switch',
  imports: [MatIcon, MatRadioButton, MatRadioGroup, MatSlideToggle],
  templateUrl: './environment-switch-component.html',
  styleUrl: './environment-switch-component.css',
  host: { class: 'korvel-screen screen-sheet' },
})
export class EnvironmentSwitchComponent {
  protected readonly service = inject(EnvironmentSwitchService);
  protected readonly currentEnvironment = signal(EnvironmentService.environment);
  protected readonly descriptions = new Map([
    [PlayerEnvironment.Production, 'Production'],
    [PlayerEnvironment.Integration, 'Integration'],
    [PlayerEnvironment.Development, 'Development'],
  ]);
  protected readonly choices = [...this.descriptions.keys()];

  protected choose(environment: PlayerEnvironment): void {
    this.currentEnvironment.set(environment);
    this.service.switchTo(environment);
  }
}
