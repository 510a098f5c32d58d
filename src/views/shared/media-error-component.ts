/*
 * Fills the room it is given with a dashed box, in which the picture may shrink to nothing so that
 * the name below keeps its place.
 */
import { Component, Input } from '@angular/core';

/** Stands in for a medium that cannot be loaded. */
@Component({
  selector: 'media-error',
  template: `
    <img src="assets/images/missing-file.png" alt="" draggable="false" />
    <span> Can't find {{ assetName }} </span>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      box-sizing: border-box;
      width: 100%;
      height: 100%;
      padding: 5px;
      overflow: hidden;
      border: 1px dashed #565656;
      background: white;
      color: #53616f;
      font-size: 14px;
      text-align: center;
    }

    img {
      max-width: 100%;
      min-height: 0;
      object-fit: contain;
    }
  `,
})
export class MediaErrorComponent {
  /**
   * While this is empty, the line reads just "Can't find".
   */
  @Input() assetName = '';
}
