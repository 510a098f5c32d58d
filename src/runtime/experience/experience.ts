/*
 * Implements the root element of the tree: it owns the scenes, the layers around them, the
 * interface assets and the on-screen keyboard's layer, and turns actions, keys and outside
 * requests into scene changes. The startup index must be known before initializeChildren enters
 * the first scene. The navigation actions end in the inherited goToSceneName and goToSceneIndex,
 * and currentScene drives the scene name and the refresh of the layers. Identity, scene name and
 * files live in services shared by the page, so only the newest experience clears them on
 * disposal.
 */
import { BackgroundOutlineBehavior } from '../../behaviors/appearance/background-outline-behavior';
import { FillBehavior } from '../../behaviors/appearance/fill-behavior';
import { GestureDetectedBehavior } from '../../behaviors/input/gesture-detected-behavior';
import { InputControlBehavior } from '../../behaviors/text/input-control-behavior';
import { KeyboardTriggerBehavior } from '../../behaviors/input/keyboard-trigger-behavior';
import { TapBehavior } from '../../behaviors/input/tap-behavior';
import { VisualEffectsBehavior } from '../../behaviors/appearance/visual-effects-behavior';
import {
  type AnimationConfiguration,
  AnimationParameter,
} from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { TransitionConfiguration } from '../../core/animation/transition-configuration';
import { Action } from '../../core/declaration/action';
import { Collection } from '../../core/declaration/asset';
import { Computor } from '../../core/declaration/computor';
import { EElementState } from '../../core/declaration/element-state';
import { Factory } from '../../core/declaration/factory';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import type {
  ElementConfiguration,
  ExperienceConfiguration,
  StyleConfiguration,
} from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import {
  NavigationDirection,
  SceneNavigationRequests,
} from '../../core/experience/scene-navigation-requests';
import { ListenerList } from '../../core/observation/listener-list';
import { ObservableArray } from '../../core/observation/observable-array';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { ResourceService } from '../../core/resources/resource-service';
import { isPresent } from '../../core/utils/is-present';
import type { ValueType } from '../../core/values/value-type';
import { indexOfStartupScene } from '../collections/deserialization-strategy';
import { ElementManager } from '../element/element-manager';
import type { ExperienceElement } from '../element/experience-element';
import { defineInitialValues } from '../element/initial-values';
import type { KorvelElement } from '../element/korvel-element';
import { callUrl, requestProtocols } from './call-url';
import { ExperienceContainer } from './experience-container';
import { createNavigationTriggers, isTyping } from './keyboard-navigation';
import { Scene } from './scene';
import { ESceneNavigationDirection, SceneHolder, type Transition } from './scene-holder';
import { smoothAnimation } from './smooth-animation';
import { EKeyboardRequest, findVirtualKeyboard, type KeyboardRequestor } from './virtual-keyboard';

/**
 * The values are also the keys of listsByKind, which leads from a kind to its list.
 */
export enum EExperienceLayerKind {
  Scn = 'Scene',
  Bkg = 'BackgroundLayer',
  Frg = 'ForegroundLayer',
}

export const defaultStartupScene = 'Scene 1';

/**
 * The order of the entries is the order in which #deleteChildren empties the lists: background,
 * foreground, then scenes.
 */
const listsByKind = {
  [EExperienceLayerKind.Bkg]: 'backgroundLayers',
  [EExperienceLayerKind.Frg]: 'foregroundLayers',
  [EExperienceLayerKind.Scn]: 'scenes',
} as const;

const TransitionParameter = Parameter({
  name: 'transition',
  displayName: 'Transition',
  description: 'Animation transition',
  type: TransitionConfiguration,
});

function PlainParameter(name: string, text: string, type: ValueType): ParameterDecorator {
  return Parameter({ name, displayName: text, description: text, type });
}

/** The one that the page's services work for. An earlier one may be disposed after it has started. */
let newestExperience: Experience | null = null;

/**
 * Merges with the class of the same name, so that the type checker knows the members the behaviors
 * bring. At run time the behaviors list of the decorator is what counts, so the two must name the
 * same behaviors.
 */
