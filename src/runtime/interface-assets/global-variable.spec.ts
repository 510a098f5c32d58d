import { TestStage } from '../../testing/test-stage';
import { GlobalVariable } from './global-variable';

const score = { type: 'GlobalVariable', korvelId: 1, name: 'score' };

describe('GlobalVariable', () => {
  it('starts with the empty text', () => {
    expect(new GlobalVariable().output).toBe('');
  });

  it('tells of each change once it is loaded, and keeps the type of the value', async () => {
    const stage = TestStage.open();
    const variable = stage.build<GlobalVariable>({ ...score, properties: { output: 1 } });
    variable.setOutput(2);
    await stage.clock.settle();
    expect([variable.output, stage.triggers]).toEqual([2, []]);

    variable.setOutput(3);
    variable.setOutput(3);
    variable.reset();

    expect(variable.output).toBe('');
    expect(stage.triggers).toEqual(['score: outputChanged', 'score: outputChanged']);
  });

  it('reaches others through bindings and through its trigger', async () => {
    const stage = TestStage.open();
    const told = await stage.add<GlobalVariable>({ type: 'GlobalVariable', korvelId: 2 });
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
});
