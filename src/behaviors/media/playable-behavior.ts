/*
 * Gives an element a playback state, a position and a duration, and keeps them in step with the
 * player that its view hands in. Commands set the state and then reach the player; the player's
 * events come back through PlayableListeners, and ProgressionWatch follows its running position.
 * The state's setter starts and stops that watch and informs the autoscroll, which can answer
 * within the same call. Where the next start begins rests on _shouldPlayFromZero and
 * _requestedStart: seeking, pausing, stopping and the end of the medium prepare them, and play()
 * uses them. Both helpers are made by the initialize hook, so the player's events are heard only
 * after it has run.
 */
import { Action } from '../../core/declaration/action';
import { Computor } from '../../core/declaration/computor';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { Time } from '../../core/values/time';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import { noteUse } from '../../runtime/collections/item-use';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { AutoscrollScopeProperty, DisabledAutoplayTypesProperty } from '../autoscroll/scope';
import { type PlayableReport, findAutoscrollManager } from '../autoscroll/autoscroll-receiver';
import { EPlayableState } from '../shared/enumerations';
import type { PlayableElement } from './playable-element';
import { PlayableListeners } from './playable-listeners';
import { ProgressionWatch } from './progression-watch';

export enum EShowControlsBehavior {
  /** The controls hide while the medium plays. */
  Temporary = 'Temporary',
  Always = 'Always',
}

/**
 * Typed over the whole enumeration, so a new state without a report doesn't compile. 'ended' is
 * missing because it is no state; handleEnd sends it by itself.
 */
const reports: Readonly<Record<EPlayableState, PlayableReport>> = {
  [EPlayableState.PLAYING]: 'playing',
  [EPlayableState.PAUSED]: 'paused',
  [EPlayableState.STOPPED]: 'stopped',
  [EPlayableState.ERROR]: 'error',
};

/** Without a value, the action leaves open who started the medium. */
const FromUserParameter = Parameter({
  name: 'fromUserActivity',
  displayName: 'fromUserActivity',
  type: Boolean,
  defaultValue: false,
});

/**
 * Merges the element's members into the class, which can so use name, type and container without
 * extending KorvelElement.
 */
export interface PlayableBehavior extends KorvelElement {}

/**
 * An element that plays a timed medium, through the player in its view. The autoscroll hears of each
 * change at once, inside the call that makes it.
 */
export class PlayableBehavior {
  static readonly className = 'PlayableBehavior';

  /** What is being played. It stays in the view when the source changes for a moment. */
  @InternalProperty({ affectRendering: true }) playedUrl?: string;

  @Property({
    displayName: 'State',
    description: 'Current state of the media.',
    type: EPlayableState,
    defaultValue: EPlayableState.STOPPED,
    readOnly: true,
  })
  _playableState!: EPlayableState;

  /** Names the item of an autoscrolling collection that the element lies in. */
  @AutoscrollScopeProperty autoscrollScope!: PropagatingProperty<string>;

  @DisabledAutoplayTypesProperty
  autoscrollDisabledAutoplayTypes!: PropagatingProperty<string[] | null>;

  @Property({
    displayName: 'Current Time',
    description: 'Current time in the media.',
    type: Time,
    defaultValue: Time.Zero,
  })
  _currentTime!: Time;

  /** A second until the player knows it. */
  @Property({
    displayName: 'Duration',
    description: 'Duration of the media.',
    type: Time,
    defaultValue: Time.One,
    readOnly: true,
  })
  duration!: Time;

  @Property({
    displayName: 'Speed',
    description: 'Speed of the media.',
    type: Number,
    defaultValue: 1,
    minValue: 0.5,
    maxValue: 4,
  })
  speed!: number;

  @Property({
    displayName: 'Autoplay',
    description: 'If true, the media is played automatically.',
    type: Boolean,
    defaultValue: false,
  })
  isAutoplay!: boolean;

