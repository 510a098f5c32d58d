/*
 * Binds properties of test elements to converters and compares what arrives there after the clock
 * has moved. The converters are small static methods registered when their class is evaluated; one
 * of them logs its arguments in `calls`, which shows how often and in which order conversions run.
 * Every test gets a new clock and an empty log before it starts, while the registered converters
 * stay until the last test is done. A change to a source or a data record takes effect after the
 * clock has run, so expectations follow a wait.
 */
import { onTestFinished, vi } from 'vitest';
import type { TestClock } from '../../testing/test-clock';
import { TestElement } from '../../testing/types/test-element';
import { disposeQueued, startTestPipeline } from '../../testing/test-pipeline';
import { IdentifiableService } from '../declaration/identifiable-service';
import { Parameter } from '../declaration/parameters';
import { Property } from '../declaration/property';
import type { PropagatingProperty } from '../observation/propagating-property';
import { BindingContext } from './binding-context';
import { BindingService } from './binding-service';
import { Converter } from './converters/converter';
import { ConverterService } from './converters/converter-service';

let clock: TestClock;
/**
 * Argument pairs of `testSum` in the order of conversion. A test may replace the array halfway to
 * leave the starting conversions out.
 */
let calls: unknown[][];

class TestConverters {
  @Converter()
  static testSum(
    @Parameter({ name: 'first', type: Number }) first: number,
    @Parameter({ name: 'second', type: Number }) second: number,
  ): number {
    // Logged after conversion to the declared types, so a configured '1' appears here as the
    // number 1.
    calls.push([first, second]);
    return first + second;
  }

  /** Smaller numbers take longer. */
  @Converter()
  static async testDelay(
    @Parameter({ name: 'input', type: Number }) input: number,
  ): Promise<number> {
    // An input of 100 waits 900 ms and one of 900 waits 100 ms, so a later change can overtake an
    // earlier one.
    await new Promise((resolve) => setTimeout(resolve, 1000 - input));
    return input;
  }

  @Converter()
  static testRoot(@Parameter({ name: 'input', type: Number }) input: number): number {
    // `Math.sqrt` would give NaN for a negative number, which counts as a result; throwing makes
    // the conversion fail instead.
    if (input < 0) {
      throw new Error('has no root');
    }
    return Math.sqrt(input);
  }

  /**
   * The parameter has no type, so the argument goes through `resultOf` and not through a type
   * conversion.
   */
  @Converter()
  static testDifference(@Parameter({ name: 'input' }) input: number): number {
    return input - 45;
  }

  @Converter()
  static testFailure(): never {
    throw new Error('cannot convert');
  }
}

class Card extends TestElement {
  @Property({
    type: Number,
    // A local 45 with an inherited 30 results in 75, which keeps the card's own value
    // distinguishable from the combined one.
    propagatingMethod: (local: number, inherited: number) => local + inherited,
  })
  angle!: PropagatingProperty<number>;
}

class Chart extends TestElement {
  /**
   * The type is declared on this field, while the `zoom` accessor that bindings write to has no
   * declaration of its own.
   */
  @Property({ type: Number }) _zoom!: number;

  get zoom(): number {
    return this._zoom;
  }

  set zoom(zoom: number) {
    this._zoom = Math.min(zoom, 100);
  }
}

/**
 * Either parameter may be a literal, an address or another `sum`, which nests one converter in the
 * other.
 */
const sum = (first: unknown, second: unknown) => ({
  type: 'binding',
  converter: 'testSum',
  parameters: { first, second },
});

beforeEach(() => {
  clock = startTestPipeline();
  calls = [];
});

afterAll(() => {
  // Static methods are not enumerable, so `Object.keys` would miss them and leave the converters
  // registered.
  Object.getOwnPropertyNames(TestConverters).forEach((name) => {
    ConverterService.unregisterConverter(name);
  });
});

it('shows what a converter makes of its parameters, whenever one of them changes', async () => {
  const source = new TestElement(1);
  source.size = 2;
  // The inner sum gives 2 + 10 = 12 and the outer one 1 + 12 = 13.
  const label = new TestElement().bind({
    size: sum('1', sum('player://experience/1/size', 10)),
  });
  await clock.settle();
  expect(label.size).toBe(13);

  calls = [];
  source.size = 3;
  await clock.settle();
  expect(label.size).toBe(14);
  // The inner sum runs first and its 13 is then stored in the outer one. Each runs once for the
  // single change.
  expect(calls).toEqual([
    [3, 10],
    [1, 13],
  ]);
});

it('converts once for the parameters that it starts with', async () => {
  new TestElement().bind({ size: sum(1, 2) });
  await clock.settle();
  // Parameters stored before activation merely mark the value as outdated; activation then reads
  // them together.
  expect(calls).toEqual([[1, 2]]);
});

