/*
 * Follows the selection from a click on a view to the messages that it causes. The service hears
 * of a click with a delay, so the tests advance the clock before they rely on the selection.
 */
import { TestBed } from '@angular/core/testing';
import { PropagatingProperty } from '../../core/observation/propagating-property';
import { PostMessageService } from '../../core/page/post-message-service';
import '../../elements/basic/text/text-component';
import { TestScreen } from '../../testing/test-screen';
import { SelectionService } from './selection-service';

it('reports the changes of the element that was clicked last, and only of that', async () => {
  const screen = TestScreen.open();
  const first = await screen.show({ type: 'Text', container: { x: 150 } });
  const second = await screen.show({ type: 'Text', container: { x: 550 } });
  // The second element is selected twice in a row: a subscription left over from the first time
  // would send its changes double.
  for (const element of [first, second, second]) {
    await screen.visitor.tap(screen.viewOf(element));
    await screen.clock.advance(500);
  }
  const sendMessage = vi.spyOn(PostMessageService, 'sendMessage');
  onTestFinished(() => sendMessage.mockRestore());

  first.notifyPropertyChanged('text', 'First', true);
  second.notifyPropertyChanged('text', 'Second', true);
  // Its own false and the true from above result in false. Two messages come of it, one for the
  // result and one for the property, cut down to its three values.
  const isShown = new PropagatingProperty(second, 'isShown', true, (own, above) => own && above);
  isShown.localValue = false;

  expect(TestBed.inject(SelectionService).selectedAsset).toBe(second);
  expect(sendMessage.mock.calls.flat()).toEqual(
    [
      { text: 'Second' },
      { 'isShown.resultingValue': false },
      { isShown: { localValue: false, inheritedValue: true, resultingValue: false } },
    ].map((content) => ({ type: 'property', content })),
  );
});

// With 0 the element is gone before its click is told, and must not be selected then; with 500 its
// disposal must end a selection.
it.for([0, 500])('lets go of an element that is disposed %d ms after its click', async (delay) => {
  const screen = TestScreen.open();
  const text = await screen.show({ type: 'Text' });
  screen.viewOf(text).click();
  await screen.clock.advance(delay);
  text.dispose();
  await screen.clock.advance(2000);
  expect(TestBed.inject(SelectionService).selectedAsset).toBeNull();
});

it('neither greets nor hears the window that has opened it outside play mode', () => {
  const opener = { postMessage: vi.fn() };
  vi.stubGlobal('opener', opener);
  const listen = vi.spyOn(window, 'addEventListener');
  onTestFinished(() => {
    vi.unstubAllGlobals();
    listen.mockRestore();
  });
  // The service reads the opener and decides whether to listen while it is created, so the stub
  // and the spy have to be in place before.
  TestBed.inject(SelectionService);
  expect(opener.postMessage).not.toHaveBeenCalled();
  expect(listen).not.toHaveBeenCalledWith('message', expect.anything());
});
