/*
 * Ties one collection to the changes that bear on its autoscroll: its scope, the visibility of its
 * container, the readiness of its scene and its visible items. The handlers pass a change on to
 * the collection, which works out the consequences itself. The scope is followed from construction
 * until `dispose`, but the visible items and the index limits only between the two subscription
 * methods. The container, scene and scope in use are remembered, so that a change can undo the
 * former link.
 */
import { EElementState } from '../../core/declaration/element-state';
import type { TriggerConfiguration } from '../../core/element-json/records';
import type { ElementContainer } from '../../runtime/element/element-container';
import { ElementManager } from '../../runtime/element/element-manager';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import type { AutoscrollBehavior } from './autoscroll-behavior';
import { moveRegistration } from './autoscroll-receiver';
import { AutoscrollManager } from './autoscroll-manager';
import type { IndexLimit } from './direction';

/**
 * `satisfies` makes a rename of the method fail to compile here. The name also serves to find the
 * limit triggers again when they are removed.
 */
const limitAction = 'autoscrollNotifyReachedIndexLimit' satisfies keyof AutoscrollBehavior;

/** Everything that one collection listens to for its autoscroll. */
export class AutoscrollListeners {
  /**
   * The scope under which the collection is registered now, empty for none. It is kept because the
   * property already holds the new scope when `onScopeChanged` runs, while unregistering needs the
   * former one.
   */
  private registeredScope = '';
  private container: ElementContainer | null = null;
  private scene: (KorvelElement & { isReadyForBehaviorInit?: boolean }) | null = null;

  constructor(private readonly collection: AutoscrollBehavior) {
    collection.subscribeToPropertyChanged('autoscrollScope.resultingValue', this.onScopeChanged);
  }

  /** A scene that is left can keep its elements, but not their views, which tell of each move's end. */
  get isInDisplayedScene(): boolean {
    // Without a known scene the collection counts as displayed; with one, only an explicit `true`
    // does, so a scene that lacks the flag counts as not displayed.
    return !this.scene || this.scene.isReadyForBehaviorInit === true;
  }

  followContainer(container: ElementContainer | null): void {
    // Must precede the assignment, which loses the former container. The handlers are arrow
    // function fields, so subscribing and unsubscribing pass the same function.
    this.container?.isShown.unsubscribeFromResultingValueChanged(this.onShownChanged);
    this.container = container;
    container?.isShown.subscribeToResultingValueChanged(this.onShownChanged);
  }

  /**
   * A call without argument looks the scene up, but `null` does not trigger the default and just
   * ends the following, as `dispose` needs.
   */
  followScene(scene = ElementManager.getSceneOfElement(this.collection)): void {
    if (scene !== this.scene) {
      this.scene?.unsubscribeFromPropertyChanged('isReadyForBehaviorInit', this.onSceneChanged);
      this.scene = scene;
      scene?.subscribeToPropertyChanged('isReadyForBehaviorInit', this.onSceneChanged);
    }
  }

  initializeAutoscrollSubscriptions(): void {
    const { collection } = this;
    collection.subscribeToPropertyChanged('visibleItems', this.onVisibleItemsChanged);
    collection.internalTriggers = [
      ...(collection.internalTriggers ?? []),
      this.createLimitTrigger('LastItemReached', 'last'),
      this.createLimitTrigger('FirstItemReached', 'first'),
    ];
  }

  disposeAutoscrollSubscriptions(): void {
    const { collection } = this;
    collection.unsubscribeFromPropertyChanged('visibleItems', this.onVisibleItemsChanged);
    // The limit triggers are recognised by the name of their action, since no reference to them is
    // kept.
    collection.internalTriggers = collection.internalTriggers?.filter(({ actions }) =>
      actions?.every(({ name }) => name !== limitAction),
    );
  }

  /** While its autoscroll is on, the collection is a playable of the item that it lies in, and of no other. */
  updateRegistration(): void {
    const { autoscroll, autoscrollScope, state } = this.collection;
    // A disposed collection counts as off even if its setting is still on, so that it leaves the
    // outer playlist.
    const isOn = autoscroll && state !== EElementState.Disposed;
    this.register(isOn ? autoscrollScope.resultingValue : '');
  }

  dispose(): void {
    this.disposeAutoscrollSubscriptions();
    this.followContainer(null);
    this.followScene(null);
    this.collection.unsubscribeFromPropertyChanged(
      'autoscrollScope.resultingValue',
      this.onScopeChanged,
    );
    this.register('');
  }

  private register(scope: string): void {
    const formerScope = this.registeredScope;
    this.registeredScope = scope;
    moveRegistration(this.collection, formerScope, scope);
  }

  private createLimitTrigger(trigger: string, limit: IndexLimit): TriggerConfiguration {
    const target = this.collection.korvelId;
    return { trigger, actions: [{ name: limitAction, parameters: { limit }, target, delay: 0 }] };
  }

  private readonly onScopeChanged = (): void => {
    // Comes first, so that the collection has changed playlists before its autoscroll is worked
    // out anew.
    this.updateRegistration();
    this.collection.updateAutoscroll();
  };

  private readonly onShownChanged = (isShown: boolean): void => {
    const { collection } = this;
    const scope = collection.autoscrollScope.resultingValue;
    AutoscrollManager.notifyPlayableItemVisibility(scope, collection, isShown);
    collection.updateAutoscroll();
  };

  private readonly onSceneChanged = (): void => {
    this.collection.updateAutoscroll();
  };

  private readonly onVisibleItemsChanged = (): void => {
    this.collection.updateAutoscrollCurrentItem({ isRefresh: true });
  };
}
