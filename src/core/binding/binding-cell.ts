/*
 * Resolves the path of a binding through a chain of cells, one for each step. A value that changes
 * is handed down as the source of the next cell, and the final cell gives it to the binding. Each
 * cell can listen in two places, to its source and to what changes inside its value, so that a
 * change is read again from that step on and not from the start of the path.
 * `prepareFollowingCell` only links and watches, so its caller has to call `updateValue` next;
 * `clear` unhooks the cell and those after it. With `evaluateOnly` nothing is subscribed.
 */
import { LogLevel } from '../logging/log-level';
import { LoggerService } from '../logging/logger-service';
import { ObservableArray } from '../observation/observable-array';
import { PropagatingProperty } from '../observation/propagating-property';
import { Watchable } from '../observation/watchable';
import { isPresent } from '../utils/is-present';
import { isSameValue } from '../utils/same-value';
import type { Binding } from './binding';
import { type DataSource, isDataSource } from './data-source';
import { PropertyWrapper } from './property-wrapper';
import { Wrapper } from './wrapper';

/**
 * One step on the path of a binding. It reads its value from its source and watches the source for
 * changes; the value is the source of the next step.
 */
export abstract class BindingCell {
  source: unknown;
  value: unknown;
  /**
   * Made when the first value arrives, then kept and given new sources.
   */
  private following: BindingCell | undefined;

  /** One function each, made when there is something to watch. */
  private sourceListener: (() => void) | undefined;
  private dataListener: (() => void) | undefined;

  constructor(
    protected readonly binding: Binding,
    private readonly path: readonly string[],
    private readonly position: number,
  ) {}

  /** The cell of one step; it watches the source, but has not read it yet. */
  static prepareFollowingCell(
    binding: Binding,
    source: unknown,
    path: readonly string[],
    position = 0,
  ): BindingCell | undefined {
    if (position >= path.length) {
      return undefined;
    }
    // Only digits in brackets make an index: "[2]" reads an item, while "[km]" is the name of a
    // member.
    const Cell = /^\[\d+\]$/.test(path[position]) ? IndexBindingCell : PropertyBindingCell;
    const cell = new Cell(binding, path, position);
    // Set directly, because `setSource` would also read the value.
    cell.source = source;
    cell.watch(source);
    return cell;
  }

  /** Reads the source anew. */
  abstract updateValue(): void;
  protected abstract watchSource(source: object, listener: () => void): void;
  protected abstract unwatchSource(source: object, listener: () => void): void;

  protected get sourceProperty(): string {
    return this.path[this.position];
  }

  isFinalCell(): boolean {
    return this.position === this.path.length - 1;
  }

  setSource(source: unknown): void {
    // The same source is not read again here; who knows that it changed inside calls `updateValue`
    // instead.
    if (isSameValue(source, this.source)) {
      return;
    }
    this.unwatch(this.source);
    this.source = source;
    // Before reading, because what hears of the value may change the source again.
    this.watch(source);
    this.updateValue();
  }

  /** Lets go of all that this step and the following ones watch. */
  clear(): void {
    this.unwatch(this.source);
    // Unsubscribes from the current value, which `value` itself still holds afterwards.
    this.watchData(null);
    this.source = null;
    this.following?.clear();
  }

  protected setValue(given: unknown): void {
    // `value` starts as undefined, so a first reading of undefined would count as no change and
    // give no answer. Who asks once gets null instead; a live binding stays unresolved.
    const value = this.binding.evaluateOnly ? (given ?? null) : given;
    // Lists and propagating properties are changed in place.
    if (isSameValue(this.value, value) && !isChangedInPlace(value)) {
      return;
    }
    // Must come before the assignment, because it unsubscribes from the value that the field still
    // holds.
    this.watchData(value);
    this.value = value;
    if (this.isFinalCell()) {
      this.binding.setResolvedValue(value);
    } else {
      this.updateFollowingCell();
    }
  }

  private updateFollowingCell(): void {
    if (!this.following) {
      // Made for an absent value too, so that null travels down to the final cell and reaches the
      // target.
      this.following = BindingCell.prepareFollowingCell(
        this.binding,
        this.value,
        this.path,
        this.position + 1,
      );
      this.following?.updateValue();
    } else if (isSameValue(this.following.source, this.value)) {
      // The same object may hold something else now, such as a list with a replaced item, so the
      // next step reads again without subscribing anew.
      this.following.updateValue();
    } else {
      this.following.setSource(this.value);
    }
  }

  /** Who asks once waits for no change. */
  private watch(source: unknown): void {
    if (!this.binding.evaluateOnly && typeof source === 'object' && source !== null) {
      // Kept in a field because unsubscribing needs the very function that was subscribed.
      this.sourceListener ??= () => {
        this.updateValue();
      };
      this.watchSource(source, this.sourceListener);
    }
  }

  private unwatch(source: unknown): void {
    if (this.sourceListener && typeof source === 'object' && source !== null) {
      this.unwatchSource(source, this.sourceListener);
    }
  }

