/*
 * Works through a list of scenarios one at a time. `runNextScenario` takes an entry, fetches its
 * text and opens the player, then leaves; the player screen calls `startScenarioReplay` or
 * `failAwaitedScenario`, and the end of the scenario leads back to `runNextScenario`. Each such
 * step begins a new turn, which cancels the timers and aborts the work of the one before. The
 * list, the current name and the attempts are also kept in `localStorage`, from which `resume`
 * goes on after a crash.
 */
import type { Router } from '@angular/router';
import { LoggerService } from '../../core/logging/logger-service';
import { DurationFormat } from '../../core/utils/duration-format';
import type { QuillonReports } from './quillon-reports';
import type { RunningScenario } from './replay-actions';
import { parseScenario } from './scenario';

export enum ReplayState {
  AvailableForReplay = 'AvailableForReplay',
  DownloadingExperience = 'DownloadingExperience',
  PlayingScenario = 'PlayingScenario',
}

/** What outlives a crash. */
enum ReplayStorageKey {
  /** The name of the scenario that has started and is not yet reported. */
  CurrentScenario = 'currentScenarioInReplayAndCompare',
  RemainingScenarios = 'replayAndCompareXPs',
  /**
   * Counts for the current scenario only; another name starts again from 0.
   */
  Attempts = 'numberOfScenarioTestRuns',
}

export interface ScenarioEntry {
  name: string;
  xpId?: string;
  /** The address of the stored file, without its ending ".json". */
  kvxUrl: string;
  /** The address of the scenario's text. */
  record: string;
}

/**
 * The two names arrive encoded for an address, the experience's id as it is.
 */
export interface RunRequest {
  experienceId: string;
  jsonFileName: string;
  scenarioName: string;
}

interface Surroundings {
  router: Pick<Router, 'url' | 'navigateByUrl'>;
  reports: Pick<QuillonReports, 'sendSnapshotToQuillon' | 'sendScenarioEndedInfosToQuillon'>;
  login(request: RunRequest): Promise<void>;
  stateChanged(): void;
}

/**
 * In milliseconds: ten minutes, which the report words as "10min".
 */
const inactivityLimit = 600_000;
const mostCrashes = 3;

/** Goes through a list of scenarios: opens the experience of each, replays it and reports its end. */
export class ReplayRun {
  currentState = ReplayState.AvailableForReplay;
  private isQuillonRCTestRunning = false;
  /**
   * Undefined until a list is given or loaded. An empty list is different: it keeps `resume` from
   * loading the stored one.
   */
  private scenarii: (ScenarioEntry | null)[] | undefined;
  /** The scenario whose experience the player screen is opening. */
  private awaited: { name: string; text: string } | undefined;
  private timers: ReturnType<typeof setTimeout>[] = [];
  private inactivityTimer: ReturnType<typeof setTimeout> | undefined;
  /** Ends with each scenario, so that nothing that is under way goes on in the next one. */
  private turn = new AbortController();

  constructor(private readonly surroundings: Surroundings) {}

  start(scenarii: ScenarioEntry[]): void {
    if (this.isQuillonRCTestRunning) {
      LoggerService.warn(
        'quillon',
        'Quillon is already running an R&C test. Request to run ignored.',
      );
      return;
    }
    this.isQuillonRCTestRunning = true;
    // Entries that are left go first, and the new list is then dropped. The copy is needed because
    // entries are shifted off it.
    if (!this.scenarii?.length) {
      this.scenarii = [...scenarii];
      this.storeRemaining();
    }
    void this.runNextScenario();
  }

  resume(): void {
    // Without a current scenario there was no crash during a replay, and a stored list is left
    // alone.
    if (localStorage.getItem(ReplayStorageKey.CurrentScenario) !== null) {
      this.scenarii ??= JSON.parse(
        localStorage.getItem(ReplayStorageKey.RemainingScenarios) ?? '[]',
      );
      void this.runNextScenario();
    }
  }

  /**
   * Sends no result. With the list empty, the next turn only cancels what is under way and frees
   * the run for a new request.
   */
  stop(): void {
    localStorage.removeItem(ReplayStorageKey.CurrentScenario);
    this.scenarii = [];
    void this.runNextScenario();
  }

  startScenarioReplay(): void {
    if (!this.awaited) return;
    const { name, text } = this.awaited;
    // Taken once, so that a second call from the player screen does not replay it twice.
    this.awaited = undefined;
    LoggerService.log('quillon', `Run R&C experience : ${name}`);
    this.setState(ReplayState.PlayingScenario);
    // From here until the report, a restart of the page counts as a crash of this scenario.
    localStorage.setItem(ReplayStorageKey.CurrentScenario, name);

    const actions = parseScenario(text);
    if (actions.length === 0) {
      LoggerService.error('quillon', `Could not parse scenario ${name}`, text);
      void this.runNextScenario();
      return;
    }
    // The end of the scenario before has cleared it, and a request now would drop this one unreported.
    this.isQuillonRCTestRunning = true;
    const scenario: RunningScenario = {
      sendSnapshot: (...snapshot) =>
        this.surroundings.reports.sendSnapshotToQuillon(name, ...snapshot),
      exit: () => void this.endCurrentScenarioAndExit(name),
    };
    this.timers = actions.map((action) =>
      setTimeout(() => {
        // Must come before the action: an exit clears this timer, and one set after it would
        // outlive the scenario.
        this.watchInactivity(name);
        void action.execute(scenario);
      }, action.time),
    );
  }