export interface Experience
  extends
    BackgroundOutlineBehavior,
    FillBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    InputControlBehavior,
    KeyboardTriggerBehavior,
    VisualEffectsBehavior {}

/** The root of the element tree. */
@Collection({
  name: 'Experience',
  container: ExperienceContainer,
  behaviors: [
    BackgroundOutlineBehavior,
    FillBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    InputControlBehavior,
    KeyboardTriggerBehavior,
    VisualEffectsBehavior,
  ],
})
export class Experience extends SceneHolder implements ExperienceElement {
  static override readonly className: string = 'Experience';
  static readonly PROTOCOLS = requestProtocols;

  @Property({
    displayName: 'Current scene',
    description: 'Current scene',
    type: Scene,
    readOnly: true,
  })
  currentScene?: Scene | null;

  @Property({
    displayName: 'Current scene name',
    description: 'Name of the current scene',
    type: String,
    readOnly: true,
  })
  currentSceneName?: string;

  /**
   * initializeChildren doesn't read this name: it goes by startupSceneIndex, which
   * applyConfiguration works out from the configuration.
   */
  @Property({
    displayName: 'Startup Scene',
    description: 'Startup Scene',
    type: String,
    defaultValue: defaultStartupScene,
  })
  startupScene!: string;

  /**
   * Holds the flag for keyboardNavigation. Writes should go through that setter, because it also
   * rebuilds the key triggers.
   */
  @Property({
    displayName: 'Navigate using arrow keys',
    description: 'Navigate using arrow keys',
    type: Boolean,
  })
  _keyboardNavigation?: boolean;

  @Property({ displayName: 'Width', description: 'Width', type: Number, defaultValue: 1920 })
  width!: number;

  @Property({ displayName: 'Height', description: 'Height', type: Number, defaultValue: 1080 })
  height!: number;

  /** The layout of the on-screen keyboard. */
  @Property({ displayName: 'Keyboard language', type: String, defaultValue: 'Local' })
  keyboardLanguage!: string;

  /** Degrees by which the whole screen is turned. */
  @InternalProperty() orientation!: number;
  /** The CSS transform. */
  @InternalProperty({ affectRendering: true }) transform!: string;

  /**
   * These get the experience as their parent but no container, and they are in none of the lists
   * of listsByKind, so #deleteChildren deletes them separately.
   */
  readonly interfaceAssets = new ObservableArray<KorvelElement>();
  startupSceneIndex = 0;
  /** Set by the on-screen keyboard, on players that need one. */
  virtualKeyboardLayer: KorvelElement | null = null;
  lastModificationDate?: Date;
  style?: StyleConfiguration;

