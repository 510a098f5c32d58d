/*
 * Connects the player to a tool page of another origin, as a frame or as a window the tool opens,
 * and lets the two exchange JSON messages. The player greets first and reports nothing more until
 * the tool has replied. From then on it tells which element was clicked and what was triggered,
 * and it applies property changes to the selected element. The tool page collects what it
 * receives, and the tests read that list.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';

interface Message {
  type: string;
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- whatever the player has sent
  content: any;
}

/**
 * Lies inside a group, so the tests also show that a click selects the text itself. Its own tap
 * action brings up the footer.
 */
const title = text('Title', {
  box: { x: 200, y: 50 },
  attachments: [on('Tapped', action('Show', 'Home/Layer/Footer'))],
});
const group = asset('Group', 'Group', { itemList: [title] });
const home = experience([scene('Home', [group, text('Footer', { box: { y: 600 } })])]);
/**
 * Greeting and reply have the same type and differ only in their content, so the type alone does
 * not make a message a reply.
 */
const greeting = { type: 'initialization', content: 'Xtmnrf Wthfa' };
const reply = { type: 'initialization', content: 'Scrivel Tarvo' };

const toolPage = `<body style="margin: 0"><script>
  const received = [];
  addEventListener('message', ({ data }) => received.push(JSON.parse(data)));
</script>`;
const files = { 'tool.html': toolPage };

/** A window of another origin that shows what the page plays, in a frame or in a window that it opens. */
async function openTool(page: Page, how: 'frame' | 'window') {
  const address = page.url();
  const port = new URL(address).searchParams.get('port');
  const tool = await page.context().newPage();
  await tool.goto(`http://localhost:${port}/korvel/player/data/tool.html`);
  // Starts to listen before the frame or window is made, as the event could otherwise pass
  // unnoticed.
  const opened = how === 'frame' ? tool.waitForEvent('frameattached') : tool.waitForEvent('popup');
  // The player's window is kept in a global variable, which send uses later. The void keeps the
  // window itself from being returned, as it cannot be passed out of the page.
  await tool.evaluate(
    how === 'frame'
      ? `document.body.innerHTML = '<iframe width=1200 height=700 src="${address}">'; void (player = frames[0])`
      : `void (player = open('${address}'))`,
  );
  const player = await opened;
  await player.getByText('Title').waitFor();
  const received = () => tool.evaluate<Message[]>('received');
  return {
    player,
    received,
    contents: async (type: string) =>
      (await received()).filter((message) => message.type === type).map(({ content }) => content),
    // A plain string goes out unchanged, which allows a message that is not JSON. The second
    // JSON.stringify only turns the data into a string literal for the evaluated code.
    send: (message: Message | string) => {
      const data = typeof message === 'string' ? message : JSON.stringify(message);
      return tool.evaluate(`player.postMessage(${JSON.stringify(data)}, '*')`);
    },
    // A selected element is recognised by the colour of its inline outline.
    outlined: () => player.locator('[style*="outline: rgb(74, 194, 246)"]').allInnerTexts(),
  };
}

it('lets the authoring tool follow and change the element that was clicked', async ({
  page,
  play,
}) => {
  await play(home, files);
  const { player, send, contents, outlined } = await openTool(page, 'frame');
  await send(reply);
  await player.getByText('Title').click();
  await expect.poll(() => contents('element')).toHaveLength(1);
  expect((await contents('element'))[0]).toMatchObject({
    id: expect.any(Number),
    state: 'Loaded',
    metadatas: {
      className: 'Text',
      text: { 'kv:dataType': 'property', value: 'Title' },
      x: { value: 200 },
      isShown: { value: true },
      hide: { 'kv:dataType': 'action' },
    },
  });
  expect(await outlined()).toEqual(['Title']);
  // The click selects the element and still works as a tap.
  await expect.poll(() => contents('trigger')).toContain('Tapped');

  // The message names no element: the change goes to the one selected last, and the player reports
  // it back.
  await send({ type: 'property', content: { text: 'Welcome' } });
  await player.getByText('Welcome').waitFor();
  await expect.poll(() => contents('property')).toContainEqual({ text: 'Welcome' });

  await player.getByText('Footer').click();
  await expect.poll(outlined).toEqual(['Footer']);
});

it('stays silent until the window that opened it has replied', async ({
  page,
  play,
  expectedErrors,
}) => {
  expectedErrors.push(/Fail to parse received message/);
  await play(home, files);
  const { player, send, received, contents, outlined } = await openTool(page, 'window');
  // Three messages that must not open the link: the right reply from the player's own window
  // instead of its opener, a text that is not JSON, and the player's own greeting sent back.
  await player.evaluate(`postMessage('${JSON.stringify(reply)}', '*')`);
  await send('No JSON');
  await send(greeting);
  await player.getByText('Title').click();
  // Silence cannot be polled for, so this gives a wrong answer time to arrive.
  await player.waitForTimeout(300);
  expect([await received(), await outlined()]).toEqual([[greeting], []]);

  // That click has selected all the same, and what follows the reply at once is not lost.
  await Promise.all([send(reply), send({ type: 'property', content: { text: 'Welcome' } })]);
  await expect.poll(() => contents('property')).toContainEqual({ text: 'Welcome' });
});
