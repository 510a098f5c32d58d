import { Component } from '@angular/core';

@Component({
  selector: 'korvel-player',
  template: `
    <main>
      <h1>Korvel Player</h1>
      <p>Nothing can be played yet.</p>
      <p>Version {{ version }}</p>
    </main>
  `,
})
export class PlayerComponent {
  protected readonly version = KORVEL_VERSION;
}
