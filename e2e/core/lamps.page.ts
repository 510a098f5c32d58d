/*
 * Runs the core in a bare page with one small element type, and exports functions for a test to
 * call in the browser. Loading it registers four engines with the pipeline. One export sends a
 * trigger through an action and a binding; another makes and deletes many lamps, and countObjects
 * then reports how many of the watched objects are left. settle runs the pipeline between the
 * steps, so results are read after the engines have come to rest.
 */
import {
  Action,
  type AnimationConfiguration,
  AnimationService,
  Asset,
  BindingService,
  DataEngine,
  type ElementConfiguration,
  Factory,
  GarbageCollectorEngine,
  IdentifiableService,
  MetadataService,
  Parameter,
  Pipeline,
  PipelineState,
  Property,
  RenderEngine,
  Trigger,
} from '../../src/core';
import '../../src/core/binding/converters';
import { ElementManager } from '../../src/runtime/element/element-manager';
import { KorvelElement } from '../../src/runtime/element/korvel-element';
import { TriggerActionEngine } from '../../src/runtime/triggers/trigger-action-engine';

class DimmingBehavior {
  static readonly className = 'DimmingBehavior';

  @Property({ type: Number, defaultValue: 0 }) brightness!: number;

  /**
   * With validation, maxValue limits the level: an angle of 140 arrives as 100, which is what the
   * bound label then shows.
   */
  @Action({ displayName: 'Dim', validate: true })
  dim(@Parameter({ name: 'level', type: Number, maxValue: 100 }) level: number): void {
    this.brightness = level;
  }
}

/**
 * Merges the members of the behavior into the type of the class. The decorator attaches them at
 * run time, which the compiler cannot see.
 */
interface Lamp extends DimmingBehavior {}

@Asset({ name: 'Lamp', behaviors: [DimmingBehavior] })
class Lamp extends KorvelElement {
  static override readonly className = 'Lamp';

  @Property({ type: String }) label!: string;

  @Trigger({ name: 'Turned' })
  raiseTurned(@Parameter({ name: 'angle' }) _angle: number): void {}
}

for (const engine of [DataEngine, TriggerActionEngine, GarbageCollectorEngine, RenderEngine]) {
  Pipeline.registerEngine(engine);
}

function createLamp(korvelId: number, rest: Partial<ElementConfiguration> = {}): Lamp {
  const configuration = { type: 'Lamp', korvelId, ...rest };
  const lamp = Factory.createFromConfiguration<Lamp>(configuration);
  lamp.initialize(configuration);
  return lamp;
}

/**
 * Waits for one frame at least, and then for as long as the pipeline keeps looping.
 */
async function settle(): Promise<void> {
  Pipeline.start();
  do {
    await new Promise(requestAnimationFrame);
  } while (Pipeline.state === PipelineState.Looping);
}

/** Turning one lamp dims it by the trigger's argument, and the label of another one follows. */
export async function turn(angle: number) {
  const dim = { name: 'dim', target: 1, parameters: { level: 'player://trigger/angle' } };
  const turned = createLamp(1, { triggers: [{ trigger: 'Turned', actions: [dim] }] });
  const following = createLamp(2, { properties: { label: 'player://experience/1/brightness' } });
  await settle();
  turned.raiseTurned(angle);
  await settle();
  return {
    label: following.label,
    functionName: Lamp.name,
    metadata: MetadataService.fetchMetadatasFromInstance(turned, undefined, false, true),
  };
}

/**
 * Weak references, because an ordinary one would itself keep the objects alive.
 */
const watched: WeakRef<object>[] = [];

/** Lamps that animate, listen, and are bound to one that stays, to each other and to none, and then go. */
export async function comeAndGo(count: number): Promise<void> {
  createLamp(0);
  const endless = { duration: 1, runningCount: Infinity } as AnimationConfiguration;
  const lamps = Array.from({ length: count }, (_, index) => {
    // By the remainder of index: 0 binds to the lamp that stays, 1 to the lamp made just before, 2
    // to an id that no lamp has. Index 4 makes lamp 5, bound to lamp 4.
    const source = [0, index, 2 * count][index % 3];
    const input = `player://experience/${source}/brightness`;
    const label =
      index % 2 ? input : { type: 'binding', converter: 'absolute', parameters: { input } };
    const lamp = createLamp(index + 1, { properties: { label } });
    lamp.subscribeToPropertyChanged('brightness', () => lamp.label);
    void AnimationService.animate(lamp, endless, { brightness: 100 });
    return lamp;
  });
  await new Promise(requestAnimationFrame);
  // Copied while the registries are still full. For 10,000 lamps these are 10,000 lamps, 15,000
  // bindings and 5,000 converted values.
  const made = [
    ...lamps,
    ...BindingService.registeredBindings,
    ...BindingService.registeredConvertedValue,
  ];
  made.forEach((object) => watched.push(new WeakRef(object)));
  lamps.forEach((lamp) => ElementManager.deleteElement(lamp));
  await settle();
}

export function countObjects() {
  return {
    made: watched.length,
    alive: watched.filter((reference) => reference.deref()).length,
    registered: IdentifiableService.countIdentifiables(),
  };
}
