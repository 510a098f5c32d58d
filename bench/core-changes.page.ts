/*
 * Times the delivery of property changes from objects to their listeners, for Korvel, MobX and
 * alien-signals. The listeners are attached first, then each frame writes one value into x and y
 * of all objects. With 1,000 objects that makes 2,000 changes a frame.
 */
import { effect, endBatch, startBatch } from 'alien-signals';
import { autorun, runInAction } from 'mobx';
import { Pipeline } from '../src/core/pipeline/pipeline';
import { Box, coreAim, createMobxBox, createSignalBox, many } from './support/box.page';
import { compare } from './support/compare';
import { frames, hear, timeFrames } from './support/frames';
import { settle } from './support/pipeline.page';

// In every frame two members of each object change, and a listener of each hears the new value.
// The libraries get a batch for a frame, so that they too tell their listeners afterwards.
const objects = 1000;
const changes = objects * 2;

await compare({
  title: 'Property changes delivered',
  operations: changes * frames,
  aim: coreAim,
  contenders: {
    async Korvel() {
      const boxes = many(objects, () => new Box());
      for (const box of boxes) {
        box.subscribeToPropertyChanged('x', hear);
        box.subscribeToPropertyChanged('y', hear);
      }
      const duration = await timeFrames(changes, (value) => {
        for (const box of boxes) box.x = box.y = value;
        // The frame ends only when the pipeline has settled, so that telling the listeners is part
        // of the measured time.
        return settle();
      });
      Pipeline.clean();
      return duration;
    },
    mobx() {
      const boxes = many(objects, createMobxBox);
      for (const box of boxes) {
        // An autorun follows what it has read, so x and y get one each, and a change of x alone
        // runs only the first.
        autorun(() => hear(box.x));
        autorun(() => hear(box.y));
      }
      return timeFrames(changes, (value) =>
        runInAction(() => {
          for (const box of boxes) box.x = box.y = value;
        }),
      );
    },
    'alien-signals'() {
      const boxes = many(objects, createSignalBox);
      for (const box of boxes) {
        effect(() => hear(box.x()));
        effect(() => hear(box.y()));
      }
      return timeFrames(changes, (value) => {
        startBatch();
        for (const box of boxes) {
          box.x(value);
          box.y(value);
        }
        // The effects run here, when the outermost batch ends; without the batch each write would
        // run its effect at once.
        endBatch();
      });
    },
  },
});
