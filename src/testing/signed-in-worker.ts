import { demoAccount } from '../../dev/cloud/services/accounts';
import { AgentActionType } from '../core/cloud/agent-action-type';
import { recordLog } from './recorded-log';
import { useStandInCloud } from './stand-ins/stand-in-cloud';
import { TestClock } from './test-clock';
import { TestWorker } from './test-worker';

const device = { deviceId: 'D1', deviceName: 'Lobby', application: 'Korvel', version: '7.0.0' };

/** The player's worker and the stand-in cloud under the test clock, with the demo account signed in. */
export async function startSignedInWorker(start?: Date) {
  const log = recordLog();
  const clock = TestClock.install(start);
  const cloud = useStandInCloud();
  const worker = TestWorker.start(clock);
  const signIn = ({ email, password } = demoAccount) =>
    worker.ask(AgentActionType.Login, { ...device, userName: email, pwd: password });
  /** As the page does it after a power cut. */
  const restart = async () => {
    await worker.restart();
    await worker.ask(AgentActionType.RestoreSession, device);
    await worker.settle();
  };
  await signIn();
  return { clock, cloud, worker, log, device, signIn, restart };
}
