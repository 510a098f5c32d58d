/*
 * Tests a data source that filters, sorts and follows the values of its rows, using a small host
 * class that records what the source tells it. Each test builds the same five rows through
 * createList, changes filters, rules or values, and reads the result as a string of source
 * positions such as "024". The host counts visible rows in updateItemsCount and notices through a
 * subscription, so a test can tell a changed list from a repeated one. Changed values are followed
 * in a microtask, so those tests await before they look.
 */
import { onTestFinished } from 'vitest';
import { Wrapper } from '../../core/binding/wrapper';
import { Inject } from '../../core/declaration/behavior-injection';
import { SolidColor } from '../../core/values/color';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { ValueType } from '../../core/values/value-type';
import { useTimeZone } from '../../testing/test-agent';
import { FilterableDataSource } from './filterable-data-source';

/** Shows numbers as money. */
class Value extends Wrapper {
  /**
   * Colors are named here by their own class, which isEqual in the filters looks for; other data
   * is left to the conversion service.
   */
  getType(): ValueType {
    const data = this.wrappedData;
    return data instanceof SolidColor ? SolidColor : TypeConversionService.getType(data);
  }

  /**
   * The number 5 becomes "$5.00" as text but stays 5 for any other type, so a test can tell
   * filters that read the shown text from those that read the number.
   */
  convertTo(type: ValueType): unknown {
    return type === String && typeof this.wrappedData === 'number'
      ? `$${this.wrappedData.toFixed(2)}`
      : TypeConversionService.convert(this.wrappedData, type);
  }

  /**
   * Sorting takes its numbers from this text: "10" reads as a number, while "$10.00" would not,
   * and prices would then sort as text.
   */
  override toString(): string {
    return String(this.wrappedData);
  }
}

/**
 * Merges the members that the injected behavior brings at run time into the type of the class,
 * where the compiler would not find them.
 */
interface List extends FilterableDataSource {}

@Inject({ behaviors: [FilterableDataSource] })
class List {
  count = 0;
  /**
   * Raised by the subscription in createList, once for each notice.
   */
  notices = 0;

  updateItemsCount(): void {
    // Set by the source's calls alone, so a count that equals the visible length shows that the
    // host was told.
    this.count = this.filteredWrappers.length;
  }

  /** The source positions of the visible rows. */
  get shown(): string {
    // Positions are joined without a separator, which stays readable for fewer than ten rows.
    return this.filteredWrappers.map((row) => this.wrappers.indexOf(row)).join('');
  }

  change(position: number, property: string, data: unknown): void {
    const value = this.wrappers[position].getMember(property) as Value;
    // The data must be in place before the notice, since the filters read it from the wrapper and
    // not from the notice.
    value.wrappedData = data;
    value.notifyPropertyChanged('wrappedData', data, true);
  }
}

/**
 * Works inside a running test only, because onTestFinished registers its cleanup with that test.
 */
function createList(): List {
  const made: Wrapper[] = [];
  const list = new List();
  // Rows 0 and 2 spell one opaque red in two ways, rows 0 and 4 share a price, and the names mix
  // capitals with small letters; the expected positions below rest on this.
  list.wrappers = [
    ['pear', 5, '2024-03-01', '#ff0000'],
    ['Apple', -3, '2024-01-01', '#00ff00'],
    ['plum', 10, '2024-02-01', '#ffff0000'],
    ['fig', 0, '2024-04-01', '#0000ff'],
    ['Peach', 5, '2024-05-01', '#0000ff'],
  ].map(([name, price, day, color]) => {
    const row = new Wrapper();
    // A text with a date alone is read as midnight UTC, whatever the zone of the test.
    const record = { name, price, day: new Date(day), color: SolidColor.convertFrom(color) };
    for (const [property, wrappedData] of Object.entries(record)) {
      const value = Object.assign(new Value(), { wrappedData });
      row.setMember(property, value);
      made.push(value);
    }
    made.push(row);
    return row;
  });
  // Subscribing after the rows are assigned leaves the notice of that assignment uncounted, so
  // each test starts from zero.
  list.subscribe(() => list.notices++);
  onTestFinished(() => {
    made.forEach((wrapper) => {
      wrapper.dispose();
    });
  });
  return list;
}

