import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { useStandInCloud } from '../../testing/stand-ins/stand-in-cloud';
import { TestStage } from '../../testing/test-stage';
import { WhoAmI } from './who-am-i';

function prepare() {
  useDevice();
  answerCloudRequests(() => ({ computerName: 'Lobby' }));
  const cloud = useStandInCloud();
  const stage = TestStage.open();
  const add = () => stage.add<WhoAmI>({ type: WhoAmI.className, name: 'Me' });
  return { cloud, stage, add };
}

it('tells its name and place, and each change of the connection once', async () => {
  const { stage, add } = prepare();
  const { deviceInfo, network, location } = await add();
  await stage.clock.until(() => location.city !== '' && deviceInfo.displayName !== '');
  expect(deviceInfo).toMatchObject({ displayName: 'Lobby', applicationName: 'Player' });
  expect([network.ipAddress, location.longitude]).toEqual(['203.0.113.7', -0.0015]);

  for (const type of ['online', 'offline', 'offline', 'online', 'online']) {
    window.dispatchEvent(new Event(type));
  }
  expect(stage.triggers).toEqual(['Me: offline', 'Me: online']);
});

it('takes no error page for its address, and asks again when it comes online', async () => {
  const { cloud, stage, add } = prepare();
  cloud.fail({ status: 502 });
  const asset = await add();
  await stage.clock.complete(asset.refreshInfo());
  expect([asset.network.ipAddress, cloud.requestsTo('location.json')]).toEqual(['', []]);

  cloud.recover();
  window.dispatchEvent(new Event('online'));
  await stage.clock.until(() => asset.location.city === 'Greenwich');
});
