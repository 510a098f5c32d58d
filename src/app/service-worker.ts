import { deploymentSettings } from '../core/environment/deployment-settings';
import { EnvironmentService } from '../core/environment/environment-service';
import { LoggerService } from '../core/logging/logger-service';
import { PromiseUtils } from '../core/utils/promise-utils';

const script = 'sw.debug.worker.js';
const takeOverTimeout = 2000;

/**
 * In a browser, only the service worker lets views load the files of a downloaded experience. The first
 * screen waits for one that is installed already, but not for the network. Never fails.
 */
export async function startServiceWorker(): Promise<void> {
  const isDebugHost = location.hostname === deploymentSettings.localPlayerHost;
  const isNeeded = isDebugHost || !EnvironmentService.isPackagedApplication();
  if (!isNeeded || !('serviceWorker' in navigator)) {
    return;
  }
  try {
    await PromiseUtils.waitUntil(regainControl(navigator.serviceWorker), takeOverTimeout);
  } catch (failure) {
    LoggerService.warn('player', 'The service worker did not take the page over.', failure);
  }
  void register(isDebugHost);
}

/** A forced reload opens the page without its worker. */
async function regainControl(workers: ServiceWorkerContainer): Promise<void> {
  const worker = workers.controller ? null : (await workers.getRegistration())?.active;
  if (worker && !workers.controller) {
    await new Promise((resolve) => {
      workers.addEventListener('controllerchange', resolve, { once: true });
      worker.postMessage('claim');
    });
  }
}

async function register(isDebugHost: boolean): Promise<void> {
  try {
    await navigator.serviceWorker.register(script);
    if (isDebugHost) {
      console.warn('Service worker (sw.debug.worker) for local-player has been registered.');
    }
  } catch (failure) {
    if (isDebugHost) {
      console.error('Error when registering service worker for local-player', failure);
    } else {
      LoggerService.error('player', 'Fail to register the service worker.', failure);
    }
  }
}
