import type { Router } from '@angular/router';
import { deploymentSettings } from '../../core/environment/deployment-settings';
import { LoggerService } from '../../core/logging/logger-service';
import type { QuillonClient } from './quillon-client';
import type { RunRequest } from './replay-run';

/** The scenario waits for what it returns. */
type LoginRequestListener = (request: RunRequest) => unknown;

const loginListeners = new Set<LoginRequestListener>();
let client: QuillonClient | undefined;

/** The link to the test service that replays recorded scenarios. */
export class QuillonManager {
  /** Links only if the deployment names a service, and that answers. It never fails. */
  static async initialize(router: Router): Promise<void> {
    const address: string = deploymentSettings.testService;
    if (client) {
      client.resume();
    } else if (address) {
      try {
        await fetch(`${address}/platforms`);
        const { QuillonClient } = await import('./quillon-client');
        client ??= new QuillonClient(address, router, requestLogin);
      } catch {
        LoggerService.warn(
          'quillon',
          "Quillon can't be reached. This can indicate either that Quillon is not available on the integration server, either a network issue.",
        );
      }
    }
  }

  static subscribeToLoginRequests(listener: LoginRequestListener): void {
    loginListeners.add(listener);
  }

  static unsubscribeFromLoginRequests(listener: LoginRequestListener): void {
    loginListeners.delete(listener);
  }

  /** The experience is there. Nothing happens unless the service has asked for it. */
  static startScenarioReplay(): void {
    client?.run.startScenarioReplay();
  }

  /** The experience could not be had. Nothing happens unless the service has asked for it. */
  static failAwaitedScenario(error: string): void {
    client?.run.failAwaitedScenario(error);
  }
}

async function requestLogin(request: RunRequest): Promise<void> {
  for (const listener of [...loginListeners]) {
    await listener(request);
  }
}
