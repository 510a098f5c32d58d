/** Writing a value would put the caret at the end; here it keeps its distance from the end. */
export function writeFieldValue(field: HTMLTextAreaElement, text: string): void {
  // A field knows only one kind of line break.
  const value = text.replace(/\r\n?/g, '\n');
  if (field.value === value) {
    return;
  }
  const caret = Math.max(value.length - (field.value.length - field.selectionEnd), 0);
  field.value = value;
  if (field === document.activeElement) {
    field.setSelectionRange(caret, caret);
  }
}
