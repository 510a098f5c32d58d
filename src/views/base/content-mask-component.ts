import { Component } from '@angular/core';

/** Covers an element's content and takes every pointer event in its place. */
@Component({
  selector: 'korvel-content-mask',
  host: { class: 'mask' },
  template: '',
  styles: `
    :host {
      position: absolute;
      inset: 0;
      pointer-events: auto;
    }
  `,
})
export class ContentMaskComponent {}