  #experienceId: string | undefined;
  #creatorId: string | undefined;
  #targetOrientation = 0;
  readonly #exitRequestedListeners = new ListenerList<[]>();
  /**
   * The handlers are arrow functions kept in fields: dispose must hand over the very function that
   * initialize has registered, or the listener would stay.
   */
  readonly #onKeyDown = (event: KeyboardEvent) => {
    if (!isTyping()) {
      this.currentScene?.raiseKeyboardTrigger(event, true);
    }
  };
  readonly #onNavigationRequested = (direction: NavigationDirection) => {
    if (direction === NavigationDirection.Next) {
      this.goToNext();
    } else {
      this.goToPrevious();
    }
  };

  get experienceId(): string | undefined {
    return this.#experienceId;
  }

  /**
   * Besides keeping the id, it publishes id and name for the whole page, replacing those of an
   * earlier experience. The name is read at this moment, so it has to be set before.
   */
  set internalExperienceId(experienceId: string) {
    this.#experienceId = experienceId;
    const service = ExperienceService.getInstance();
    service.experienceId = experienceId;
    service.experienceName = this.name;
  }

  get creatorId(): string | undefined {
    return this.#creatorId;
  }

  set internalCreatorId(creatorId: string) {
    this.#creatorId = creatorId;
    ExperienceService.getInstance().creatorId = creatorId;
  }

  get keyboardNavigation(): boolean | undefined {
    return this._keyboardNavigation;
  }

  /**
   * The old key triggers are dropped before new ones are added, so setting true twice doesn't
   * leave two sets of them. The filter goes by the trigger's name alone: each internal KeyPressed
   * trigger goes, the others stay. The new ones are made with korvelId, which must be known by
   * then.
   */
  set keyboardNavigation(isEnabled: boolean | undefined) {
    this._keyboardNavigation = isEnabled;
    this.internalTriggers = [
      ...(this.internalTriggers ?? []).filter(({ trigger }) => trigger !== 'KeyPressed'),
      ...(this._keyboardNavigation ? createNavigationTriggers(this.korvelId) : []),
    ];
  }

  /**
   * Becoming the newest comes first: from then on, disposing an earlier experience leaves the
   * shared services alone. The keyboard service comes last, when the container exists. It may set
   * virtualKeyboardLayer, which initializeChildren reads later.
   */
  override initialize(configuration?: ElementConfiguration | null): void {
    // eslint-disable-next-line @typescript-eslint/no-this-alias -- it is remembered, not renamed
    newestExperience = this;
    window.addEventListener('keydown', this.#onKeyDown);
    SceneNavigationRequests.subscribeToSceneNavigationRequests(this.#onNavigationRequested);
    super.initialize(configuration);
    this.container ??= Factory.createFromConstructor(ExperienceContainer);
    findVirtualKeyboard()?.initService(this);
  }

  /**
   * An omitted configuration stands for the one that the element already has. An explicit null is
   * passed on as it is and leaves startupSceneIndex unchanged.
   */
  override applyConfiguration(
    configuration: ExperienceConfiguration | null = this.configuration,
    skipBindings = false,
    skipProperties = false,
  ): void {
    super.applyConfiguration(configuration, skipBindings, skipProperties);
    if (configuration) {
      this.startupSceneIndex = indexOfStartupScene(configuration);
    }
  }

  /** Called once, when scenes, layers and interface assets are in place. */
  initializeChildren(): void {
    // The check covers the whole list before a scene is entered, so a wrong entry stops the start
    // with an error that names it.
    for (const scene of this.scenes as KorvelElement[]) {
      if (!(scene instanceof Scene)) {
        throw new TypeError(`'${scene.name}' is listed among the scenes, but is none.`);
      }
      this.setContainerToItem(scene);
    }
    const layers = [...this.backgroundLayers, ...this.foregroundLayers, this.virtualKeyboardLayer];
    for (const layer of layers.filter(isPresent)) {
      this.setContainerToItem(layer);
    }
    this.interfaceAssets.forEach((interfaceAsset) => {
      interfaceAsset.parent = this;
    });
    // The first scene is entered without a navigation, so its name is published and both entering
    // events are raised here. Without scenes, at() gives undefined, and all of this is skipped.
    const first = this.scenes.at(this.startupSceneIndex);
    if (first) {
      this.currentScene = first;
      ExperienceService.getInstance().currentSceneName = first.name;
      first.isReadyForBehaviorInit = true;
      first.raiseIsBeingEntered();
      first.raiseHasBeenEntered();
      this.followCurrentScene();
      this.giveDesignSize(first);
    }
  }

  @Computor({ inputs: ['currentScene'] })
  followCurrentScene(): void {
    this.refreshExperienceLayers();
    this.currentSceneName = this.currentScene?.name;
  }

  /**
   * rotate animates the plain number, and this makes CSS of it: 90 becomes 'rotate(90deg)'.
   */
  @Computor({ inputs: ['orientation'] })
  computeTransform(orientation: number): void {
    this.transform = `rotate(${orientation}deg)`;
  }

  /**
   * Adds to the target and not to the current angle: a second flip that starts at, say, 70 degrees
   * ends at 360 and not at 250. The target isn't wrapped from 360 to 0, because the animation
   * would then turn the screen back instead of further.
   */
  @Action({ displayName: 'Flip screen', description: 'Rotate the screen by 180 degrees.' })
  rotate(@PlainParameter('duration', 'Duration', Number) duration: number): Promise<void> {
    this.#targetOrientation += 180;
    const members = { orientation: this.#targetOrientation };
    return AnimationService.animate(this, smoothAnimation(duration), members);
  }

  /**
   * This only tells the subscribers; nothing is disposed here.
   */
  @Action({ displayName: 'Exit', description: 'Close the Korvel experience.' })
  exit(): void {
    this.raiseExitRequestedEvent();
  }

  @Action({ displayName: 'Go to Scene' })
  goToScene(
    @Parameter({
      name: 'sceneName',
      displayName: 'Scene Name',
      description: 'Scene name',
      type: String,
    })
    sceneName: string,
    @TransitionParameter transition?: Transition,
  ): void {
    this.goToSceneName(sceneName, ESceneNavigationDirection.Default, transition);
  }

  /**
   * The range isn't checked here: on the last of three scenes this asks for index 3.
   */
  @Action({ displayName: 'Go to next' })
  goToNext(@TransitionParameter transition?: Transition): void {
    this.goToSceneIndex(this.currentSceneIndex + 1, ESceneNavigationDirection.Default, transition);
  }

  @Action({ displayName: 'Go to previous' })
  goToPrevious(@TransitionParameter transition?: Transition): void {
    this.goToSceneIndex(this.currentSceneIndex - 1, ESceneNavigationDirection.Default, transition);
  }

  @Action({ displayName: 'Go to first' })
  goToFirst(@TransitionParameter transition?: Transition): void {
    this.goToSceneIndex(0, ESceneNavigationDirection.Default, transition);
  }

  @Action({ displayName: 'Go to last' })
  goToLast(@TransitionParameter transition?: Transition): void {
    this.goToSceneIndex(this.lastSceneIndex, ESceneNavigationDirection.Default, transition);
  }

  /** Counts from 0. */
  @Action({ displayName: 'Go to index' })
  goToIndex(
    @PlainParameter('index', 'Index', Number) index: number,
    @TransitionParameter transition?: Transition,
  ): void {
    this.goToSceneIndex(index, ESceneNavigationDirection.Default, transition);
  }

  @Action({ displayName: 'Forward' })
  goToForward(@TransitionParameter transition?: Transition): void {
    this.#goThroughHistory(this.nextScenes, ESceneNavigationDirection.Forward, transition);
  }

  @Action({ displayName: 'Backward' })
  goToBackward(@TransitionParameter transition?: Transition): void {
    this.#goThroughHistory(this.previousScenes, ESceneNavigationDirection.Backward, transition);
  }

  @Action({ displayName: 'Change keyboard language', description: 'Change keyboard language.' })
  changeKeyboardLayout(@PlainParameter('layout', 'Layout', String) layout: string): void {
    this.keyboardLanguage = layout;
  }

  /**
   * Here and in the three actions below, "this asset" is the on-screen keyboard and not the
   * experience. Where no keyboard is found, they do nothing.
   */
  @Action({ displayName: 'Rotate by', description: 'Rotate this asset by a given angle.' })
  rotateKeyboardBy(
    @PlainParameter('orientation', 'Angle offset', Number) orientation: number,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): void {
    findVirtualKeyboard()?.rotateBy(orientation, configuration);
  }

  @Action({
    displayName: 'Rotate to',
    description: 'Rotate this asset to a specified orientation.',
  })
  rotateKeyboardTo(
    @PlainParameter('orientation', 'Angle', Number) orientation: number,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): void {
    findVirtualKeyboard()?.rotateTo(orientation, configuration);
  }

  @Action({ displayName: 'Move by', description: 'Move this asset by a given offset.' })
  translateKeyboardBy(
    @PlainParameter('x', 'X offset', Number) x: number,
    @PlainParameter('y', 'Y offset', Number) y: number,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): void {
    findVirtualKeyboard()?.translateBy(x, y, configuration);
  }

  @Action({ displayName: 'Move to', description: 'Move this asset to a specified location.' })
  translateKeyboardTo(
    @PlainParameter('x', 'X offset', Number) x: number,
    @PlainParameter('y', 'Y offset', Number) y: number,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): void {
    findVirtualKeyboard()?.translateTo(x, y, configuration);
  }

  /**
   * Takes inappbrowser commands as well as web addresses. The promise also resolves when the call
   * fails, so a caller can't tell success from failure by it.
   */
  @Action({ displayName: 'Call URL', description: 'Send a GET request to the specified URL.' })
  callURL(@PlainParameter('url', 'URL', String) url: string): Promise<void> {
    return callUrl(url, this);
  }

  /** The requests of all elements end here. */
  override requestToParents(request: EKeyboardRequest, args?: unknown): void {
    // A Show request must bring an object with the requestor: the cast checks nothing, and reading
    // from undefined would throw. Requests of other kinds are dropped.
    if (request === EKeyboardRequest.Show) {
      this.inputFocus.giveTo((args as { requestor: KeyboardRequestor }).requestor);
    } else if (request === EKeyboardRequest.Hide) {
      this.inputFocus.hideKeyboard();
    }
  }

  updateVirtualKeyboardScale(): void {
    findVirtualKeyboard()?.updateScale();
  }

  subscribeToExitRequested(listener: () => void): void {
    this.#exitRequestedListeners.add(listener);
  }

  unsubscribeFromExitRequested(listener: () => void): void {
    this.#exitRequestedListeners.removeAll(listener);
  }

  raiseExitRequestedEvent(): void {
    this.#exitRequestedListeners.deliver();
  }

  /** Takes a scene or a layer out of the experience and deletes it. */
  disposeItem(child: KorvelElement, kind: EExperienceLayerKind): void {
    // The membership test matters: for a child that isn't listed, indexOf gives -1, and splice(-1,
    // 1) would take out the last entry instead. Such a child is still deleted below.
    const list: KorvelElement[] = this[listsByKind[kind]];
    if (list.includes(child)) {
      list.splice(list.indexOf(child), 1);
    }
    // The child has left its list by now, so the refresh works on lists without it. Its deletion
    // comes last.
    this.refreshExperienceLayers();
    RenderEngine.askComponentUpdate(this);
    ElementManager.deleteElement(child);
  }

  override dispose(): void {
    if (this.state === EElementState.Disposed) {
      return;
    }
    window.removeEventListener('keydown', this.#onKeyDown);
    SceneNavigationRequests.unsubscribeFromSceneNavigationRequests(this.#onNavigationRequested);
    // Should deleting a child throw, super.dispose still runs and the error goes on to the caller.
    // The shared services are then not reset.
    try {
      this.#deleteChildren();
      if (newestExperience === this) {
        newestExperience = null;
        ExperienceService.getInstance().reset();
        findVirtualKeyboard()?.dispose();
        ResourceService.clear();
      }
    } finally {
      super.dispose();
    }
  }

  /**
   * Takes the last name off the list: with previousScenes ['A', 'B'], Backward goes to B and
   * leaves ['A']. During an animation nothing is popped, so the entry is kept for a later call. An
   * empty list gives undefined, and nothing happens.
   */
  #goThroughHistory(
    names: string[],
    direction: ESceneNavigationDirection,
    transition?: Transition,
  ): void {
    const name = this._isAnimating ? undefined : names.pop();
    if (isPresent(name)) {
      this.goToSceneName(name, direction, transition);
    }
  }

  #deleteChildren(): void {
    for (const kind of Object.keys(listsByKind) as EExperienceLayerKind[]) {
      // A copy is walked because disposeItem shortens the list. On the live list [A, B], removing
      // A would move B to index 0, the loop would go on to index 1 and end, and B would stay.
      for (const child of [...this[listsByKind[kind]]]) {
        this.disposeItem(child, kind);
      }
    }
    this.interfaceAssets.forEach(ElementManager.deleteElement);
    this.interfaceAssets.clearItems();
    ElementManager.deleteElement(this.virtualKeyboardLayer);
    this.virtualKeyboardLayer = null;
  }
}

// Both properties are declared without a value and get their first one here. The transform has to
// agree with what computeTransform gives for an orientation of 0.
defineInitialValues(Experience, { orientation: 0, transform: 'rotate(0deg)' });
