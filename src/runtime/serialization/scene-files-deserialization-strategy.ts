/*
 * Builds an experience with its first scene only and adds the others later, from a map of records
 * that are not built yet. deserializeJSON fills that map and lets a strategy, chosen by the ways
 * that lead out of the current scene, preload from it; some strategies have the choice repeated at
 * scene changes. loadJSONScene builds a scene on demand from the same map. A record leaves the map
 * once its scene is built, which keeps scenes from being built twice.
 */
import { EElementState } from '../../core/declaration/element-state';
import type {
  ElementConfiguration,
  ExperienceConfiguration,
  SceneFilesLayout,
} from '../../core/element-json/records';
import { DeserializationStrategy } from '../collections/deserialization-strategy';
import { defaultStartupScene, type Experience } from '../experience/experience';
import type { Scene } from '../experience/scene';
import { isSceneFile, sceneFileOf, sceneNameOf } from '../experience/scene-files';
import {
  AllScenesPreloadStrategy,
  NavigationGraphPreloadStrategy,
  NextPreviousPreloadStrategy,
  NoPreloadStrategy,
  type RemainingScenes,
  type ScenePreloadStrategy,
} from './scene-preload-strategies';
import { getScenesGraph, type SceneIdentity } from './scenes-graph';

/**
 * Holds the very map that the strategies empty, so loadJSONScene sees what was preloaded. The weak
 * key lets the records go with their experience.
 */
const remainingScenesOf = new WeakMap<Experience, RemainingScenes>();

/** Reads an experience whose scenes have a record each, under the name of a file. */
export class SceneFilesDeserializationStrategy extends DeserializationStrategy {
  deserializeJSON(json: SceneFilesLayout, noPreload = false): Experience {
    const entries = Object.entries(json);
    const [key, record] = entries.find(([, value]) => value?.type === 'Experience') ?? [];
    if (!record) {
      throw new TypeError('None of the files holds an experience.');
    }
    const remaining: RemainingScenes = new Map(
      entries.filter(([name]) => name !== key && isSceneFile(name)),
    );
    const sceneFiles = listSceneFiles(record);
    // Must run before the first scene's record is taken out, or that scene would lose its korvelId
    // here. A listed file without a record keeps its name and place.
    const scenes = sceneFiles.map((file) => ({
      name: sceneNameOf(file),
      korvelId: remaining.get(file.toLowerCase())?.korvelId,
    }));

    const startupScene = sceneNameOf(
      String(record.properties?.['startupScene'] ?? defaultStartupScene),
    );
    // The startup scene wins if it has a record, else the first listed file: with no record for
    // the startup scene and 'Home.json' listed first, 'home.json' is looked up.
    const firstFile = [sceneFileOf(startupScene), sceneFiles.at(0)?.toLowerCase() ?? ''].find(
      (file) => remaining.has(file),
    );
    if (!firstFile) {
      throw new TypeError('The file of the first scene is missing.');
    }
    const root: ExperienceConfiguration = {
      ...record,
      items: undefined,
      scenes: [remaining.get(firstFile) as ElementConfiguration],
    };
    // Without this, preloading all scenes would build the first one again.
    remaining.delete(firstFile);
    const experience = this.deserialize(root) as Experience;
    experience.sceneFiles = sceneFiles;
    remainingScenesOf.set(experience, remaining);
    console.log(`--- ${key} LOADED ---`);
    console.log(`--- ${firstFile} LOADED ---`);

    this.#preloadFromSceneToScene(remaining, scenes, experience, noPreload);
    return experience;
  }

  /** Builds the scene, unless that has been done. */
  async loadJSONScene(sceneFile: string, experience: Experience): Promise<void> {
    const fileName = sceneFile.toLowerCase();
    const isLoaded = experience.scenes.some(({ name }) => sceneFileOf(name) === fileName);
    if (isLoaded || !isSceneFile(sceneFile) || experience.state === EElementState.Disposed) {
      return;
    }
    const remaining = remainingScenesOf.get(experience);
    if (!remaining?.has(fileName)) {
      throw new Error('Not implemented');
    }
    // This strategy preloads nothing by itself, but its inherited preloadScene builds the scene,
    // adds it to the experience and removes the record.
    new NoPreloadStrategy(this, remaining, experience).preloadScene(fileName);
  }

  getStrategy(
    remaining: RemainingScenes,
    scenes: readonly SceneIdentity[],
    experience: Experience,
    scene: Scene,
    noPreload = false,
  ): ScenePreloadStrategy {
    if (noPreload) {
      return new NoPreloadStrategy(this, remaining, experience);
    }
    const graph = getScenesGraph(scenes, experience, scene);
    if (graph.nextPreviousNavigation) {
      console.log('--- Load NEXT/PREVIOUS Scenes ---');
      return new NextPreviousPreloadStrategy(this, remaining, experience, graph);
    }
    // Targets that are loaded already don't count. With three records left and four targets, one
    // of them loaded, three are reachable, so all are loaded and no later choice is needed.
    const reachable = graph.targets.filter(({ name }) => remaining.has(sceneFileOf(name)));
    if (reachable.length === remaining.size) {
      console.log('--- Load ALL Scenes ---');
      return new AllScenesPreloadStrategy(this, remaining, experience, graph);
    }
    console.log('--- Load Scenes from NAVIGATION GRAPH ---');
    return new NavigationGraphPreloadStrategy(this, remaining, experience, graph);
  }

  #preloadFromSceneToScene(
    remaining: RemainingScenes,
    scenes: readonly SceneIdentity[],
    experience: Experience,
    noPreload: boolean,
  ): void {
    // Shared by both closures below: preload reads the scene from here, so onSceneChanged has to
    // store the new one first.
    let source = experience.scenes[0];
    const preload = () => {
      const strategy = this.getStrategy(remaining, scenes, experience, source, noPreload);
      strategy.preloadScenes();
      return strategy.bSubscribeToSceneChanges;
    };
    const onSceneChanged = (scene: Scene) => {
      // The first notification tells of the startup scene.
      if (scene !== source) {
        source = scene;
        // Stops listening once no record is left or the new strategy covers the rest without
        // another choice.
        if (remaining.size === 0 || !preload()) {
          experience.unsubscribeFromPropertyChanged('currentScene', onSceneChanged);
        }
      }
    };
    if (preload()) {
      experience.subscribeToPropertyChanged('currentScene', onSceneChanged);
    }
  }
}

/**
 * Entries that are not strings are dropped. Without a list the result is empty, and the startup
 * scene alone can supply the first file.
 */
function listSceneFiles({ items }: ElementConfiguration): string[] {
  return Array.isArray(items) ? items.filter((item) => typeof item === 'string') : [];
}
