/*
 * Sends messages to a shown text element as the authoring tool would and checks what changes on it
 * and its container. The messages go through JSON text, so they hold just what could arrive from
 * another window.
 */
import '../../elements/basic/text/text-component';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import { TestScreen } from '../../testing/test-screen';
import { obey } from './remote-control';

async function showText() {
  const screen = TestScreen.open();
  const text = await screen.show({ type: 'Text', name: 'Title' });
  // Parsing makes "__proto__" an ordinary member of the message, which an object literal would
  // take for the prototype instead.
  const send = (type: string, content: string) =>
    obey(text, JSON.parse(`{ "type": "${type}", "content": ${content} }`));
  return { screen, text, box: text.container as PinboardContainer, send };
}

it('sets each value on the element or else on its container, and skips unknown names', async () => {
  const { text, box, send } = await showText();
  // The element has a name but no x, so x goes to the container; "unknown" is on neither and must
  // not be created.
  send('property', '{ "unknown": 1, "x": 100, "name": "Logo" }');
  expect([text.name, box.x]).toEqual(['Logo', 100]);
  expect('x' in text || 'unknown' in text || 'unknown' in box).toBe(false);
});

it('calls an operation of the container when the element has none of that name', async () => {
  const { screen, box, send } = await showText();
  send('action', '{ "action": "unknown" }');
  send('action', '{ "action": "hide" }');
  await screen.clock.advance(1000);
  expect(box.isShown.resultingValue).toBe(false);
});

it('plays the keyframes of each property one after the other', async () => {
  const { screen, box, send } = await showText();
  // The two opacity keyframes form one list and x another, and both lists start together. At 220
  // ms the second opacity step is 20 of its 200 ms under way, at about 0.26; by 620 ms everything
  // has ended. The "body" that the message targets must not replace the container.
  const keyframes = [
    { targets: 'opacity', value: 0.2, duration: 200 },
    { targets: 'x', value: 500, duration: 400 },
    { targets: 'opacity', value: 0.8, duration: 200 },
  ];
  send('animation', JSON.stringify({ keyframes, easing: 'linear', targets: 'body' }));
  await screen.clock.advance(220);
  expect(box.opacity).toBeLessThan(0.35);
  await screen.clock.advance(400);
  expect(box.opacity).toBeCloseTo(0.8);
  expect(box.x).toBe(500);
});

it('lets no message reach what every object has', async () => {
  const { screen, text, box, send } = await showText();
  const identities = () =>
    [text, box].map((owner) => [Object.getPrototypeOf(owner), owner.constructor, owner.valueOf]);
  const before = identities();
  send('property', '{ "__proto__": {}, "constructor": 1, "valueOf": 1 }');
  send('action', '{ "action": "constructor" }');
  const keyframes = '[{ "targets": "__proto__" }, { "targets": "valueOf", "constructor": 1 }]';
  send('animation', `{ "duration": 10, "constructor": 1, "keyframes": ${keyframes} }`);
  await screen.clock.advance(100);
  expect(identities()).toEqual(before);
});
