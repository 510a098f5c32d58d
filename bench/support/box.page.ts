/*
 * Gives benchmarks a box for each way of observing: `Box` on the core's properties, the others on
 * mobx and alien-signals. All start with the same values. Members of the first two are read and
 * written directly, those of the signal box by calling them.
 */
import { signal } from 'alien-signals';
import { configure, observable } from 'mobx';
import { BindingService } from '../../src/core/binding/binding-service';
import { IdentifiableService } from '../../src/core/declaration/identifiable-service';
import { Property } from '../../src/core/declaration/property';
import { Watchable } from '../../src/core/observation/watchable';

// The same small observable object, three times.

export class Box extends Watchable {
  static readonly className = 'Box';

  @Property({ type: Number }) x!: number;
  @Property({ type: Number }) y!: number;
  @Property({ type: String }) label!: string;

  /** With an identifier, binding texts can name the box. */
  constructor(readonly configuration?: { korvelId: number }) {
    super();
    this.x = 0;
    this.y = 0;
    this.label = '';
    IdentifiableService.registerIdentifiable(this);
    IdentifiableService.registerConfigurable(this);
  }

  /**
   * Bindings are cleared before the base class disposes of the box itself.
   */
  override dispose(): void {
    IdentifiableService.unregisterConfigurable(this);
    BindingService.clearBindingsForElement(this);
    super.dispose();
  }
}

// Effects write members here.
configure({ enforceActions: 'never' });

export function createMobxBox() {
  // Each member is observable, but with `deep: false` mobx stores assigned values as they are,
  // without converting them.
  return observable({ x: 0, y: 0, label: '' }, undefined, { deep: false });
}

export function createSignalBox() {
  return { x: signal(0), y: signal(0), label: signal('') };
}

export function many<T>(count: number, create: (index: number) => T): T[] {
  return Array.from({ length: count }, (_, index) => create(index));
}

export const coreAim = 'below 1 × mobx';
