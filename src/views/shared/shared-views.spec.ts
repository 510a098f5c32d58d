/*
 * Checks the small shared views, some by calling a pipe directly and the others by mounting a
 * component on a test page and reading the rendered nodes. Each mounting test opens a screen of
 * its own before it mounts anything. Where an element changes later, the test lets the clock
 * settle before it reads the page again.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import '../../elements/basic/text/text-component';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { TestScreen } from '../../testing/test-screen';
import { ElementTreeUtils } from './element-tree-utils';
import { InteractiveComponentDirective } from './interactive-component-directive';
import { MediaErrorComponent } from './media-error-component';
import { SafePipe } from './safe-pipe';
import { ScalePipe } from './scale-pipe';
import { ScrollbarComponent } from './scrollbar-component';

// The constant tuples keep units as literal types, which the pipe's signature asks for.
it.each([
  [10, 'px', 1.5, '15px'],
  [10, 'px', 1.333, '13.33px'],
  [12.5, 'pt', 2, '25pt'],
  [50, '%', 2, '50%'],
  ['1.5px 2px 3px red', 'px', 2, '2px 4px 6px red'],
  ['1px 2px red', 'px', 2, '1px 2px red'],
  [undefined, 'px', 2, undefined],
] as const)('scales %s %s by %s to %s', (value, unit, factor, drawn) => {
  // This pipe injects nothing, so it can be made outside Angular.
  expect(new ScalePipe().transform(value, unit, factor)).toBe(drawn);
});

it('binds trusted addresses as they are, an absent one as empty, and knows its kinds', () => {
  // Angular refuses a plain string as the address of an embed, so this renders only if the pipe
  // has marked both values, the absent one included.
  @Component({
    imports: [SafePipe],
    template: `<embed [src]="'media:///a.png' | safe: 'resourceUrl'" />
      <embed [src]="null | safe: 'resourceUrl'" />`,
  })
  class MediaComponent {}
  const screen = TestScreen.open();
  screen.mount(MediaComponent);
  const sources = screen.findAll('embed').map((node) => node.getAttribute('src'));
  expect(sources).toEqual(['media:///a.png', '']);
  // The pipe injects the sanitizer while it is built, which fails outside an injection context.
  const pipe = TestBed.runInInjectionContext(() => new SafePipe());
  expect(() => pipe.transform('x', 'picture')).toThrow('Invalid safe type specified: picture');
});

it('tells a view whether its content may take gestures', async () => {
  @Component({
    changeDetection: ChangeDetectionStrategy.Eager,
    imports: [InteractiveComponentDirective],
    template: `<p interactive-component [element]="element" [component]="this">
      {{ isContentInteractive }}
    </p>`,
  })
  class BookComponent {
    element!: KorvelElement;
    isContentInteractive = false;
  }
  const screen = TestScreen.open();
  const element = await screen.stage.add({ type: 'Text', container: {} });
  screen.mount(BookComponent, { element });
  // The flag starts as false, so "true" can only have been written by the directive.
  expect(screen.find('p').innerText).toBe('true');
  element.setContainerContentRelation(ContainerContentRelations.ContainerFocused);
  await screen.clock.settle();
  expect(screen.find('p').innerText).toBe('false');
});

it('names a missing medium, and finds a pointer over it through whatever covers it', async () => {
  const screen = TestScreen.open();
  screen.mount(MediaErrorComponent, { assetName: 'Logo' });
  await screen.show({ type: 'Text' });
  const placeholder = screen.find('media-error');
  expect(placeholder.innerText).toBe("Can't find Logo");
  // One point lies within the page and one to the left of it; a single hit among several pointers
  // is enough.
  const [over, beside] = [9, -9].map((clientX) => ({ clientX, clientY: 9 }));
  expect(ElementTreeUtils.isTherePointerOnElement(placeholder, [beside, over])).toBe(true);
  expect(ElementTreeUtils.isTherePointerOnElement(placeholder, [beside])).toBe(false);
});

// With 300 in sight of 300 + 900, the thumb takes a quarter of a 400 pixel track, and halfway it
// starts at 0.5 * (400 - 100) = 150. For the huge content a true share would be under one pixel,
// so the thumb stops shrinking at 26 and ends at 374 + 26 = 400.
it.each([
  { maxScrollOffset: 900, scrollOffset: 0, start: 0, length: 100 },
  { maxScrollOffset: 900, scrollOffset: 450, start: 150, length: 100 },
  { maxScrollOffset: 1e6, scrollOffset: 1e6, start: 374, length: 26 },
  { maxScrollOffset: 0, scrollOffset: 0, start: 0, length: 400 },
])('draws the thumb for $scrollOffset of $maxScrollOffset', ({ start, length, ...offsets }) => {
  const screen = TestScreen.open();
  // This width leaves the track its 400 pixels, on which all the expected numbers rest.
  screen.page.style.width = '434px';
  screen.mount(ScrollbarComponent, { ...offsets, viewportSize: 300 });
  const { offsetLeft, offsetWidth } = screen.find('.thumb');
  expect([offsetLeft, offsetWidth]).toEqual([start, length]);
});
