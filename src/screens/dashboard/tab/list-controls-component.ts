/*
 * Holds what the template of the list's toolbar works with. The order and the categories are the
 * state of the ExperienceList passed in, which is shared with the parent, while the number of
 * columns comes in as an input and a new one goes out as an event.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import {
  CdkConnectedOverlay,
  CdkOverlayOrigin,
  type ConnectedPosition,
} from '@angular/cdk/overlay';
import { NgTemplateOutlet } from '@angular/common';
import { Component, input, linkedSignal, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatIcon } from '@angular/material/icon';
import { MatSlider, MatSliderThumb } from '@angular/material/slider';
import { categories, type ExperienceList } from './experience-list';

/** The order, the categories and the number of columns of a list. */
@Component({
  selector: 'korvel-list-controls',
  imports: [
    CdkConnectedOverlay,
    CdkOverlayOrigin,
    CdkTrapFocus,
    MatButton,
    MatCheckbox,
    MatIcon,
    MatIconButton,
    MatSlider,
    MatSliderThumb,
    NgTemplateOutlet,
  ],
  templateUrl: './list-controls-component.html',
  styleUrl: './list-controls-component.css',
})
export class ListControlsComponent {
  readonly list = input.required<ExperienceList>();
  readonly columns = input.required<number>();
  readonly maxColumns = input.required<number>();
  /** Whether all of them stand in the menu, for want of room. */
  readonly hideFilterButtons = input.required<boolean>();
  readonly columnsChange = output<number>();

  /**
   * A template sees the members of its class and not the module's imports.
   */
  protected readonly categories = categories;
  /** It closes when its button is replaced. */
  protected readonly isMenuOpen = linkedSignal({
    source: this.hideFilterButtons,
    // The value of the source doesn't matter: any change of it shuts the menu, which can be opened
    // again afterwards.
    computation: () => false,
  });
  /**
   * The menu hangs 8 pixels below its button with their end edges in line. No second position is
   * given to fall back on.
   */
  protected readonly menuPositions: ConnectedPosition[] = [
    { originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top', offsetY: 8 },
  ];
}
