import { Component, DestroyRef, inject, output, ViewEncapsulation } from '@angular/core';
import { PhoneShell } from '../../app/platforms/phone/phone-shell';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { ignoreStrayPresses } from './stray-presses';

/** The background and the panel of a screen, which lays out its content as a column. Brings the theme. */
@Component({
  selector: 'korvel-screen-panel',
  template: '<main><ng-content /></main>',
  styleUrls: ['./screen-theme.scss', './screen-panel-component.css'],
  encapsulation: ViewEncapsulation.None,
  host: {
    class: 'korvel-screen',
    // In a style sheet the build would look for the picture among the sources.
    style: 'background-image: url(assets/screens-background.svg)',
    '(document:keydown)': 'onKeyDown($event)',
  },
})
export class ScreenPanelComponent {
  /** Escape was pressed outside of any field, where that ends the player. */
  readonly closeRequested = output();

  constructor() {
    ignoreStrayPresses();
    if (EnvironmentService.traits.hasBackButton) {
      PhoneShell.application?.addListener('backButton', minimize);
      inject(DestroyRef).onDestroy(() => PhoneShell.application?.removeAllListeners());
    }
  }

  protected onKeyDown({ key, defaultPrevented }: KeyboardEvent): void {
    // An open menu takes the key for itself.
    if (
      key === 'Escape' &&
      !defaultPrevented &&
      EnvironmentService.traits.endsWithWindow &&
      !document.activeElement?.matches('input, textarea')
    ) {
      this.closeRequested.emit();
    }
  }
}

function minimize(): void {
  PhoneShell.application?.minimizeApp().catch((failure: unknown) => {
    LoggerService.error('player', 'Fail to minimize application.', failure);
  });
}
