/*
 * Draws two buttons and passes their clicks on through outputs, so the view that holds the bar
 * decides what moves. Showing, hiding and styling come from the base classes; added here are the
 * direction of the panel and one icon.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Output } from '@angular/core';
import { ControlsComponent, type StyledElement } from './controls-component';

/** Each type has its own name for the way it runs. */
interface Navigated {
  /**
   * All are optional because an element has only those of its own type. One that is undefined
   * counts as not vertical, or as not disabled.
   */
  collectionOrientation?: string;
  animationDirection?: string;
  documentOrientation?: string;
  isPreviousDisabled?: boolean;
  isNextDisabled?: boolean;
}

/** The "previous" and "next" buttons of collections and documents. What they do is up to the view. */
@Component({
  selector: 'korvel-indexable-controls',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (element.container?.containerContentRelation !== 'ContainerExclusive') {
      <div #buttonDiv class="bar">
        @if (buttonsDisplayed) {
          <div class="panel" [class.vertical]="isVertical">
            <button
              class="previous"
              aria-label="Previous"
              [disabled]="!isInteractive || element.isPreviousDisabled"
              (click)="emitClick($event, previous)"
            ></button>
            <button
              class="next"
              aria-label="Next"
              [disabled]="!isInteractive || element.isNextDisabled"
              (click)="emitClick($event, next)"
            ></button>
          </div>
        }
      </div>
    }
  `,
  styleUrls: ['./controls.css', './indexable-controls-component.css'],
})
export class IndexableControlsComponent extends ControlsComponent<StyledElement & Navigated> {
  @Output() readonly previous = new EventEmitter<void>();
  @Output() readonly next = new EventEmitter<void>();

  /**
   * One vertical value is enough: an animationDirection of BottomToTop stacks the buttons even
   * when both orientations are undefined. Without any match the panel stays horizontal.
   */
  protected get isVertical(): boolean {
    const { collectionOrientation, animationDirection, documentOrientation } = this.element;
    return (
      collectionOrientation === 'Vertical' ||
      documentOrientation === 'Vertical' ||
      animationDirection === 'TopToBottom' ||
      animationDirection === 'BottomToTop'
    );
  }

  protected override followElement(): void {
    // Keeps the five common look properties, which this override would otherwise drop.
    super.followElement();
    this.followStyle(this.element, ['navigationIcon']);
  }
}