  /**
   * A result of computeCanAutoplay; a value set by hand would last only until its inputs change.
   */
  @InternalProperty({ affectRendering: true }) canAutoplay = false;

  @Property({
    displayName: 'Autoplay on rewind',
    description: 'If true, the media is played automatically on rewind.',
    type: Boolean,
    defaultValue: true,
  })
  isAutoplayOnRewind!: boolean;

  @Property({
    displayName: 'Play loop',
    description: 'If true, when the media is ended, reset current time and play again.',
    type: Boolean,
    defaultValue: false,
  })
  isLoop!: boolean;

  @Property({
    displayName: 'Show controls',
    description: 'Show controls',
    type: Boolean,
    defaultValue: true,
  })
  showControls!: boolean;

  @Property({
    displayName: 'Show controls behavior',
    description: 'Show controls behavior',
    type: EShowControlsBehavior,
    defaultValue: EShowControlsBehavior.Temporary,
  })
  showControlsBehavior!: EShowControlsBehavior;

  @Property({
    displayName: 'Playing is activity',
    description: 'Activity trigger should be raised during play',
    type: Boolean,
    defaultValue: false,
  })
  playingIsActivity!: boolean;

  @Property({
    displayName: 'Pause when hidden',
    description: 'Pause when hidden',
    type: Boolean,
    defaultValue: true,
  })
  pauseWhenHidden!: boolean;

  /**
   * Undefined until a view has handed one in, and null after disposal.
   */
  _playableElement?: PlayableElement | null;
  _playableListeners?: PlayableListeners;
  _progressionWatch?: ProgressionWatch;
  /** Whether the medium waits only for being shown again. */
  _pausedWhenHidden = false;
  /**
   * Autoplay on being shown works only while this is true, so a medium that has been stopped
   * doesn't start by itself when it is shown again.
   */
  _neverPlayed = true;
  /**
   * Makes play() begin at second 0. Seeking and pausing clear it; stopping, rewinding and the end
   * of the medium set it.
   */
  _shouldPlayFromZero = true;
  /**
   * Outlasts a pause, and is cleared by stopping and rewinding.
   */
  _playedFromUserActivity = false;
  /**
   * While this is false, the duration is no limit for positions.
   */
  _isDurationKnown = false;
  /** Seconds at which a stopped medium is to start. Its view may load it again until then. */
  _requestedStart?: number;
  /** Whether the end of the medium is being told, in answer to which it can be started again. */
  _isEnding = false;

  get playableState(): EPlayableState {
    return this._playableState;
  }

  set playableState(state: EPlayableState) {
    // Without a change nobody is told: a second play() in a row neither restarts the watch nor
    // reports again.
    if (state === this._playableState) {
      return;
    }
    this._playableState = state;
    this.logPlayback(`new state: ${state}`);
    if (state === EPlayableState.PLAYING) {
      // An address that was kept over a pause stays in use. The cast is needed because the source
      // belongs to another behavior, which the element may lack.
      this.playedUrl ??= (this as { source?: string }).source;
      this._progressionWatch?.start();
      this.notifyPlayingActivity();
    } else {
      if (state === EPlayableState.STOPPED) {
        this.playedUrl = undefined;
      }
      this._progressionWatch?.stop();
    }
    // Comes last because the autoscroll may change the state again within this call; by then the
    // watch and the address already fit this state.
    this.notifyAutoscroll(reports[state]);
  }

  get currentTime(): Time {
    return this._currentTime;
  }

