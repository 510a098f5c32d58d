/*
 * Turns the visit, its scenes and its sessions into analytics records. The first configuration
 * that has properties starts the visit and subscribes to the current scene; from then on scene
 * changes, actions and `dispose()` all go through `sendLogs()`. That method completes a record at
 * once and only then waits for the account's setting and the device name. The callers rely on this
 * order: they change the session or a switch right after the call, without spoiling the record.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { AnalyticsService } from '../../core/diagnostics/analytics-service';
import type { ElementConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { SteadyClock } from '../../core/utils/steady-clock';
import { UUIDUtils } from '../../core/utils/uuid-utils';
import { KorvelElement } from '../../runtime/element/korvel-element';
import {
  describeSystem,
  getApplicationLabel,
  isWebpage,
  unknownDeviceName,
} from '../shared/player-facts';

type Fields = Record<string, unknown>;

/** Something that has a name and lasts. */
interface Stay {
  name: string;
  /**
   * In milliseconds of `SteadyClock`, so it can only be compared with that clock.
   */
  start: number;
}

/** Records how an experience is used. */
@Asset({ name: 'Data Tracking', behaviors: [] })
export class DataTracking extends KorvelElement {
  static override readonly className: string = 'DataTracking';

  @Property({ displayName: 'Track Data', type: Boolean, defaultValue: true })
  enableDataTracking!: boolean;

  @Property({ displayName: 'Include scene navigation events', type: Boolean, defaultValue: false })
  enableSceneNavigationEvent!: boolean;

  @Property({
    displayName: 'Include experience started/stopped events',
    type: Boolean,
    defaultValue: true,
  })
  enableExperienceStartedAndStoppedEvent!: boolean;

  /**
   * Also tells that the visit has started, which keeps a later configuration from starting it
   * again.
   */
  #experience: Stay | undefined;
  #scene: Stay | undefined;
  #session: Stay | undefined;
  /** The account's setting; only false forbids. */
  #isProcessingAllowed: Promise<unknown> | undefined;

