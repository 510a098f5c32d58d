import type { TransitionConfiguration } from '../../core/animation/transition-configuration';
import { isElement } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { Factory } from '../../core/declaration/factory';
import type { ElementConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { isPresent } from '../../core/utils/is-present';
import { DeserializationStrategy } from '../collections/deserialization-strategy';
import { isCollection } from '../collections/is-collection';
import { Layer } from '../containers/layer';
import { VisualAssetContainer } from '../containers/visual-asset-container';
import type { ElementContainer } from '../element/element-container';
import { KorvelElement } from '../element/korvel-element';
import { ExperienceContainer } from './experience-container';
import type { Scene } from './scene';
import { loadSceneFile, sceneFileOf } from './scene-files';
import { TransitionAnimator } from './transition-animator';
import { ETransitionType } from './transition-plans';
import { InputFocus } from './virtual-keyboard';

/** What a scene change does to the history. */
export enum ESceneNavigationDirection {
  Default = 0,
  Forward = 1,
  Backward = 2,
}

export type Transition = TransitionConfiguration | null;

/** A sign turns its scenes for months, and nobody goes back that far. */
const historyLength = 1000;

/** Holds the scenes with the layers around them, and carries out every scene change. */
export abstract class SceneHolder extends KorvelElement {
  static override readonly className: string = 'SceneHolder';

  abstract currentScene?: Scene | null;
  /** The size for which the scenes are designed. */
  abstract width: number;
  abstract height: number;

  scenes: Scene[] = [];
  /** Where each scene has a file of its own: all of them in their order, loaded or not. */
  sceneFiles: readonly string[] = [];
  backgroundLayers: KorvelElement[] = [];
  foregroundLayers: KorvelElement[] = [];
  /** The layers that the current scene does not hide. */
  currentBackgroundLayers: KorvelElement[] = [];
  currentForegroundLayers: KorvelElement[] = [];
  /** The history, by the scenes' names; the nearest comes last. */
  previousScenes: string[] = [];
  nextScenes: string[] = [];
  showBlackFadeMask = false;
  /** Whether a scene change is under way; no other begins meanwhile. */
  _isAnimating = false;

  protected readonly inputFocus = new InputFocus();

  /** Counts the scenes that are not loaded yet too. */
  get currentSceneIndex(): number {
    return this.currentScene ? this.#sceneEntries.indexOf(this.currentScene) : -1;
  }

  protected get lastSceneIndex(): number {
    return this.#sceneEntries.length - 1;
  }

  setContainerToItem(child: KorvelElement): void {
    child.parent = this;
    child.container ??= Factory.createFromConstructor<ElementContainer>(
      child instanceof Layer ? VisualAssetContainer : ExperienceContainer,
    );
    child.setInheritedBindingContext(this.bindingContext);
  }

  /** A scene that was loaded from its file takes its place among the others. */
  addScene(scene: Scene): void {
    const positionOf = ({ name }: Scene) => this.#indexOfFile(name);
    this.scenes = [...this.scenes, scene].sort((one, other) => positionOf(one) - positionOf(other));
    this.setContainerToItem(scene);
  }

  goToSceneName(name: string, direction: ESceneNavigationDirection, transition?: Transition): void {
    const scene = this.scenes.find((candidate) => candidate.name === name);
    this.#goTo(scene ?? this.#sceneEntries[this.#indexOfFile(name)], direction, transition);
  }

  goToSceneIndex(
    index: number,
    direction: ESceneNavigationDirection,
    transition?: Transition,
  ): void {
    this.#goTo(this.#sceneEntries[index], direction, transition);
  }

  /** Gives a scene its content: all of it, or nothing when that fails. */
  buildScene(scene: Scene, record = scene.configuration): void {
    if (record) {
      const root = this.sceneFiles.length > 0 ? record : (this.configuration ?? record);
      DeserializationStrategy.deserializeChildren(scene, record, root);
    }
  }

  /** The timers of the new content wait until the scene is declared ready again. */
  reloadCurrentScene(configuration: ElementConfiguration | null): void {
    const scene = this.currentScene;
    if (!scene) {
      return;
    }
    this.inputFocus.blur();
    this.inputFocus.hideKeyboard(true);
    scene.unload();
    this.buildScene(scene, configuration);
    resetAllProperties(scene);
    scene.isReadyForBehaviorInit = false;
  }

  /** During a transition the layers of both scenes are drawn, so that each can move with its scene. */
  refreshExperienceLayers(): void {
    if (this.currentScene) {
      const displayed = [
        this.currentScene,
        ...this.scenes.filter(({ isAnimating }) => isAnimating),
      ];
      const isShown = ({ korvelId }: KorvelElement) =>
        displayed.some(({ excludedLayerIds }) => !excludedLayerIds.includes(korvelId));
      this.currentBackgroundLayers = this.backgroundLayers.filter(isShown);
      this.currentForegroundLayers = this.foregroundLayers.filter(isShown);
      RenderEngine.askComponentUpdate(this);
    }
  }

  getExcludedLayersListForScene({ excludedLayerIds }: Scene): KorvelElement[] {
    const layers = [...this.backgroundLayers, ...this.foregroundLayers];
    return excludedLayerIds
      .map((identifier) => layers.find(({ korvelId }) => korvelId === identifier))
      .filter(isPresent);
  }

  /** A layer that only one of the two scenes shows moves with that scene. */
  getAllAnimationSources(
    leaving: Scene,
    entering: Scene,
  ): { leaving: ElementContainer[]; entering: ElementContainer[] } {
    return {
      leaving: this.#containersMovingWith(leaving, entering),
      entering: this.#containersMovingWith(entering, leaving),
    };
  }

  protected giveDesignSize(scene: Scene): void {
    scene.width = this.width;
    scene.height = this.height;
  }

  /** All scenes in their order; the name of its file stands for one that is not loaded yet. */
  get #sceneEntries(): readonly (Scene | string | undefined)[] {
    return this.sceneFiles.length > 0
      ? this.sceneFiles.map((file) => this.#findSceneOfFile(file) ?? file)
      : this.scenes;
  }

  #indexOfFile(sceneName: string): number {
    return this.sceneFiles.findIndex((file) => file.toLowerCase() === sceneFileOf(sceneName));
  }

  #findSceneOfFile(file: string): Scene | undefined {
    return this.scenes.find(({ name }) => sceneFileOf(name) === file.toLowerCase());
  }

  /** Only a file is waited for: of two navigations in a row, the second starts where the first has led. */
  #goTo(
    entry: Scene | string | undefined,
    direction: ESceneNavigationDirection,
    transition?: Transition,
  ): void {
    if (!entry || this._isAnimating) {
      return;
    }
    if (typeof entry === 'string') {
      loadSceneFile(entry, this)
        .then(() => this.#goTo(this.#findSceneOfFile(entry), direction, transition))
        .catch((failure: unknown) => logUnbuiltScene(entry, failure));
    } else {
      this.#changeScene(entry, direction, transition);
    }
  }

  #changeScene(
    entering: Scene,
    direction: ESceneNavigationDirection,
    transition?: Transition,
  ): void {
    this.inputFocus.hideKeyboard(true);
    const leaving = this.currentScene;
    if (entering === leaving) {
      return;
    }
    // The visitor stays where she is when the content can't be built, so nothing is told before.
    const isBuilt = entering.sources.length > 0;
    if (!isBuilt && !this.#tryToBuild(entering)) {
      return;
    }
    if (leaving) {
      leaving.raiseIsBeingLeft();
      this.#remember(leaving, direction);
    }
    if (isBuilt && entering.enteringSceneBehavior === 'resetAllElementProperties') {
      resetAllProperties(entering);
    }
    entering.raiseIsBeingEntered();
    if (transition && leaving) {
      this.#playTransition(leaving, entering, transition).catch(console.error);
    } else {
      this.#completeChange(leaving, entering);
    }
    this.giveDesignSize(entering);
  }

  #tryToBuild(scene: Scene): boolean {
    try {
      this.buildScene(scene);
      return true;
    } catch (failure) {
      logUnbuiltScene(scene.name, failure);
      return false;
    }
  }

  #remember({ name }: Scene, direction: ESceneNavigationDirection): void {
    if (direction === ESceneNavigationDirection.Backward) {
      this.nextScenes.push(name);
      return;
    }
    this.previousScenes.push(name);
    if (this.previousScenes.length > historyLength) {
      this.previousScenes.shift();
    }
    if (direction !== ESceneNavigationDirection.Forward) {
      this.nextScenes = [];
    }
  }

  async #playTransition(
    leaving: Scene,
    entering: Scene,
    transition: TransitionConfiguration,
  ): Promise<void> {
    this._isAnimating = true;
    entering.isAnimating = true;
    this.showBlackFadeMask = transition.name === ETransitionType.BlackFade;
    this.refreshExperienceLayers();
    try {
      const containers = this.getAllAnimationSources(leaving, entering);
      await TransitionAnimator.animateTransition(
        containers.leaving,
        containers.entering,
        transition,
      );
    } finally {
      this._isAnimating = false;
      entering.isAnimating = false;
      this.showBlackFadeMask = false;
    }
    if (this.state !== EElementState.Disposed) {
      this.#completeChange(leaving, entering);
    }
  }

  #completeChange(leaving: Scene | null | undefined, entering: Scene): void {
    if (leaving?.leavingSceneBehavior === 'unloadAll') {
      leaving.unload();
    }
    this.currentScene = entering;
    ExperienceService.getInstance().currentSceneName = entering.name;
    if (leaving) {
      leaving.isReadyForBehaviorInit = false;
      leaving.raiseHasBeenLeft();
    }
    entering.isReadyForBehaviorInit = true;
    entering.raiseHasBeenEntered();
    RenderEngine.askComponentUpdate(this);
  }

  /** From the back to the front. */
  #containersMovingWith(scene: Scene, other: Scene): ElementContainer[] {
    const layers = this.getExcludedLayersListForScene(other).filter(
      ({ korvelId }) => !scene.excludedLayerIds.includes(korvelId),
    );
    const below = layers.filter((layer) => this.backgroundLayers.includes(layer));
    const above = layers.filter((layer) => !below.includes(layer));
    return [...below, scene, ...above].map(({ container }) => container).filter(isPresent);
  }
}

/** Brings the configured plain values back. Bindings, and what no configuration names, stay. */
function resetAllProperties(element: KorvelElement): void {
  element.applyConfiguration(undefined, true);
  if (isCollection(element)) {
    for (const source of element.sources) {
      if (isElement(source)) {
        resetAllProperties(source);
      }
    }
  }
}

function logUnbuiltScene(name: string, failure: unknown): void {
  LoggerService.error('player', `Fail to build the scene '${name}'.`, failure);
}
