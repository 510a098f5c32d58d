import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { ServiceRegistry } from '../../core/declaration/service-registry';
import { EnvironmentService } from '../../core/environment/environment-service';
import type { Experience } from './experience';

/** What elements ask of the experience through `requestToParents`. */
export enum EKeyboardRequest {
  /** Comes with `{ requestor }`. */
  Show = 0,
  Hide = 1,
}

/** A text input, or a text field of a web page. */
export interface KeyboardRequestor {
  keepFocus?: boolean;
  isFocused?: boolean;
  subscribeToPropertyChanged?: unknown;
  focus?(): void;
}

type Animation = AnimationConfiguration | null;

/** What the experience asks of the on-screen keyboard; registered under the name "VirtualKeyboardService". */
export interface VirtualKeyboardControl {
  initService(experience: Experience): void;
  showVirtualKeyboard(requestor: KeyboardRequestor): void;
  hideVirtualKeyboard(immediately?: boolean): void;
  updateScale(): void;
  rotateBy(angle: number, configuration?: Animation): void;
  rotateTo(angle: number, configuration?: Animation): void;
  translateBy(x: number, y: number, configuration?: Animation): void;
  translateTo(x: number, y: number, configuration?: Animation): void;
  dispose(): void;
}

/** Whether the player has to bring a keyboard, since neither browser nor system does. */
export function isVirtualKeyboardNeeded(): boolean {
  return EnvironmentService.isPackagedApplication() && !EnvironmentService.traits.bringsKeyboard;
}

export function findVirtualKeyboard(): VirtualKeyboardControl | undefined {
  return ServiceRegistry.getService('VirtualKeyboardService') as VirtualKeyboardControl | undefined;
}

/** Knows the one input that the on-screen keyboard writes into. */
export class InputFocus {
  #input: KeyboardRequestor | null = null;

  giveTo(requestor: KeyboardRequestor): void {
    this.blur();
    this.#input = requestor;
    // The view of an element focuses its field itself.
    if (!requestor.subscribeToPropertyChanged) {
      requestor.focus?.();
    }
    findVirtualKeyboard()?.showVirtualKeyboard(requestor);
  }

  /** Takes the focus from the input, even from one that wants to keep it. */
  blur(): void {
    if (this.#input) {
      this.#input.keepFocus = false;
      this.#input.isFocused = false;
      this.#input = null;
    }
  }

  hideKeyboard(immediately = false): void {
    this.#input = null;
    findVirtualKeyboard()?.hideVirtualKeyboard(immediately);
  }
}
