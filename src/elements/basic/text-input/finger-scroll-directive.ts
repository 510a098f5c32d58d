/*
 * Gives a textarea a `FingerScroll` while its content is higher than its box, and takes it away
 * otherwise. A layout task measures the field after Angular has checked the view, so a longer text
 * or a smaller box is noticed at the next check.
 */
import {
  type AfterViewChecked,
  Directive,
  ElementRef,
  Input,
  type OnDestroy,
  inject,
} from '@angular/core';
import {
  type LayoutTask,
  cancelLayoutTask,
  measure,
  requestLayoutTask,
} from '../../../views/shared/layout-tasks';
import { FingerScroll } from '../../../views/shared/text/finger-scroll';

/** Lets a finger scroll a field, whatever others do, while its lines are more than it shows. */
@Directive({ selector: 'textarea[fingerScroll]' })
export class FingerScrollDirective implements AfterViewChecked, OnDestroy {
  @Input({ required: true, alias: 'fingerScroll' }) isAllowed = false;

  readonly #field = inject<ElementRef<HTMLTextAreaElement>>(ElementRef).nativeElement;
  #fingerScroll: FingerScroll | undefined;

  ngAfterViewChecked(): void {
    if (this.isAllowed) {
      requestLayoutTask(this, () => this.#followLength());
    } else {
      this.#end();
    }
  }

  ngOnDestroy(): void {
    this.#end();
  }

  *#followLength(): LayoutTask {
    const field = this.#field;
    if (yield* measure(() => field.scrollHeight > field.clientHeight)) {
      // Later measurements reuse the instance that is there.
      this.#fingerScroll ??= new FingerScroll(field);
      this.#fingerScroll.follow(false, true);
    } else {
      this.#end();
    }
  }

  #end(): void {
    // A task still pending could otherwise create a new `FingerScroll` after this one is
    // destroyed.
    cancelLayoutTask(this);
    this.#fingerScroll?.destroy();
    this.#fingerScroll = undefined;
  }
}