  /**
   * A field and not a method, so that `this` is bound and `dispose()` can unsubscribe the very
   * function that was subscribed.
   */
  readonly #followScene = (name: string | null | undefined) => {
    const left = this.#scene;
    // Null, undefined and an empty name all mean "no scene", so going from one to another is no
    // change.
    if ((name || undefined) === left?.name) {
      return;
    }
    // Followed even while scene events are off: once they are switched on, the next `SceneLeft`
    // has the right duration.
    this.#scene = name ? begin(name) : undefined;
    if (left && this.enableSceneNavigationEvent) {
      // Names the scene itself, since the service already holds the next one by now.
      this.#report({ EventName: 'SceneLeft', SceneName: left.name, ElapsedTime: measure(left) });
    }
    if (name && this.enableSceneNavigationEvent) {
      this.#report({ EventName: 'SceneEntered', SceneName: name });
    }
  };

  override applyConfiguration(
    configuration: ElementConfiguration | null = this.configuration,
    skipBindings = false,
    skipProperties = false,
  ): void {
    super.applyConfiguration(configuration, skipBindings, skipProperties);
    const values = configuration?.properties;
    if (!values || skipProperties) {
      return;
    }
    // Each configuration with properties sets the switches anew. The first two are off only for
    // false or "false", the scene switch is on only for true or "true", so an absent value gives
    // the declared default.
    this.enableDataTracking = !reads(values['enableDataTracking'], 'false');
    this.enableExperienceStartedAndStoppedEvent = !reads(
      values['enableExperienceStartedAndStoppedEvent'],
      'false',
    );
    this.enableSceneNavigationEvent = reads(values['enableSceneNavigationEvent'], 'true');
    if (!this.#experience) {
      this.#start();
    }
  }

  @Action({ displayName: 'Exclude experience started and stopped events' })
  excludeExperienceStartedAndStoppedEvents(): Promise<void> {
    // Also holds back the `ExperienceStopped` of `dispose()`. The event sent here does not depend
    // on this switch.
    this.enableExperienceStartedAndStoppedEvent = false;
    return this.sendLogs({ EventName: 'ExcludeExperienceStartedAndStoppedEvents' });
  }

  @Action({ displayName: 'Include experience started and stopped events' })
  includeExperienceStartedAndStoppedEvents(): Promise<void> {
    this.enableExperienceStartedAndStoppedEvent = true;
    return this.sendLogs({ EventName: 'IncludeExperienceStartedAndStoppedEvents' });
  }

  @Action({ displayName: 'Exclude scene navigation events' })
  excludeSceneNavigationEvents(): Promise<void> {
    this.enableSceneNavigationEvent = false;
    return this.sendLogs({ EventName: 'ExcludeSceneNavigationEvents' });
  }

  @Action({ displayName: 'Include scene navigation events' })
  includeSceneNavigationEvents(): Promise<void> {
    this.enableSceneNavigationEvent = true;
    return this.sendLogs({ EventName: 'IncludeSceneNavigationEvents' });
  }

  @Action({ displayName: 'Log event' })
  async sendLogs(
    @Parameter({
      name: 'dataPoint',
      displayName: 'Data Point',
      description: 'The data point to send',
      type: Object,
    })
    dataPoint?: Fields | null,
  ): Promise<void> {
    // Checked once, at the call. A record that passes is still sent if logging is paused while it
    // waits.
    if (!this.enableDataTracking) {
      return;
    }
    // Before anything is waited for: the next action may leave the scene, or the experience.
    const record = this.#complete(dataPoint ?? {});
    // The visit has one promise for the setting, so later records do not ask again. A setting that
    // is absent or could not be read does not forbid.
    if (!reads(await this.#isProcessingAllowed, 'false')) {
      const name = isWebpage() ? unknownDeviceName : await SettingsService.getDeviceName(true);
      await AnalyticsService.send({ ...record, DeviceName: name, MachineName: name });
    }
  }

  @Action({ displayName: 'Pause logging' })
  async pauseLogging(): Promise<void> {
    // The call gets past the switch and completes its record before the next line turns logging
    // off. The other way round, the pause would never be recorded.
    const sending = this.sendLogs({ EventName: 'LoggingPaused' });
    this.enableDataTracking = false;
    await sending;
  }

  @Action({ displayName: 'Resume logging' })
  async resumeLogging(): Promise<void> {
    // Resuming twice records one event. The switch has to be on first, or `sendLogs()` would
    // return at once.
    if (!this.enableDataTracking) {
      this.enableDataTracking = true;
      await this.sendLogs({ EventName: 'LoggingResumed' });
    }
  }

  @Action({ displayName: 'Start new session' })
  async startSession(
    @Parameter({
      name: 'sessionId',
      displayName: 'Session Id',
      description: 'The session id value.',
      type: String,
    })
    sessionId?: string | null,
  ): Promise<void> {
    // Without an id each call gets a fresh one, and so starts a new session; the id of the running
    // session leaves it as it is, with its start time.
    const name = String(sessionId ?? '') || UUIDUtils.generateUUID();
    if (name !== this.#session?.name) {
      // Not awaited yet: `stopSession()` has completed its record and cleared the session by the
      // time it returns its promise. The new session can begin at once, and `SessionStopped` still
      // carries the old id.
      const stopping = this.stopSession();
      this.#session = begin(name);
      await Promise.all([stopping, this.sendLogs({ EventName: 'SessionStarted' })]);
    }
  }

  @Action({ displayName: 'Stop current session' })
  async stopSession(): Promise<void> {
    const session = this.#session;
    if (session) {
      const sending = this.sendLogs({ EventName: 'SessionStopped', ElapsedTime: measure(session) });
      // Cleared only after the call above, which takes the session id into its record.
      this.#session = undefined;
      await sending;
    }
  }

  override dispose(): void {
    // The record is completed here and sent later, when the element may already be gone. An asset
    // that was never started has nothing to report.
    if (this.#experience && this.enableExperienceStartedAndStoppedEvent) {
      this.#report({ EventName: 'ExperienceStopped', ElapsedTime: measure(this.#experience) });
    }
    this.#experience = undefined;
    const experiences = ExperienceService.getInstance();
    experiences.unsubscribeFromPropertyChanged('currentSceneName', this.#followScene);
    super.dispose();
  }

  #start(): void {
    const experiences = ExperienceService.getInstance();
    // The name is kept for records made after the service has lost it, such as the last one of a
    // visit.
    this.#experience = begin(experiences.experienceName ?? '');
    this.#isProcessingAllowed = SettingsService.getSettingValue(
      ESettingName.DatapointProcessing,
    ).catch((failure: unknown) => {
      console.error('Error while trying to retrieve analytics setting', failure);
    });
    if (this.enableExperienceStartedAndStoppedEvent) {
      this.#report({ EventName: 'ExperienceStarted' });
    }
    // The scene that is already open raises no change, so it is entered by hand, after
    // `ExperienceStarted` to keep the records in order.
    this.#followScene(experiences.currentSceneName);
    experiences.subscribeToPropertyChanged('currentSceneName', this.#followScene);
  }

  /** For events that no action has caused, and whose failure therefore nobody else would report. */
  #report(event: Fields): void {
    this.sendLogs(event).catch((failure: unknown) => {
      LoggerService.error('player', `Fail to log '${String(event['EventName'])}'.`, failure);
    });
  }

  /**
   * The given fields come first, so the facts below override them, except for a `SceneName` that
   * has a value. A given `SessionId` stays only while no session runs.
   */
  #complete(dataPoint: Fields): Fields {
    const { creatorId, experienceName, currentSceneName } = ExperienceService.getInstance();
    // One moment serves both time fields. An offset of -120 becomes 120, and subtracting from 0
    // keeps UTC at 0 instead of -0.
    const now = new Date();
    return {
      ...dataPoint,
      CreatorId: creatorId ?? '',
      ExperienceName: experienceName || this.#experience?.name || '',
      SceneName: dataPoint['SceneName'] || currentSceneName || '',
      Application: getApplicationLabel(),
      ApplicationVersion: SystemInfoService.getInstance().getApplicationVersion(),
      ...describeSystem(),
      Timestamp: now.getTime(),
      // East of Greenwich counts as positive.
      TimezoneOffset: 0 - now.getTimezoneOffset(),
      ...(this.#session && { SessionId: this.#session.name }),
    };
  }
}

function begin(name: string): Stay {
  return { name, start: SteadyClock.now() };
}

/** The cloud and the authoring tool also write switches as texts. What is absent is neither on nor off. */
function reads(value: unknown, state: 'true' | 'false'): boolean {
  // Takes true, "true" and "True" alike. Undefined becomes the text "undefined", which matches
  // neither state.
  return String(value).toLowerCase() === state;
}

/** Whole seconds. */
function measure({ start }: Stay): number {
  // Rounded down, so 1,500 ms count as 1, and the times of the scenes can add up to less than the
  // visit.
  return Math.floor((SteadyClock.now() - start) / 1000);
}
