import { DestroyRef, inject } from '@angular/core';
import { arrivedFiles } from '../../core/resources/arrived-files';

/**
 * Loads a medium again, at the same address, when a later download has brought the file that was missing.
 * Made while its view is built, it ends with that view.
 */
export class LateFile {
  #end = () => {};

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.stopWaiting();
    });
  }

  waitFor(medium: HTMLElement): void {
    const source = medium.getAttribute('src') ?? '';
    // A film's also names the moment that it shows first.
    const [address] = source.split('#', 1);
    this.await(address, () => {
      if (medium.getAttribute('src') === source) {
        medium.setAttribute('src', source);
      }
    });
  }

  /** For media that are not simply given their address anew. */
  await(address: string, load: () => void): void {
    this.stopWaiting();
    const onArrived = () => {
      this.stopWaiting();
      load();
    };
    arrivedFiles.add(address, onArrived);
    this.#end = () => {
      arrivedFiles.removeAll(address, onArrived);
    };
  }

  /** Once the medium shows, it is left alone. */
  stopWaiting(): void {
    this.#end();
  }
}