  /** Moves the medium too. Positions are whole seconds. */
  set currentTime(value: Time | number | string) {
    const time = TypeConversionService.convert(value, Time);
    // A value that doesn't convert to a time changes nothing.
    if (!(time instanceof Time)) {
      return;
    }
    // Cleared before the check for an unchanged second, so that choosing even the present position
    // makes the next start go on from there.
    this._shouldPlayFromZero = false;
    // The default duration of one second would otherwise cut a request for 20 to 1. A request
    // beyond the end is cut later, by learnDuration.
    const end = this._isDurationKnown ? this.duration.totalIntegerSeconds : Infinity;
    const seconds = Math.min(time.totalIntegerSeconds, end);
    if (this._playableState === EPlayableState.STOPPED) {
      this._requestedStart = seconds;
    }
    // Compared in whole seconds: at 12.4, a request for 12 neither seeks nor raises the trigger.
    if (seconds === this._currentTime.totalIntegerSeconds) {
      return;
    }
    this._currentTime = Time.fromSeconds(seconds);
    // Without a player only the position is kept, and no trigger is raised.
    if (this._playableElement) {
      this.movePlayer(this._playableElement, seconds);
      this.raiseTimeReached(this._currentTime);
    }
  }

  get playableElement(): PlayableElement | null | undefined {
    return this._playableElement;
  }

  /** The player in the element's view, for as long as there is one. */
  set playableElement(player: PlayableElement | null | undefined) {
    const formerPlayer = this._playableElement;
    if (player !== formerPlayer) {
      // Set before the listeners move over, since their ready handler reads the player from here.
      this._playableElement = player;
      // Compared with the former player's position, a new one at 0 would look like a medium that
      // has begun again.
      this._progressionWatch?.forgetPosition();
      this._playableListeners?.followPlayer(player, formerPlayer);
    }
  }

  /**
   * The raise methods have empty bodies: the decorator raises the trigger when they are called.
   */
  @Trigger({
    name: 'Playing',
    displayName: 'Starts to play',
    description: 'Raised when the media begins to play',
  })
  raisePlayRequested(): void {}

  @Trigger({
    name: 'Paused',
    displayName: 'Is paused',
    description: 'Raised when the media has been paused',
  })
  raisePauseRequested(): void {}

  @Trigger({
    name: 'Rewound',
    displayName: 'Is rewound',
    description: 'Raised when the media has been rewound',
  })
  raiseRewindRequested(): void {}

  @Trigger({
    name: 'Looped',
    displayName: 'Loops',
    description: 'Raised when the video has looped.',
  })
  raiseLooped(): void {}

  @Trigger({
    name: 'ReachedTime',
    displayName: 'Reaches time',
    description: 'Raised when the media time has changed or reached specific time',
  })
  raiseTimeReached(
    @Parameter({ name: 'time', displayName: 'Time', description: 'Time.', type: Time })
    _time: Time,
  ): void {}

  @Trigger({
    name: 'Ended',
    displayName: 'Ended',
    description: 'Raised when the media is ended',
  })
  raiseEnded(): void {}

  @Action({ displayName: 'Play', description: 'Play the media.' })
  play(@FromUserParameter fromUserActivity?: boolean | null): void {
    // True only while handleEnd tells of the end, so this call is an answer to it. Clearing the
    // flag also keeps handleEnd from setting Stopped afterwards.
    if (this._isEnding) {
      // Started over, it plays anew, and whoever follows its state has to hear of that.
      this._isEnding = false;
      // Written past the setter, so that no 'stopped' is reported between the two runs and the
      // played address stays.
      this._playableState = EPlayableState.STOPPED;
    }
    // True and false replace the flag, null and undefined keep it. It has to be settled before the
    // state changes, because the setter reads it to tell of the visitor's activity.
    this._playedFromUserActivity = fromUserActivity ?? this._playedFromUserActivity;
    this._neverPlayed = false;
    noteUse(this);
    this._pausedWhenHidden = false;
    this.playableState = EPlayableState.PLAYING;
    const player = this._playableElement;
    // The state remains Playing without a player, but the trigger is not raised.
    if (!player) {
      return;
    }
    try {
      if (this._shouldPlayFromZero) {
        // Becomes a request for second 0, which movePlayerToStart carries out even when the player
        // already stands there.
        this._requestedStart = 0;
      }
      this.movePlayerToStart(player);
      player.play();
    } catch (failure) {
      this.logPlayback(`fail to play: ${String(failure)}`);
      this.playableState = EPlayableState.ERROR;
    }
    // Asked again because the start may have failed, or a listener may have changed the state
    // meanwhile; then there is no start to tell of.
    if (this.playableState === EPlayableState.PLAYING) {
      this.raisePlayRequested();
    }
  }

