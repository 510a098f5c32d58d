import type { InputControlBehavior } from '../behaviors/text/input-control-behavior';
import { AnimationService } from '../core/animation/animation-service';
import { EElementState } from '../core/declaration/element-state';
import { SolidColor } from '../core/values/color';
import type { PinboardContainer } from '../runtime/containers/pinboard-container';
import { ElementManager } from '../runtime/element/element-manager';
import { ElementViews } from '../runtime/element/element-views';
import type { KorvelElement } from '../runtime/element/korvel-element';
import type { Experience } from '../runtime/experience/experience';
import { smoothAnimation } from '../runtime/experience/smooth-animation';
import { EKeyboardRequest, type KeyboardRequestor } from '../runtime/experience/virtual-keyboard';
import { Subscriptions } from '../views/base/subscriptions';
import { ALPHANUMERIC_WIDTH, KEYBOARD_HEIGHT } from './keyboard-sizes';
import type { VirtualKeyboard } from './virtual-keyboard';

type StyleHost = KorvelElement & InputControlBehavior;

const DEFAULT_ANIMATION_DURATION = 0.5;
export const keyboardAnimation = smoothAnimation(DEFAULT_ANIMATION_DURATION);
const locations = [
  ['x', 'inputLocationX'],
  ['y', 'inputLocationY'],
] as const;

/** The keyboard of one experience: its element on a layer of its own, placed and styled as experience or scene say. */
export class ExperienceKeyboard {
  readonly element: VirtualKeyboard;
  readonly container: PinboardContainer;

  readonly #width: number;
  readonly #height: number;
  readonly #subscriptions = new Subscriptions();
  readonly #styleSubscriptions = new Subscriptions();
  readonly #inputSubscriptions = new Subscriptions();
  #styleHost: StyleHost;
  #wasShown = false;
  /** What the style host was last told. It comes back a frame later, when a drag has gone on. */
  #reportedPlace: { x?: number; y?: number } = {};

