import { type ElementLike, isElement } from '../declaration/brands';
import { EElementState } from '../declaration/element-state';
import { IdentifiableService } from '../declaration/identifiable-service';
import { MetadataService } from '../declaration/metadata-service';
import type { Class } from '../declaration/metadata-store';
import { EBindingType } from '../element-json/enumerations';
import type { BindingConfiguration } from '../element-json/records';
import { LogLevel } from '../logging/log-level';
import { LoggerService } from '../logging/logger-service';
import { PropagatingProperty } from '../observation/propagating-property';
import { resultOf } from '../observation/result-of';
import { Watchable } from '../observation/watchable';
import { type Disposable, DisposableQueue } from '../pipeline/disposable-queue';
import { isPresent } from '../utils/is-present';
import { isSameRecord } from '../utils/same-record';
import { isSameValue } from '../utils/same-value';
import { TypeConversionService } from '../values/type-conversion-service';
import { holdsMember, isActionTarget } from './action-target';
import { BindingCell } from './binding-cell';
import type { BindingContext } from './binding-context';
import { BindingOrigins } from './binding-origins';
import { EBindingState } from './binding-state';
import { splitPath } from './binding-text';
import { isWrapperProvider, Wrapper } from './wrapper';

export interface EvaluationConfiguration extends BindingConfiguration {
  /** The action whose target is asked for. */
  actionName?: string;
}

/** Where the search for a binding context starts; it goes on with the parents. */
export interface BindingContextHolder {
  bindingContext?: BindingContext | null;
  parent?: object | null;
}

/** What a binding uses of an element that is not ready to be read. */
interface UnreadyElement extends ElementLike {
  subscribeToElementStateChanged(state: EElementState, listener: () => void): void;
  unsubscribeFromElementStateChanged(state: EElementState, listener: () => void): void;
}

const readableStates: readonly EElementState[] = [
  EElementState.WaitingForBindings,
  EElementState.Loaded,
];

/**
 * Keeps a member of its target equal to a value found elsewhere. An evaluate-only binding has no
 * target: it finds the value once and is done.
 */
export class Binding implements Disposable {
  state: EBindingState = EBindingState.Initializing;
  /** Whether a value has been found. */
  isResolved = false;

  /** Unknown until one was looked for; null when there is none. */
  private currentSource: unknown;
  private currentContext: BindingContext | null = null;
  /** The object in which the source was found. */
  private origin: object | null = null;
  private firstCell: BindingCell | undefined;
  private resolvedValue: unknown;
  /** What the target was last given out of a wrapper. */
  private writtenData: unknown;
  /** Made only when somebody asks before there is a value. */
  private pendingValue: Promise<unknown> | undefined;
  private completePendingValue: ((value: unknown) => void) | undefined;
  /** Removes the one listener that a waiting binding has. */
  private stopWaiting: (() => void) | undefined;

  private readonly lookAgain = () => {
    this.initialize();
  };

  constructor(
    readonly configuration: EvaluationConfiguration,
    readonly target?: object | null,
    readonly targetedProperty?: string | null,
    readonly bindingContextHolder?: BindingContextHolder | null,
    explicitSource?: object | null,
    readonly evaluateOnly = false,
  ) {
    this.writeTarget(null);
    this.initialize(explicitSource);
  }

  get source(): unknown {
    return this.currentSource ?? null;
  }

  get context(): BindingContext | null {
    return this.currentContext;
  }

  /**
   * Whether the target takes, of a value that is combined with a parent's, only what is set on the object
   * itself. A member without declared type takes what has become of it.
   */
  get takesLocalValues(): boolean {
    const { target, targetedProperty } = this;
    return (
      !!target &&
      isPresent(targetedProperty) &&
      (declares(target, targetedProperty, 'kv:type') ||
        declares(target, targetedProperty, 'kv:propagatingMethod'))
    );
  }

  /** The last value; before the first one, a promise of it. */
  get evaluatedValue(): unknown {
    if (this.isResolved) {
      return this.resolvedValue;
    }
    this.pendingValue ??= new Promise((resolve) => {
      this.completePendingValue = resolve;
    });
    return this.pendingValue;
  }

