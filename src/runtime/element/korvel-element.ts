import { AnimationService } from '../../core/animation/animation-service';
import type { BindingContext } from '../../core/binding/binding-context';
import { BindingService } from '../../core/binding/binding-service';
import { Action } from '../../core/declaration/action';
import { elementBrand } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { LifeCycleHookService } from '../../core/declaration/life-cycle-hook';
import { hasOwnMember } from '../../core/declaration/member-storage';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import type {
  ConfigurationValues,
  ElementConfiguration,
  TriggerConfiguration,
} from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { ListenerList, ListenerMap } from '../../core/observation/listener-list';
import { Watchable } from '../../core/observation/watchable';
import { DataEngine } from '../../core/pipeline/data-engine';
import { isPresent } from '../../core/utils/is-present';
import { BindingWait } from './binding-wait';
import { applyConfiguredValue } from './configured-values';
import { storeDeclaredDefaults } from './declared-defaults';
import type { ContainerWithBehaviors, ElementContainer } from './element-container';
import { findSnapshotService } from './element-snapshot-service';
import { defineInitialValues } from './initial-values';
import { holdsValue, inheritValue } from './own-members';

export type ElementStateListener = (element: KorvelElement) => void;
export type ControlsVisibilityListener = (visible: boolean, animate: boolean) => void;

/** The base of every element: the experience, its scenes and layers, groups, assets, interface assets. */
export class KorvelElement extends Watchable {
  static readonly className: string = 'KorvelElement';

  @Property({ displayName: 'Name', description: 'Name of the Korvel Element.', type: String })
  name!: string;
  type?: string;
  /** The collection, experience or element that holds this one; whoever adds an element sets it. */
  parent: KorvelElement | null = null;

  @InternalProperty({ affectRendering: true }) _elementState!: EElementState;
  /** Whether the element was closed by the close button of its container. */
  @InternalProperty() closed!: boolean;
  @InternalProperty() isDropTarget!: boolean;
  /** Whether the element was opened out of a collection and lives on a layer by itself. */
  detached = false;

  /** Trigger records that models add; they count after the configured ones. */
  internalTriggers?: TriggerConfiguration[];
  /** Set by the element's view, which measures a tap on one of its children as a tap on itself. */
  bubbleTapCallback?: ((tapEvent: unknown) => void) | null;
  /** The page node that snapshots show, while the element has a view. */
  snapshotableComponent: HTMLElement | null = null;
  /** First values of the configuration's bindings; the element waits for them before it is loaded. */
  configurationBindingPromises: Promise<unknown>[] = [];

