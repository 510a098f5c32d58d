import { PlayerAgentClient } from '../cloud/player-agent-client';
import { EnvironmentService } from '../core/environment/environment-service';
import { LoggerService } from '../core/logging/logger-service';
import { PhoneShell } from './platforms/phone/phone-shell';

export class ApplicationCloser {
  /** Fails where the player can't close itself, as in a browser. */
  static async close(): Promise<void> {
    await PlayerAgentClient.sendPlayerStopped();
    if (EnvironmentService.traits.endsWithWindow) {
      window.close();
      return;
    }
    try {
      if (!PhoneShell.application) {
        throw new Error('The player runs in no shell that could close it.');
      }
      await PhoneShell.application.exitApp();
    } catch (failure) {
      LoggerService.error('player', 'Fail to close application.', failure);
      throw failure;
    }
  }
}
