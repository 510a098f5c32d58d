import type { ElementLike } from '../declaration/brands';
import { IdentifiableService } from '../declaration/identifiable-service';
import { InternalProperty, type PropertyMetadataOptions } from '../declaration/property';
import { PTAInjector } from '../declaration/pta-injector';
import { Watchable, type PropertyListener } from '../observation/watchable';
import { DisposableQueue } from '../pipeline/disposable-queue';
import { isPresent } from '../utils/is-present';
import { isSameValue } from '../utils/same-value';
import { type ActionTarget, holdsMember } from './action-target';

/**
 * Data from outside as an observable object. Protocols update it in place, so that whatever is bound
 * to it follows.
 */
export class Wrapper extends Watchable implements ActionTarget {
  @InternalProperty() wrappedData: unknown;

  /** The element that hears the wrapper's triggers. */
  parent: ElementLike | null = null;

  /** Most wrappers are leaves and never need either map. */
  #members: Map<string, unknown> | undefined;
  #dataListeners: Map<string, PropertyListener> | undefined;

  constructor() {
    super();
    IdentifiableService.registerIdentifiable(this);
  }

  /** By member name, the listeners that filter and sort rules put on that member's data. */
  get callbacksForPropertyWrappedDataChanged(): Map<string, PropertyListener> {
    return (this.#dataListeners ??= new Map());
  }

  /**
   * The member that the data calls so. Read members by this: data may use any name, also those of the
   * wrapper's own members.
   */
  getMember(name: string): unknown {
    return this.hasDataMember(name)
      ? this.#members?.get(name)
      : (this as unknown as Record<string, unknown>)[name];
  }

  /** The data itself, as far as anybody has read it, for comparisons. */
  getContent(): unknown {
    return this.#members
      ? Object.fromEntries(
          [...this.#members].map(([name, member]) => [
            name,
            member instanceof Wrapper ? member.getContent() : member,
          ]),
        )
      : this.wrappedData;
  }

  /** Stores a member that the data names; a change is notified under its name. */
  setMember(name: string, value: unknown): void {
    if (!isSameValue(this.#members?.get(name), value)) {
      this.storeMember(name, value);
      this.notifyPropertyChanged(name, value);
    }
  }

  getTargetFromAction(name: string): this | null {
    return isPresent(this.getMember(name)) ? this : null;
  }

  getTargetFromProperty(name: string): this | null {
    const isProperty =
      this.hasDataMember(name) ||
      (holdsMember(this, name) && typeof this.getMember(name) !== 'function');
    return isProperty ? this : null;
  }

  unsubscribeFromWrappedDataChanged(): void {
    this.#dataListeners?.forEach((listener, name) => {
      const member = this.getMember(name);
      if (member instanceof Watchable) {
        member.unsubscribeFromPropertyChanged('wrappedData', listener);
      }
    });
    this.#dataListeners?.clear();
  }

  /** Queues the wrapper for disposal with those below it. They keep their data for who still shows it. */
  release(): void {
    DisposableQueue.registerDisposable(this);
    this.#members?.forEach((member) => {
      if (member instanceof Wrapper) {
        member.release();
      }
    });
  }

  override dispose(): void {
    super.dispose();
    IdentifiableService.unregisterIdentifiable(this);
    this.unsubscribeFromWrappedDataChanged();
  }

  /**
   * Declares an observable member that the data names. It becomes a member of the object too, unless
   * the wrapper uses the name itself.
   */
  protected declareMember(name: string, options?: PropertyMetadataOptions): void {
    if (!(name in this)) {
      PTAInjector.injectProperty(
        this,
        name,
        options,
        function () {
          return this.getMember(name);
        },
        function (value) {
          this.setMember(name, value);
        },
      );
    }
    this.storeMember(name, undefined);
  }

  protected hasDataMember(name: string): boolean {
    return this.#members?.has(name) ?? false;
  }

  /** Stores a member without notice. */
  protected storeMember(name: string, value: unknown): void {
    this.#members ??= new Map();
    this.#members.set(name, value);
  }
}

export interface WrapperProvider {
  getRootWrapper(): Wrapper | null | undefined;
}

/** Whether the value holds its data in wrappers, as interface assets do. */
export function isWrapperProvider(value: unknown): value is WrapperProvider {
  return typeof (value as WrapperProvider | null | undefined)?.getRootWrapper === 'function';
}
