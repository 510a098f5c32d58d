/*
 * Checks the order of operations with the navigator at hand and with an empty one, which leads to
 * the fallback without locks. A failed operation must still let the next of its name begin.
 */
import { runExclusively } from './run-exclusively';

it.each([
  ['with', navigator],
  ['without', {}],
])(
  'runs one operation of a name after the other, %s the locks of the browser',
  async (_, value) => {
    vi.stubGlobal('navigator', value);
    onTestFinished(() => void vi.unstubAllGlobals());
    const steps: string[] = [];
    let endFirst!: (reason: Error) => void;
    const first = runExclusively('a', () => {
      steps.push('first');
      return new Promise((_, reject) => (endFirst = reject));
    });
    const second = runExclusively('a', async () => steps.push('second'));
    // Completes while the first still runs: another name doesn't wait for it.
    await runExclusively('b', async () => steps.push('other'));
    endFirst(new Error('Failed'));
    await expect(first).rejects.toThrow('Failed');
    await second;
    expect(steps).toEqual(['first', 'other', 'second']);
  },
);
