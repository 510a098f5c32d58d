/*
 * Holds the layers of one screen and lets actions reload it, show or hide its items, and put
 * snapshots into it as images. The scene compares itself with `parent.currentScene` to tell
 * whether it is displayed, and leaves building and reloading to that parent. A snapshot makes a
 * round trip: `initialize` registers a trigger, `takeSnapshot` picks the area to picture, and the
 * trigger's action leads back to `createImageAsset`. The experience layers to hide are looked up
 * asynchronously once a configuration is applied, so their identifiers can arrive later than the
 * rest.
 */
import { BackgroundOutlineBehavior } from '../../behaviors/appearance/background-outline-behavior';
import { CollectionBehavior } from '../../behaviors/collections/collection-behavior';
import { FillBehavior } from '../../behaviors/appearance/fill-behavior';
import { GestureDetectedBehavior } from '../../behaviors/input/gesture-detected-behavior';
import { InputControlBehavior } from '../../behaviors/text/input-control-behavior';
import { KeyboardTriggerBehavior } from '../../behaviors/input/keyboard-trigger-behavior';
import { TapBehavior } from '../../behaviors/input/tap-behavior';
import { VisualEffectsBehavior } from '../../behaviors/appearance/visual-effects-behavior';
import {
  type AnimationConfiguration,
  AnimationParameter,
  AnimationTypeParameter,
} from '../../core/animation/animation-configuration';
import type { VisibilityAnimationType } from '../../core/animation/enumerations';
import { BindingService } from '../../core/binding/binding-service';
import { Action } from '../../core/declaration/action';
import { Collection } from '../../core/declaration/asset';
import { isElement } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { Factory } from '../../core/declaration/factory';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementConfiguration, SceneConfiguration } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { isCollection } from '../collections/is-collection';
import { KorvelCollection } from '../collections/korvel-collection';
import { VisualAssetContainer } from '../containers/visual-asset-container';
import { ElementManager } from '../element/element-manager';
import { defineInitialValues } from '../element/initial-values';
import { KorvelElement } from '../element/korvel-element';
import { findComponentResolver } from './component-resolver';
import type { SceneHolder } from './scene-holder';
import { createSnapshotTrigger, describeSnapshotImage } from './snapshot-image';

/**
 * Shared by `hideAsset` and `showAsset`, so that both describe their first argument alike.
 */
const AssetNameParameter = Parameter({
  name: 'assetName',
  displayName: 'Asset name',
  description: 'Asset name',
  type: String,
});

/**
 * The default of 0 repeats the one in the signature of `createImageAsset`; change the two
 * together.
 */
function NumberParameter(name: string, displayName: string): ParameterDecorator {
  return Parameter({ name, displayName, type: Number, defaultValue: 0 });
}

/**
 * Merges with the class of the same name and gives it the members of its behaviors for the type
 * checker. TypeScript doesn't compare this list with `behaviors` in the decorator below, so a
 * behavior has to be added to or removed from both.
 */
export interface Scene
  extends
    CollectionBehavior,
    BackgroundOutlineBehavior,
    FillBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    KeyboardTriggerBehavior,
    InputControlBehavior,
    VisualEffectsBehavior {}

/** One screen of an experience. Its items are layers. */
@Collection({
  name: 'Scene',
  container: VisualAssetContainer,
  behaviors: [
    CollectionBehavior,
    BackgroundOutlineBehavior,
    FillBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    KeyboardTriggerBehavior,
    InputControlBehavior,
    VisualEffectsBehavior,
  ],
})
export class Scene extends KorvelCollection {
  static override readonly className: string = 'Scene';

  /**
   * `declare` narrows the inherited type without creating a field; a real field could overwrite
   * the inherited value with undefined during construction.
   */
  declare parent: SceneHolder | null;

  @Property({ displayName: 'Height', description: 'Height', defaultValue: 1080 }) height!: number;
  @Property({ displayName: 'Width', description: 'Width', defaultValue: 1920 }) width!: number;

  /** With any other value than its default, nothing is reset. */
  @Property({
    displayName: 'Entering Scene Behavior',
    description: 'Indicate if the element properties are reset when enter in scene',
    defaultValue: 'resetAllElementProperties',
  })
  enteringSceneBehavior!: string;

