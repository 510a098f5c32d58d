import { Directive } from '@angular/core';
import { ElementTreeUtils } from '../../../views/shared/element-tree-utils';
import { ButtonComponentBase, type ButtonElement } from './button-component-base';

/**
 * A button that is pressed by the first finger and released by the last. A press or release can arrive
 * twice, from here and as a hook of the asset view; the second time it changes nothing.
 */
@Directive()
export abstract class MultiTouchButtonComponent<
  Model extends ButtonElement,
> extends ButtonComponentBase<Model> {
  /** The last event of each finger that came down here and is not lifted yet. */
  readonly #touchPointers = new Map<number, PointerEvent>();

  override onPointerDown(event: PointerEvent): void {
    const { element } = this;
    if (event.pointerType === 'touch') {
      this.#touchPointers.delete(event.pointerId);
      // No other finger is down beside a primary one: their releases were lost.
      if (event.isPrimary && this.#touchPointers.size > 0) {
        this.onPointerCancel();
      }
      this.#touchPointers.set(event.pointerId, event);
    }
    if (element.enable && !element.isPressed) {
      element.raiseButtonPressed();
      element.isPressed = true;
    }
  }

  override onPointerUp(event: PointerEvent): void {
    this.#touchPointers.delete(event.pointerId);
    if (this.element.isPressed && (event.pointerType !== 'touch' || !this.#isHeldByFinger())) {
      this.release();
      this.element.isPressed = false;
      this.#touchPointers.clear();
    }
  }

  onPointerLeft(event: PointerEvent): void {
    if (this.element.isPressed && event.pointerType !== 'touch') {
      this.abandonPress();
    }
  }

  onPointerMove(event: PointerEvent): void {
    if (this.#touchPointers.has(event.pointerId)) {
      this.#touchPointers.set(event.pointerId, event);
      if (this.element.isPressed && !this.#isHeldByFinger()) {
        this.abandonPress();
      }
    }
  }

  onPointerCancel(): void {
    this.#touchPointers.clear();
    this.element.isPressed = false;
  }

  /** The finger has begun something else. Others may still hold the button. */
  onPressCancel({ pointerId }: PointerEvent): void {
    this.#touchPointers.delete(pointerId);
    if (!this.#isHeldByFinger()) {
      this.onPointerCancel();
    }
  }

  /** The press ends on the button. */
  protected release(): void {
    this.element.raiseButtonReleased();
  }

  /** The press ends because the pointer has moved off the button. */
  protected abandonPress(): void {
    this.element.isPressed = false;
  }

  protected override followElement(element: Model): void {
    super.followElement(element);
    const listen = (node: Node, type: string, listener: (event: PointerEvent) => void) =>
      this.subscriptions.listen(node, type, listener.bind(this));
    // The host also gets what happens beside round corners and on a disabled button.
    const host = this.elementReference.nativeElement;
    listen(host, 'pointerdown', this.onPointerDown);
    listen(host, 'pointerup', this.onPointerUp);
    listen(host, 'pointermove', this.onPointerMove);
    listen(host, 'pointercancel', this.onPointerCancel);
    listen(host, 'presscancel', this.onPressCancel);
    listen(host, 'pointerleave', this.onPointerLeft);
    listen(this.button.nativeElement, 'pointerleave', this.onPointerLeft);
  }

  #isHeldByFinger(): boolean {
    return ElementTreeUtils.isTherePointerOnElement(
      this.button.nativeElement,
      this.#touchPointers.values(),
    );
  }
}
