/*
 * Runs the message service against the window of an empty iframe. Its `postMessage` is replaced to
 * record text and target origin, while incoming messages are made up as events on the test's own
 * window. The tests cover who is heard and addressed, and how cyclic values and elements are
 * shortened on the way out.
 */
import { containerBrand, elementBrand } from '../declaration/brands';
import { PostMessageService } from './post-message-service';

let peer: Window;
let posted: [string, string][];
let heard: unknown[];

beforeEach(() => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  peer = frame.contentWindow as Window;
  posted = [];
  peer.postMessage = (...args: unknown[]) => posted.push(args as [string, string]);
  heard = [];
  // Vitest runs the returned function after the test. Without another window the service ignores
  // what arrives, so a listener left over from an earlier test stays silent.
  return () => {
    PostMessageService.otherWindow = undefined;
    PostMessageService.otherOrigin = undefined;
    frame.remove();
  };
});

function receive(data: unknown, origin = 'https://tool.example', source: Window = peer): void {
  window.dispatchEvent(new MessageEvent('message', { data, origin, source }));
}

it('talks only to the other window, and once its origin is known only to that page', () => {
  PostMessageService.addEventListener((message) => heard.push(message));
  // With no window set, the message is dropped rather than kept: `posted` starts with 1.
  PostMessageService.sendMessage('too early');
  receive('"too early"');

  PostMessageService.otherWindow = peer;
  PostMessageService.sendMessage(1);
  receive('1');
  // `undefined` selects the default origin, so the source alone is wrong here.
  receive('"other window"', undefined, window);
  receive({ type: 'no text' });

  PostMessageService.otherOrigin = 'https://tool.example';
  PostMessageService.sendMessage(2);
  receive('2');
  receive('"other page in the same window"', 'https://elsewhere.example');

  // A page from the file system can't be addressed.
  PostMessageService.otherOrigin = 'null';
  // The origin `null` is on the unaddressable list, so the target falls back to `*` and incoming
  // origins are no longer compared. The source still is.
  PostMessageService.sendMessage(3);
  receive('3', 'null');

  expect(posted).toEqual([
    ['1', '*'],
    ['2', 'https://tool.example'],
    ['3', '*'],
  ]);
  expect(heard).toEqual([1, 2, 3]);
});

it('sends values that refer to themselves, and shared ones in full', () => {
  PostMessageService.otherWindow = peer;
  const color = { red: 'FF' };
  const item: Record<string, unknown> = { fill: color, outline: color };
  // The right-hand assignment runs first, which makes `owner` the earlier key, and that is the one
  // expected in full.
  item['parent'] = item['owner'] = { items: [item], color };

  PostMessageService.sendMessage({ type: 'property', content: item });

  expect(JSON.parse(posted[0][0])).toEqual({
    type: 'property',
    content: {
      fill: color,
      outline: color,
      owner: { items: ['[Circular]'], color },
      // Following every way through elements that all know each other would never end.
      parent: '[Circular]',
    },
  });
});

it('names the elements that a value refers to, and leaves out the experience behind them', () => {
  PostMessageService.otherWindow = peer;
  const logo = { korvelId: 1, name: 'Logo', type: 'Image' };
  const element = { ...logo, [elementBrand]: true, parent: { name: 'Layer' } };
  const container = { [containerBrand]: true, korvelId: 2, parent: element };

  PostMessageService.sendMessage({ source: { url: 'logo.png', element }, boxes: [container] });

  expect(JSON.parse(posted[0][0])).toEqual({
    source: { url: 'logo.png', element: logo },
    boxes: [{ korvelId: 2 }],
  });
});