  /**
   * `unload` empties the scene whatever this value is, so a caller that wants to respect it has to
   * check it first.
   */
  @Property({
    displayName: 'Leaving Scene Behavior',
    description: 'Indicate if the element are unloaded when leave scene',
    defaultValue: 'keepAll',
  })
  leavingSceneBehavior!: 'keepAll' | 'unloadAll';

  @Property({
    displayName: 'Use experience keyboard style',
    description:
      'Indicates if the keyboard style defined on the experience is used for this scene too',
    type: Boolean,
    defaultValue: true,
  })
  useExperienceKeyboardStyle!: boolean;

  /**
   * The condition in `createSnapshotTrigger` names this property inside a string, which a rename
   * here wouldn't reach.
   */
  @Property({
    displayName: 'Create an item when a snapshot is taken',
    description: 'Indicates if the scene will create an asset when a snapshot is taken',
    type: Boolean,
    defaultValue: true,
  })
  createAssetOnSnapshotTaken!: boolean;

  /** Whether this is the displayed scene: the timers of its content run meanwhile. */
  @InternalProperty() isReadyForBehaviorInit!: boolean;
  /** Whether a transition is bringing the scene in. */
  isAnimating = false;
  /** The experience's layers that this scene hides, by the identifiers of the elements. */
  excludedLayerIds: (number | undefined)[] = [];