  @Action({ displayName: 'Stop', description: 'Stop the media.' })
  stop(): void {
    // The state comes first: the watch is then at rest when the position jumps, and the
    // currentTime setter, finding the medium stopped, notes second 0 as the requested start in
    // place of an older one.
    this.playableState = EPlayableState.STOPPED;
    this.returnToStart();
    this._playableElement?.stop();
  }

  @Action({ displayName: 'Pause', description: 'Pause the media.' })
  pause(): void {
    this._shouldPlayFromZero = false;
    this.playableState = EPlayableState.PAUSED;
    // The state becomes Paused even without a player; the trigger needs one.
    if (this._playableElement) {
      this._playableElement.pause();
      this.raisePauseRequested();
    }
  }

  @Action({
    displayName: 'Toggle play/pause',
    description: 'Play this media if paused, pause it if playing.',
  })
  togglePlayPause(@FromUserParameter fromUserActivity?: boolean | null): void {
    // Any state but Playing leads to a start, so Stopped and Error do as well as Paused.
    if (this.playableState === EPlayableState.PLAYING) {
      this.pause();
    } else {
      this.play(fromUserActivity);
    }
  }

  @Action({ displayName: 'Rewind', description: 'Rewind the media to the beginning.' })
  rewind(@FromUserParameter fromUserActivity?: boolean | null): void {
    this.returnToStart();
    if (this._playableElement) {
      this.raiseRewindRequested();
      if (this.isAutoplayOnRewind) {
        this.movePlayer(this._playableElement, 0);
        // returnToStart has just forgotten who started the medium, so without a value this run
        // doesn't count as the visitor's.
        this.play(fromUserActivity);
      } else {
        this.stop();
      }
    }
  }

  @Action({
    displayName: 'Set timeline',
    description: 'Set a playback position on the timeline.',
    validate: true,
  })
  setTimeline(
    @Parameter({
      name: 'position',
      displayName: 'Position',
      description: 'Desired position of the video',
      type: Time,
      minValue: 0,
    })
    position: Time,
  ): void {
    // Takes the same path as an assignment, with its limit, its seek and its trigger.
    this.currentTime = position;
  }

  @Action({ displayName: 'Turn Autoplay mode on', description: 'Turn Autoplay mode on.' })
  turnOnAutoplay(): void {
    this.isAutoplay = true;
  }

  @Action({ displayName: 'Turn Autoplay mode off', description: 'Turn Autoplay mode off.' })
  turnOffAutoplay(): void {
    this.isAutoplay = false;
  }

  @Action({ displayName: 'Turn Loop mode on', description: 'Turn Loop mode on.' })
  turnOnLoop(): void {
    this.isLoop = true;
  }

  @Action({ displayName: 'Turn Loop mode off', description: 'Turn Loop mode off.' })
  turnOffLoop(): void {
    this.isLoop = false;
  }

  playForAutoscroll(): void {
    // An explicit false, since leaving it open would let this run count as the visitor's if the
    // one before did.
    this.play(false);
  }

  pauseForAutoscroll(): void {
    this.pause();
  }

  stopForAutoscroll(): void {
    this.stop();
  }

  /** Views call it when a visitor starts the medium from its own controls. */
  setPlayedFromUserActivity(isFromUser: boolean): void {
    this.logPlayback(`update playedFromUserActivity flag to ${isFromUser}`);
    this._playedFromUserActivity = isFromUser;
  }