it('tells typed members and parameters the angle of the card itself, others what its parent makes of it', async () => {
  const card = new Card(1);
  // `Object.assign` gets round the declared type of `angle`, which is an object and not a number.
  Object.assign(card, { angle: 45 });
  const angle = 'player://experience/1/angle';
  const chart = new Chart().bind({
    text: angle,
    size: sum(angle, 0),
    zoom: angle,
    content: { type: 'binding', converter: 'testDifference', parameters: { input: angle } },
  });
  const other = new TestElement().bind({ content: angle });
  const read = async () => {
    await clock.settle();
    return [chart.text, chart.size, chart.zoom, chart.content, other.content];
  };
  card.angle.inheritedValue = 30;
  // Typed targets get the local 45, as text where the member is text. Untyped ones get 45 + 30 =
  // 75, from which `testDifference` takes 45 to give 30.
  expect(await read()).toEqual(['45', 45, 45, 30, 75]);
  expect(await BindingService.evaluateBinding(sum(angle, 0))).toBe(45);
  card.angle.inheritedValue = 10;
  card.angle.localValue = 50;
  // Now the local value is 50 and the combined one 50 + 10 = 60, so the difference is 15.
  expect(await read()).toEqual(['50', 50, 50, 15, 60]);
});

it('keeps the result of the newest parameters when an older one arrives later', async () => {
  const source = new TestElement(1);
  source.size = 100;
  const label = new TestElement().bind({
    size: {
      type: 'binding',
      converter: 'testDelay',
      parameters: { input: 'player://experience/1/size' },
    },
  });
  // Lets the conversion of 100 begin before the source changes; otherwise there would be no older
  // result to arrive late.
  await clock.frame();
  source.size = 900;
  await clock.advance(500);
  // The conversion of 900 took 100 ms, while that of 100 still has time to wait.
  expect(label.size).toBe(900);
  // The older conversion ends in this span, and its output is dropped because its number is no
  // longer the last one.
  await clock.advance(1000);
  expect(label.size).toBe(900);
});

it('keeps its last result when the next one fails, but shows no row that of another', async () => {
  const failures: unknown[] = [];
  const take = (event: PromiseRejectionEvent) => void failures.push(event.reason);
  // A conversion started by a parameter change has no caller to await it, so its failure surfaces
  // as an unhandled rejection.
  window.addEventListener('unhandledrejection', take);
  // The runner writes there what a listener takes.
  const print = vi.spyOn(console, 'error').mockReturnValue();
  // Runs after a failed expectation too, so neither the listener nor the silenced console reaches
  // the next test.
  onTestFinished(() => {
    window.removeEventListener('unhandledrejection', take);
    print.mockRestore();
  });
  const rootOf = (input: string) => ({
    size: { type: 'binding', converter: 'testRoot', parameters: { input } },
  });
  const source = new TestElement(1);
  source.size = 9;
  const label = new TestElement().bind(rootOf('player://experience/1/size'));
  const context = new BindingContext('40-1', { area: 16 });
  const item = new TestElement().join(context).bind(rootOf('player://data/40/area'));
  await clock.settle();
  expect([label.size, item.size]).toEqual([3, 4]);

  source.size = -9;
  context.data = { area: -16 };
  await clock.settle();
  // The label has no record before or after, so it keeps 3. The item's data is a new object, and
  // the root of 16 belonged to the old one, so its output is cleared.
  expect([label.size, item.size]).toEqual([3, null]);
  // Keeping or clearing the output does not swallow the error: both failures are still reported,
  // some time after the conversions end.
  await clock.until(() => failures.length === 2);
});

it('gives nothing without the converter, and leaves nothing behind when its target goes', async () => {
  const source = new TestElement(1);
  // Counted after the source exists, because the source outlives the label.
  const before = IdentifiableService.countIdentifiables();
  const label = new TestElement().bind({
    text: { type: 'binding', converter: 'testUnknown', parameters: {} },
    size: sum('player://experience/1/size', sum('player://experience/2/size', 1)),
  });
  await clock.settle();
  expect(label.text).toBeNull();
  // Two sums and the value for the unknown name, which is created as well but gets no output.
  expect(BindingService.registeredConvertedValue).toHaveLength(3);

  label.delete();
  // Deleting the label queues the disposal, so the counts below hold after the queue has run.
  await disposeQueued(clock);
  expect(BindingService.registeredBindings).toEqual([]);
  expect(IdentifiableService.countIdentifiables()).toBe(before);
  expect(source.listenerCount).toBe(0);
});

it('converts for who asks once, and is given back even when it fails', async () => {
  const source = new TestElement(1);
  source.size = 4;
  const before = IdentifiableService.countIdentifiables();
  expect(await BindingService.evaluateBinding(sum('player://experience/1/size', 5))).toBe(9);
  await expect(
    BindingService.evaluateBinding({ converter: 'testFailure', parameters: {} }),
  ).rejects.toThrow('cannot convert');
  // The temporary objects of both evaluations, the failed one included, must be gone before
  // counting.
  await clock.settle();
  expect(IdentifiableService.countIdentifiables()).toBe(before);
});