  /** What changes inside the value is a new value: for the target, or for the next step to read. */
  private watchData(value: unknown): void {
    // Compares identity: the same object keeps its one subscription.
    if (this.value === value) {
      return;
    }
    if (this.dataListener && this.value instanceof Watchable) {
      this.value.unsubscribeFromPropertyChanged(dataMemberOf(this.value), this.dataListener);
    }
    if (this.hasDataToWatch(value)) {
      this.dataListener ??= () => {
        if (this.isFinalCell()) {
          this.binding.setResolvedValue(this.value);
        } else {
          this.updateFollowingCell();
        }
      };
      value.subscribeToPropertyChanged(dataMemberOf(value), this.dataListener);
    }
  }

  private hasDataToWatch(value: unknown): value is Watchable {
    if (this.binding.evaluateOnly) {
      return false;
    }
    // A wrapper is watched at any step. A propagating property is watched only at the end of the
    // path, and only when the binding wants its resulting value.
    return (
      value instanceof Wrapper ||
      (value instanceof PropagatingProperty && this.isFinalCell() && !this.binding.takesLocalValues)
    );
  }
}

/** Reads a member. */
export class PropertyBindingCell extends BindingCell {
  override updateValue(): void {
    this.setValue(readMember(this.source, this.sourceProperty));
  }

  protected override watchSource(source: object, listener: () => void): void {
    if (source instanceof Watchable) {
      source.subscribeToPropertyChanged(this.sourceProperty, listener);
    }
  }

  protected override unwatchSource(source: object, listener: () => void): void {
    if (source instanceof Watchable) {
      source.unsubscribeFromPropertyChanged(this.sourceProperty, listener);
    }
  }
}

/** Reads an item, "[n]": lists count from 0, data sources from 1. */
export class IndexBindingCell extends BindingCell {
  /**
   * Runs after the base constructor has set the path. For "[2]" the slice leaves "2]", and parsing
   * stops at the bracket and gives 2.
   */
  private readonly index = Number.parseInt(this.sourceProperty.slice(1), 10);
  private lastReading = 0;

  override updateValue(): void {
    // Counted for every kind of source, so that any later reading outdates a reply that is still
    // on its way.
    const reading = ++this.lastReading;
    const { source } = this;
    if (Array.isArray(source)) {
      this.setValue(source[this.index]);
    } else if (source instanceof ObservableArray) {
      this.setValue(source.getItem(this.index));
    } else if (isDataSource(source)) {
      void this.request(source, reading);
    } else {
      this.setValue(null);
    }
  }

  protected override watchSource(source: object, listener: () => void): void {
    // Adding or removing an item elsewhere can shift another one to this index, so both lead to a
    // new reading.
    if (source instanceof ObservableArray) {
      source.subscribeToItemAdded(listener);
      source.subscribeToItemRemoved(listener);
    } else if (isDataSource(source)) {
      source.subscribe(listener);
    }
  }

  protected override unwatchSource(source: object, listener: () => void): void {
    if (source instanceof ObservableArray) {
      source.unsubscribeFromItemAdded(listener);
      source.unsubscribeFromItemRemoved(listener);
    } else if (isDataSource(source)) {
      source.unsubscribe(listener);
    }
  }

  /** A reply counts only while the source is the same and nothing has been read since. */
  private async request(source: DataSource, reading: number): Promise<void> {
    let value: unknown = null;
    try {
      // Data sources count from 1, so "[2]" asks for offset 1; "[0]" and "[1]" both ask for the
      // first item.
      const reply = await source.requestItems(this.index > 0 ? this.index - 1 : 0, 1, null);
      // A position past the end brings no item and leaves the value null.
      if (reply.requestedItems.length === 1) {
        value = reply.requestedItems[0];
      }
    } catch (failure) {
      const message = `Fail to read ${this.sourceProperty} of a data source.`;
      LoggerService.debug(LogLevel.Error, 'player', message, failure);
      // A live binding keeps its last value when a request fails. Who asks once goes on to get
      // null, or the evaluation would never end.
      if (!this.binding.evaluateOnly) {
        return;
      }
    }
    if (source === this.source && reading === this.lastReading) {
      this.setValue(value);
    }
  }
}

/**
 * The member name under which each kind of value announces a change of its content.
 */
function dataMemberOf(value: Watchable): string {
  return value instanceof PropagatingProperty ? 'resultingValue' : 'wrappedData';
}

function isChangedInPlace(value: unknown): boolean {
  return Array.isArray(value) || value instanceof PropagatingProperty;
}

function readMember(source: unknown, name: string): unknown {
  if (!isPresent(source)) {
    // An absent source reads as null, so that the remaining steps give null too instead of
    // failing.
    return null;
  }
  if (source instanceof Wrapper) {
    // A property wrapper passes itself on whatever the step is called; other wrappers look the
    // member up.
    return source instanceof PropertyWrapper ? source : source.getMember(name);
  }
  // A text is its own "Value", but other names are read from it, so "length" of "abc" gives 3.
  // Numbers and booleans stand for themselves under any name.
  const isValueItself =
    typeof source === 'string'
      ? name === 'Value' || name === 'value'
      : typeof source === 'number' || typeof source === 'boolean';
  return isValueItself ? source : (source as Record<string, unknown>)[name];
}
