import { Component } from '@angular/core';
import { SystemInfoService } from '../../core/platform/system-info-service';

/** Where the player is when no experience plays. It lists none yet: that needs an account. */
@Component({
  selector: 'korvel-dashboard',
  template: `
    <main>
      <img src="assets/icon.svg" width="64" height="64" alt="" />
      <h1>Korvel Player</h1>
      <p>No experience is playing.</p>
      <p>This version can't sign in or list experiences: play one from the authoring tool.</p>
      <small>Version {{ version }}</small>
    </main>
  `,
  styles: `
    main {
      display: grid;
      height: 100vh;
      padding: 0 24px;
      place-content: center;
      justify-items: center;
      gap: 12px;
      background: #f4f6f8;
      color: #1c2733;
      font-family: system-ui, sans-serif;
      text-align: center;
    }
    h1,
    p {
      margin: 0;
    }
    small {
      color: #667380;
    }
  `,
})
export class DashboardComponent {
  protected readonly version = SystemInfoService.getInstance().getApplicationVersion();
}
