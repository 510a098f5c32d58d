/*
 * Two tests put interface assets into a stored experience, play it and read the texts on the page.
 * In the first, a message on the serial port of an emulated device sets a text through a trigger,
 * and the same trigger sends an answer back to the port. In the second, bindings to two other
 * assets fill plain texts and a grid of tweets.
 */
import { expect } from 'vitest';
import {
  dataFeed,
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
  itemData,
} from '../dev/stored-interface-assets';
import { useDevice } from './support/device';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';

const bound = (name: string, y: number, source: string) =>
  text(name, { box: { y }, properties: { text: source } });

it('shows what a sensor tells, and answers it', async ({ page, play }) => {
  const device = await useDevice(page, 'brightsign');
  const show = action('setText', 'Home/Layer/Sensor');
  // The trigger's argument cOMMAND becomes the parameter text of setText: from X001A[3] the Sensor
  // text gets 3.
  show.serviceArgumentParameter = [{ paramName: 'text', argumentName: 'cOMMAND' }];
  const answer = externalAction('sendXScriptCommand', 'Hub', { aDDRESS: '111', cOMMAND: 'on' });
  const { parts } = interfaceAssets(
    interfaceAsset('Nexmosphere', 'Hub', {
      properties: { PortNameOtherPlatforms: 'USB0' },
      attachments: [on('XScriptCommand', show, answer)],
    }),
  );
  const items = [bound('State', 100, external('Hub', 'IsConnected')), text('Sensor')];
  const attachments = [on('Entered', externalAction('openSerialPort', 'Hub'))];
  await play(experience([scene('Home', items, { attachments })], parts));
  const shown = () => expect.poll(() => page.locator('korvel-text').allInnerTexts());
  // The value true means that the port opened on Entered is connected. Waiting for it keeps the
  // message below from being sent before the port is open.
  await shown().toEqual(['true', 'Sensor']);

  await device.emit('serial', 'X001A[3]\r\n');
  await shown().toEqual(['true', '3']);
  await expect.poll(() => device.calls).toContainEqual(['serial.write', 'X111S[on]\r\n']);
});

it('shows where the player stands, and the tweets of a search', async ({ page, play, cloud }) => {
  cloud.socialProxy.post('#moon rises');
  const { parts } = interfaceAssets(
    interfaceAsset('WhoAmI', 'Me'),
    interfaceAsset('TwitterFeed', 'Feed', { properties: { tag: '#moon' } }),
  );
  const tweet = text('Tweet', { properties: { text: itemData('author/screenName') } });
  const items = [
    bound('City', 50, external('Me', 'location/city')),
    bound('Name', 150, external('Me', 'deviceInfo/experienceName')),
    asset('AssetGrid', 'Tweets', {
      height: 300,
      ...dataFeed(external('Feed', 'tweetList'), tweet),
    }),
  ];
  await play(experience([scene('Home', items)], parts));
  await expect
    .poll(() => page.locator('korvel-text').allInnerTexts())
    .toEqual(['Greenwich', 'XP', '@stargazer']);
});
