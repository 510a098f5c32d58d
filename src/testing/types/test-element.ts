import { elementBrand } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { Property } from '../../core/declaration/property';
import type { BindingContext } from '../../core/binding/binding-context';
import { BindingService } from '../../core/binding/binding-service';
import { ListenerMap } from '../../core/observation/listener-list';
import { type PropertyListener, Watchable } from '../../core/observation/watchable';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';

/** As much of an element as bindings need, for tests of what stands below the real ones. */
export class TestElement extends Watchable {
  static readonly className: string = 'TestElement';

  @Property({ type: String }) text!: unknown;
  @Property({ type: Number }) size!: unknown;
  /** Holds whatever it is given. */
  @Property({}) content!: unknown;

  parent: TestElement | null = null;
  bindingContext: BindingContext | null = null;
  configuration: { korvelId?: number } | null;
  readonly stateListeners = new ListenerMap<EElementState, []>();
  /** Listeners to single properties, less those removed again. */
  listenerCount = 0;

  constructor(
    configurationId?: number,
    public state = EElementState.Loaded,
  ) {
    super();
    this.configuration = { korvelId: configurationId };
    IdentifiableService.registerIdentifiable(this);
    IdentifiableService.registerConfigurable(this);
  }

  get [elementBrand](): unknown {
    return TestElement;
  }

  /** Binds members of the element, each to a binding text or record. */
  bind(members: Record<string, unknown>): this {
    for (const [member, value] of Object.entries(members)) {
      BindingService.createBinding(value, this, member, this);
    }
    return this;
  }

  /** Makes the element, or what is in it, part of an item that a data feed generated. */
  join(context: BindingContext): this {
    IdentifiableService.unregisterConfigurable(this, this.bindingContext?.scope);
    this.bindingContext = context;
    IdentifiableService.registerConfigurable(this, context.scope);
    this.notifyPropertyChanged('bindingContext', context);
    return this;
  }

  override subscribeToPropertyChanged(name: string, listener: PropertyListener): void {
    this.listenerCount++;
    super.subscribeToPropertyChanged(name, listener);
  }

  override unsubscribeFromPropertyChanged(name: string, listener: PropertyListener): void {
    this.listenerCount--;
    super.unsubscribeFromPropertyChanged(name, listener);
  }

  enter(state: EElementState): void {
    this.state = state;
    this.stateListeners.deliver(state);
  }

  subscribeToElementStateChanged(state: EElementState, listener: () => void): void {
    this.stateListeners.add(state, listener);
  }

  unsubscribeFromElementStateChanged(state: EElementState, listener: () => void): void {
    this.stateListeners.removeAll(state, listener);
  }

  /** As the element manager does it. */
  delete(): void {
    DisposableQueue.registerDisposable(this);
  }

  override dispose(): void {
    IdentifiableService.unregisterConfigurable(this, this.bindingContext?.scope);
    this.configuration = null;
    BindingService.clearBindingsForElement(this);
    super.dispose();
    this.enter(EElementState.Disposed);
    this.stateListeners.clear();
  }
}
