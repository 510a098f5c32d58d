/*
 * Connects one configured web service method to an experience: its parameters become bindable
 * properties, its calls become actions, and a protocol sends the requests. `applyConfiguration`
 * declares the parameters, attaches their bindings, builds the request and starts the first one
 * unless a binding has yet to deliver. Later writes meet in `#assign`, which updates the shared
 * value map, rebuilds the request and schedules a refresh; an interval can refresh as well. The
 * protocol reads `parameterValues` and reports back through the three request triggers. Both
 * timers end with `dispose`.
 */
import { BindingService } from '../../core/binding/binding-service';
import { longestTimerDelay } from '../../core/utils/long-timers';
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { EElementState } from '../../core/declaration/element-state';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { PTAInjector } from '../../core/declaration/pta-injector';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementConfiguration, RestConfiguration } from '../../core/element-json/records';
import { Watchable } from '../../core/observation/watchable';
import { Time } from '../../core/values/time';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import { applyConfiguredValue } from '../../runtime/element/configured-values';
import { InterfaceAssetElement } from '../../runtime/interface-assets/interface-asset-element';
import { plainValue } from '../shared/plain-value';
import { type RestClient, type RestProtocol, sendsData } from './rest-protocol';
import type { ParameterValue } from './rest-request';

/** Changes within so many milliseconds of each other make one request. */
const settlingTime = 100;
/**
 * Stored properties with these names belong to the asset itself; any other name is taken for a
 * parameter of the service.
 */
const settings = ['refreshDelay', 'isAutomaticRefresh'];
/** So that the accessors of a parameter need not hold their asset: see `PTAInjector.injectProperty`. */
const assetsOfParameters = new WeakMap<Watchable, RestAsset>();

/** One method of a web service. Its configuration names its parameters, and their actions. */
@Asset({ name: 'Rest', behaviors: [] })
export class RestAsset extends InterfaceAssetElement implements RestClient {
  static override readonly className: string = 'RestAsset';

  @Property({
    displayName: 'Automatic refresh',
    description: 'Refresh periodically data',
    type: Boolean,
    defaultValue: false,
  })
  _isAutomaticRefresh!: boolean;

  @Property({
    displayName: 'Refresh Time',
    description: 'Duration between automatic refresh calls',
    type: Time,
    defaultValue: 0,
  })
  _refreshDelay!: Time;

  /** Holders of their own, because a service may use any name, also those of an element's members. */
  readonly parameters = new Watchable();
  readonly methods = new Watchable();
  /**
   * Requests are built from this map. An entry starts with the configured value and
   * `isFromOutside` false; a write through `#assign` replaces it with one where that is true.
   */
  readonly parameterValues = new Map<string, ParameterValue>();

  #automaticRefresh: ReturnType<typeof setInterval> | undefined;
  #delayedRefresh: ReturnType<typeof setTimeout> | undefined;

