/*
 * Prepares the page before its first screen. The environment's flags and the maker of cloud
 * workers come first, then the services of the platform, the logger, the sources of account and
 * credentials, crash reporting and the service worker. The order matters wherever a later step
 * reads what an earlier one has set.
 */
import { createCloudWorker } from '../cloud/create-cloud-worker';
import { VexaCommunicationService } from '../cloud/vexa-communication-service';
import { AccountSource } from '../core/cloud/account-source';
import { AgentWorkerClient } from '../core/cloud/agent-worker-client';
import { StorageCredentials } from '../core/cloud/storage-credentials';
import { EnvironmentService } from '../core/environment/environment-service';
import { CaptureConsoleIntegration } from '../core/logging/capture-console-integration';
import { ConsoleLoggerChannel } from '../core/logging/console-logger-channel';
import { GlobalHandlersIntegration } from '../core/logging/global-handlers-integration';
import { IndexedDBLoggerChannel } from '../core/logging/indexed-db-logger-channel';
import type { LoggerChannel } from '../core/logging/log-entry';
import { LogLevel } from '../core/logging/log-level';
import { LoggerService } from '../core/logging/logger-service';
import { endWithKeptPage, keepPageSize } from './apple-browsers';
import { initCrashReporting } from './crash-reporting';
import { initPlatformServices } from './platforms/platform-services';
import { preloadPlayerScreen } from './player/player-code';
import { startServiceWorker } from './service-worker';

/** Runs before the first screen, which therefore finds every service of its platform and the logger. */
export async function initializeApplication(): Promise<void> {
  LoggerService.info('player', 'Initializing application');
  keepPageSize();
  // Platform adapters such as BrightSign's `installServices` compare this with 'player' to choose
  // what they install, so it has to be set before they run.
  EnvironmentService.applicationKind = 'player';
  EnvironmentService.setBuildFlags({ production: true });
  // Assigned before `start`, so that a worker made from then on comes from this maker.
  AgentWorkerClient.createWorker = (kind) => endWithKeptPage(createCloudWorker(kind));
  // The guards will wait for it.
  AgentWorkerClient.start();

  LoggerService.log('player', 'Initializing platfrom services');
  await initPlatformServices();
  configureLogger();
  AccountSource.query = () => VexaCommunicationService.getAccountInfo();
  StorageCredentials.instance = VexaCommunicationService;
  initCrashReporting();
  // Not awaited: the first screen needn't wait until the player's code is loaded.
  void preloadPlayerScreen();
  await startServiceWorker();
}

function configureLogger(): void {
  const buildKind = EnvironmentService.getApplicationEnvironment();
  const isLocal = buildKind === 'local';
  const channels: LoggerChannel[] = [new IndexedDBLoggerChannel()];
  // Only a production build outside Scrivel play mode goes without the console. The IndexedDB
  // channel gets the entries in either case.
  if (buildKind !== 'production' || EnvironmentService.isScrivelPlayMode) {
    channels.push(new ConsoleLoggerChannel(isLocal));
  }
  LoggerService.initialize({
    level: LogLevel.Verbose,
    channels,
    debug: isLocal,
    integrations: [
      new CaptureConsoleIntegration(false, 'log', 'debug', 'error', 'warn', 'info'),
      new GlobalHandlersIntegration(),
    ],
  });
}
