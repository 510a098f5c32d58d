import { Component, computed, input, signal } from '@angular/core';
import { LoggerService } from '../../../core/logging/logger-service';
import { SystemInfoService } from '../../../core/platform/system-info-service';

@Component({
  selector: 'settings-general',
  template: `
    @if (nickname() && nickname() !== deviceName()) {
      <h3>Nickname</h3>
      <p>{{ nickname() }}</p>
    }
    <h3>Device name</h3>
    <p>{{ deviceName() }}</p>
    <h3>Tags</h3>
    @if (tags()?.length) {
      <ul>
        @for (tag of tags(); track $index) {
          <li>{{ tag }}</li>
        }
      </ul>
    } @else {
      <p>None</p>
    }
    <h3>Datapoint processing</h3>
    <p>{{ isProcessing() ? 'On' : 'Off' }}</p>
  `,
  styleUrl: './settings-page.css',
})
export class GeneralSettingsComponent {
  readonly nickname = input<string>();
  readonly tags = input<string[]>();
  readonly datapointProcessing = input<boolean | string>();

  protected readonly deviceName = signal('');
  protected readonly isProcessing = computed(() => String(this.datapointProcessing()) === 'true');

  constructor() {
    SystemInfoService.getInstance()
      .getDeviceName()
      .then((name) => this.deviceName.set(name))
      .catch((failure: unknown) => {
        LoggerService.error('settings', 'Fail to get the device name', failure);
      });
  }
}
