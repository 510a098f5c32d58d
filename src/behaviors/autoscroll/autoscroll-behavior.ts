/*
 * Gives a collection the properties, actions, triggers and life-cycle hooks of autoscroll, while
 * AutoscrollManager keeps the course of it and AutoscrollListeners the subscriptions. Switching
 * autoscroll on or off, a change of state and a new container lead to updateAutoscroll, which
 * turns to the manager once the element is loaded. Moves go through the forward, backward and
 * first-item methods, each of which prefers an override to the method of an indexable collection.
 * Items carry a scope text that ties them to their collection, and it is renewed when autoscroll
 * is switched.
 */
import { Action } from '../../core/declaration/action';
import { EElementState } from '../../core/declaration/element-state';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Parameter } from '../../core/declaration/parameters';
import { Trigger } from '../../core/declaration/trigger';
import { LoggerService } from '../../core/logging/logger-service';
import { ListenerList } from '../../core/observation/listener-list';
import { isPresent } from '../../core/utils/is-present';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { ElementContainer } from '../../runtime/element/element-container';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { AutoscrollListeners } from './autoscroll-listeners';
import { AutoscrollManager } from './autoscroll-manager';
import { AutoscrollSettings } from './autoscroll-settings';
import type { IndexLimit } from './direction';
import { isIndexableCollection } from '../shared/collection-kinds';
import { EAutoscrollDelayMode, type EAutoscrollState } from './enumerations';
import type { IndexableBehavior } from '../collections/indexable-behavior';

export type AutoscrollStateListener = (former: EAutoscrollState, state: EAutoscrollState) => void;

/** A class that is not indexable, or moves in a way of its own, supplies the overrides. */
export interface AutoscrollBehavior {
  /**
   * The interface merges with the class of the same name, so these members exist for the type
   * checker only. A subclass supplies one by defining a method of that name; the class tests for
   * it before each use.
   */
  getCurrentItemForAutoscrollOverride?(): number | null | undefined;
  canAutoscrollBackwardOrForwardOverride?(): boolean;
  autoscrollForwardOverride?(): void;
  autoscrollBackwardOverride?(): void;
  autoscrollToFirstItemOverride?(): void;
  getAutoscrollScopeForItemOverride?(item: KorvelElement): string | null;
  /** In seconds. */
  getAutoscrollItemDurationOverride?(itemId?: number): number | null | undefined;
}

/**
 * A collection that shows its items one after the other by itself. It must call
 * `updateAutoscrollCurrentItem` at the end of each move: only that starts the next item's time.
 */
export class AutoscrollBehavior extends AutoscrollSettings {
  static override readonly className: string = 'AutoscrollBehavior';

  /** Seconds that replace the delay of every timer that starts meanwhile; -1 for none. */
  forceTimeout = -1;
  /** False while the collection is on its way from one item to another. */
  autoscrollCanUpdateCurrentItem = true;
  _autoscrollStateChangedSubscribers?: ListenerList<Parameters<AutoscrollStateListener>>;
  _autoscrollListeners?: AutoscrollListeners;

  get autoscroll(): boolean {
    return this._autoscroll;
  }

  set autoscroll(given: boolean) {
    const isOn = TypeConversionService.convert(given, Boolean);
    // A value that converts to nothing is ignored, and so is the present one: starting a running
    // autoscroll again changes nothing, whatever its delay mode.
    if (!isPresent(isOn) || Boolean(isOn) === this._autoscroll) {
      return;
    }
    // The field must change before the calls below, since the scopes of the items are computed
    // from it.
    this._autoscroll = Boolean(isOn);
    this.updateAutoscroll();
    const listeners = listenersOf(this);
    if (isOn) {
      listeners.initializeAutoscrollSubscriptions();
    } else {
      listeners.disposeAutoscrollSubscriptions();
    }
    listeners.updateRegistration();
    this.updateItemsAutoscrollScope();
  }

  @Trigger({
    name: 'autoscrollActivated',
    displayName: 'Autoscroll is activated',
    description: 'Raised when autoscroll is activated.',
  })
  raiseAutoscrollActivated(): void {}

  @Trigger({
    name: 'autoscrollDeactivated',
    displayName: 'Autoscroll is deactivated',
    description: 'Raised when autoscroll is deactivated.',
  })
  raiseAutoscrollDeactivated(): void {}

  @Trigger({
    name: 'autoscrollPaused',
    displayName: 'Autoscrolling is paused',
    description: 'Raised when autoscrolling for this collection is paused.',
  })
  raiseAutoscrollPaused(): void {}

