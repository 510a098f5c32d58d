import { EElementState } from '../../core/declaration/element-state';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import type { ElementContainer } from '../../runtime/element/element-container';
import { ElementManager } from '../../runtime/element/element-manager';
import type { KorvelElement } from '../../runtime/element/korvel-element';

/** An element that is the displayed scene, or not. */
interface Scene extends KorvelElement {
  isReadyForBehaviorInit: boolean;
}

/**
 * Tells whoever works for a container when the visitor can see it: its element is loaded, its scene is
 * the current one, and it is shown. What lies outside of the scenes needs no scene.
 */
export class ContainerPresence {
  private readonly owner: KorvelElement | null;
  private scene: Scene | null = null;
  private hasBegun = false;
  private wasSceneLeft = false;

  /**
   * `onBegun` is called once, when the element is loaded and its scene is the current one for the first
   * time. From then on `onChanged` hears whether the scene is current when that changes, and whether the
   * container is shown when that changes in the current scene.
   */
  constructor(
    private readonly container: ElementContainer,
    private readonly onBegun: () => void,
    private readonly onChanged: (isPresent: boolean) => void,
  ) {
    this.owner = container.parent;
  }

  get isPresent(): boolean {
    const isShown = !this.isShown || this.isShown.resultingValue;
    return this.hasBegun && this.isInCurrentScene && isShown;
  }

  follow(): void {
    if (this.owner && this.owner.state !== EElementState.Loaded) {
      this.owner.subscribeToElementStateChanged(EElementState.Loaded, this.onLoaded);
    } else {
      this.onLoaded();
    }
  }

  dispose(): void {
    this.owner?.unsubscribeFromElementStateChanged(EElementState.Loaded, this.onLoaded);
    this.scene?.unsubscribeFromPropertyChanged('isReadyForBehaviorInit', this.onSceneChanged);
    this.isShown?.unsubscribeFromResultingValueChanged(this.onShownChanged);
    this.hasBegun = false;
  }

  private get isInCurrentScene(): boolean {
    return !this.scene || this.scene.isReadyForBehaviorInit;
  }

  /** Absent while the container has no element. */
  private get isShown(): PropagatingProperty<boolean> | undefined {
    return this.container.isShown;
  }

  private readonly onLoaded = () => {
    this.owner?.unsubscribeFromElementStateChanged(EElementState.Loaded, this.onLoaded);
    this.scene = this.owner && (ElementManager.getSceneOfElement(this.owner) as Scene | null);
    this.scene?.subscribeToPropertyChanged('isReadyForBehaviorInit', this.onSceneChanged);
    if (this.isInCurrentScene) {
      this.begin();
    }
  };

  private readonly onSceneChanged = (isCurrent: boolean) => {
    if (this.hasBegun) {
      // News of the first entry can come after the element has loaded; it is no return to the scene.
      this.onChanged(this.wasSceneLeft ? isCurrent : this.isPresent);
      this.wasSceneLeft = !isCurrent;
    } else if (isCurrent) {
      this.begin();
    }
  };

  private readonly onShownChanged = (isShown: boolean) => {
    if (!isShown || this.isInCurrentScene) {
      this.onChanged(isShown);
    }
  };

  private begin(): void {
    this.hasBegun = true;
    this.isShown?.subscribeToResultingValueChanged(this.onShownChanged);
    this.onBegun();
  }
}
