import { AccountSource } from '../core/cloud/account-source';
import { AgentActionType } from '../core/cloud/agent-action-type';
import { AgentWorkerClient } from '../core/cloud/agent-worker-client';
import type {
  AccountInfo,
  BaseParams,
  ExperiencesResult,
  LoginParams,
  LoginResult,
  RestoreSessionParams,
  StorageTokenResult,
  WorkerResult,
  ZorvanetCredentialsResult,
} from '../core/cloud/cloud-records';
import { EnvironmentService } from '../core/environment/environment-service';
import { LoggerService } from '../core/logging/logger-service';
import { ListenerList } from '../core/observation/listener-list';
import { waitForDeviceId } from '../core/platform/device-id';
import { SystemInfoService } from '../core/platform/system-info-service';
import type { EExperienceKind } from '../core/storage/experience-kind';
import { PromiseUtils } from '../core/utils/promise-utils';
import { ExperienceCredentials } from './experience-credentials';

export interface AccountChange {
  /** Whether somebody is signed in. */
  ok: boolean;
  account?: AccountInfo;
}

/** For what the worker reads in its own store, however slowly the device starts. */
const storePatience = 20_000;
/** Once it has been silent, until it is heard. */
const shortStorePatience = 1000;

/** How long a download waits for a device that was just switched on: the cloud refuses those that it can't tell. */
const devicePatience = 30_000;

const accountListeners = new ListenerList<[AccountChange]>();
/** For the whole page: a device that hasn't told its identifier by then may have none. */
let deviceWait: Promise<unknown> | undefined;
const credentials = new ExperienceCredentials((experienceId) => {
  deviceWait ??= PromiseUtils.waitUntil(waitForDeviceId(), devicePatience, false);
  return askAsDevice<StorageTokenResult>(
    AgentActionType.GetStorageToken,
    { experienceId },
    deviceWait,
  );
});
let isListeningForOnline = false;
let isWorkerSilent = false;

/** The page's way to the account. It keeps nothing of the session: the worker is asked each time. */
export class VexaCommunicationService {
  static async getVexaBaseParams(): Promise<BaseParams> {
    const systemInfo = SystemInfoService.getInstance();
    return {
      deviceId: await systemInfo.getDeviceId(),
      deviceName: encodeURIComponent(await systemInfo.getDeviceName()),
      application: systemInfo.getApplicationName(),
      version: systemInfo.getApplicationVersion(),
    };
  }

  /** Gives nothing when the server's reply could not be read. */
  static async loginWithUsernamePwd(
    userName: string,
    pwd: string,
  ): Promise<LoginResult | undefined> {
    listenForOnline();
    const params: Partial<LoginParams> = { userName, pwd };
    const result = await askAsDevice<LoginResult>(AgentActionType.Login, params);
    void announceAccount();
    return result;
  }

  static async logout(): Promise<void> {
    credentials.clear();
    await ask(AgentActionType.Logout);
    void announceAccount();
  }

  /** Whether a session is stored, which is known at once and offline. The API token follows later. */
  static restoreSession(): Promise<{ ok: boolean }> {
    listenForOnline();
    return limitWait(restoreStoredSession());
  }

  /** Nothing when nobody is signed in. */
  static getAccountInfo(): Promise<AccountInfo | undefined> {
    return limitWait(ask(AgentActionType.GetAccountInfo));
  }

  /** The listener hears of every sign-in, sign-out and restore of the session. */
  static subscribeToAccountChanges(listener: (change: AccountChange) => void): void {
    accountListeners.add(listener);
  }

  static unsubscribeFromAccountChanges(listener: (change: AccountChange) => void): void {
    accountListeners.removeFirst(listener);
  }

  static getExperiences(kinds: EExperienceKind): Promise<ExperiencesResult | undefined> {
    return askAsDevice(AgentActionType.GetExperiences, { kinds });
  }

  /** Gives the base address of the experience's files; everything below it is signed from now on. */
  static updateExperienceCredentials(
    experienceId: string,
    isRefreshedAutomatically = false,
  ): Promise<string> {
    return credentials.update(experienceId, isRefreshedAutomatically);
  }

  static stopExperienceCredentialRefresh(experienceId: string): void {
    credentials.stopRefresh(experienceId);
  }

  static sendEmail(params: object): Promise<WorkerResult | undefined> {
    return ask(AgentActionType.SendEmail, params);
  }

  static getCredentialsZorvanet(): Promise<ZorvanetCredentialsResult | undefined> {
    return ask(AgentActionType.GetCredentialsZorvanet);
  }
}

function ask<Result>(
  action: AgentActionType,
  params?: object,
  environment = EnvironmentService.environment,
): Promise<Result | undefined> {
  return AgentWorkerClient.sendRequestToWorker<Result>({ action, environment, params });
}

/** Every screen waits for these answers, and a worker may never begin to work. */
async function limitWait<Result>(answer: Promise<Result>): Promise<Result> {
  const silence = new Error('The cloud worker does not answer.');
  const hear = () => {
    isWorkerSilent = false;
  };
  answer.then(hear, hear);
  try {
    const patience = isWorkerSilent ? shortStorePatience : storePatience;
    return await PromiseUtils.waitUntil(answer, patience, true, silence);
  } catch (failure) {
    isWorkerSilent = failure === silence;
    throw failure;
  }
}

async function restoreStoredSession(): Promise<{ ok: boolean }> {
  const params: RestoreSessionParams = { isScrivel: EnvironmentService.isScrivelPlayMode };
  const result = await ask<WorkerResult>(AgentActionType.RestoreSession, params);
  void announceAccount();
  const isStored = result?.ok === true;
  if (isStored) {
    renewSession().catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to renew the session.', failure);
    });
  }
  return { ok: isStored };
}

async function askAsDevice<Result>(
  action: AgentActionType,
  params: object,
  readiness?: Promise<unknown>,
): Promise<Result | undefined> {
  // The page's address can name another one by the time the device has answered.
  const { environment } = EnvironmentService;
  await readiness;
  const baseParams = await VexaCommunicationService.getVexaBaseParams();
  return ask<Result>(action, { ...baseParams, ...params }, environment);
}

/** The cloud renews a session only for the device that it belongs to, which may not know itself yet. */
async function renewSession(): Promise<void> {
  await waitForDeviceId();
  await askAsDevice(AgentActionType.RestoreSession, {});
}

async function announceAccount(): Promise<void> {
  try {
    const account = await VexaCommunicationService.getAccountInfo();
    AccountSource.changes.deliver();
    accountListeners.deliver({ ok: account !== undefined, account });
  } catch (failure) {
    LoggerService.error('player', 'Fail to announce the account.', failure);
  }
}

/** A restore renews the API token, for which the worker might otherwise wait up to an hour. */
function listenForOnline(): void {
  if (!isListeningForOnline) {
    isListeningForOnline = true;
    SystemInfoService.getInstance().addOnlineListener(() => {
      VexaCommunicationService.restoreSession().catch((failure: unknown) => {
        LoggerService.error('player', 'Fail to restore the session.', failure);
      });
    });
  }
}