  @Computor({
    inputs: [
      'isAutoplay',
      'autoscrollDisabledAutoplayTypes.resultingValue',
      'autoscrollScope.resultingValue',
    ],
  })
  computeCanAutoplay(isAutoplay: boolean, disabledTypes: string[] | null, scope: string): void {
    // Both conditions are needed: in scope '1-2' with a list that lacks this type, the element
    // still starts by itself. A null list leaves nothing to the autoscroll.
    const isLeftToAutoscroll = Boolean(scope) && disabledTypes?.includes(String(this.type));
    this.canAutoplay = isAutoplay && !isLeftToAutoscroll;
  }

  @LifeCycleHook({ hookType: 'element:initialize' })
  initializePlayableBehavior(): void {
    this._progressionWatch = new ProgressionWatch(this);
    this._playableListeners = new PlayableListeners(this);
  }

  @LifeCycleHook({ hookType: 'element:dispose' })
  disposePlayableBehavior(): void {
    this._progressionWatch?.stop();
    this._playableListeners?.dispose();
    // Goes through the setter so that followPlayer takes the listeners off the player, which their
    // own dispose() doesn't do.
    this.playableElement = null;
  }

  /** The player has loaded its medium. What was asked for until then may lie behind the end. */
  learnDuration(seconds: number): void {
    this.duration = Time.fromSeconds(seconds);
    // Zero and NaN both fail this comparison, so a player without a usable length sets no limit.
    this._isDurationKnown = seconds > 0;
    if (this._isDurationKnown && this._currentTime.totalSeconds > seconds) {
      this._currentTime = this.duration;
    }
  }

  /** Another medium has nothing of the former one's. */
  forgetMedium(): void {
    this._isDurationKnown = false;
    this._requestedStart = undefined;
    this._progressionWatch?.forgetPosition();
  }

  /** Only once: from then on the medium goes on from where it is. */
  movePlayerToStart(player: PlayableElement): void {
    const start = this._requestedStart;
    this._requestedStart = undefined;
    // Second 0 is sought in any case, another start only when the player is a second or more away:
    // wanted 20, it may stay at 20.4. Without a request the NaN makes the comparison false, and
    // the player keeps its place.
    if (start === 0 || Math.abs(player.getCurrentTime() - (start ?? NaN)) >= 1) {
      this.movePlayer(player, start as number);
    }
  }

  movePlayer(player: PlayableElement, seconds: number): void {
    // The jump is deliberate, so the watch must not take a step back from 30 to 10 for a new run.
    this._progressionWatch?.forgetPosition();
    player.setCurrentTime(seconds);
  }

  /** The player has come to the end of the medium. */
  handleEnd(): void {
    // Set before anyone hears of the end, because an answer may call play(), which then has to
    // begin at 0.
    this._shouldPlayFromZero = true;
    this._isEnding = true;
    this.notifyAutoscroll('ended');
    this.raiseEnded();
    // Still set when nobody has started the medium again. Otherwise play() has cleared it, and
    // Stopped would be wrong for the run that has just begun.
    if (this._isEnding) {
      this._isEnding = false;
      this.playableState = EPlayableState.STOPPED;
    }
  }

  /** The next start is one from the beginning. */
  returnToStart(): void {
    // Seeks and raises the time trigger, unless the position is in second 0 already.
    this.currentTime = Time.Zero;
    // Seeking means to go on from there.
    this._shouldPlayFromZero = true;
    this._playedFromUserActivity = false;
  }

  notifyAutoscroll(report: PlayableReport): void {
    const scope = this.autoscrollScope.resultingValue;
    // An element without a scope lies in no autoscrolling collection, so there is nobody to
    // inform.
    if (scope) {
      findAutoscrollManager()?.notifyPlayableItemState(scope, this, report);
    }
  }

  notifyPlayingActivity(): void {
    if (this.playingIsActivity || this._playedFromUserActivity) {
      const container = this.container as { activityDetected?(type: string): void } | null;
      // A container need not offer this method; then the activity goes untold.
      container?.activityDetected?.('playing');
    }
  }

  logPlayback(event: string): void {
    const message = `Playable asset '${this.name}'. ${event}`;
    LoggerService.debug(LogLevel.Verbose, 'player', message);
  }
}