  /** The nearest context, from the holder upwards, of an item made from the template. */
  static getBindingContext(
    holder: BindingContextHolder | null | undefined,
    scopeId: number | undefined,
  ): BindingContext | null {
    const scopeStart = `${scopeId}-`;
    for (let current = holder; current; current = current.parent as BindingContextHolder | null) {
      if (current.bindingContext?.scope.startsWith(scopeStart)) {
        return current.bindingContext;
      }
    }
    return null;
  }

  /** Looks for the source, again whenever what it depends on has changed. */
  initialize(explicitSource?: object | null): void {
    if (this.state === EBindingState.Disposed) {
      return;
    }
    this.endWaiting();
    this.state = EBindingState.Initializing;
    const { bindingType } = this.configuration;
    if (
      bindingType === EBindingType.Absolute ||
      (bindingType === EBindingType.RelativeTemplate && this.context)
    ) {
      this.findSource(explicitSource);
    } else if (bindingType === EBindingType.RelativeData && this.context) {
      this.setSource(this.context.data);
    } else if (bindingType !== EBindingType.TriggerProperty && this.bindingContextHolder) {
      this.findContext(this.bindingContextHolder);
    } else if (this.evaluateOnly) {
      this.setResolvedValue(null);
    }
  }

  setContext(context: BindingContext | null): void {
    if (context === this.currentContext) {
      return;
    }
    if (!this.evaluateOnly) {
      this.currentContext?.unsubscribeFromPropertiesChanges(this.lookAgain);
      context?.subscribeToPropertiesChanges(this.lookAgain);
    }
    this.currentContext = context;
    if (context) {
      this.initialize();
    }
  }

  setSource(given: unknown): void {
    const source = given ?? null;
    if (isSameValue(source, this.currentSource)) {
      return;
    }
    if (!this.evaluateOnly && isElement(source) && !readableStates.includes(source.state)) {
      this.waitForElement(source as UnreadyElement);
      return;
    }
    this.currentSource = source;
    const { sourcePropertyPath } = this.configuration;
    if (this.firstCell) {
      this.firstCell.setSource(source);
    } else if (sourcePropertyPath === '') {
      this.setResolvedValue(source);
    } else {
      this.firstCell = BindingCell.prepareFollowingCell(
        this,
        source,
        splitPath(sourcePropertyPath),
      );
      this.state = EBindingState.Active;
      this.firstCell?.updateValue();
    }
  }

  /** The end of every resolution. */
  setResolvedValue(value: unknown): void {
    if (this.state === EBindingState.Disposed) {
      return;
    }
    const isOfSameRow = value === this.resolvedValue || this.context?.isMoving === true;
    this.resolvedValue = value;
    this.isResolved = true;
    this.completePendingValue?.(value);
    if (this.evaluateOnly) {
      DisposableQueue.registerDisposable(this);
    } else if (!this.context || !this.isRepeated(value) || !isOfSameRow) {
      this.writeTarget(value);
    }
  }

  /** Looks for another source, because the object that gave the present one goes. */
  replaceSource(): void {
    this.initialize();
    if (this.state === EBindingState.WaitingSource) {
      this.releaseSource();
    }
  }

  /** The end of the object that gave the source concerns the binding no more. */
  leaveOrigin(): void {
    this.setOrigin(null);
  }

  dispose(): void {
    this.endWaiting();
    this.leaveOrigin();
    this.state = EBindingState.Disposed;
    this.releaseSource();
    this.setContext(null);
  }

  private findSource(explicitSource?: object | null): void {
    const { sourceId } = this.configuration;
    const candidate =
      explicitSource ??
      (isPresent(sourceId)
        ? IdentifiableService.getConfigurable(sourceId, this.context?.scope)
        : null);
    if (candidate instanceof Watchable) {
      this.setOrigin(candidate);
      this.setSource(this.chooseSource(candidate));
      return;
    }
    this.setOrigin(null);
    if (this.evaluateOnly) {
      this.setResolvedValue(null);
      return;
    }
    this.state = EBindingState.WaitingSource;
    if (isPresent(sourceId)) {
      IdentifiableService.listenToConfigurableRegistered(sourceId, this.lookAgain);
      this.stopWaiting = () => {
        IdentifiableService.unlistenToConfigurableRegistered(sourceId, this.lookAgain);
      };
    }
  }

