import type { Watchable } from '../../core/observation/watchable';
import { clamp } from '../../core/utils/numbers';

export interface GlidingElement extends Watchable {
  /** The share of the velocity that is left after a frame. */
  softMoveSpeed?: number;
  /** For properties that don't count in pixels. */
  convertGlideVelocity?(pixelVelocity: number, property: string): number;
}

const defaultDeceleration = 0.95;
const weakestDeceleration = 0.99;
/** Pixels per millisecond at which a glide ends. */
const restingVelocity = 0.1;
/** In milliseconds. The last change that was heard of may be minutes old. */
const longestFirstStep = 100;

/** Lets one numeric property glide on after a pan, slower with every display frame. */
export class InertiaProcessor {
  minPropertyValue = Number.MIN_SAFE_INTEGER;
  maxPropertyValue = Number.MAX_SAFE_INTEGER;
  isInertiaActive = false;

  #velocity = 0;
  #previousTime = 0;
  #frameRequest: number | undefined;

  constructor(
    private readonly attachedProperty: string,
    private readonly attachedElement: GlidingElement,
    private readonly onEnded: () => void,
  ) {}

  /** Ends a glide, and notes when the property changes: the next glide goes on from that moment. */
  startRecording(): void {
    this.stop();
    this.stopRecording();
    this.attachedElement.subscribeToPropertyChanged(this.attachedProperty, this.#record);
  }

  stopRecording(): void {
    this.attachedElement.unsubscribeFromPropertyChanged(this.attachedProperty, this.#record);
  }

  /** In pixels per millisecond. The first step is taken at once, and may be the last. */
  start(velocity: number): void {
    this.stopRecording();
    this.isInertiaActive = true;
    this.#velocity = velocity;
    this.#previousTime = Math.max(this.#previousTime, Date.now() - longestFirstStep);
    this.#step();
  }

  stop(): void {
    if (this.isInertiaActive) {
      this.#halt();
      this.onEnded();
    }
  }

  /** Tells nobody of a glide that it ends. */
  dispose(): void {
    this.stopRecording();
    this.#halt();
  }

  readonly #record = (): void => {
    this.#previousTime = Date.now();
  };

  readonly #step = (): void => {
    const { attachedElement: element, attachedProperty: property } = this;
    const elapsed = Math.max(Date.now() - this.#previousTime, 0);
    this.#record();
    const present = Number(Reflect.get(element, property));
    const velocity = element.convertGlideVelocity?.(this.#velocity, property) ?? this.#velocity;
    const value = clamp(present + velocity * elapsed, this.minPropertyValue, this.maxPropertyValue);
    // Where no time has passed, an unchanged value doesn't mean that a bound is reached.
    const isStuck = !Number.isFinite(value) || (value === present && elapsed > 0);
    if (isStuck || Math.abs(this.#velocity) <= restingVelocity) {
      this.stop();
      return;
    }
    this.#frameRequest = requestAnimationFrame(this.#step);
    this.#velocity *= clamp(element.softMoveSpeed ?? defaultDeceleration, 0, weakestDeceleration);
    Reflect.set(element, property, value);
  };

  #halt(): void {
    this.isInertiaActive = false;
    if (this.#frameRequest !== undefined) {
      cancelAnimationFrame(this.#frameRequest);
      this.#frameRequest = undefined;
    }
  }
}