  constructor(readonly experience: Experience) {
    const properties = experience.configuration?.properties;
    const width = (this.#width = Number(properties?.['width'] ?? experience.width));
    const height = (this.#height = Number(properties?.['height'] ?? experience.height));
    const element = (this.element = ElementManager.createElement<VirtualKeyboard>({
      name: 'Virtual Keyboard',
      type: 'VirtualKeyboard',
      container: {
        x: width / 2,
        y: height - KEYBOARD_HEIGHT / 2,
        width: ALPHANUMERIC_WIDTH,
        height: KEYBOARD_HEIGHT,
      },
    }));
    experience.virtualKeyboardLayer = ElementManager.createElement(
      {
        name: 'Virtual Keyboard Layer',
        type: 'Layer',
        properties: {},
        container: { x: 0, y: 0, width, height },
      },
      [element],
    );
    const container = (this.container = element.container as PinboardContainer);
    this.#styleHost = experience;
    this.#followStyleHost();
    container.scale = 0;
    container.hide = async () => this.hide();

    this.#subscriptions.watch(experience, 'keyboardLanguage', () => {
      element.keyboardLanguage = experience.keyboardLanguage;
    });
    for (const state of ['isBeingTranslated', 'isBeingRotated']) {
      this.#subscriptions.watch(container, state, () => {
        element.isManipulated = Boolean(container.isBeingTranslated || container.isBeingRotated);
      });
    }
  }

  show(input: KeyboardRequestor): void {
    const { element, container } = this;
    this.updateStyleHost();
    container.allowResize = false;
    container.opacity = 1;
    if (!this.#wasShown) {
      this.#wasShown = true;
      this.#reportMoves();
      this.#applyStyle();
    }
    element.keyboardLanguage = this.experience.keyboardLanguage;
    element.input = input;
    this.#followInput(input);
    element.isShown = true;
    const host = this.#styleHost;
    host.scaleFactorInputControl ||= 1;
    this.#scaleTo(host.scaleFactorInputControl, host.inputShowHideWithAnimation);
  }

  hide(immediate = false): void {
    this.#inputSubscriptions.end();
    const { element } = this;
    const { input } = element;
    // Ending the edit comes here again, so the scale is decided after it.
    if (input?.isFocused) {
      input.keepFocus = false;
      input.isFocused = false;
    }
    element.isShown = false;
    element.input = undefined;
    const isAnimated = !immediate && this.#styleHost.inputShowHideWithAnimation;
    if (!isAnimated) {
      this.container.opacity = 0;
    }
    this.#scaleTo(0, isAnimated);
  }

  updateStyleHost(): void {
    const { experience } = this;
    const scene = experience.currentScene;
    const host = scene?.useExperienceKeyboardStyle ? experience : scene;
    if (host && host !== this.#styleHost) {
      this.#styleHost = host;
      this.#followStyleHost();
    }
  }

  /** The experience deletes the layer. */
  dispose(): void {
    this.#subscriptions.end();
    this.#styleSubscriptions.end();
    this.#inputSubscriptions.end();
  }

  /** A field that is deleted, as with its row of a list, has no view any more that would end its edit. */
  #followInput(input: KeyboardRequestor): void {
    const field = findElement(input) as Partial<KorvelElement>;
    const onDisposed = () => this.experience.requestToParents(EKeyboardRequest.Hide);
    this.#inputSubscriptions.end();
    field.subscribeToElementStateChanged?.(EElementState.Disposed, onDisposed);
    this.#inputSubscriptions.add(() =>
      field.unsubscribeFromElementStateChanged?.(EElementState.Disposed, onDisposed),
    );
  }

  #followStyleHost(): void {
    const host = this.#styleHost;
    const subscriptions = this.#styleSubscriptions;
    subscriptions.end();
    this.#reportedPlace = {};
    this.#applyStyle();
    for (const name of [
      'inputBackgroundColor',
      'allowMoveInputControl',
      'allowRotateInputControl',
      'allowCloseInputControl',
    ]) {
      subscriptions.watch(host, name, () => this.#applyLook());
    }
    for (const [axis, location] of locations) {
      subscriptions.watch(host, location, () => {
        if (host[location] !== this.#reportedPlace[axis]) {
          this.#place(axis);
        }
      });
    }
    subscriptions.watch(host, 'scaleFactorInputControl', () => this.#applyScaleFactor());
  }

  #applyStyle(): void {
    this.#applyScaleFactor();
    this.#place('x');
    this.#place('y');
    this.#applyLook();
  }

  #applyScaleFactor(): void {
    if (this.element.isShown) {
      this.#scaleTo(this.#styleHost.scaleFactorInputControl, true);
    }
  }

  #applyLook(): void {
    const { element, container } = this;
    const host = this.#styleHost;
    element.backgroundColor = host.inputBackgroundColor ?? SolidColor.LightTransparentBlack;
    container.allowTranslate = host.allowMoveInputControl;
    container.allowRotate = host.allowRotateInputControl;
    container.showCloseButton = host.allowCloseInputControl;
  }

  #place(axis: 'x' | 'y'): void {
    const host = this.#styleHost;
    if (axis === 'x') {
      this.container.x = host.inputLocationX ||= this.#width / 2;
      return;
    }
    const stored = parseFloat(String(host.configuration?.properties?.['scaleFactorInputControl']));
    const factor = Number.isFinite(stored) ? stored : 1;
    this.container.y = host.inputLocationY ||= this.#height - (KEYBOARD_HEIGHT * factor) / 2;
  }

  #reportMoves(): void {
    for (const [axis, location] of locations) {
      this.#subscriptions.watch(this.container, axis, () => {
        this.#styleHost[location] = this.#reportedPlace[axis] = this.container[axis];
      });
    }
  }

  #scaleTo(scale: number, isAnimated: boolean): void {
    const { container } = this;
    AnimationService.deleteConflictingAnimations(container, { scale });
    if (isAnimated && container.scale !== scale) {
      AnimationService.animate(container, keyboardAnimation, { scale }).catch(console.error);
    } else {
      container.scale = scale;
    }
  }
}

/** What a field belongs to. Those of pages that an element shows, in a frame or not, go with that. */
function findElement(input: KeyboardRequestor): object {
  const page = (input as Partial<Element>).ownerDocument;
  const node = page === document ? (input as Element) : page?.defaultView?.frameElement;
  const [view] = ElementViews.around(node);
  return view?.element ?? input;
}
