/*
 * Holds the settings of an autoscroll and the accessors that give them their effect. The
 * underscored properties store the values as set, while the accessors without underscore add the
 * behaviour: a changed delay calls `updateAutoscroll`, the end behaviour is resolved for the kind
 * of collection, and the media types are merged into one list. That list is computed from the flag
 * and the listed types whenever either changes, and handed on as a local property too. Code that
 * writes an underscored delay directly bypasses the update.
 */
import { Computor } from '../../core/declaration/computor';
import { Property } from '../../core/declaration/property';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { isIndexableCollection } from '../shared/collection-kinds';
import { EAutoscrollEndBehavior } from './enumerations';
import { AutoscrollScopeProperty, DisabledAutoplayTypesProperty } from './scope';

/**
 * These names come first in the computed list, unless `autoscrollAutoplayMedia` is `false`.
 */
const defaultAutoplayTypes = ['Video', 'Audio', 'YouTube', 'Ken Burns Effect'];

/**
 * Merges with the class of the same name below, giving it the members of `KorvelElement`, such as
 * `setLocalProperty`, in its type without a base class. It exists for the compiler only.
 */
export interface AutoscrollSettings extends KorvelElement {}

/** What authors set of an autoscroll. It comes with `AutoscrollBehavior`, which acts on it. */
export abstract class AutoscrollSettings {
  /**
   * The wide type `string` lets a subclass declare a different name; an inferred literal type
   * would forbid that.
   */
  static readonly className: string = 'AutoscrollSettings';

  /** Names the item of another autoscrolling collection that this one lies in. */
  @AutoscrollScopeProperty autoscrollScope!: PropagatingProperty<string>;

  @Property({
    displayName: 'Autoscroll',
    description: 'True if autoscroll is activated.',
    type: Boolean,
    defaultValue: false,
  })
  _autoscroll!: boolean;

  @Property({
    displayName: 'Delay after scene entry',
    description: 'Autoscroll starts after an initial delay of x seconds',
    type: Number,
    defaultValue: 10,
  })
  _autoscrollFirstTimeDelay!: number;

  @Property({
    displayName: 'Delay after interaction',
    description:
      'when the collection is interacted with, autoscroll will stop for the duration of this property',
    type: Number,
    defaultValue: 30,
  })
  _autoscrollAfterInteractionDelay!: number;

  @Property({
    displayName: 'Item display duration',
    description: 'Autoscroll displays each item for x seconds',
    type: Number,
    defaultValue: 5,
  })
  _autoscrollItemDuration!: number;

  @Property({
    displayName: 'Behavior at end',
    description: 'Behavior at end',
    type: EAutoscrollEndBehavior,
    defaultValue: EAutoscrollEndBehavior.Default,
  })
  _autoscrollEndBehavior!: EAutoscrollEndBehavior;

  @Property({
    displayName: 'Autoplay video in focus',
    description: '[Deprecated] Autoplay video in focus',
    type: Boolean,
    defaultValue: true,
  })
  autoscrollAutoplayMedia!: boolean;

  /** Names of element types; "Collection" stands for all that scroll by themselves. */
  @Property({
    displayName: 'Autoplay media in focus',
    description: 'Autoplay media in focus with listed types',
    type: Array,
    itemType: String,
  })
  _autoscrollAutoplayMediaTypes?: readonly string[] | null;

  @DisabledAutoplayTypesProperty
  autoscrollDisabledAutoplayTypes!: PropagatingProperty<string[] | null>;

  /**
   * Empty until `computeAutoplayTypes` has run for the first time.
   */
  _autoscrollComputedMediaTypes: readonly string[] = [];

  get autoscrollFirstTimeDelay(): number {
    return this._autoscrollFirstTimeDelay;
  }

  set autoscrollFirstTimeDelay(seconds: number) {
    setDelay(this, '_autoscrollFirstTimeDelay', seconds);
  }

  get autoscrollAfterInteractionDelay(): number {
    return this._autoscrollAfterInteractionDelay;
  }

  set autoscrollAfterInteractionDelay(seconds: number) {
    setDelay(this, '_autoscrollAfterInteractionDelay', seconds);
  }

  get autoscrollItemDuration(): number {
    return this._autoscrollItemDuration;
  }

  set autoscrollItemDuration(seconds: number) {
    setDelay(this, '_autoscrollItemDuration', seconds);
  }

  /** Never `Default`, but what that means for this collection. */
  get autoscrollEndBehavior(): EAutoscrollEndBehavior {
    // `Default` depends on the collection: one without an index stops, a looping one jumps to the
    // start, and any other indexable one turns back. A value that was set explicitly is returned
    // as it is.
    const { Default, JumpToStart, Reverse, Stop } = EAutoscrollEndBehavior;
    if (this._autoscrollEndBehavior !== Default) {
      return this._autoscrollEndBehavior;
    }
    if (!isIndexableCollection(this)) {
      return Stop;
    }
    return this.isLoopingCollection ? JumpToStart : Reverse;
  }

  set autoscrollEndBehavior(endBehavior: EAutoscrollEndBehavior) {
    this._autoscrollEndBehavior = endBehavior;
  }

  /** The listed types, behind the usual ones unless `autoscrollAutoplayMedia` is off. */
  get autoscrollAutoplayMediaTypes(): readonly string[] {
    return this._autoscrollComputedMediaTypes;
  }

  /**
   * Reading does not return what was written: the setter takes the listed types, the getter gives
   * the merged ones. After setting `['Map']` with the flag on, it yields the four usual names and
   * then `Map`.
   */
  set autoscrollAutoplayMediaTypes(types: readonly string[]) {
    // Compares references, so a changed list has to be passed as a new array; altering the former
    // one in place goes unnoticed.
    if (types !== this._autoscrollAutoplayMediaTypes) {
      this._autoscrollAutoplayMediaTypes = types;
      this.computeAutoplayTypes(this.autoscrollAutoplayMedia);
    }
  }

  /** The flag is absent while its binding has given no value. */
  @Computor({ inputs: ['autoscrollAutoplayMedia'] })
  computeAutoplayTypes(hasDefaultTypes = true): void {
    // The set drops duplicates and keeps the first position. Listing `['Video', 'Map']` gives the
    // usual four and `Map`, or with the flag off just these two.
    const types = new Set([
      ...(hasDefaultTypes ? defaultAutoplayTypes : []),
      ...(this._autoscrollAutoplayMediaTypes ?? []),
    ]);
    this._autoscrollComputedMediaTypes = [...types];
    // Passes a copy, so that the property and the computed list do not share one array.
    this.setLocalProperty('autoscrollDisabledAutoplayTypes', [...types]);
  }

  /**
   * Called by `setDelay` after the new value is stored, so an implementation can read the delays
   * from the collection.
   */
  abstract updateAutoscroll(): void;
}

function setDelay(
  collection: AutoscrollSettings,
  member: `_autoscroll${'FirstTimeDelay' | 'AfterInteractionDelay' | 'ItemDuration'}`,
  seconds: number,
): void {
  // An equal value ends here, so setting a delay again does not disturb a running autoscroll.
  if (seconds !== collection[member]) {
    collection[member] = seconds;
    collection.updateAutoscroll();
  }
}
