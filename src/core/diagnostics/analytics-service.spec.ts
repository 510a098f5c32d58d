import { answerCloudRequests } from '../../testing/cloud-requests';
import { AgentActionType } from '../cloud/agent-action-type';
import { EnvironmentService } from '../environment/environment-service';
import { CommonSystemInfoService, SystemInfoService } from '../platform/system-info-service';
import { AnalyticsService } from './analytics-service';

it('lets the worker resume before the first record, and follows the connection from then on', async () => {
  EnvironmentService.applicationKind = 'player';
  const connection = new EventTarget();
  SystemInfoService.instance = new CommonSystemInfoService();
  SystemInfoService.instance.addOnlineListener = (listener) => {
    connection.addEventListener('online', listener);
  };
  SystemInfoService.instance.addOfflineListener = (listener) => {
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
