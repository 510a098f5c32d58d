/*
 * Checks how much the heap grows while a kiosk goes back and forth between two scenes. A run opens
 * the experience, measures the heap after 10 and after 1,000 changes, and closes it again. Two
 * runs follow each other, and the aim holds for the second.
 */
import { asset, bindingTo, call, experience, on, scene } from '../src/testing/element-records';
import { checkCount } from './support/compare';
import { close, Label, labels, open } from './support/exhibition.page';
import { settle } from './support/pipeline.page';

// Two scenes that are built anew at each visit, with bindings, a data feed, a timer and a delayed action.

function kiosk() {
  const properties = { leavingSceneBehavior: 'unloadAll' };
  const rows = Array.from({ length: 20 }, (_, index) => ({ title: `Ship ${index}` }));
  const row = asset('Label', 'Row');
  // Set after the record is made, since the address needs the row's own identifier.
  row.properties = { text: `player://data/${row.korvelId}/title` };
  const list = asset('Group', 'List', {
    items: [{ dataSource: bindingTo('Archive', 'rows'), dataTemplate: row }],
    container: { timerTriggersConfiguration: [{ korvelId: 1, interval: 5, numberOfTicks: 0 }] },
  });
  const triggers = [on('Entered', call('Archive', 'changeText', { text: 'Open' }, 0.001))];
  return experience(
    [scene('Hall', labels(50), { properties }), scene('Fleet', [list], { properties, triggers })],
    {
      interfaceAssets: [
        { ...asset('Label', 'Archive', { properties: { rows } }), container: undefined },
      ],
    },
  );
}

async function measureHeap(): Promise<number> {
  // Neither member is standard: both belong to Chromium, and gc is there only if the browser was
  // started with it exposed.
  const page = globalThis as unknown as {
    gc(options: object): Promise<void>;
    performance: { memory: { usedJSHeapSize: number } };
  };
  // Collected more than once, because what one collection releases may let go of other objects
  // only in the next.
  for (let round = 0; round < 3; round++) await page.gc({ type: 'major', execution: 'async' });
  return page.performance.memory.usedJSHeapSize;
}

async function compareHeaps(): Promise<[afterTen: number, afterThousand: number]> {
  const played = await open(kiosk());
  const changeScenes = async (changes: number) => {
    for (let change = 0; change < changes; change++) {
      // Starts with Fleet, so the number of changes has to be even: then it ends in Hall, and the
      // next call really changes the scene again.
      played.goToScene(change % 2 === 0 ? 'Fleet' : 'Hall');
      await settle();
    }
    return measureHeap();
  };
  Label.changes = 0;
  const heaps: [number, number] = [await changeScenes(10), await changeScenes(990)];
  // Every second change enters Fleet: 5 of the first 10 and 495 of the other 990. Each entry must
  // have run its action once, or the heaps would be compared without that work.
  checkCount('delayed actions', Label.changes, 500);
  await close(played);
  return heaps;
}

console.log('  The heap after 10 and after 1,000 scene changes');
// The heap holds the compiled code too, which grows while the first run makes it hot.
for (const run of ['first run', 'second run']) {
  const [early, late] = await compareHeaps();
  const sizes = [early, late].map((bytes) => `${Math.round(bytes / 1024)} kB`).join(', then ');
  // From 10,000 to 10,150 kB gives 1.5 % more; a heap that has shrunk gives a negative figure.
  console.log(`    ${run.padEnd(10)}   ${sizes}: ${((late / early - 1) * 100).toFixed(1)} % more`);
}
console.log('    Aim: at most 2 % more in the second run');
