import { Component, computed, input } from '@angular/core';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { EExitPreference, ELaunchPreference } from '../../../core/settings/setting-names';

@Component({
  selector: 'settings-launch-exit',
  template: `
    @if (isKiosk) {
      <h3>Kiosk Mode</h3>
      <p>Activated</p>
    } @else {
      <h3>Automatic Player Launch</h3>
      <p>{{ automaticLaunch() === true ? 'Activate' : 'Deactivate' }} Automatic Player Launch</p>
      <h3>Player Launch Preference</h3>
      <p>
        {{ launchesLast() ? 'Run the last opened experience' : 'Display the Experiences panel' }}
      </p>
      <h3>Player Exit Preference</h3>
      <p>{{ exitsToPanel() ? 'Return to the Experiences panel' : 'Close Player' }}</p>
      <h3>Player Crash Preference</h3>
      <p>{{ restartAfterCrash() === true ? 'Attempt a restart' : 'Do nothing' }}</p>
    }
  `,
  styleUrl: './settings-page.css',
})
export class LaunchExitSettingsComponent {
  readonly automaticLaunch = input<boolean>();
  readonly launchPreference = input<ELaunchPreference>();
  readonly exitPreference = input<EExitPreference>();
  readonly restartAfterCrash = input<boolean>();

  protected readonly isKiosk = EnvironmentService.isKiosk;
  protected readonly launchesLast = computed(
    () => this.launchPreference() === ELaunchPreference.LastXP,
  );
  protected readonly exitsToPanel = computed(
    () =>
      EnvironmentService.traits.closesAfterExperience === 'never' ||
      this.exitPreference() === EExitPreference.Panel,
  );
}
