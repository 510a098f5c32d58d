import { AgentWorkerHost } from '../worker/agent-worker-host';
import { createEmbeddedServices } from './embedded-services';

const services = createEmbeddedServices((event) => postMessage(event));
new AgentWorkerHost(self, services).listen();
