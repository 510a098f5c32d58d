import { AgentActionType } from '../../core/cloud/agent-action-type';
import type { AgentRequest } from '../../core/cloud/agent-worker-messages';
import type { BuildKind } from '../../core/environment/build-kind';
import type { ApplicationKind } from '../../core/environment/environment-service';
import { PlayerEnvironment } from '../../core/environment/player-environment';
import { CaptureConsoleIntegration } from '../../core/logging/capture-console-integration';
import { ConsoleLoggerChannel } from '../../core/logging/console-logger-channel';
import { GlobalHandlersIntegration } from '../../core/logging/global-handlers-integration';
import { IndexedDBLoggerChannel } from '../../core/logging/indexed-db-logger-channel';
import { LogLevel } from '../../core/logging/log-level';
import type { LoggerOptions } from '../../core/logging/logger';
import { LoggerService } from '../../core/logging/logger-service';
import type { WorkerService } from './agent-worker-host';

interface Initialization {
  applicationKind: ApplicationKind;
  applicationEnvironment: BuildKind | null;
  debugEnabled: boolean;
  session?: number;
}

/** Sets the worker's own logger up to suit the page, under whose session number it logs. */
export class LoggerConfigHandler implements WorkerService {
  canHandleRequest({ action }: AgentRequest): boolean {
    return action === AgentActionType.InitializeEnvironment;
  }

  async processAgentRequest({ environment, params }: AgentRequest): Promise<void> {
    const page = params as Initialization;
    const options =
      page.applicationKind === 'player'
        ? createPlayerOptions(page)
        : createEmbeddedOptions(page, environment);
    LoggerService.initialize({ ...options, session: page.session });
  }
}

function createPlayerOptions({
  applicationEnvironment,
  debugEnabled,
}: Initialization): LoggerOptions {
  const isLocal = applicationEnvironment === 'local';
  const verboseFunctions = isLocal ? (['debug', 'log'] as const) : [];
  return {
    level: isLocal ? LogLevel.Verbose : LogLevel.Info,
    debug: isLocal || debugEnabled,
    channels: [
      createDatabaseChannel(),
      ...(applicationEnvironment === 'production' ? [] : [new ConsoleLoggerChannel(isLocal)]),
    ],
    integrations: [
      new CaptureConsoleIntegration(false, 'error', 'warn', 'info', ...verboseFunctions),
      new GlobalHandlersIntegration(),
    ],
  };
}

function createEmbeddedOptions(
  { debugEnabled }: Initialization,
  environment: PlayerEnvironment,
): LoggerOptions {
  return {
    level: environment === PlayerEnvironment.Production ? LogLevel.Warning : LogLevel.Verbose,
    debug: debugEnabled,
    channels: [new ConsoleLoggerChannel(false), ...(debugEnabled ? [createDatabaseChannel()] : [])],
  };
}

/** The page's channel keeps the shared database at its limit. */
function createDatabaseChannel(): IndexedDBLoggerChannel {
  const isPurgeEnabled = false;
  return new IndexedDBLoggerChannel(isPurgeEnabled);
}