  /** Interface assets hold most of their data in wrappers, and only some members themselves. */
  private chooseSource(candidate: Watchable): unknown {
    const { actionName, sourcePropertyPath } = this.configuration;
    if (actionName && isActionTarget(candidate) && candidate.getTargetFromAction(actionName)) {
      return candidate;
    }
    if (!isWrapperProvider(candidate)) {
      return candidate;
    }
    const [member] = splitPath(sourcePropertyPath);
    const value = (candidate as unknown as Record<string, unknown>)[member];
    if (typeof value === 'function' && holdsMember(candidate, member)) {
      return candidate;
    }
    return (
      (isActionTarget(candidate) ? candidate.getTargetFromProperty?.(member) : null) ??
      candidate.getRootWrapper()
    );
  }

  private findContext(holder: BindingContextHolder): void {
    const context = Binding.getBindingContext(holder, this.configuration.scopeId);
    if (context) {
      this.setContext(context);
      return;
    }
    if (this.evaluateOnly) {
      this.setResolvedValue(null);
      return;
    }
    this.state = EBindingState.WaitingSource;
    if (holder instanceof Watchable) {
      holder.subscribeToPropertyChanged('bindingContext', this.lookAgain);
      this.stopWaiting = () => {
        holder.unsubscribeFromPropertyChanged('bindingContext', this.lookAgain);
      };
    }
  }

  private waitForElement(element: UnreadyElement): void {
    this.state = EBindingState.WaitingSource;
    for (const state of readableStates) {
      element.subscribeToElementStateChanged(state, this.lookAgain);
    }
    this.stopWaiting = () => {
      for (const state of readableStates) {
        element.unsubscribeFromElementStateChanged(state, this.lookAgain);
      }
    };
  }

  /** Writes nothing: the target keeps the last value. */
  private releaseSource(): void {
    this.firstCell?.clear();
    this.firstCell = undefined;
    this.currentSource = undefined;
  }

  private endWaiting(): void {
    this.stopWaiting?.();
    this.stopWaiting = undefined;
  }

  private setOrigin(origin: object | null): void {
    if (origin === this.origin || this.evaluateOnly) {
      return;
    }
    if (this.origin) {
      BindingOrigins.remove(this.origin, this);
    }
    if (origin) {
      BindingOrigins.add(origin, this);
    }
    this.origin = origin;
  }

  /**
   * Whether a wrapper says what the last one said. The rows of a list move from wrapper to wrapper, and to
   * write the value of the same row again would undo what a visitor has done to it meanwhile.
   */
  private isRepeated(value: unknown): boolean {
    const former = this.writtenData;
    this.writtenData = this.readTyped(value);
    return (
      former !== undefined &&
      (isSameValue(this.writtenData, former) || isSameRecord(this.writtenData, former))
    );
  }

  /** Nothing, unless it is a wrapper of a single value and the target's member takes that, not the wrapper. */
  private readTyped(value: unknown): unknown {
    const { target, targetedProperty } = this;
    if (
      !target ||
      !isPresent(targetedProperty) ||
      !(value instanceof Wrapper) ||
      !('convertTo' in value)
    ) {
      return undefined;
    }
    const type = findOption(target, targetedProperty, 'kv:type');
    if (!type) {
      return undefined;
    }
    // In texts a format may count too.
    return (
      (type === String ? TypeConversionService.convert(value, String) : value.wrappedData) ?? null
    );
  }

  private writeTarget(value: unknown): void {
    if (!this.target || !isPresent(this.targetedProperty)) {
      return;
    }
    try {
      (this.target as Record<string, unknown>)[this.targetedProperty] =
        value instanceof PropagatingProperty && this.takesLocalValues
          ? value.localValue
          : resultOf(value);
    } catch (failure) {
      LoggerService.debug(
        LogLevel.Error,
        'player',
        `Fail to update property ${this.targetedProperty} through binding.`,
        failure,
      );
    }
  }
}

/** Also a member that the object alone has, such as a parameter of a converter. */
function declares(target: object, member: string, option: string): boolean {
  const members = MetadataService.fetchMetadatasFromInstance(
    target,
    'property',
    false,
    false,
    option,
  );
  return member in members || `_${member}` in members;
}

/** A public member may keep its value in a declared one of its name with a leading "_". */
function findOption(target: object, member: string, option: string): unknown {
  const members = MetadataService.fetchMetadatasFromClass(
    target.constructor as unknown as Class,
    'property',
    option,
  );
  return (members[member] ?? members[`_${member}`])?.[option];
}
