/*
 * Times three things: opening an experience of 1,000 elements, entering and leaving a scene, and a
 * trigger with 100 actions. Each measurement opens an experience of its own, checks by a count
 * that the work was really done, and closes the experience again.
 */
import { IdentifiableService } from '../src/core/declaration/identifiable-service';
import { asset, call, experience, on, scene } from '../src/testing/element-records';
import { checkCount, compare, time } from './support/compare';
import { close, Label, labels, open } from './support/exhibition.page';
import { settle } from './support/pipeline.page';

// The models alone, from the call until the pipeline rests. A display frame lasts 16.7 ms.

await compare({
  title: 'Building an experience of 1,000 elements',
  operations: 1000,
  contenders: {
    async Korvel() {
      const json = experience([scene('Hall', labels(1000))]);
      let opening!: ReturnType<typeof open>;
      // The duration is all that time gives, so the promise is kept as well, to get at the opened
      // experience.
      const duration = await time(() => (opening = open(json)));
      const played = await opening;
      checkCount('texts', (played.scenes[0].findItemByName('Label 999') as Label).text.length, 11);
      await close(played);
      // An object that outlived the closing would still be registered here.
      checkCount('registered objects', IdentifiableService.countIdentifiables(), 0);
      return duration;
    },
  },
});

async function timeVisit(leavingSceneBehavior: string): Promise<number> {
  const visits = 10;
  const hall = scene('Hall', labels(200), { properties: { leavingSceneBehavior } });
  const played = await open(experience([scene('Entrance'), hall]));
  const visit = async () => {
    played.goToNext();
    await settle();
    played.goToPrevious();
    await settle();
  };
  // The first visit isn't timed: with keepAll the timed ones then come to a scene that has been
  // entered before.
  await visit();
  const duration = await time(async () => {
    for (let count = 0; count < visits; count++) await visit();
  });
  // Each visit changes the scene twice: 20 changes for the 10 timed visits and 2 for the one
  // before them, 22 in all.
  checkCount('scene changes', played.previousScenes.length, 2 * visits + 2);
  await close(played);
  return duration / visits;
}

await compare({
  title: 'Entering and leaving a scene of 200 elements',
  contenders: {
    'built and unloaded': () => timeVisit('unloadAll'),
    'kept and reset': () => timeVisit('keepAll'),
  },
});

await compare({
  title: 'One trigger that runs 100 actions',
  operations: 100,
  contenders: {
    async Korvel() {
      const taps = 100;
      const targets = labels(100);
      const actions = targets.map(({ name = '' }) => call(name, 'changeText', { text: 'Sold' }));
      const button = asset('Label', 'Button', { triggers: [on('Tapped', ...actions)] });
      const played = await open(experience([scene('Hall', [button, ...targets])]));
      const tapped = played.scenes[0].findItemByName('Button') as Label;
      // The counter is shared by all labels, so changes from before the taps must not stay in it.
      Label.changes = 0;
      const duration = await time(async () => {
        for (let tap = 0; tap < taps; tap++) {
          tapped.raiseTapped();
          await settle();
        }
      });
      // 100 taps with 100 actions each make 10,000 changes.
      checkCount('actions', Label.changes, taps * actions.length);
      await close(played);
      // The time of one tap, to match the 100 operations given above, which are the actions of a
      // single tap.
      return duration / taps;
    },
  },
});
