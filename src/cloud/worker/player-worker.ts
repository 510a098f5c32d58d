import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { AgentWorkerHost } from './agent-worker-host';
import { createPlayerServices } from './player-services';

LoggerService.debug(LogLevel.Verbose, 'worker', 'Load player-agent worker');
const services = createPlayerServices((event) => postMessage(event));
new AgentWorkerHost(self, services).listen();
