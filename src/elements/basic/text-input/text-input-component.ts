import { ChangeDetectionStrategy, Component, ElementRef, viewChild } from '@angular/core';
import { EHorizontalAlignment, EVerticalAlignment } from '../../../behaviors/text/text-behavior';
import { EHideInstructionMode } from '../../../behaviors/text/text-input-behavior';
import { EKeyboardRequest } from '../../../runtime/experience/virtual-keyboard';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { DynamicTextDirective } from '../../../views/shared/text/dynamic-text-directive';
import { EncloseQuotePipe } from '../../../views/shared/text/enclose-quote-pipe';
import { writeFieldValue } from '../../../views/shared/text/field-value';
import { FingerScrollDirective } from './finger-scroll-directive';
import { TextInputModel } from './text-input';

const placements: Record<string, string | undefined> = {
  [EHorizontalAlignment.CENTER]: 'center',
  [EHorizontalAlignment.RIGHT]: 'flex-end',
  [EVerticalAlignment.BOTTOM]: 'flex-end',
};

@RegisterComponent({ model: TextInputModel })
@Component({
  selector: 'korvel-text-input',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CssColorPipe, DynamicTextDirective, EncloseQuotePipe, FingerScrollDirective, ScalePipe],
  templateUrl: './text-input-component.html',
  styleUrl: './text-input-component.css',
})
export class TextInputComponent extends AssetComponentBase<TextInputModel> {
  private readonly fieldReference = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  #blurTimer: ReturnType<typeof setTimeout> | undefined;
  /** Whether the latest press has found an edit under way. */
  #wasFocused = false;

  protected get instruction(): string {
    const { isFocused, hideInstruction, instructionText } = this.element;
    return isFocused && hideInstruction === EHideInstructionMode.WhenEnterEditState
      ? ''
      : (instructionText ?? '');
  }

  protected getPlacement(alignment: string): string {
    return placements[alignment] ?? 'flex-start';
  }

  protected onPressed(): void {
    this.#wasFocused = Boolean(this.element.isFocused);
  }

  /**
   * Only within an edit does a press place the caret; the first one would undo the selection of the whole
   * text. Of a finger it comes after the tap, which has begun the edit.
   */
  protected onMouseDown(event: MouseEvent): void {
    if (!this.#wasFocused || event.target !== this.#field) {
      event.preventDefault();
    }
  }

  protected onClicked(): void {
    this.element.isFocused = true;
    this.#field.focus({ preventScroll: true });
  }

  protected onFocus(): void {
    this.element.isFocused = true;
  }

  /** Another field keeps the focus, and its request ends this edit. That a framed page has it shows only after the event. */
  protected onBlur(): void {
    clearTimeout(this.#blurTimer);
    if (
      this.element.keepFocus &&
      this.element.snapshotableComponent === this.elementReference.nativeElement
    ) {
      this.#blurTimer = setTimeout(() => {
        if (!takesText(document.activeElement)) {
          this.element.isFocused = false;
        }
      });
    }
  }

  protected onTextChanged(): void {
    this.element.text = this.#field.value;
    this.#showText();
  }

  protected onKeyPressed(event: KeyboardEvent): void {
    const { element } = this;
    if (event.key === 'Enter' || event.key === 'Select') {
      if (!element.isLineWrap) {
        // The line break would be dropped, and with it the selected text that it replaces.
        event.preventDefault();
      }
      element.raiseEnterKeyPressed();
    }
    element.raiseKeyboardTrigger(event);
  }

  /** These keys send no "keypress". */
  protected onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Backspace' || event.ctrlKey || event.altKey) {
      this.element.raiseKeyboardTrigger(event);
    }
  }

  protected override followElement(element: TextInputModel): void {
    const { subscriptions } = this;
    this.#showText();
    element.isFocused = false;
    subscriptions.add(() => clearTimeout(this.#blurTimer));
    subscriptions.watch(element, 'text', () => this.#showText());
    subscriptions.watch(element, '_isFocused', () => this.#followFocus());
    subscriptions.listen<KeyboardEvent>(window, 'keyup', (event) => this.#onKeyUp(event), {
      capture: true,
    });
    const { container } = element;
    if (container) {
      subscriptions.watchAll(container, (name) => {
        if (
          name === 'isShown.resultingValue' &&
          !container.isShown.resultingValue &&
          element.keepFocus
        ) {
          element.stopEdition();
        }
      });
    }
    if (element.keepFocus) {
      // An experience that still held this input would end its edit at the next request.
      element.requestToParents(EKeyboardRequest.Hide);
      element.isFocused = true;
      this.#requestKeyboard();
    }
  }

  get #field(): HTMLTextAreaElement {
    return this.fieldReference().nativeElement;
  }

  /** Runs before the model brings `keepFocus` up to date. */
  #followFocus(): void {
    const { element } = this;
    const field = this.#field;
    if (element.keepFocus) {
      field.focus({ preventScroll: true });
      element.isFocused = true;
    } else if (element.isFocused) {
      this.#requestKeyboard();
      this.#showText();
      field.focus({ preventScroll: true });
      field.select();
    } else {
      field.blur();
      element.requestToParents(EKeyboardRequest.Hide);
    }
  }

  #requestKeyboard(): void {
    this.element.requestToParents(EKeyboardRequest.Show, { requestor: this.element });
  }

  #onKeyUp(event: KeyboardEvent): void {
    if (event.key === 'Escape' && this.element.isFocused) {
      this.element.stopEdition();
      // From the selection Firefox goes on with the next Tab, and it has left that before the field.
      getSelection()?.collapse(this.elementReference.nativeElement.nextSibling);
      event.stopImmediatePropagation();
      event.preventDefault();
    }
  }

  #showText(): void {
    writeFieldValue(this.#field, this.element.text ?? '');
  }
}

/** Whether the keys go to a text. A framed page of another origin can't be asked, and keeps them. */
function takesText(element: Element | null | undefined): boolean {
  if (element?.localName === 'iframe') {
    const { contentDocument } = element as HTMLIFrameElement;
    return !contentDocument || takesText(contentDocument.activeElement);
  }
  return element?.matches('textarea, :read-write') ?? false;
}