  /** The experience of the awaited scenario won't come, and nobody is there to close the dialog. */
  failAwaitedScenario(error: string): void {
    if (this.awaited) void this.endCurrentScenarioAndExit(this.awaited.name, error);
  }

  private async runNextScenario(): Promise<void> {
    const signal = this.beginTurn();
    while (this.scenarii?.length) {
      const entry = this.scenarii.shift();
      if (!entry) continue;
      try {
        // The `await` keeps a rejection within this `try`. On success the loop is left, and the
        // end of the scenario starts it again.
        if (this.countAttempt(entry.name)) return await this.runTest(entry, signal);
        await this.report(entry.name, `Crashed more than ${mostCrashes} times!`);
      } catch (failure) {
        if (!signal.aborted)
          LoggerService.error('quillon', `Error fetching scenario ${entry.name}`, failure);
      }
      // A newer turn now owns the list, and going on here would take entries from it.
      if (signal.aborted) return;
      this.setState(ReplayState.AvailableForReplay);
    }
    this.isQuillonRCTestRunning = false;
  }

  /** Whether the scenario gets another one. */
  private countAttempt(name: string): boolean {
    // With the same name stored, the count goes 0, 1, 2, 3 and still passes; at 4 it exceeds
    // `mostCrashes`, which makes four attempts.
    const hasCrashed = name === localStorage.getItem(ReplayStorageKey.CurrentScenario);
    const attempts = hasCrashed ? Number(localStorage.getItem(ReplayStorageKey.Attempts)) : 0;
    if (attempts > mostCrashes) {
      localStorage.removeItem(ReplayStorageKey.Attempts);
      return false;
    }
    localStorage.setItem(ReplayStorageKey.Attempts, String(attempts + 1));
    return true;
  }

  private async runTest(
    { name, xpId, kvxUrl, record }: ScenarioEntry,
    signal: AbortSignal,
  ): Promise<void> {
    const { router, login } = this.surroundings;
    const response = await fetch(record, { signal });
    const text = await response.text();
    if (!response.ok || !xpId) {
      throw new Error(response.ok ? 'The XP ID is empty' : text);
    }
    const fileName = `${kvxUrl.slice(kvxUrl.lastIndexOf('/') + 1)}.json`;
    const scenarioName = encodeURIComponent(fileName.split('.')[0]);
    await login({ experienceId: xpId, jsonFileName: encodeURIComponent(fileName), scenarioName });
    // `login` gets no signal, so the turn may have ended while it ran.
    signal.throwIfAborted();
    // After a crash the page stands at this scenario's address, and the same query would load nothing.
    if (router.url.startsWith('/player')) await router.navigateByUrl('/dashboard');
    signal.throwIfAborted();
    // Set before the navigation, as the player screen may ask for it before that resolves.
    this.awaited = { name, text };
    this.setState(ReplayState.DownloadingExperience);
    await router.navigateByUrl(
      `/player?quillon=true&scenario=${scenarioName}&id=${encodeURIComponent(xpId)}`,
    );
  }

  private async endCurrentScenarioAndExit(name: string, error?: string): Promise<void> {
    const signal = this.beginTurn();
    // The ended scenario is already off the list, so a restart won't repeat it.
    this.storeRemaining();
    this.isQuillonRCTestRunning = false;
    // Not awaited: a slow upload must not hold up the next scenario.
    void this.report(name, error);
    await this.surroundings.router.navigateByUrl('/dashboard');
    // A start or stop during the navigation has begun its own turn, which this would abort.
    if (!signal.aborted) await this.runNextScenario();
  }

  private watchInactivity(name: string): void {
    const limit = DurationFormat.toReadableString(inactivityLimit);
    clearTimeout(this.inactivityTimer);
    this.inactivityTimer = setTimeout(() => {
      LoggerService.error('quillon', `No activity since ${limit}, let's end the scenario !!!`);
      void this.endCurrentScenarioAndExit(name, `Blocked on Scenario, no activity since ${limit}.`);
    }, inactivityLimit);
  }

  /**
   * Runs without a pause, so when it returns no timer of the former turn can fire. `splice(0)`
   * empties the list as it hands the timers over.
   */
  private beginTurn(): AbortSignal {
    [this.inactivityTimer, ...this.timers.splice(0)].forEach((timer) => clearTimeout(timer));
    this.awaited = undefined;
    this.turn.abort();
    this.turn = new AbortController();
    this.setState(ReplayState.AvailableForReplay);
    return this.turn.signal;
  }

  private report(name: string, error?: string): Promise<void> {
    // Removed before the upload, so that a restart during it is not taken for a crash.
    localStorage.removeItem(ReplayStorageKey.CurrentScenario);
    return this.surroundings.reports.sendScenarioEndedInfosToQuillon(name, error);
  }

  private storeRemaining(): void {
    localStorage.setItem(ReplayStorageKey.RemainingScenarios, JSON.stringify(this.scenarii ?? []));
  }

  private setState(state: ReplayState): void {
    // Turns often begin in the state that is already set, and the service is told of changes only.
    if (state !== this.currentState) {
      this.currentState = state;
      this.surroundings.stateChanged();
    }
  }
}
