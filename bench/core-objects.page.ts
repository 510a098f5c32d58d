import { effect } from 'alien-signals';
import { autorun } from 'mobx';
import { IdentifiableService } from '../src/core/declaration/identifiable-service';
import { DisposableQueue } from '../src/core/pipeline/disposable-queue';
import { Box, coreAim, createMobxBox, createSignalBox, many } from './support/box.page';
import { checkCount, compare, time } from './support/compare';
import { hear } from './support/frames';
import { settle } from './support/pipeline.page';

// A thousand objects, as in a large scene, are made with three observable members and a listener, then
// all go again. Ours also get an identifier and are registered, for which the libraries have no match.
const objects = 1000;
const scenes = 50;

function timeScenes(playScene: () => unknown): Promise<number> {
  return time(async () => {
    for (let scene = 0; scene < scenes; scene++) await playScene();
  });
}

await compare({
  title: 'Objects created and disposed',
  operations: objects * scenes,
  aim: coreAim,
  contenders: {
    async Korvel() {
      const duration = await timeScenes(() => {
        const boxes = many(objects, () => {
          const box = new Box();
          box.subscribeToPropertyChanged('x', hear);
          return box;
        });
        for (const box of boxes) DisposableQueue.registerDisposable(box);
        return settle();
      });
      checkCount('registered objects', IdentifiableService.countIdentifiables(), 0);
      return duration;
    },
    mobx: () =>
      timeScenes(() => {
        const disposers = many(objects, () => {
          const box = createMobxBox();
          return autorun(() => hear(box.x));
        });
        for (const dispose of disposers) dispose();
      }),
    'alien-signals': () =>
      timeScenes(() => {
        const disposers = many(objects, () => {
          const box = createSignalBox();
          return effect(() => hear(box.x()));
        });
        for (const dispose of disposers) dispose();
      }),
  },
});
