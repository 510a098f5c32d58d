import {
  type AfterViewInit,
  Component,
  ElementRef,
  type OnDestroy,
  ViewEncapsulation,
  viewChild,
} from '@angular/core';
import { EnvironmentService } from '../../core/environment/environment-service';
import { FieldEditor, type TextField } from '../field-editor';
import { usInternational } from '../layouts/keyboard-layouts';
import { KeyboardWidget } from '../widget/keyboard-widget';

/** What a screen may want to hear from its keyboard. */
export interface VirtualKeyboardHost {
  changeVirtualKeyboardVisibility?(visible: boolean): void;
  /** After every change of the text. */
  updateExperiencesByName?(): void;
  /** Enter in a field that is no password field. */
  nextLogInStep?(): unknown;
  /** Enter in a password field. */
  logIn?(): unknown;
}

const withoutAlt = (rows: string[]) => [...rows.slice(0, 4), '{accept} {space} {cancel}'];

/** The keyboard of the player's own screens. Its state is static, since they call it before they draw it. */
@Component({
  selector: 'korvel-default-virtual-keyboard',
  template: '<div #area class="screenKeyboard"></div>',
  styleUrls: ['../widget/keyboard-widget.css', './default-virtual-keyboard-component.css'],
  encapsulation: ViewEncapsulation.None,
  // A press beside the keys must not take the focus from the field either.
  host: { '(mousedown)': '$event.preventDefault()' },
})
export class DefaultVirtualKeyboardComponent implements AfterViewInit, OnDestroy {
  private static host: VirtualKeyboardHost | undefined;
  private static editor: FieldEditor | undefined;

  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');
  #keyboard: KeyboardWidget | undefined;

  static initHost(host: VirtualKeyboardHost): void {
    this.host = host;
  }

  /** For a screen that goes, so that neither it nor the password in its field is kept. */
  static releaseHost(host: VirtualKeyboardHost): void {
    if (this.host === host) {
      this.host = this.editor = undefined;
    }
  }

  static displayVirtualKeyboard(field: TextField): void {
    this.host?.changeVirtualKeyboardVisibility?.(true);
    if (field !== this.editor?.field) {
      this.editor = new FieldEditor(field);
    }
  }

  static hideVirtualKeyboard(): void {
    this.host?.changeVirtualKeyboardVisibility?.(false);
  }

  static needToBeDisplayed(): boolean {
    return EnvironmentService.traits.hasKeyboardChoice;
  }

  ngAfterViewInit(): void {
    this.#keyboard = new KeyboardWidget(this.area().nativeElement, {
      onKeyPress: (token) => this.#type(token),
      onKeyReleased: (token) => {
        if (token === '{enter}') {
          this.#enter();
        }
      },
    });
    this.#keyboard.show(
      { default: withoutAlt(usInternational.normal), shift: withoutAlt(usInternational.shift) },
      'theme',
    );
  }

  ngOnDestroy(): void {
    this.#keyboard?.destroy();
  }

  #type(token: string): void {
    const { host, editor } = DefaultVirtualKeyboardComponent;
    if (editor?.press(token)) {
      host?.updateExperiencesByName?.();
      editor.field.focus();
    }
  }

  #enter(): void {
    const { host, editor } = DefaultVirtualKeyboardComponent;
    if (editor?.type === 'password') {
      host?.logIn?.();
    } else {
      host?.nextLogInStep?.();
    }
    editor?.field.blur();
  }
}
