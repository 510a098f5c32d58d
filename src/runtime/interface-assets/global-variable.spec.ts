/*
 * Checks when a `GlobalVariable` tells of a change and how its value travels. The stage records
 * raised triggers as 'name: trigger', and `settle` lets loading and bindings finish, so
 * expectations about either come after it.
 */
import { Wrapper } from '../../core/binding/wrapper';
import { TestStage } from '../../testing/test-stage';
import { VisualAssetContainer } from '../containers/visual-asset-container';
import { GlobalVariable } from './global-variable';

const score = { type: 'GlobalVariable', korvelId: 1, name: 'score' };

describe('GlobalVariable', () => {
  it('starts with the empty text', () => {
    expect(new GlobalVariable().output).toBe('');
  });

  it('tells of each change once it is loaded, and keeps the type of the value', async () => {
    const stage = TestStage.open();
    const variable = stage.build<GlobalVariable>({ ...score, properties: { output: 1 } });
    // Set before loading has finished: the value is taken, but no trigger is raised.
    variable.setOutput(2);
    await stage.clock.settle();
    expect([variable.output, stage.triggers]).toEqual([2, []]);

    variable.setOutput(3);
    // The second 3 is no change, so 3 and the reset make two triggers.
    variable.setOutput(3);
    variable.reset();

    expect(variable.output).toBe('');
    expect(stage.triggers).toEqual(['score: outputChanged', 'score: outputChanged']);
  });

  it('reaches others through bindings and through its trigger', async () => {
    const stage = TestStage.open();
    const told = await stage.add<GlobalVariable>({ type: 'GlobalVariable', korvelId: 2 });
    // The action hands the trigger's own `output` parameter to `setOutput` of element 2, while
    // `bound` reads element 1 by its path. Both get the number 42, not a text.
    const tell = { name: 'setOutput', target: 2, parameters: { value: 'player://trigger/output' } };
    const variable = await stage.add<GlobalVariable>({
      ...score,
      triggers: [{ trigger: 'outputChanged', actions: [tell] }],
    });
    const bound = await stage.add<GlobalVariable>({
      type: 'GlobalVariable',
      properties: { output: 'player://experience/1/output' },
    });

    variable.setOutput(42);
    await stage.clock.settle();

    expect([bound.output, told.output]).toEqual([42, 42]);
  });

  it('follows the visibility of an element, also when a parent hides it, and never changes it', async () => {
    const stage = TestStage.open();
    const menu = await stage.add(
      { type: 'GlobalVariable', korvelId: 2, container: {} },
      VisualAssetContainer,
    );
    const { isShown } = menu.container as VisualAssetContainer;
    const variable = await stage.add<GlobalVariable>({
      ...score,
      properties: { output: 'player://experience/2/container/isShown' },
    });
    expect(variable.output).toBe(true);
    // Loading may have raised the trigger already; only what the hidden parent causes should count
    // below.
    stage.triggers.length = 0;

    isShown.inheritedValue = false;
    await stage.clock.settle();
    expect(variable.output).toBe(false);
    expect(stage.triggers).toContain('score: outputChanged');

    isShown.inheritedValue = true;
    // The reset empties the variable alone: the binding doesn't write back, so `localValue` stays
    // true.
    variable.reset();
    await stage.clock.settle();
    expect([variable.output, isShown.localValue]).toEqual(['', true]);
  });

  it('tells of new data in the wrapper that it holds, once', async () => {
    const stage = TestStage.open();
    const field = new Wrapper();
    const service = await stage.add<GlobalVariable>({ type: 'GlobalVariable', korvelId: 2 });
    // The variable gets the wrapper itself through the binding, not the data inside, so later
    // changes happen within an unchanged `output`.
    service.output = field;
    const variable = await stage.add<GlobalVariable>({
      ...score,
      properties: { output: 'player://experience/2/output' },
    });
    // 1 and the first `{ price: 2 }` are new data. The last record is another object with equal
    // content, which makes two triggers out of three assignments.
    for (const data of [1, { price: 2 }, { price: 2 }]) {
      field.wrappedData = data;
      await stage.clock.settle();
    }
    expect(variable.output).toBe(field);
    // `service` holds the same wrapper and may raise triggers too, hence the filter by name.
    expect(stage.triggers.filter((raised) => raised.startsWith('score'))).toHaveLength(2);
    field.dispose();
  });
});
