import { PlayerAgentClient } from '../../cloud/player-agent-client';
import type { ExperiencesManager } from '../account/experiences-manager';
import type { JobCommands } from './job-commands';

export function startAgent(experiencesManager: ExperiencesManager): Promise<void> {
  let commands: JobCommands | undefined;
  return PlayerAgentClient.initialize(async (job) => {
    const { JobCommands } = await import('./job-commands');
    commands ??= new JobCommands(experiencesManager);
    await commands.carryOut(job);
  });
}
