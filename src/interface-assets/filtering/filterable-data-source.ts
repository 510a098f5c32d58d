import { type DataReply, DefaultDataSource, replyWith } from '../../core/binding/data-source';
import type { Wrapper } from '../../core/binding/wrapper';
import { Inject } from '../../core/declaration/behavior-injection';
import { EFilterType, passes, type RowFilter } from './row-filters';
import { type SortingRule, sortRows } from './row-order';
import { findValue } from './row-value';

export interface FilterableDataSource extends DefaultDataSource {}

/** Serves the rows that pass its filters, in the order of its rule, and follows their values. */
@Inject({ behaviors: [DefaultDataSource] })
export class FilterableDataSource {
  static readonly className: string = 'FilterableDataSource';

  /** The visible rows, as they are shown. */
  filteredWrappers: readonly Wrapper[] = [];

  reading = 0;
  _wrappers: readonly Wrapper[] = [];
  _filters: readonly RowFilter[] = [];
  _sortingRule?: SortingRule;
  /** Clearing all filters shows the source order, though the rule stays. */
  _isSortSuspended = false;
  _changedRows?: Set<Wrapper>;

  /** All rows, in source order. Filters and the rule outlast an assignment. */
  get wrappers(): readonly Wrapper[] {
    return this._wrappers;
  }

  set wrappers(rows: readonly Wrapper[]) {
    this.releaseRows();
    this._wrappers = rows;
    this.reading++;
    this.applyFiltersAndSort();
  }

  /** Forgets the rows and stops listening to them, without telling anybody. */
  releaseRows(): void {
    this._wrappers.forEach((row) => {
      row.unsubscribeFromWrappedDataChanged();
    });
    this._wrappers = [];
    this.filteredWrappers = [];
    this._changedRows = undefined;
  }

  /** The host's own: the number of visible rows may have changed. */
  updateItemsCount(): void {
    throw new Error('Method not implemented.');
  }

  initFilters(): void {
    this._filters = [];
  }

  /** With `reset`, it replaces the filters of that property; those of others stay. */
  addFilter(property: string, filterOperator: string, value: unknown, reset?: boolean): void {
    if (this._add({ filterType: EFilterType.Filter, property, filterOperator, value, reset })) {
      this.notifySubscribers();
    }
  }

  /** The bounds themselves are outside the range. */
  addRangeFilter(property: string, minValue: unknown, maxValue: unknown, reset?: boolean): void {
    this._add({ filterType: EFilterType.RangeFilter, property, minValue, maxValue, reset });
    this.notifySubscribers();
  }

  clearPropertyFilters(property: string, notify = true): void {
    if (this._removeFilters(property)) {
      this.applyFiltersAndSort(notify);
    }
  }

  clearAllFilters(notify = true): void {
    this.initFilters();
    if (this.filteredWrappers.length < this._wrappers.length) {
      this.filteredWrappers = this._wrappers;
      this._isSortSuspended = true;
      this._announce(notify);
    }
  }

  sort(property: string, ascendingOrder: boolean): void {
    const rule = this._sortingRule;
    const isKnown = rule?.property === property && rule.ascendingOrder === ascendingOrder;
    if (!isKnown || this._isSortSuspended) {
      this._sortingRule = { property, ascendingOrder };
      this._listenTo(property);
      this._show(this.filteredWrappers);
      this.notifySubscribers();
    }
  }

  applyFiltersAndSort(notify = true): void {
    for (const { property } of this._filters) {
      this._listenTo(property);
    }
    if (this._sortingRule) {
      this._listenTo(this._sortingRule.property);
    }
    this._show(this._wrappers.filter((row) => this._passesAll(row)));
    this._announce(notify);
  }

  _requestItems(start: number, count: number): DataReply {
    return replyWith(this.filteredWrappers, start, count);
  }

  /** Whether the visible list has changed. Its length doesn't tell: a new search may find as many. */
  _add(filter: RowFilter): boolean {
    const before = this.filteredWrappers;
    const candidates =
      filter.reset && this._removeFilters(filter.property) ? this._wrappers : before;
    this._filters = [...this._filters, filter];
    this._listenTo(filter.property);
    this._show(candidates.filter((row) => this._passesAll(row)));
    const after = this.filteredWrappers;
    if (after.length === before.length) {
      return after.some((row, position) => row !== before[position]);
    }
    this.updateItemsCount();
    return true;
  }

  /** Whether there were any. */
  _removeFilters(property: string): boolean {
    const { length } = this._filters;
    this._filters = this._filters.filter((filter) => filter.property !== property);
    return this._filters.length < length;
  }

  _passesAll(row: Wrapper): boolean {
    return this._filters.every((filter) => passes(row, filter));
  }

  /** Sorting starts from the source order, so that an earlier rule leaves no trace among equal keys. */
  _show(rows: readonly Wrapper[]): void {
    this._isSortSuspended = false;
    if (this._sortingRule) {
      const visible = new Set(rows);
      const inSourceOrder = this._wrappers.filter((row) => visible.has(row));
      this.filteredWrappers = sortRows(inSourceOrder, this._sortingRule);
    } else {
      this.filteredWrappers = rows;
    }
  }

  _announce(notify: boolean): void {
    this.updateItemsCount();
    if (notify) {
      this.notifySubscribers();
    }
  }

  _listenTo(property: string): void {
    for (const row of this._wrappers) {
      const listeners = row.callbacksForPropertyWrappedDataChanged;
      const value = listeners.has(property) ? undefined : findValue(row, property);
      if (value) {
        const listener = () => {
          this._noteChange(row);
        };
        value.subscribeToPropertyChanged('wrappedData', listener);
        listeners.set(property, listener);
      }
    }
  }

  /** One recalculation can change every row: the changes of a frame share one sorting. */
  _noteChange(row: Wrapper): void {
    if (!this._changedRows) {
      void Promise.resolve().then(() => {
        this._followChanges();
      });
    }
    (this._changedRows ??= new Set()).add(row);
  }

  _followChanges(): void {
    const changed = this._changedRows ?? [];
    this._changedRows = undefined;
    const visible = new Set(this.filteredWrappers);
    let isAffected = false;
    for (const row of changed) {
      if (this._passesAll(row)) {
        isAffected ||= !visible.has(row) || this._sortingRule !== undefined;
        visible.add(row);
      } else if (visible.delete(row)) {
        isAffected = true;
      }
    }
    if (isAffected) {
      this._show([...visible]);
      this._announce(true);
    }
  }
}
