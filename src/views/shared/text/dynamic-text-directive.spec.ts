/*
 * Mounts a field with the directive in a box 100 pixels high and follows its height while the text
 * gets longer. Each round changes the element, renders, waits and only then measures, because the
 * fit runs in a task after the render.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { Text } from '../../../elements/basic/text/text';
import '../../../elements/basic/text/text-component';
import { loadTestFont } from '../../../testing/test-media';
import { TestScreen } from '../../../testing/test-screen';
import { DynamicTextDirective } from './dynamic-text-directive';

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [DynamicTextDirective],
  template: `
    <div style="width: 200px; height: 100px">
      <textarea
        dynamic-text
        [element]="element"
        [value]="element.text"
        style="padding: 0; border: 0; line-height: 30px"
        [style.fontFamily]="font"
      ></textarea>
    </div>
  `,
})
class FieldComponent {
  element!: Text;
  font!: string;
}

it('lets a field grow with what is typed, up to its box, and never cuts that', async () => {
  const font = await loadTestFont();
  const screen = TestScreen.open();
  const properties = { text: 'one', overflow: 'Ellipsis' };
  const element = await screen.stage.add<Text>({ type: 'Text', properties, container: {} });
  const { changeDetectorRef } = screen.mount(FieldComponent, { element, font });
  const field = screen.find<HTMLTextAreaElement>('textarea');
  const heights: number[] = [];
  for (const text of ['one', 'one\ntwo', 'one\ntwo\nthree\nfour\nfive']) {
    element.text = text;
    changeDetectorRef.detectChanges();
    await screen.clock.settle();
    heights.push(field.clientHeight);
  }
  // Lines are 30 pixels high: five would need 150, but the box ends at 100.
  expect(heights).toEqual([30, 60, 100]);
  // The ellipsis would shorten the text of another host. The single entry also shows that the copy
  // used for measuring is gone.
  expect(screen.findAll<HTMLTextAreaElement>('textarea').map(({ value }) => value)).toEqual([
    element.text,
  ]);
});