  /**
   * The base class comes first, because `createSnapshotTrigger` reads the scene's configuration
   * and identifier at once, while it builds the record.
   */
  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this._requestedStartIndex = 0;
    this._requestedItemsCount = -1;
    // Builds a new array, which keeps the triggers that are already there and leaves the former
    // array untouched; a missing one counts as empty.
    this.internalTriggers = [...(this.internalTriggers ?? []), createSnapshotTrigger(this)];
  }

  /**
   * Called without arguments, it applies the present configuration again. The method returns
   * before the hidden layers are known. An empty list of excluded layers passes the check too, and
   * so clears the identifiers.
   */
  override applyConfiguration(
    configuration: SceneConfiguration | null = this.configuration,
    skipBindings = false,
    skipProperties = false,
  ): void {
    super.applyConfiguration(configuration, skipBindings, skipProperties);
    if (configuration?.excludedExperienceLayers) {
      // Nobody awaits this promise, so a failure has to be caught here or it would become an
      // unhandled rejection.
      this.#excludeLayers(configuration.excludedExperienceLayers).catch((failure: unknown) => {
        LoggerService.warn('player', `Fail to find the layers that '${this.name}' hides.`, failure);
      });
    }
  }

  @Trigger({
    name: 'Entering',
    displayName: 'Is being entered',
    description: 'Raised when navigation action is initiated.',
    raisedBeforeLoad: true,
  })
  raiseIsBeingEntered(): void {}

  @Trigger({
    name: 'Entered',
    displayName: 'Has been entered',
    description: 'Raised when navigation action is completed.',
    raisedBeforeLoad: true,
  })
  raiseHasBeenEntered(): void {}

  @Trigger({
    name: 'Leaving',
    displayName: 'Is being left',
    description: 'Raised when navigation action is initiated.',
  })
  raiseIsBeingLeft(): void {}

  @Trigger({
    name: 'Left',
    displayName: 'Has been left',
    description: 'Raised when navigation action is completed.',
  })
  raiseHasBeenLeft(): void {}

  /**
   * Distinguishes three cases. The displayed scene is handed to the parent for reloading. A scene
   * out of sight that has content drops its old layers before the parent builds new ones, so the
   * two sets never stand side by side. Without a parent or without content nothing happens, since
   * an empty scene is built at its next visit anyway.
   */
  @Action({ displayName: 'Reload', description: 'Reload the scene.' })
  reload(): void {
    if (this.parent?.currentScene === this) {
      this.parent.reloadCurrentScene(this.configuration);
      // Only this branch sets the flag, because the timers of a scene that is rebuilt out of sight
      // must not run.
      this.isReadyForBehaviorInit = true;
    } else if (this.parent && this.sources.length > 0) {
      this.unload();
      this.parent.buildScene(this);
    }
  }

  /** Removes the content. The next visit builds it again. */
  unload(): void {
    // Loops over a copy, since removing sources from the list being walked through could make the
    // loop skip some.
    for (const source of [...this.sources]) {
      this.removeSource(source);
    }
  }

  @Action({
    displayName: 'Hide Asset',
    description: 'Hide an asset identified using its Name property.',
  })
  async hideAsset(
    @AssetNameParameter assetName: string,
    @AnimationTypeParameter animationType?: VisibilityAnimationType,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    // An unknown name, or an item whose container has no `hide`, ends here quietly. Otherwise the
    // action is complete only when `hide` is.
    await this.#findContainer(assetName)?.hide?.(false, animationType, configuration);
  }

  @Action({
    displayName: 'Show Asset',
    description: 'Show an asset identified using its Name property.',
  })
  showAsset(
    @AssetNameParameter assetName: string,
    @AnimationTypeParameter animationType?: VisibilityAnimationType,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): void {
    // Unlike `hideAsset`, this doesn't wait for what `show` starts, so the action ends at once.
    this.#findContainer(assetName)?.show?.(false, animationType, configuration);
  }

  @Action({
    displayName: 'Create Image Asset',
    description:
      'Create an image asset located at a specified URI and open it at a given position and orientation.',
  })
  async createImageAsset(
    @Parameter({ name: 'uri', displayName: 'URI', type: String }) uri: string,
    @NumberParameter('x', 'X') x = 0,
    @NumberParameter('y', 'Y') y = 0,
    @NumberParameter('orientation', 'Orientation') orientation = 0,
    @NumberParameter('width', 'Width') width = 0,
    @NumberParameter('height', 'height') height = 0,
    @Parameter({ name: 'element', displayName: 'Element source', type: KorvelElement })
    element?: KorvelElement | null,
  ): Promise<void> {
    // Only the types that the experience is made of have been loaded.
    if (!Factory.getConstructorByName('Image')) {
      // The import takes time, during which the scene may lose its parent or the layer may be
      // disposed. That is why the layer is looked up, and both are checked, only afterwards.
      await findComponentResolver()?.importComponentForType('Image');
    }
    // The image goes to the layer of the element that was pictured, or to the scene's own lookup
    // result when no element is given.
    const layer = ElementManager.getLayerOfElement(element ?? this, true);
    if (this.parent && isCollection(layer) && layer.state !== EElementState.Disposed) {
      const box = { x, y, orientation, width, height };
      const image = ElementManager.createElement(
        describeSnapshotImage(this.name, uri, box, this.parent),
      );
      // Set before `addSource`, so that the layer receives an image that is already detached.
      image.detached = true;
      layer.addSource(image);
    }
  }

  /** The picture shows the experience's background and layers too. */
  override takeSnapshot(): void | Promise<void> {
    // Relies on the experience's markup: the area is the first child of the first child of its
    // component. Another wrapper there would make this pick the wrong element. If nothing is
    // found, the scene's own component stays in use.
    const area = this.parent?.snapshotableComponent?.firstElementChild?.firstElementChild;
    if (area instanceof HTMLElement) {
      this.snapshotableComponent = area;
    }
    return super.takeSnapshot();
  }

  /** The items of some collections can't be shown or hidden. */
  #findContainer(assetName: string): Partial<VisualAssetContainer> | null | undefined {
    return this.findItemByName(assetName)?.container;
  }

  async #excludeLayers(entries: readonly { layerRef?: unknown }[]): Promise<void> {
    // A reference is either a binding to evaluate or the layer itself. If one evaluation fails,
    // the whole lookup does, and `excludedLayerIds` keeps its former content.
    const layers = await Promise.all(
      entries.map(({ layerRef }) =>
        BindingService.isBinding(layerRef) ? BindingService.evaluateBinding(layerRef) : layerRef,
      ),
    );
    // References that led to something other than an element are dropped here.
    this.excludedLayerIds = layers.filter(isElement).map(({ korvelId }) => korvelId);
    // The displayed scene may already show layers that it should hide, so the parent has to
    // refresh them. For another scene the identifiers just wait.
    if (this.parent?.currentScene === this) {
      this.parent.refreshExperienceLayers();
    }
  }
}

// The field is declared with `!` and has no initializer, so its first value comes from here.
defineInitialValues(Scene, { isReadyForBehaviorInit: false });
