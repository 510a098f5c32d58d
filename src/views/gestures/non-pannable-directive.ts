/*
 * Registers pan callbacks that do nothing on the host's own gesture manager, because the
 * registration itself stops the events from going further out. One input puts these callbacks on
 * or takes them off, the other sets the direction that the manager looks for.
 */
import { Directive, ElementRef, Input, type OnDestroy, inject } from '@angular/core';
import { ETranslateDirection } from '../../core/element-json/enumerations';
import { EnvironmentService } from '../../core/environment/environment-service';
import { OS } from '../../core/platform/os';
import { EGestureEvent } from './gesture-event';
import { GestureManager } from './gesture-manager';
import { GestureRegistry } from './gesture-registry';

const panEvents = [EGestureEvent.PanStart, EGestureEvent.PanMove, EGestureEvent.PanEnd] as const;
/**
 * Read on iOS only, where a horizontal direction is handed on as vertical and the reverse.
 */
const crossed = {
  [ETranslateDirection.Both]: ETranslateDirection.Both,
  [ETranslateDirection.Horizontal]: ETranslateDirection.Vertical,
  [ETranslateDirection.Vertical]: ETranslateDirection.Horizontal,
};

/** Keeps pans that begin in an element from moving its container or scrolling its collection. */
@Directive({ selector: '[non-pannable]' })
export class NonPannableDirective implements OnDestroy {
  readonly #manager = new GestureManager(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);

  constructor() {
    // An input that is not bound never runs its setter, so the bare attribute gets its default
    // here.
    this.keepsPans = true;
  }

  @Input()
  set keepsPans(isKeeping: boolean) {
    // Whatever is registered goes first, or a binding of true would add to what the constructor
    // has registered.
    this.#manager.off(...panEvents);
    for (const type of isKeeping ? panEvents : []) {
      GestureRegistry.registerPan(this.#manager, type, {}, () => {});
    }
  }

  /** The axis whose pans are kept; both unless given. */
  @Input()
  set directionProperty(given: `${ETranslateDirection}` | null | undefined) {
    const direction = (given as ETranslateDirection | null) ?? ETranslateDirection.Both;
    this.#manager.setPanOptions({
      direction: EnvironmentService.os === OS.IOS ? crossed[direction] : direction,
    });
  }

  ngOnDestroy(): void {
    this.#manager.destroy();
  }
}
