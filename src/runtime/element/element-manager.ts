import { isElement } from '../../core/declaration/brands';
import { Factory } from '../../core/declaration/factory';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import type { Class } from '../../core/declaration/metadata-store';
import type { ElementConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { CloneUtils } from '../../core/utils/clone-utils';
import { isCollection } from '../collections/is-collection';
import type { ExperienceElement } from './experience-element';
import type { KorvelElement } from './korvel-element';

/** Creates elements from element JSON, deletes and clones them, and finds where they stand. */
export class ElementManager {
  /** Collections and the experience take the children; other elements have none. */
  static createElement<T extends KorvelElement>(
    configuration: ElementConfiguration,
    children: readonly KorvelElement[] = [],
  ): T {
    const element = Factory.createFromConfiguration<T>(configuration);
    try {
      element.initialize(configuration);
      if (isCollection(element)) {
        element.addSources(children);
      } else if (configuration.type === 'Experience') {
        addToExperience(element as unknown as ExperienceElement, children);
      }
    } catch (failure) {
      this.deleteElement(element);
      throw failure;
    }
    return element;
  }

  /**
   * The element goes with its container, in a later frame: the actions that follow in the trigger
   * record that removes it must still run.
   */
  static deleteElement(element: KorvelElement | null | undefined): void {
    if (!element) {
      return;
    }
    IdentifiableService.markAsRemoved(element);
    DisposableQueue.registerDisposable(element);
    if (element.container) {
      DisposableQueue.registerDisposable(element.container);
    }
  }

  /** What data feeds generate is not cloned. */
  static cloneElement<T extends KorvelElement>(
    element: T,
    parent?: KorvelElement | null,
  ): Promise<T> {
    return new Promise((resolve) => {
      const clone = createClone(element);
      if (isCollection(parent)) {
        parent.addSource(clone);
      }
      resolve(clone);
    });
  }

  /**
   * The layer of the running experience that holds the element. For elements of the experience's own
   * layers, the fallback is the top layer of the current scene.
   */
  static getLayerOfElement(
    element: KorvelElement,
    fallbackToLastLayer = false,
  ): KorvelElement | null {
    const experience = ExperienceService.getInstance().experience as ExperienceElement | null;
    // Scenes that are being entered, or have been left, have their layers too.
    const ownScene = this.getSceneOfElement(element);
    const scene = (fallbackToLastLayer ? null : ownScene) ?? experience?.currentScene ?? ownScene;
    if (!experience || !scene) {
      return null;
    }
    let current: KorvelElement | null = element;
    while (current && current !== experience) {
      const parent: KorvelElement | null = current.parent;
      if (parent === scene || (parent === experience && !fallbackToLastLayer)) {
        return current;
      }
      current = parent;
    }
    return current && fallbackToLastLayer ? topLayerOf(scene) : null;
  }

  static getSceneOfElement(
    element: KorvelElement,
    sceneClass: Class | undefined = Factory.getConstructorByName('Scene'),
  ): KorvelElement | null {
    let current: KorvelElement | null = element;
    while (current && current.constructor !== sceneClass) {
      current = current.parent;
    }
    return current;
  }
}

/** All at once: a frame in between would load the first items while they belong to no scene. */
function createClone<T extends KorvelElement>(element: T): T {
  const configuration = CloneUtils.copyPlainData(element.configuration) as ElementConfiguration;
  configuration.korvelId = IdentifiableService.generateIdentifier();
  const items = isCollection(element) ? element.sources.filter((source) => isElement(source)) : [];
  const clones: KorvelElement[] = [];
  try {
    for (const item of items) {
      clones.push(createClone(item));
    }
    return ElementManager.createElement<T>(configuration, clones);
  } catch (failure) {
    for (const clone of clones) {
      ElementManager.deleteElement(clone);
    }
    throw failure;
  }
}

function topLayerOf(scene: KorvelElement): KorvelElement | null {
  const last = isCollection(scene) ? scene.sources.at(-1) : undefined;
  return isElement(last) ? last : null;
}

function addToExperience(experience: ExperienceElement, children: readonly KorvelElement[]): void {
  for (const child of children) {
    const type = child.configuration?.type;
    if (type === 'Scene') {
      experience.scenes.push(child);
    } else if (type === 'Layer') {
      const { layerType } = child as { layerType?: string };
      if (layerType === 'experienceBackground') {
        experience.backgroundLayers.push(child);
      } else if (layerType === 'experienceForeground') {
        experience.foregroundLayers.push(child);
      }
    }
  }
}
