import {
  type AfterViewInit,
  Directive,
  ElementRef,
  Input,
  type OnChanges,
  type OnDestroy,
  inject,
} from '@angular/core';
import type { ETranslateDirection } from '../../core/element-json/enumerations';
import { ExperienceService } from '../../core/experience/experience-service';
import { turnVector } from '../../core/utils/turn-vector';
import { DragDropManager } from '../../runtime/drag-drop/drag-drop-manager';
import type { ElementContainer } from '../../runtime/element/element-container';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { PressedPointers } from '../gestures/pressed-pointers';
import { cancelPress } from '../gestures/presses';
import { isContainerInCharge } from '../shared/container-in-charge';
import { DragOut, type DragOutCollection, type DraggedContainer } from './drag-out';

/** Page pixels that a pointer travels before its direction counts. */
const dragDistance = 12;
/** Of items inside each other, the innermost has the press. */
const takenPresses = new WeakSet<Event>();

/** Whether anything could come of dragging the item. */
export function isDragAndDropEnabled(collection: DragOutCollection, item: KorvelElement): boolean {
  const container = item.container as DraggedContainer | null;
  return (
    Boolean(container && (collection.isDragDropToOpenEnabled || container.hasDragAndDropTrigger)) &&
    !isContainerInCharge(collection.container?.containerContentRelation)
  );
}

/** Lets visitors pull an item out of its collection. The item's box is the first child of the host. */
@Directive({ selector: '[draggable-item]' })
export class DraggableItemDirective implements OnChanges, AfterViewInit, OnDestroy {
  /** One with `DragDropTriggerBehavior`. */
  @Input({ required: true }) container!: ElementContainer | null;
  @Input({ required: true }) parentCollection!: DragOutCollection;
  /** The way out, across the axis along which the collection moves. */
  @Input() direction: `${ETranslateDirection}` = 'Vertical';
  @Input() isDraggingEnabled = false;

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #pointers: PressedPointers | undefined;
  #drag: DragOut | undefined;

  ngOnChanges(): void {
    if (this.isDraggingEnabled) {
      this.#host.addEventListener('pointerdown', this);
    } else {
      this.#disable();
    }
    this.#updateTouchAction();
  }

  ngAfterViewInit(): void {
    this.#updateTouchAction();
  }

  ngOnDestroy(): void {
    this.#disable();
  }

  handleEvent(press: PointerEvent): void {
    if (press.button !== 0 || this.#pointers?.count || takenPresses.has(press)) {
      return;
    }
    takenPresses.add(press);
    this.#pointers = new PressedPointers(
      (move) => this.#onMove(press, move),
      (end) => this.#end(end.type === 'pointerup' ? 'release' : 'cancel'),
    );
    this.#pointers.add(press);
  }

  get #box(): HTMLElement | null {
    return this.#host.firstElementChild as HTMLElement | null;
  }

  #onMove(press: PointerEvent, move: PointerEvent): void {
    const [x, y] = [move.clientX - press.clientX, move.clientY - press.clientY];
    if (!this.#drag && Math.hypot(x, y) > dragDistance) {
      const container = this.container as DraggedContainer | null;
      if (container && this.#box && !DragDropManager.isDragging && this.#leadsOut(x, y)) {
        cancelPress(press.pointerId);
        this.#drag = new DragOut(this.parentCollection, container, this.#box, press, move);
      } else {
        this.#pointers?.clear();
      }
    }
    this.#drag?.moveTo(move);
  }

  /** Whether the movement is at least 45 degrees off the collection's axis. */
  #leadsOut(x: number, y: number): boolean {
    const turn =
      (this.container?.orientation.resultingValue ?? 0) +
      ExperienceService.getInstance().orientation;
    const { x: along, y: across } = turnVector(
      x,
      y,
      -(turn + (this.direction === 'Horizontal' ? 90 : 0)),
    );
    return Math.abs(across) >= Math.abs(along) - 1e-9;
  }

  #end(how: 'release' | 'cancel'): void {
    const drag = this.#drag;
    this.#drag = undefined;
    this.#pointers?.clear();
    drag?.[how]();
  }

  #disable(): void {
    this.#host.removeEventListener('pointerdown', this);
    this.#end('cancel');
  }

  /** The browser cancels a touch that it could scroll with. */
  #updateTouchAction(): void {
    this.#box?.style.setProperty('touch-action', this.isDraggingEnabled ? 'none' : '');
  }
}
