/*
 * A static page with a heading, a notice and a version read from a global constant.
 */
import { Component } from '@angular/core';

@Component({
  selector: 'korvel-root',
  template: `
    <main>
      <h1>Korvel Player</h1>
      <p>Nothing can be played yet.</p>
      <p>Version {{ version }}</p>
    </main>
  `,
})
export class Root {
  protected readonly version = KORVEL_VERSION;
}
