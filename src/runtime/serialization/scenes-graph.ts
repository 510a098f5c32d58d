import type { ActionConfiguration, ElementConfiguration } from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import { isPresent } from '../../core/utils/is-present';
import type { Experience } from '../experience/experience';
import type { Scene } from '../experience/scene';

/** The scenes that a visitor can reach from one scene. */
export interface ScenesGraph {
  source: string;
  /** The weight counts the ways that lead there. */
  targets: { name: string; weight: number }[];
  /** Whether the keyboard is the only way. */
  nextPreviousNavigation: boolean;
}

/** What navigation actions know a scene by. */
export interface SceneIdentity {
  name: string;
  korvelId?: number;
}

/** `scenes` are all scenes of the experience in their order, loaded or not. */
export function getScenesGraph(
  scenes: readonly SceneIdentity[],
  experience: Experience,
  scene: Scene,
): ScenesGraph {
  const position = scenes.findIndex(({ name }) => name === scene.name);
  const graph: ScenesGraph = { source: scene.name, targets: [], nextPreviousNavigation: false };
  const hasKeys = position >= 0 && Boolean(experience.keyboardNavigation);
  if (hasKeys) {
    addTarget(graph, scenes[position - 1]);
    addTarget(graph, scenes[position + 1]);
  }
  const neighbours = graph.targets.length;
  const parts = [scene, ...experience.backgroundLayers, ...experience.foregroundLayers];
  const records = [
    experience.configuration,
    ...parts.flatMap(({ configuration }) => withDescendants(configuration)),
  ];
  for (const action of records.flatMap(actionsOf)) {
    if (isActionOf(experience, action)) {
      addTarget(graph, findTarget(action, scenes, position));
    }
  }
  graph.nextPreviousNavigation = hasKeys && graph.targets.length === neighbours;
  console.log(JSON.stringify(graph));
  return graph;
}

function addTarget({ targets }: ScenesGraph, scene: SceneIdentity | undefined): void {
  const known = targets.find(({ name }) => name === scene?.name);
  if (known) {
    known.weight++;
  } else if (scene) {
    targets.push({ name: scene.name, weight: 1 });
  }
}

/** What data feeds generate counts once, by its template. */
function withDescendants(record: unknown): ElementConfiguration[] {
  if (typeof record !== 'object' || record === null) {
    return [];
  }
  const { items, dataTemplate } = record as { items?: unknown; dataTemplate?: unknown };
  return [record as ElementConfiguration, ...[items, dataTemplate].flat().flatMap(withDescendants)];
}

function actionsOf(record: ElementConfiguration | null): ActionConfiguration[] {
  return listOf(record?.triggers).flatMap(({ actions }) => listOf(actions));
}

/** Damaged triggers lead nowhere, but don't keep an experience from playing. */
function listOf<T>(list: T[] | undefined): T[] {
  return Array.isArray(list) ? list.filter(isPresent) : [];
}

function isActionOf({ configuration }: Experience, { target }: ActionConfiguration): boolean {
  const identifier = configuration?.korvelId;
  return target === identifier || target === `player://experience/${identifier}/`;
}

function findTarget(
  { name, parameters }: ActionConfiguration,
  scenes: readonly SceneIdentity[],
  position: number,
): SceneIdentity | undefined {
  switch (name) {
    case 'goToScene':
      return findNamedScene(String(parameters?.['sceneName']), scenes);
    case 'goToNext':
      return scenes[position + 1];
    case 'goToPrevious':
      return scenes[position - 1];
    case 'goToFirst':
      return scenes[0];
    case 'goToLast':
      return scenes.at(-1);
    case 'goToIndex':
      return scenes[Number(parameters?.['index'])];
    default:
      return undefined;
  }
}

/** The text is a name, or a binding to one: "…/<name or identifier of the scene>/name". */
function findNamedScene(text: string, scenes: readonly SceneIdentity[]): SceneIdentity | undefined {
  const key = decodeText(text.split('/').at(-2) ?? text);
  return (
    scenes.find(({ name }) => name === key) ??
    scenes.find(({ korvelId }) => isPresent(korvelId) && String(korvelId) === key)
  );
}