  #configuration: ElementConfiguration | null = null;
  #container: ElementContainer | null = null;
  #localBindingContext: BindingContext | null = null;
  #inheritedBindingContext: BindingContext | null = null;
  #stateListeners: ListenerMap<EElementState, [KorvelElement]> | undefined;
  #controlsVisibilityListeners: ListenerList<[boolean, boolean]> | undefined;
  #bindingWait: BindingWait | undefined;
  readonly #onContainerContentRelationChanged = () => {
    this.propagateContainerContentRelation();
  };

  /** The first set-up after construction. */
  initialize(configuration?: ElementConfiguration | null): void {
    const values = configuration?.properties;
    storeDeclaredDefaults(this, this, (member) => isPresent(values?.[member]));
    if (configuration) {
      this.configuration = configuration;
    }
    (this as ElementWithBehaviors).initializeOpeningCollectionBehavior?.();
    LifeCycleHookService.callHooks(this, 'element:initialize', configuration);
  }

  get configuration(): ElementConfiguration | null {
    return this.#configuration;
  }

  /** A new record is applied at once. */
  set configuration(configuration: ElementConfiguration | null) {
    if (configuration === this.#configuration) {
      return;
    }
    IdentifiableService.unregisterConfigurable(this, this.bindingContext?.scope);
    this.#configuration = configuration;
    if (configuration) {
      this.applyConfiguration(configuration);
    }
    IdentifiableService.registerConfigurable(this, this.bindingContext?.scope);
  }

  /**
   * Applies a record, or the stored one again. `skipBindings` brings only the plain values back and
   * leaves the name and the bindings alone.
   */
  applyConfiguration(
    configuration = this.#configuration,
    skipBindings = false,
    skipProperties = false,
  ): void {
    if (!configuration) {
      return;
    }
    if (!skipBindings && isPresent(configuration.name)) {
      this.name = configuration.name;
    }
    this.type = configuration.type;
    if (!skipProperties && configuration.properties) {
      this.#applyProperties(configuration.properties, skipBindings);
    }
    if (this.#container) {
      this.#container.applyConfiguration(configuration, skipBindings);
      this.configurationBindingPromises.push(...this.#container.bindingPromises);
    } else if (!this.#configuration?.container) {
      this.setLoadedState();
    }
    LifeCycleHookService.callHooks(
      this,
      'element:applyConfiguration',
      configuration,
      skipBindings,
      skipProperties,
    );
  }

  get state(): EElementState {
    return this._elementState;
  }

  /** What is disposed stays so, whatever is still on its way to it. */
  set state(state: EElementState) {
    if (state === this._elementState || this._elementState === EElementState.Disposed) {
      return;
    }
    this._elementState = state;
    this.notifyStateChanged(state);
    LifeCycleHookService.callHooks(this, 'element:stateChanged', state);
  }

  /** Moves the element to `Loaded`, once the first values of its bindings have come. */
  setLoadedState(): void {
    if (this.state === EElementState.Loaded || this.state === EElementState.Disposed) {
      this.configurationBindingPromises = [];
    } else if (this.configurationBindingPromises.length > 0) {
      this.#requestState(EElementState.WaitingForBindings);
      this.#bindingWait?.cancel();
      this.#bindingWait = new BindingWait(this.name, this.configurationBindingPromises, () => {
        this.#bindingWait = undefined;
        this.#enterLoadedState();
      });
    } else {
      this.#enterLoadedState();
    }
  }

  notifyStateChanged(state: EElementState): void {
    this.#stateListeners?.deliver(state, this);
  }

  /** The listener hears each time the element enters that state. */
  subscribeToElementStateChanged(state: EElementState, listener: ElementStateListener): void {
    this.#stateListeners ??= new ListenerMap();
    this.#stateListeners.add(state, listener);
  }

  unsubscribeFromElementStateChanged(state: EElementState, listener: ElementStateListener): void {
    this.#stateListeners?.removeAll(state, listener);
  }

  get container(): ElementContainer | null {
    return this.#container;
  }

  set container(container: ElementContainer | null) {
    const former = this.#container;
    if (container !== former) {
      this.#container = container;
      this.handleContainerChanged(former, container);
      this.notifyPropertyChanged('container', container);
    }
  }

  /** For callers that reach members of container classes they need not know. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- see above
  get containerAsAny(): any {
    return this.#container;
  }

  handleContainerChanged(
    former: ElementContainer | null,
    container: ElementContainer | null,
  ): void {
    if (former) {
      this.#releaseContainer(former);
    }
    if (container) {
      this.#receiveContainer(container);
    }
    LifeCycleHookService.callHooks(this, 'element:containerChanged', former, container);
  }

  /** The parents hand a request on until one answers it. */
  requestToParents(request: number, args?: unknown): void {
    this.parent?.requestToParents(request, args);
  }

  /** The object that carries an action: the element or its container. */
  getTargetFromAction(name: string): object | null {
    return isPresent((this as unknown as Record<string, unknown>)[name])
      ? this
      : (this.#container?.getTargetFromAction(name) ?? null);
  }

  /** The element, when the property is its own. */
  getTargetFromProperty(name: string): object | null {
    return holdsValue(this, name) ? this : null;
  }

  /** The context in which the element's relative bindings are read: its own, else the parent's. */
  get bindingContext(): BindingContext | null {
    return this.#localBindingContext ?? this.#inheritedBindingContext;
  }

  setLocalBindingContext(context: BindingContext | null): void {
    if (context === this.#localBindingContext) {
      return;
    }
    IdentifiableService.unregisterConfigurable(this, this.bindingContext?.scope);
    this.#localBindingContext = context;
    IdentifiableService.registerConfigurable(this, this.bindingContext?.scope);
    this.notifyPropertyChanged('bindingContext', this.bindingContext);
    this.propagateBindingContext();
  }

  setInheritedBindingContext(context: BindingContext | null): void {
    if (context === this.#inheritedBindingContext) {
      return;
    }
    if (this.#localBindingContext) {
      this.#inheritedBindingContext = context;
    } else {
      IdentifiableService.unregisterConfigurable(this, this.bindingContext?.scope);
      this.#inheritedBindingContext = context;
      IdentifiableService.registerConfigurable(this, context?.scope);
      this.propagateBindingContext();
    }
    this.notifyPropertyChanged('bindingContext', this.bindingContext);
  }

  propagateBindingContext(): void {
    this.#container?.setInheritedBindingContext(this.bindingContext);
  }

  /** Hands the element's and the container's members of that name the value that the parent has. */
  setInheritedProperty(name: string, value: unknown): void {
    try {
      inheritValue(this, name, value);
    } catch (failure) {
      this.#logInheritanceFailure(name, 'on', failure);
    }
    try {
      this.#container?.setInheritedProperty(name, value);
    } catch (failure) {
      this.#logInheritanceFailure(name, 'on container of', failure);
    }
  }

  /** Sets the member where it exists: on the element, on its container, or on both. */
  setLocalProperty(name: string, value: unknown): void {
    for (const owner of [this, this.#container]) {
      if (owner && hasOwnMember(owner, name)) {
        (owner as unknown as Record<string, unknown>)[name] = value;
      }
    }
  }

  setContainerContentRelation(
    relation: ContainerContentRelations,
    override: ContainerContentRelations | null = null,
  ): void {
    if (this.#container) {
      this.#container.inheritedContainerContentRelation = relation;
      this.#container.parentOverrideContainerContentRelation = override;
    }
  }

  /** Collections hand the relation of their container to their items. */
  propagateContainerContentRelation(): void {}

  subscribeToControlsVisibilityChanged(listener: ControlsVisibilityListener): void {
    this.#controlsVisibilityListeners ??= new ListenerList();
    this.#controlsVisibilityListeners.add(listener);
  }

  unsubscribeFromControlsVisibilityChanged(listener: ControlsVisibilityListener): void {
    this.#controlsVisibilityListeners?.removeFirst(listener);
  }

  raiseControlsVisibilityChangedEvent(visible: boolean, animate = true): void {
    this.#controlsVisibilityListeners?.deliver(visible, animate);
  }

  areControlsHidden(): boolean {
    return this.#container?.containerContentRelation !== ContainerContentRelations.ContentFocused;
  }

  @Action({ displayName: 'Take Snapshot', description: 'take a snapshot of the element' })
  takeSnapshot(): void | Promise<void> {
    return findSnapshotService()?.takeSnapshot(this);
  }

  /** Keeps the picture (a data URL in PNG) and raises "SnapshotTaken". */
  async saveSnapshotAndRaiseTrigger(picture: string): Promise<void> {
    await findSnapshotService()?.saveSnapshotAndRaiseTrigger(this, picture);
  }

  @Trigger({
    name: 'SnapshotTaken',
    displayName: 'Snapshot is taken',
    description: 'Raised when a snapshot is taken.',
    propagationMode: EPropagationMode.UntilUsed,
  })
  raiseSnapshotTaken(
    @Parameter({
      name: 'snapshotUri',
      displayName: 'Snapshot',
      description: 'The snapshot data url',
      type: String,
    })
    _snapshotUri: string,
    @Parameter({
      name: 'snapshotWidth',
      displayName: 'Snapshot width',
      description: 'The snapshot width',
      type: Number,
    })
    _snapshotWidth: number,
    @Parameter({
      name: 'snapshotHeight',
      displayName: 'Snapshot height',
      description: 'The snapshot height',
      type: Number,
    })
    _snapshotHeight: number,
    @Parameter({
      name: 'snapshotX',
      displayName: 'Snapshot X',
      description: 'The X position of the snapshot',
      type: Number,
      defaultValue: 0,
    })
    _snapshotX: number,
    @Parameter({
      name: 'snapshotY',
      displayName: 'Snapshot Y',
      description: 'The Y position of the snapshot',
      type: Number,
      defaultValue: 0,
    })
    _snapshotY: number,
    @Parameter({
      name: 'snapshotOrientation',
      displayName: 'Snapshot Orientation',
      description: 'The orientation of the snapshot',
      type: Number,
      defaultValue: 0,
    })
    _snapshotOrientation: number,
  ): void {}

  disposeBehaviors(): void {
    const container: ContainerWithBehaviors | null = this.#container;
    container?.disposeTimerTriggerBehavior?.();
    container?.disposeActivityBehavior?.();
    container?.disposeDropTargetTriggers?.();
  }

  /** Called by the garbage collection, in a frame after the element was deleted. */
  override dispose(): void {
    if (this.state === EElementState.Disposed) {
      return;
    }
    try {
      (this as ElementWithBehaviors).disposeOpeningCollectionBehavior?.();
      this.disposeBehaviors();
      LifeCycleHookService.callHooks(this, 'element:dispose');
    } finally {
      this.#release();
    }
  }

  #applyProperties(values: ConfigurationValues, skipBindings: boolean): void {
    for (const member of Object.keys(values)) {
      const value = values[member];
      if (isPresent(value)) {
        const firstValue = applyConfiguredValue(this, member, value, this, skipBindings);
        if (firstValue) {
          this.configurationBindingPromises.push(firstValue);
        }
      }
    }
  }

  #logInheritanceFailure(name: string, place: string, failure: unknown): void {
    const message = `Fail to set inherited property '${name}' ${place} '${this.name} (${this.type}).`;
    LoggerService.error('player', message, failure);
  }

  /** States arrive with the other changes of the next frame; there, the last one counts. */
  #requestState(state: EElementState): void {
    DataEngine.registerDataUpdate({
      target: this,
      targetId: this.korvelId,
      targetProperty: 'state',
      value: state,
      updateType: 'set',
    });
  }

  #enterLoadedState(): void {
    this.#requestState(EElementState.Loaded);
    this.configurationBindingPromises = [];
  }

  #receiveContainer(container: ContainerWithBehaviors): void {
    const values = this.#configuration?.container;
    container.parent = this;
    storeDeclaredDefaults(
      container,
      this,
      (member) => isPresent(values) && Object.hasOwn(values, member),
    );
    container.setInheritedBindingContext(this.bindingContext);
    container.subscribeToPropertyChanged(
      'containerContentRelation',
      this.#onContainerContentRelationChanged,
    );
    this.applyConfiguration(this.#configuration, false, true);
    this.setLoadedState();
    container.initializeTimerTriggerBehavior?.();
    container.initializeActivityBehavior?.();
    container.initializeDropTargetTriggers?.();
    this.propagateContainerContentRelation();
    container.computeAppliedWidth();
    container.computeAppliedHeight();
  }

  /** Its bindings go with it: they are made again wherever the container comes next. */
  #releaseContainer(container: ElementContainer): void {
    BindingService.clearBindingsForElement(container);
    container.parent = null;
    container.setInheritedBindingContext(null);
    container.unsubscribeFromPropertyChanged(
      'containerContentRelation',
      this.#onContainerContentRelationChanged,
    );
  }

  /** The configuration goes first, so that bindings elsewhere find the element that takes its place. */
  #release(): void {
    this.#bindingWait?.cancel();
    this.configuration = null;
    BindingService.clearBindingsForElement(this);
    if (this.#container) {
      AnimationService.deleteAnimationsForDisposedElement(this.#container);
      this.handleContainerChanged(this.#container, null);
    }
    this.snapshotableComponent = null;
    super.dispose();
    this.state = EElementState.Disposed;
    AnimationService.deleteAnimationsForDisposedElement(this);
    this.#stateListeners?.clear();
    this.parent = null;
  }
}

Object.defineProperty(KorvelElement.prototype, elementBrand, { value: KorvelElement });

defineInitialValues(KorvelElement, {
  name: '',
  _elementState: EElementState.Created,
  closed: false,
  isDropTarget: false,
});

/** What behaviours add; the element calls them when they are there. */
interface ElementWithBehaviors extends KorvelElement {
  initializeOpeningCollectionBehavior?(): void;
  disposeOpeningCollectionBehavior?(): void;
}
