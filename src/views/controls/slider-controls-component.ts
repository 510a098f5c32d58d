/*
 * Turns presses and drags along a track into numbers. A press goes to PressedPointers, whose
 * callbacks pass moves and some releases to #follow, which emits change. The component doesn't set
 * value itself, so the thumb moves only once the owner has put the new number into that input.
 */
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  EventEmitter,
  Input,
  type OnDestroy,
  Output,
  inject,
} from '@angular/core';
import { PressedPointers } from '../gestures/pressed-pointers';
import { preventClickOfMoved } from '../gestures/presses';

@Component({
  selector: 'korvel-slider-controls',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <div class="slider" (pointerdown)="onPointerDown($event)">
      <div class="track"></div>
      <div class="track filled" [style.width.%]="percent"></div>
      <div class="thumb" [style.left.%]="percent"></div>
    </div>
  `,
  styleUrl: 'slider-controls-component.css',
})
export class SliderControlsComponent implements OnDestroy {
  @Input() value = 0;
  @Input() min = 0;
  @Input() max = 100;
  @Output() readonly change = new EventEmitter<number>();

  readonly #changeDetector = inject(ChangeDetectorRef);
  readonly #pointer = new PressedPointers(
    (move) => {
      preventClickOfMoved(move);
      this.#follow(move);
    },
    (end) => {
      // A finger slips as it is lifted, so only its tap counts.
      if (end.type === 'pointerup' && (end.pointerType === 'mouse' || !this.#hasMoved)) {
        this.#follow(end);
      }
    },
  );
  #box: HTMLElement | undefined;
  #hasMoved = false;

  protected get percent(): number {
    // The track stands for 0 to max, whatever min is: a value of 30 with a max of 50 fills 60
    // percent.
    return this.max > 0 ? (100 * this.value) / this.max : 0;
  }

  ngOnDestroy(): void {
    this.#pointer.clear();
  }

  protected onPointerDown(press: PointerEvent): void {
    // One press at a time, so that #box and #hasMoved belong to the same pointer.
    if (this.#pointer.count === 0) {
      this.#box = press.currentTarget as HTMLElement;
      this.#hasMoved = false;
      this.#pointer.add(press);
    }
  }

  /** A finger's events stay with the box wherever it goes. Their offsets hold however the box is turned. */
  #follow({ target, offsetX }: PointerEvent): void {
    // offsetX counts from the event's own target, so over another element it would measure from
    // the wrong edge.
    if (target !== this.#box) {
      return;
    }
    this.#hasMoved = true;
    // With a max of 50, 60 pixels into a box of 200 give 15, which a min of 20 then raises to 20.
    const value = (offsetX / this.#box.clientWidth) * this.max;
    this.change.emit(Math.min(Math.max(value, this.min), this.max));
    this.#changeDetector.detectChanges();
  }
}
