/*
 * Draws the on-screen keyboard of an experience and passes its keys to the input that asked for
 * it. The element's input is wrapped by toKeyboardInput, whose kind decides the layout, the theme
 * and the width; describeKeyboard works these out and the widget shows them. Changes of the input,
 * of the language or of what decides the kind lead back to the same layout step. Subscriptions to
 * the element last as long as it is followed, while those to the input end as soon as another
 * takes its place.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  ViewEncapsulation,
  viewChild,
} from '@angular/core';
import type { ActivityBehavior } from '../behaviors/input/activity-behavior';
import { EKeyboardType } from '../behaviors/text/text-input-behavior';
import { RenderEngine } from '../core/pipeline/render-engine';
import { AssetComponentBase } from '../views/base/asset-component-base';
import { RegisterComponent } from '../views/base/component-registry';
import { Subscriptions } from '../views/base/subscriptions';
import { CssColorPipe } from '../views/shared/css-color-pipe';
import { type KeyboardInput, toKeyboardInput } from './keyboard-input';
import {
  ALPHANUMERIC_WIDTH,
  DUALKEYBOARD_WIDTH,
  KEYBOARD_HEIGHT,
  NUMPAD_WIDTH,
} from './keyboard-sizes';
import { VirtualKeyboard } from './virtual-keyboard';
import { VirtualKeyboardService } from './virtual-keyboard-service';
import { type KeyboardModes, type KeyboardTheme, KeyboardWidget } from './widget/keyboard-widget';

const OPACITY_WHEN_MANIPULATED = 0.5;
/**
 * The properties that ElementInput reads its kind from, with or without a leading underscore. One
 * that was missing here would leave the old keys on show after its change.
 */
const decidesKind = /^_?(forceKeyboard|keyboard|characterType)$/;

@RegisterComponent({ model: VirtualKeyboard })
@Component({
  selector: 'virtual-keyboard',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CssColorPipe],
  template: `
    <div
      class="keyboardContainer"
      [style.width.px]="width"
      [style.background]="element.backgroundColor | cssColor"
      [style.transform]="'translate(-50%, -50%) scale(' + element.containerScale + ')'"
    >
      <div #area class="experienceKeyboard" [style.opacity]="opacity"></div>
    </div>
  `,
  styleUrls: ['./widget/keyboard-widget.css', './virtual-keyboard-component.css'],
  encapsulation: ViewEncapsulation.None,
  // A press beside the keys must not take the focus from the field either.
  host: { '(mousedown)': '$event.preventDefault()' },
})
export class VirtualKeyboardComponent extends AssetComponentBase<VirtualKeyboard> {
  protected width = ALPHANUMERIC_WIDTH;

  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');
  readonly #inputSubscriptions = new Subscriptions();
  #widget: KeyboardWidget | undefined;
  #input: KeyboardInput | undefined;

  protected get opacity(): number {
    return this.element.isManipulated ? OPACITY_WHEN_MANIPULATED : 1;
  }

  protected override followElement(element: VirtualKeyboard): void {
    const { subscriptions } = this;
    const widget = (this.#widget = new KeyboardWidget(this.area().nativeElement, {
      onKeyPress: (token) => this.#onKeyPress(token),
    }));
    subscriptions.add(() => {
      this.#inputSubscriptions.end();
      this.#input = this.#widget = undefined;
      widget.destroy();
    });
    subscriptions.watch(element, 'input', () => this.#attachInput());
    subscriptions.watch(element, 'keyboardLanguage', () => this.#setKeyboardLayout());
    subscriptions.watch(element, 'isShown', () => {
      // So that the keyboard opens without Shift or AltGr the next time.
      if (!element.isShown) {
        widget.setMode('default');
      }
    });
    subscriptions.watch(element, 'isManipulated', () => {
      element.raiseControlsVisibilityChangedEvent(true, !element.isManipulated);
    });
    subscriptions.watchAll(element, () => RenderEngine.askComponentUpdate(element));
    // Takes up an input that was set before the watches began.
    this.#attachInput();
  }

  #attachInput(): void {
    const requestor = this.element.input;
    // For the same requestor the wrapper must stay, since that of a page's field holds an
    // unfinished edit. A second one would know neither the value before the edit nor the field's
    // own type.
    if (requestor === this.#input?.requestor) {
      return;
    }
    // Releases the former input too, through the callback added below, before the next one is
    // wrapped.
    this.#inputSubscriptions.end();
    const input = (this.#input = requestor && toKeyboardInput(requestor));
    this.#inputSubscriptions.add(() => input?.release?.());
    if (input?.element) {
      this.#inputSubscriptions.watchAll(input.element, (name) => {
        if (decidesKind.test(name)) {
          this.#setKeyboardLayout();
        }
      });
    }
    this.#setKeyboardLayout();
  }

  /** A keyboard that has lost its input keeps its keys while it shrinks. */
  #setKeyboardLayout(): void {
    const { element } = this;
    if (!this.#input || !element.container) {
      return;
    }
    const { width, theme, modes } = describeKeyboard(this.#input, element.keyboardLanguage ?? '');
    element.container.width = this.width = width;
    element.container.height = KEYBOARD_HEIGHT;
    this.#widget?.show(modes, theme);
    RenderEngine.askComponentUpdate(element);
  }

  #onKeyPress(token: string): void {
    // The change of input may not have been delivered yet.
    this.#attachInput();
    const input = this.#input;
    // With no input the key is dropped, and neither the element nor the scene hears of it.
    if (!input) {
      return;
    }
    this.element.raiseControlsVisibilityChangedEvent(true, true);
    // The keyboard lies outside the scene, whose inactivity timers would not hear of it.
    const typedIn = input.element ?? VirtualKeyboardService.experience?.currentScene;
    (typedIn?.container as Partial<ActivityBehavior> | undefined)?.activityDetected?.('user');
    input.press(token);
  }
}

/** A language that names no layout, such as "Undefined", gives that of the device. */
function describeKeyboard(
  { kind, takesSign }: KeyboardInput,
  language: string,
): { width: number; theme: KeyboardTheme; modes: KeyboardModes } {
  const service = VirtualKeyboardService;
  if (kind === EKeyboardType.Numpad) {
    // The top row of four keys gets the minus as a fifth. ElementInput does not set takesSign, so
    // elements of the experience get the plain pad.
    const [topRow, ...rows] = service.getKeyboardLayout(kind)?.normal ?? [];
    return {
      width: NUMPAD_WIDTH,
      theme: 'numpad-theme',
      modes: { default: [takesSign ? `${topRow} -` : topRow, ...rows] },
    };
  }
  if (kind === EKeyboardType.Dualkeyboard) {
    const dual = service.getDualKeyboardLayout(language) ?? service.getDualKeyboardLayout('Local');
    // The widget's first mode is called "default" where the layout says "normal"; the other names
    // already agree.
    return {
      width: DUALKEYBOARD_WIDTH,
      theme: 'dual-theme',
      modes: { ...dual, default: dual?.normal },
    };
  }
  const letters = service.getKeyboardLayout(language) ?? service.getKeyboardLayout('Local');
  // Modes that the layout lacks stay undefined here, whereas the dual layout has empty lists for
  // them.
  return {
    width: ALPHANUMERIC_WIDTH,
    theme: 'theme',
    modes: {
      default: letters?.normal,
      shift: letters?.shift,
      alt: letters?.alt,
      altShift: letters?.['alt-shift'],
    },
  };
}