  get #rest(): RestProtocol | undefined {
    return this.dataProtocol as RestProtocol | undefined;
  }

  get isAutomaticRefresh(): boolean {
    return this._isAutomaticRefresh;
  }

  set isAutomaticRefresh(value: boolean) {
    const before = this._isAutomaticRefresh;
    this._isAutomaticRefresh = value;
    if (this._isAutomaticRefresh !== before) {
      this.#restartAutomaticRefresh();
    }
  }

  get refreshDelay(): Time | null {
    return this._refreshDelay;
  }

  set refreshDelay(value: Time) {
    const before = this.refreshDelay?.totalSeconds;
    this._refreshDelay = value;
    // Times are objects, so their seconds are compared. An equal duration in a new object leaves
    // the running interval alone instead of starting its period over.
    if (this.refreshDelay?.totalSeconds !== before) {
      this.#restartAutomaticRefresh();
    }
  }

  override applyConfiguration(
    configuration?: ElementConfiguration | null,
    skipBindings = false,
  ): void {
    if (!configuration) {
      super.applyConfiguration(configuration, skipBindings);
      return;
    }
    const rest = configuration as RestConfiguration;
    const stored = Object.entries(configuration.properties ?? {});
    const values = stored.filter(([name]) => !settings.includes(name));
    const bindings = values.filter(([, value]) => BindingService.isBinding(value));
    if (!skipBindings) {
      // The parameters have to be declared before a binding can write to them.
      this.#declareMembers(rest, new Map(values));
      for (const [name, binding] of bindings) {
        // The binding targets the parameter holder and not the asset, so a parameter named like a
        // member of the element leaves that member alone.
        const firstValue = applyConfiguredValue(this.parameters, name, binding, this, false);
        if (firstValue) {
          this.configurationBindingPromises.push(firstValue);
        }
      }
    }
    // Without this filter the base class would receive the parameters of the service as if they
    // were properties of the element.
    const properties = Object.fromEntries(stored.filter(([name]) => settings.includes(name)));
    super.applyConfiguration({ ...configuration, properties }, skipBindings);
    this.#rest?.constructRequest(this);
    // With a binding, a request at this point would go out with the default value. The first value
    // that arrives reaches `#assign`, which sends after the settling time instead.
    if (!skipBindings && bindings.length === 0) {
      this.refresh();
    }
  }

  // The first request starts, and may end, before the experience has drawn its first frame.
  @Trigger({ name: 'requestStarted', displayName: 'Request started', raisedBeforeLoad: true })
  requestStarted(): void {}

  @Trigger({ name: 'requestCompleted', displayName: 'Request completed', raisedBeforeLoad: true })
  requestCompleted(): void {}

  /**
   * The code is the HTTP status. It is absent when no response came or its content could not be
   * read.
   */
  @Trigger({ name: 'requestFailed', displayName: 'Request failed', raisedBeforeLoad: true })
  requestFailed(
    @Parameter({ name: 'errorMessage', displayName: 'Error message', type: String })
    _errorMessage: string,
    @Parameter({ name: 'errorCode', displayName: 'Error code', type: Number }) _errorCode?: number,
  ): void {}

  @Action({ displayName: 'set refresh delay', description: 'Set the refresh delay' })
  setRefreshDelay(
    @Parameter({
      name: 'refreshDelay',
      displayName: 'Refresh Delay',
      description: 'The Refresh Delay.',
      type: Time,
    })
    refreshDelay: Time,
  ): void {
    this.refreshDelay = refreshDelay;
  }

  @Action({ displayName: 'Set Automatic Refresh', description: 'Set the automatic refresh' })
  setAutomaticRefresh(
    @Parameter({
      name: 'isAutomaticRefresh',
      displayName: 'Is Automatic Refresh',
      description: 'The Automatic Refresh.',
      type: Boolean,
    })
    isAutomaticRefresh: boolean,
  ): void {
    this.isAutomaticRefresh = isAutomaticRefresh;
  }

  /** Only a GET is sent again. */
  refresh(): void {
    this.#rest?.refresh();
  }

  getWrapper(path: string): unknown {
    return this.#rest?.getWrapper(path);
  }

  override getTargetFromAction(name: string): object | null {
    // Looks at own members only, so what the holder inherits is not mistaken for a service method.
    // A service method goes before a method of the asset with the same name.
    if (Object.hasOwn(this.methods, name)) {
      return this.methods;
    }
    return typeof Reflect.get(this, name) === 'function' ? this : null;
  }

  override getTargetFromProperty(name: string): object | null {
    // The response name finds no target here, even where a parameter is called the same.
    if (name === this.#rest?.responseName) {
      return null;
    }
    // A property that the base class finds goes before a parameter of that name.
    return (
      super.getTargetFromProperty(name) ?? (this.parameterValues.has(name) ? this.parameters : null)
    );
  }

  override dispose(): void {
    // Bindings are cleared before their holder is disposed, so they do not write to a holder that
    // has ended.
    for (const holder of [this.parameters, this.methods]) {
      BindingService.clearBindingsForElement(holder);
      holder.dispose();
    }
    clearInterval(this.#automaticRefresh);
    clearTimeout(this.#delayedRefresh);
    super.dispose();
  }

  #declareMembers(configuration: RestConfiguration, stored: ReadonlyMap<string, unknown>): void {
    const defaults = new Map(configuration.parameters.map((entry) => [entry.name, entry.default]));
    // The set joins both sources without duplicates: a stored name without a configured parameter
    // still becomes a property, but gets no setter action below.
    for (const name of new Set([...stored.keys(), ...defaults.keys()])) {
      const value = BindingService.isBinding(stored.get(name)) ? undefined : stored.get(name);
      // An empty or otherwise falsy stored value yields to the default: '' with default 'x' gives
      // 'x', and 0 with default 5 gives 5. Without a default, 0 and false are kept while ''
      // becomes undefined. A binding counts as no value, so its parameter starts with the default.
      const fallback = defaults.get(name) ?? (value === '' ? undefined : value);
      this.#declareParameter(name, value ? value : fallback);
    }
    const names = [...defaults.keys()];
    for (const name of names) {
      PTAInjector.injectAction(
        this.methods,
        `set${name}`,
        (value: unknown) => {
          this.#assign(name, value);
        },
        { displayName: `Set ${name}`, description: `Set ${name}` },
        [{ name: 'value', displayName: name, type: String }],
      );
    }
    if (sendsData(configuration)) {
      const { methodName } = configuration;
      // The arguments arrive by position, in the order of the configured parameters: for the names
      // a and b, the call (1, 2) sends { a: 1, b: 2 }.
      const send = (...values: unknown[]) => {
        this.#rest?.sendMessage(Object.fromEntries(names.map((name, at) => [name, values[at]])));
      };
      PTAInjector.injectAction(
        this.methods,
        methodName,
        send,
        { displayName: methodName, description: methodName },
        names.map((name) => ({ name, displayName: name, type: String })),
      );
    }
  }

  #declareParameter(name: string, value: unknown): void {
    // Writes the map directly and not through `#assign`, so a starting value neither counts as
    // given from outside nor schedules a request.
    this.parameterValues.set(name, { value, isFromOutside: false });
    assetsOfParameters.set(this.parameters, this);
    PTAInjector.injectProperty(
      this.parameters,
      name,
      { displayName: name, defaultValue: value },
      function () {
        return assetsOfParameters.get(this)!.parameterValues.get(name)?.value;
      },
      function (given) {
        assetsOfParameters.get(this)!.#assign(name, given);
      },
    );
  }

  /** An equal value counts too: the first request of bound parameters depends on it. */
  #assign(name: string, given: unknown): void {
    // A write that comes after the end must not start a timer, since `dispose` has already cleared
    // the last one.
    if (this.state === EElementState.Disposed) {
      return;
    }
    const value = toSendable(plainValue(given));
    // The map is updated before the notification, so that listeners who read the parameter get the
    // new value.
    this.parameterValues.set(name, { value, isFromOutside: true });
    this.parameters.notifyPropertyChanged(name, value);
    // The request is rebuilt at once and only its sending waits, so an automatic refresh in the
    // meantime already uses the new value.
    this.#rest?.constructRequest(this);
    // Each change starts the wait again: writes at 0 and 60 milliseconds lead to one request at
    // 160.
    clearTimeout(this.#delayedRefresh);
    this.#delayedRefresh = setTimeout(() => {
      this.refresh();
    }, settlingTime);
  }

  #restartAutomaticRefresh(): void {
    // Clearing first keeps at most one interval alive, and is all that happens when the refresh is
    // switched off.
    clearInterval(this.#automaticRefresh);
    // A missing delay counts as 0, which means no interval. The upper limit is needed because
    // timers do not keep to a delay beyond their range but fire almost at once.
    const period = Math.min(this.refreshDelay?.totalMilliseconds ?? 0, longestTimerDelay);
    if (this.isAutomaticRefresh && period > 0 && this.state !== EElementState.Disposed) {
      this.#automaticRefresh = setInterval(() => {
        this.refresh();
      }, period);
    }
  }
}

/** Dates, times, colours and files are sent as their texts. */
function toSendable(value: unknown): unknown {
  // Arrays stay as they are. Null takes the conversion too, because its typeof is also 'object'.
  return typeof value === 'object' && !Array.isArray(value)
    ? TypeConversionService.convert(value, String)
    : value;
}