describe('FilterableDataSource', () => {
  // Equality reads the shown text: "10" misses "$10.00", while "$5.00" finds rows 0 and 4. An
  // empty bound is no number, so the texts are compared and every row is at least "". "LowerThan"
  // is no known operator text, and "dispose" names no value; neither matches a row.
  it.each([
    ['price', 'Equals', '10', ''],
    ['price', 'NotEquals', '$5.00', '123'],
    ['price', 'GreaterThan', '0', '024'],
    ['price', 'LessThan', 0, '1'],
    ['price', 'LessOrEqual', '5', '0134'],
    ['price', 'GreaterOrEqual', '', '01234'],
    ['price', 'LowerThan', '99', ''],
    ['name', 'GreaterThan', 'fig', '02'],
    ['name', 'Contains', 'pe', '0'],
    ['name', 'ContainsIgnoreCase', 'PE', '04'],
    ['color', 'Equals', '#FF0000', '02'],
    ['dispose', 'Equals', 'x', ''],
  ])('filters by %s %s "%s"', (property, operator, value, shown) => {
    const list = createList();
    list.addFilter(property, operator, value);
    expect([list.shown, list.count]).toEqual([shown, shown.length]);
  });

  // Both bounds are excluded: of the prices 5, -3, 10, 0 and 5, the range from -3 to 10 keeps rows
  // 0, 3 and 4. Names have no order against the numbers -1 and 1, so none passes.
  it.each([
    ['price', -3, 10, '034'],
    ['day', '2024-01-01', Date.UTC(2024, 3, 1), '02'],
    ['name', 'a', 'plum', '03'],
    ['name', -1, 1, ''],
  ])('keeps the rows whose %s lies between %s and %s', (property, minimum, maximum, shown) => {
    const list = createList();
    list.addRangeFilter(property, minimum, maximum);
    expect(list.shown).toBe(shown);
  });

  it.each([
    ['Asia/Tokyo', 0],
    ['America/Los_Angeles', 23],
  ])('counts a time in %s, half past %i, to the day of the local clock', async (zone, hour) => {
    await useTimeZone(zone);
    const list = createList();
    // Months count from zero, so 5 is June. Half past midnight in Tokyo is still 31 May in UTC,
    // and 23:30 in Los Angeles is already 2 June there.
    list.change(1, 'day', new Date(2024, 5, 1, hour, 30));
    list.addRangeFilter('day', '2024-06-01', '2024-06-02');
    expect(list.shown).toBe('1');
  });

  it('replaces the filters of one property, and tells of every other list that this gives', () => {
    const list = createList();
    list.addFilter('price', 'GreaterThan', 0);
    // "pear" and "plum" each leave one row, yet the list differs and a notice follows. "plu" finds
    // the same row as "plum" and gives none. The price filter outlasts each replacement, so an
    // empty search shows "024" and not all five.
    const steps = ['pear', 'plum', 'plu', ''].map((search) => {
      list.addFilter('name', 'Contains', search, true);
      return `${list.shown} ${list.notices}`;
    });
    expect(steps).toEqual(['0 2', '2 3', '2 3', '024 4']);
  });

  it('keeps equal keys in source order, and takes the rule up again after all was cleared', () => {
    const list = createList();
    list.sort('name', true);
    expect(list.shown).toBe('13402');
    // Rows 0 and 4 both cost 5. They come out as 0, 4 although the sorting by name had just put 4
    // first.
    list.sort('price', true);
    expect(list.shown).toBe('13042');
    list.sort('price', false);
    // The same rule again changes nothing and gives no notice, which keeps the count at 3.
    list.sort('price', false);
    expect([list.shown, list.notices]).toEqual(['20431', 3]);

    // The filter has to hide something, here rows 3 and 4, because clearing returns to the source
    // order only when rows were hidden.
    list.addFilter('name', 'Contains', 'p');
    list.clearAllFilters();
    expect(list.shown).toBe('01234');
    list.sort('price', false);
    expect(list.shown).toBe('20431');
  });

  it('follows changed values with one notice, until the rows are released', async () => {
    const list = createList();
    list.addFilter('price', 'GreaterThan', 0);
    list.change(1, 'price', 7);
    list.change(2, 'price', -1);
    // The source queued its following during the first change, so it runs before this await
    // continues. Both changes share one notice, and without a rule row 1 joins at the end: "041".
    await Promise.resolve();
    expect([list.shown, list.notices]).toEqual(['041', 2]);

    list.sort('price', false);
    list.change(3, 'price', 6);
    await Promise.resolve();
    expect([list.shown, list.count]).toEqual(['1304', 4]);

    // The change queues a following, and the release then drops the noted row, so the notice count
    // stays at 4.
    list.change(2, 'price', 9);
    list.releaseRows();
    expect(await list.requestItems(0, -1)).toEqual({ requestedItems: [], totalItems: 0 });
    expect(list.notices).toBe(4);
  });
});
