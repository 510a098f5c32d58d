/*
 * Follows the requests that reach the cloud worker, from the first record to a flush. A plain
 * event target plays the part of the network connection, so that the test can switch it off and
 * on.
 */
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { AgentActionType } from '../cloud/agent-action-type';
import { AnalyticsService } from './analytics-service';

it('lets the worker resume before the first record, and follows the connection from then on', async () => {
  const connection = new EventTarget();
  const device = useDevice();
  device.addOnlineListener = (listener) => {
    connection.addEventListener('online', listener);
  };
  device.addOfflineListener = (listener) => {
    connection.addEventListener('offline', listener);
  };
  const requests = answerCloudRequests(({ action }) =>
    action === AgentActionType.FlushDatapoints ? { ok: true } : undefined,
  );

  await AnalyticsService.send({ event: 'ExperienceStarted' });
  await AnalyticsService.send({ event: 'SceneEntered' }, { event: 'SceneLeft' });
  connection.dispatchEvent(new Event('offline'));
  connection.dispatchEvent(new Event('online'));

  expect(await AnalyticsService.flush()).toEqual({ ok: true });
  // The order matters: the empty request comes from the initialization that the first `send`
  // starts, ahead of its own record. The second `send` adds no empty one, but coming online again
  // does.
  expect(requests.map(({ action, params }) => [action, params])).toMatchObject([
    [AgentActionType.SendDatapoints, { applicationKind: 'player', datapoints: [] }],
    [AgentActionType.SendDatapoints, { datapoints: [{ event: 'ExperienceStarted' }] }],
    [
      AgentActionType.SendDatapoints,
      { datapoints: [{ event: 'SceneEntered' }, { event: 'SceneLeft' }] },
    ],
    [AgentActionType.StopSendingDatapoints, {}],
    [AgentActionType.SendDatapoints, { datapoints: [] }],
    [AgentActionType.FlushDatapoints, { datapoints: null }],
  ]);
});
