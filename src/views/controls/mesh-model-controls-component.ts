/*
 * Draws one button that reports its click through an output. The host lets pointer events through
 * to what lies beneath, and the button takes them back for itself while the container is
 * interactive.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Output } from '@angular/core';
import { ControlsComponent } from './controls-component';

/** The bar of 3D models. Only its button takes touches; the rest of it turns the model. */
@Component({
  selector: 'korvel-mesh-model-controls',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (element.container?.containerContentRelation !== 'ContainerExclusive') {
      <div #buttonDiv class="bar">
        @if (buttonsDisplayed) {
          <div class="panel">
            <button
              aria-label="Reset"
              [style.pointer-events]="isInteractive ? 'auto' : 'none'"
              (click)="emitClick($event, resetCamera)"
            ></button>
          </div>
        }
      </div>
    }
  `,
  styleUrl: 'controls.css',
  styles: `
    :host {
      pointer-events: none;
    }

    button {
      --icon: var(--reset-button-icon, url(icons/reset.svg));

      width: 9em;
      height: 100%;
    }
  `,
})
export class MeshModelControlsComponent extends ControlsComponent {
  @Output() readonly resetCamera = new EventEmitter<void>();

  protected override followElement(): void {
    super.followElement();
    // Written as --reset-button-icon, which the button rule above reads. A null value removes it
    // from the host, so an outer value or else icons/reset.svg is drawn.
    this.followStyle(this.element, ['resetButtonIcon']);
  }
}
