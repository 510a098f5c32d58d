import { ServiceRegistry } from '../../core/declaration/service-registry';
import type { SceneHolder } from './scene-holder';

const ending = '.json';

/** Builds scenes that are stored in files of their own; registered under the name "SerializationService". */
interface SceneLoader {
  loadScene(sceneFile: string, experience: SceneHolder): Promise<void>;
}

export async function loadSceneFile(sceneFile: string, experience: SceneHolder): Promise<void> {
  const loader = ServiceRegistry.getService('SerializationService') as SceneLoader;
  await loader.loadScene(sceneFile, experience);
}

/** The key under which the scene's record is stored. */
export function sceneFileOf(sceneName: string): string {
  return `${sceneName}${ending}`.toLowerCase();
}

export function isSceneFile(name: string): boolean {
  return name.endsWith(ending);
}

export function sceneNameOf(sceneFile: string): string {
  return isSceneFile(sceneFile) ? sceneFile.slice(0, -ending.length) : sceneFile;
}