  @Trigger({
    name: 'isAutoscrolled',
    displayName: 'Is autoscrolled',
    description: 'Raised whenever this collection autoScrolls.',
  })
  raiseIsAutoscrolled(): void {}

  @Action({ displayName: 'Start autoscroll', description: 'Start autoscroll.' })
  startAutoscroll(
    @Parameter({
      name: 'delayMode',
      displayName: 'Delay mode',
      description: 'Delay mode.',
      type: EAutoscrollDelayMode,
    })
    delayMode?: EAutoscrollDelayMode,
  ): void {
    // Keyed by unknown, so that a missing or unfamiliar mode can be looked up too; it finds
    // nothing, and forceTimeout stays as it is.
    const delays = new Map<unknown, number>([
      [EAutoscrollDelayMode.Immediately, 0],
      [EAutoscrollDelayMode.AfterDisplayItemDuration, this.autoscrollItemDuration],
      [EAutoscrollDelayMode.AfterFirstTimeDelay, this.autoscrollFirstTimeDelay],
      [EAutoscrollDelayMode.AfterInactivityDelay, this.autoscrollAfterInteractionDelay],
    ]);
    // The operator lets the 0 of Immediately through, which a plain "or" would drop.
    this.forceTimeout = delays.get(delayMode) ?? this.forceTimeout;
    try {
      // The setter does its work inside this assignment, so timers started by it get the forced
      // delay.
      this.autoscroll = true;
    } finally {
      // Reset even after a failure; otherwise later timers would go on using this delay.
      this.forceTimeout = -1;
    }
  }

  @Action({ displayName: 'Stop autoscroll', description: 'Stop autoscroll.' })
  stopAutoscroll(): void {
    this.autoscroll = false;
  }

  @Action({ displayName: 'Toggle autoscroll', description: 'Toggle autoscroll.' })
  toggleAutoscroll(): void {
    if (this.autoscroll) {
      this.stopAutoscroll();
    } else {
      this.startAutoscroll(EAutoscrollDelayMode.AfterFirstTimeDelay);
    }
  }

  /** Not declared as an action: only then does the engine hand it the whole record of parameters. */
  autoscrollNotifyReachedIndexLimit(parameters: { limit: IndexLimit }): void {
    LoggerService.log('player', 'autoscrollNotifyReachedIndexLimit', parameters);
    AutoscrollManager.notifyReachedIndexLimit(this, parameters.limit);
  }

  isShownForAutoscroll(): boolean {
    // Without a container the collection counts as not shown.
    return this.container?.isShown.resultingValue === true && listenersOf(this).isInDisplayedScene;
  }

  getCurrentItemForAutoscroll(): number | undefined {
    // An override has the last word: if it gives null, there is no current item, and the visible
    // items are not consulted.
    if (this.getCurrentItemForAutoscrollOverride) {
      return this.getCurrentItemForAutoscrollOverride() ?? undefined;
    }
    if (!isIndexableCollection(this)) {
      return undefined;
    }
    // Both indexes count over the whole collection, the position within the visible part: 5 with a
    // start of 3 gives 2, the third visible item. The lower bound matters because at(-1) would
    // take the last item. A position past the end gives undefined.
    const position = Math.max(this.currentPointedIndex - this.visibleItemsStartIndex, 0);
    return visibleItemsOf(this).at(position)?.korvelId;
  }

  canAutoscrollBackwardOrForward(): boolean {
    // A single item leaves nowhere to go. A class that is neither indexable nor has the override
    // gets an error here.
    return this.canAutoscrollBackwardOrForwardOverride
      ? this.canAutoscrollBackwardOrForwardOverride()
      : asIndexable(this).totalItemsCount > 1;
  }

  autoscrollForward(): void {
    if (this.autoscrollForwardOverride) {
      this.autoscrollForwardOverride();
    } else {
      asIndexable(this).goToNext();
    }
  }

  autoscrollBackward(): void {
    if (this.autoscrollBackwardOverride) {
      this.autoscrollBackwardOverride();
    } else {
      asIndexable(this).goToPrevious();
    }
  }

  autoscrollToFirstItem(): void {
    if (this.autoscrollToFirstItemOverride) {
      this.autoscrollToFirstItemOverride();
    } else {
      asIndexable(this).goToFirst();
    }
  }

  playForAutoscroll(): void {
    AutoscrollManager.playNestedAutoscroll(this);
  }

  pauseForAutoscroll(): void {
    AutoscrollManager.pauseNestedAutoscroll(this);
  }

  stopForAutoscroll(): void {
    AutoscrollManager.stopNestedAutoscroll(this);
  }

