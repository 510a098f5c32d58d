/*
 * Times how fast a changed value gets through a binding to a listener, for Korvel, MobX and
 * alien-signals. Each contender builds 1,000 pairs of source and target, and then writes a new
 * value into all sources in every frame. The pairs are built before the timing of the frames
 * starts.
 */
import { effect, endBatch, startBatch } from 'alien-signals';
import { autorun, runInAction } from 'mobx';
import { BindingService } from '../src/core/binding/binding-service';
import { DisposableQueue } from '../src/core/pipeline/disposable-queue';
import { Box, coreAim, createMobxBox, createSignalBox, many } from './support/box.page';
import { compare } from './support/compare';
import { frames, hear, timeFrames } from './support/frames';
import { settle } from './support/pipeline.page';

// In every frame each source changes, a binding writes the value into an observable member of another
// object, and that member's listener hears it. In the libraries an effect does the writing.
const bindings = 1000;

await compare({
  title: 'Bindings re-evaluated',
  operations: bindings * frames,
  aim: coreAim,
  contenders: {
    async Korvel() {
      const sources = many(bindings, (korvelId) => new Box({ korvelId }));
      const targets = many(bindings, (index) => {
        const target = new Box();
        // The address finds its source by identifier: the target with index 7 is bound to x of the
        // box made with korvelId 7.
        BindingService.createBinding(`player://experience/${index}/x`, target, 'y');
        target.subscribeToPropertyChanged('y', hear);
        return target;
      });
      // Lets the work of setting up finish first, so that it isn't counted in the frames.
      await settle();
      const duration = await timeFrames(bindings, (value) => {
        for (const source of sources) source.x = value;
        return settle();
      });
      // Both sides go before the next run, which makes boxes with the same identifiers again.
      for (const box of [...targets, ...sources]) DisposableQueue.registerDisposable(box);
      await settle();
      return duration;
    },
    mobx() {
      const sources = many(bindings, createMobxBox);
      for (const source of sources) {
        const target = createMobxBox();
        autorun(() => {
          target.y = source.x;
        });
        autorun(() => hear(target.y));
      }
      return timeFrames(bindings, (value) =>
        runInAction(() => {
          // The autoruns wait until the action ends, so they run after all sources have changed.
          for (const source of sources) source.x = value;
        }),
      );
    },
    'alien-signals'() {
      const sources = many(bindings, createSignalBox);
      for (const source of sources) {
        const target = createSignalBox();
        effect(() => target.y(source.x()));
        effect(() => hear(target.y()));
      }
      return timeFrames(bindings, (value) => {
        startBatch();
        for (const source of sources) source.x(value);
        endBatch();
      });
    },
  },
});
