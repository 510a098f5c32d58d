/*
 * Shows a box with the caller's text, a turning ring and a fixed request to wait. The box begins
 * with its top left corner in the middle of the window and is moved back by half of its own size,
 * so it stays centred however long the text is. Its `status` role lets screen readers announce it
 * without taking the focus.
 */
import { Component, input } from '@angular/core';

/** Says in the middle of the window what is being waited for. */
@Component({
  selector: 'korvel-loading-box',
  host: { role: 'status' },
  template: `
    <i>{{ text() }}</i>
    <span class="spinner"></span>
    Please wait
  `,
  styles: `
    :host {
      position: fixed;
      top: 50%;
      left: 50%;
      display: grid;
      justify-items: center;
      gap: 16px;
      box-sizing: border-box;
      /* Else it would be no wider than the half of the window in which it begins. */
      width: max-content;
      max-width: calc(100vw - 24px);
      padding: 24px 32px;
      border-radius: 12px;
      background: #fff;
      color: #1c2733;
      font-family: system-ui, sans-serif;
      text-align: center;
      transform: translate(-50%, -50%);
    }
    .spinner {
      width: 36px;
      height: 36px;
      border: 4px solid #dde3e9;
      border-top-color: #1f3b57;
      border-radius: 50%;
      animation: turn 1s linear infinite;
    }
    @keyframes turn {
      to {
        transform: rotate(1turn);
      }
    }
  `,
})
export class LoadingBoxComponent {
  /**
   * Required: a template that leaves it out doesn't compile, and reading it before it is set
   * throws.
   */
  readonly text = input.required<string>();
}
