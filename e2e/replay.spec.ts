import { expect } from 'vitest';
import {
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
} from '../dev/stored-interface-assets';
import { it } from './support/player';
import { asset, experience, on, scene, text } from './support/stored';

it('replays two scenarios, and counts a reload as an attempt', async ({
  signedInPage: page,
  address,
  cloud,
  expectedErrors,
}) => {
  // When the clock leaps, the player gives its connection up, whose next request may still be on its way.
  expectedErrors.push(/status of 400 .*polling/);
  const { testService } = cloud;
  expect(cloud.requestsTo('/platforms')).toEqual([]);
  const { parts } = interfaceAssets(interfaceAsset('SimpleCounter', 'Presses'));
  const count = (name: string) =>
    text(name, { box: { y: 100 }, properties: { text: external('Presses', 'Count') } });
  const button = asset('Button', 'Press', {
    attachments: [on('Released', externalAction('addOne', 'Presses'))],
  });
  cloud.storage.publish(
    experience(
      [scene('Home', [count('Count'), button]), scene('End', [count('Sum'), text('End')])],
      parts,
    ),
    {},
  );
  const shown = () => expect.poll(() => page.locator('korvel-text').allInnerTexts());
  const attempts = () => page.evaluate(() => localStorage['numberOfScenarioTestRuns']);

  testService.isOffered = true;
  // The browser keeps the scripts that it was served without the service's address.
  await (await page.context().newCDPSession(page)).send('Network.clearBrowserCache');
  // The times of a scenario run from its download, however long the first scene then takes.
  await page.clock.install();
  await page.goto(`${address}?splashscreen=false`);
  await expect.poll(() => testService.devices).toMatchObject([{ protocol: 'Quillon_V3' }]);
  const scenarios = {
    press: [
      'MouseDown, time:100000, x:640, y:360',
      'MouseUp, time:100050, x:640, y:360',
      'Next, time:200000',
      'Exit, time:300000',
    ],
    leave: ['Exit, time:500'],
  };
  testService.run('xp', scenarios);
  await shown().toEqual(['0']);
  expect(await attempts()).toBe('1');

  await page.reload();
  await expect.poll(() => testService.devices).toHaveLength(2);
  await shown().toEqual(['0']);
  const formerScene = await page.locator('korvel-scene').elementHandle();
  testService.run('xp', scenarios);
  await formerScene!.waitForElementState('hidden');
  await shown().toEqual(['0']);
  expect(await attempts()).toBe('2');
  // Until the splash screen has gone.
  await page.locator('korvel-button').hover();

  await page.clock.fastForward(100_000);
  await shown().toEqual(['1']);
  await page.clock.fastForward(100_000);
  await shown().toEqual(['1', 'End']);
  await page.clock.fastForward(100_000);
  await expect
    .poll(() => testService.results.map(({ scenario, inError }) => [scenario, inError]))
    .toEqual([
      ['press', undefined],
      ['leave', undefined],
    ]);
  await page.waitForURL(/dashboard/);
});
