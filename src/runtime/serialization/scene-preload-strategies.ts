import { EElementState } from '../../core/declaration/element-state';
import type { ElementConfiguration } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import type { DeserializationStrategy } from '../collections/deserialization-strategy';
import type { Experience } from '../experience/experience';
import type { Scene } from '../experience/scene';
import { sceneFileOf } from '../experience/scene-files';
import type { ScenesGraph } from './scenes-graph';

/** The records of the scenes that are not loaded yet, by their files' names in lower case. */
export type RemainingScenes = Map<string, ElementConfiguration>;

/** Milliseconds that the scene on the screen has for itself. */
const preloadDelay = 500;

/** Decides which scenes are built before the visitor enters them. */
export abstract class ScenePreloadStrategy {
  /** Whether the choice is made anew in each scene. */
  readonly bSubscribeToSceneChanges: boolean = false;

  constructor(
    readonly deserializer: DeserializationStrategy,
    readonly remainingScenes: RemainingScenes,
    readonly experience: Experience,
    readonly scenesGraph?: ScenesGraph,
  ) {}

  abstract preloadScenes(): void;

  preloadScene(fileName: string): void {
    const record = this.remainingScenes.get(fileName);
    if (!record) {
      return;
    }
    if (record.type !== 'Scene') {
      throw new TypeError(`The file '${fileName}' holds no scene.`);
    }
    this.experience.addScene(this.deserializer.deserialize(record) as Scene);
    this.remainingScenes.delete(fileName);
    console.log(`--- ${fileName} LOADED ---`);
  }

  protected preloadTargetsLater(): void {
    this.preloadLater(this.scenesGraph?.targets.map(({ name }) => sceneFileOf(name)) ?? []);
  }

  protected preloadLater(fileNames: readonly string[]): void {
    setTimeout(() => {
      if (this.experience.state === EElementState.Disposed) {
        return;
      }
      for (const fileName of fileNames) {
        try {
          this.preloadScene(fileName);
        } catch (failure) {
          LoggerService.error('player', `Fail to preload '${fileName}'.`, failure);
        }
      }
    }, preloadDelay);
  }
}

export class AllScenesPreloadStrategy extends ScenePreloadStrategy {
  preloadScenes(): void {
    this.preloadLater([...this.remainingScenes.keys()]);
  }
}

/** The scene to which most ways lead comes first. */
export class NavigationGraphPreloadStrategy extends ScenePreloadStrategy {
  override readonly bSubscribeToSceneChanges = true;

  preloadScenes(): void {
    this.scenesGraph?.targets.sort((one, other) => other.weight - one.weight);
    this.preloadTargetsLater();
  }
}

export class NextPreviousPreloadStrategy extends ScenePreloadStrategy {
  override readonly bSubscribeToSceneChanges = true;

  preloadScenes(): void {
    this.preloadTargetsLater();
  }
}

export class NoPreloadStrategy extends ScenePreloadStrategy {
  preloadScenes(): void {
    // Each scene is built when it is entered.
  }
}
