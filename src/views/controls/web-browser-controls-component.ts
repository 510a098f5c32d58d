/*
 * Handles the address field of a browser bar and reports what the visitor wants through outputs.
 * Focus and blur ask the element's parents to show or hide the keyboard. A changed address is
 * emitted on blur, an unchanged one only on Enter, so either way it goes out once.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { Color } from '../../core/values/color';
import { EKeyboardRequest } from '../../runtime/experience/virtual-keyboard';
import { CssColorPipe } from '../shared/css-color-pipe';
import { ControlsComponent, type StyledElement } from './controls-component';

/** What the bar needs of a web browser. Radii are in page pixels. */
interface Browser extends StyledElement {
  navigationBarFillColor?: Color | null;
  navigationBarOutlineColor?: Color | null;
  navigationBarRadius?: number | null;
  addressBarFillColor?: Color | null;
  addressBarOutlineColor?: Color | null;
  addressBarFontColor?: Color | null;
  addressBarRadius?: number | null;
  allowUrlEdition: boolean;
  reload(): void;
}

/** The navigation bar of web browsers. */
@Component({
  selector: 'korvel-web-browser-controls',
  imports: [CssColorPipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  templateUrl: 'web-browser-controls-component.html',
  styleUrls: ['controls.css', 'web-browser-controls-component.css'],
})
export class WebBrowserControlsComponent extends ControlsComponent<Browser> {
  @Input() url: string | null | undefined;
  @Output() readonly previous = new EventEmitter<void>();
  @Output() readonly next = new EventEmitter<void>();
  @Output() readonly urlChanged = new EventEmitter<string>();

  protected override followElement(): void {
    super.followElement();
    this.followStyle(this.element, ['navigationIcon', 'refreshButtonIcon']);
  }

  protected onInputFocus(field: HTMLInputElement): void {
    this.element.requestToParents(EKeyboardRequest.Show, { requestor: field });
  }

  protected onInputBlur({ value }: HTMLInputElement): void {
    this.element.requestToParents(EKeyboardRequest.Hide);
    // A missing url counts as an empty field, so leaving that field untouched emits nothing.
    if (value !== (this.url ?? '')) {
      // Stored before the emit, so that a second blur with the same text is no change.
      this.url = value;
      this.urlChanged.emit(value);
    }
  }

  /** Only so does it ask for the same address again: who merely leaves the field stays on the page. */
  protected onEnterPressed(field: HTMLInputElement): void {
    // Must be read before the blur: onInputBlur stores the new text in url, after which the two
    // would look the same and the address would go out twice. From 'a' to 'b', this is false and
    // only the blur emits 'b'.
    const isSame = field.value === this.url;
    field.blur();
    if (isSame) {
      this.urlChanged.emit(field.value);
    }
  }
}
