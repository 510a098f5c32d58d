import { Component } from '@angular/core';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { ScreenPanelComponent } from '../shared/screen-panel-component';

/** Where the player is when no experience plays. It lists none yet: that needs an account. */
@Component({
  selector: 'korvel-dashboard',
  imports: [ScreenPanelComponent],
  template: `
    <korvel-screen-panel>
      <img src="assets/icon.svg" width="64" height="64" alt="" />
      <h1>Korvel Player</h1>
      <p>No experience is playing.</p>
      <p>This version can't sign in or list experiences: play one from the authoring tool.</p>
      <small>Version {{ version }}</small>
    </korvel-screen-panel>
  `,
})
export class DashboardComponent {
  protected readonly version = SystemInfoService.getInstance().getApplicationVersion();
}
