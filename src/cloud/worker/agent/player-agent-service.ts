import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { AgentJob } from '../../../core/cloud/agent-job';
import type { AgentDevice, AgentEvent } from '../../../core/cloud/agent-reports';
import type { AgentRequest } from '../../../core/cloud/agent-worker-messages';
import { LoggerService } from '../../../core/logging/logger-service';
import { ApiTokenConsumer } from '../api-token';
import { TokenStore } from '../token-store';
import { Agent } from './agent';
import { logFailure } from './log-failure';
import { MonitoringLink } from './monitoring-link';

const operations = new Map<AgentActionType, (agent: Agent, params: never) => unknown>([
  [AgentActionType.SendEvent, (agent, event: AgentEvent) => agent.sendDeviceEvent(event)],
  [AgentActionType.SetFullStatus, ({ reporter }, params) => reporter?.sendFullStatus(params)],
  [AgentActionType.SetJobProgress, ({ reporter }, params) => reporter?.sendJobProgress(params)],
  [AgentActionType.Snapshot, ({ reporter }, params) => reporter?.sendSnapshot(params)],
  [AgentActionType.ListJobs, ({ runner }) => runner.listJobs()],
]);

/** Hands the page's requests to the agent, and tells it who is signed in. */
export class PlayerAgentService extends ApiTokenConsumer {
  /** It keeps the environment of the first request. */
  private agent: Agent | undefined;
  private isInitialized = false;
  private lastUpdate: Promise<void> | undefined;

  constructor(private readonly pushJob: (job: AgentJob) => void) {
    super();
  }

  canHandleRequest({ action }: AgentRequest): boolean {
    return action === AgentActionType.InitializeAgentWorker || operations.has(action);
  }

  async processAgentRequest({ action, environment, params }: AgentRequest): Promise<unknown> {
    const agent = (this.agent ??= new Agent(new MonitoringLink(environment, this), this.pushJob));
    if (action === AgentActionType.InitializeAgentWorker) {
      LoggerService.log('agent', 'Player Agent worker initializing.');
      agent.link.device = params as AgentDevice;
      this.isInitialized = true;
      this.updateAgentWorker();
    }
    // What the page reports right after its start must name the account too.
    await this.lastUpdate;
    return operations.get(action)?.(agent, params as never);
  }

  /** A logout changes no token when the cloud was out of reach before, but it does call this. */
  override allowWaitingToken(): void {
    super.allowWaitingToken();
    this.updateAgentWorker();
  }

  protected override handleApiTokenChanged(): void {
    this.updateAgentWorker();
  }

  private updateAgentWorker(): void {
    const { agent } = this;
    if (agent && this.isInitialized) {
      this.lastUpdate = TokenStore.getAccountInfo(agent.link.environment)
        .then((account) => agent.follow(account))
        .catch(logFailure('Agent woker was not updated'));
    }
  }
}
