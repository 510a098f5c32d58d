import { Component } from '@angular/core';

@Component({
  selector: 'korvel-root',
  template: `
    <main>
      <h1>Korvel Player</h1>
      <p>Nothing can be played yet.</p>
    </main>
  `,
})
export class Root {}