  subscribeToAutoscrollStateChangedEvent(listener: AutoscrollStateListener): void {
    this._autoscrollStateChangedSubscribers ??= new ListenerList();
    this._autoscrollStateChangedSubscribers.add(listener);
  }

  unsubscribeFromAutoscrollStateChangedEvent(listener: AutoscrollStateListener): void {
    this._autoscrollStateChangedSubscribers?.removeFirst(listener);
  }

  /** For views; it is no trigger. */
  raiseAutoscrollStateChanged(former: EAutoscrollState, state: EAutoscrollState): void {
    this._autoscrollStateChangedSubscribers?.deliver(former, state);
  }

  updateAutoscroll(): void {
    // Calls before loading have no effect, and none is lost: the state hook calls again when the
    // state changes.
    if (this.state === EElementState.Loaded) {
      // The listeners come first because isShownForAutoscroll asks them whether the scene is
      // displayed.
      listenersOf(this).followScene();
      AutoscrollManager.toggleAutoscroll(this);
    }
  }

  /** @param isRefresh whether the items have changed without a move */
  updateAutoscrollCurrentItem({ isRefresh = false } = {}): void {
    // Reports made on the way are dropped, not kept for later. Whoever sets the flag to false has
    // to set it back and report again on arrival.
    if (this.autoscrollCanUpdateCurrentItem) {
      const item = this.getCurrentItemForAutoscroll();
      AutoscrollManager.setCurrentDisplayedItem(this.korvelId, item, isRefresh);
    }
  }

  setAutoscrollScopeForItem(item: KorvelElement): void {
    // While autoscroll is off, the empty text takes the item out of its scope. When it is on,
    // collection 7 and item 12 give 7-12, so one item has different scopes in different
    // collections.
    let scope: string | null = '';
    if (this.autoscroll) {
      scope = this.getAutoscrollScopeForItemOverride
        ? this.getAutoscrollScopeForItemOverride(item)
        : `${this.korvelId}-${item.korvelId}`;
    }
    item.setLocalProperty('autoscrollScope', scope);
  }

  updateItemsAutoscrollScope(): void {
    if (isIndexableCollection(this)) {
      // Goes over a copy, so that a change of the visible items during the loop cannot make it
      // skip one.
      for (const item of [...visibleItemsOf(this)]) {
        this.setAutoscrollScopeForItem(item);
      }
    }
  }

  @LifeCycleHook({ hookType: 'element:initialize' })
  initializeAutoscrollBehavior(): void {
    // Called only to have the listeners made by now, if nothing has needed them before.
    listenersOf(this);
    this.computeAutoplayTypes(this.autoscrollAutoplayMedia);
  }

  @LifeCycleHook({ hookType: 'element:stateChanged' })
  autoscrollStateChangedHook(): void {
    this.updateAutoscroll();
  }

  @LifeCycleHook({ hookType: 'collection:setContainerToItem' })
  setContainerAutoscrollHook(item: KorvelElement): void {
    this.setAutoscrollScopeForItem(item);
    // A copy for each item, so that items do not share one list with the collection.
    const types = [...this._autoscrollComputedMediaTypes];
    item.setInheritedProperty('autoscrollDisabledAutoplayTypes', types);
  }

  @LifeCycleHook({ hookType: 'element:containerChanged' })
  containerChangedAutoscrollBehavior(
    _former: ElementContainer | null,
    container: ElementContainer | null,
  ): void {
    listenersOf(this).followContainer(container);
    // An element without a configured box is loaded before it gets its container.
    if (container) {
      this.updateAutoscroll();
    }
  }

  @LifeCycleHook({ hookType: 'element:dispose' })
  disposeAutoscrollBehavior(): void {
    AutoscrollManager.removeAutoscroll(this);
    // The listeners stay in their field after this, so a later call would get the disposed ones
    // and not a new set.
    listenersOf(this).dispose();
  }
}

/** Made on first use: the configuration is applied before the hooks run. */
function listenersOf(collection: AutoscrollBehavior): AutoscrollListeners {
  return (collection._autoscrollListeners ??= new AutoscrollListeners(collection));
}

function visibleItemsOf(collection: object): readonly KorvelElement[] {
  // A collection without visible items counts as empty, so callers need no check of their own.
  return (collection as { visibleItems?: KorvelElement[] }).visibleItems ?? [];
}

function asIndexable(collection: object): IndexableBehavior {
  // Reached only where no override was found: a class that is not indexable must supply one for
  // each move it is asked to make.
  if (!isIndexableCollection(collection)) {
    throw new Error('Method not implemented.');
  }
  return collection;
}
