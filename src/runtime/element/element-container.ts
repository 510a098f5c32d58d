import {
  type AnimationConfiguration,
  AnimationParameter,
} from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { ElementPart } from '../../core/binding/element-part';
import { Action } from '../../core/declaration/action';
import { containerBrand } from '../../core/declaration/brands';
import { Computor } from '../../core/declaration/computor';
import { LifeCycleHookService } from '../../core/declaration/life-cycle-hook';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { ContainerContentRelations, CssUnits } from '../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { isPresent } from '../../core/utils/is-present';
import { applyConfiguredValue } from './configured-values';
import { defineInitialValues } from './initial-values';
import type { KorvelElement } from './korvel-element';
import { holdsValue, inheritValue } from './own-members';
import { defaultSize, readSize } from './sizes';

/** The strongest first. */
const relationsByPrecedence: readonly ContainerContentRelations[] = [
  ContainerContentRelations.ContainerExclusive,
  ContainerContentRelations.ContainerFocused,
  ContainerContentRelations.Balanced,
  ContainerContentRelations.ContentFocused,
];

/** The box in which an element sits: its place and size, whether it shows, and who takes the touches. */
export class ElementContainer extends ElementPart {
  static readonly className: string = 'ElementContainer';

  /** The element in the box. */
  parent: KorvelElement | null = null;

  @InternalProperty({ affectRendering: true }) top?: number;
  @InternalProperty({ affectRendering: true }) bottom?: number;
  @InternalProperty({ affectRendering: true }) left?: number;
  @InternalProperty({ affectRendering: true }) right?: number;
  topUnit = CssUnits.Pixel;
  bottomUnit = CssUnits.Pixel;
  leftUnit = CssUnits.Pixel;
  rightUnit = CssUnits.Pixel;
  /** Pixels around the box, where a configuration gives some. */
  margin?: number;
  @InternalProperty({ affectRendering: true }) zIndex?: number;

  @Property({
    displayName: 'Width',
    description: 'Width of the element.',
    type: Number,
    defaultValue: defaultSize,
    minValue: 0,
  })
  _width!: number;
  @Property({
    displayName: 'Height',
    description: 'Height of the element.',
    type: Number,
    defaultValue: defaultSize,
    minValue: 0,
  })
  _height!: number;
  widthUnit = CssUnits.Pixel;
  heightUnit = CssUnits.Pixel;
  /** The size in which the box is drawn. */
  @InternalProperty({ affectRendering: true }) appliedWidth!: number;
  @InternalProperty({ affectRendering: true }) appliedHeight!: number;

  @Property({
    displayName: 'Orientation',
    description: 'Orientation of the element.',
    type: Number,
    defaultValue: 0,
    propagatingMethod: (local: number, inherited: number) => (local + inherited) % 360,
  })
  orientation!: PropagatingProperty<number>;
  @InternalProperty({ affectRendering: true }) scale!: number;
  /** The CSS transform. */
  @InternalProperty({ affectRendering: true }) transform?: string;
  transformOrigin = 'center';
  /** The CSS position and transition. */
  position = '';
  transition = '';

  @Property({
    displayName: 'Opacity',
    description: 'Indicates the opacity of the asset.',
    type: Number,
    defaultValue: 1,
  })
  opacity!: number;
  /** The opacity in which the box is drawn, where it differs from the configured one. */
  @InternalProperty({ affectRendering: true }) appliedOpacity?: number;

  @Property({
    displayName: 'Visible',
    type: Boolean,
    defaultValue: true,
    propagatingMethod: (_local: boolean, inherited: boolean) => inherited,
  })
  isShown!: PropagatingProperty<boolean>;
  /** Keeps "Shown" and "Hidden" from being raised. */
  ignoreVisibilityTriggers = false;

  @Property({
    displayName: 'Is Visible to Interactivity',
    description: 'Boolean to allow manipulation of the element',
    type: Boolean,
    defaultValue: true,
    propagatingMethod: (local: boolean, inherited: boolean) => local && inherited,
  })
  isVisibleToInteractivity!: PropagatingProperty<boolean>;
  /** Whether touches go through the box to what lies behind it. */
  @InternalProperty() isTransparentToTouch!: boolean;
  /** The CSS pointer events. */
  @InternalProperty({ affectRendering: true }) pointerEvents!: 'auto' | 'none';

  /** Where the relation between container and content comes from: the collection above, and itself. */
  @InternalProperty() inheritedContainerContentRelation?: ContainerContentRelations;
  @InternalProperty() parentOverrideContainerContentRelation?: ContainerContentRelations | null;
  @InternalProperty() localContainerContentRelation!: ContainerContentRelations;
  @InternalProperty({ affectRendering: true })
  _containerContentRelation!: ContainerContentRelations;

  /** First values of the configuration's bindings that are still to come. */
  bindingPromises: Promise<unknown>[] = [];

  get width(): number {
    return this._width;
  }

  set width(given: number) {
    const width = readSize(given);
    if (isNewSize(width, this._width)) {
      this._width = width;
      this.computeAppliedWidth();
    }
  }

  get height(): number {
    return this._height;
  }

  set height(given: number) {
    const height = readSize(given);
    if (isNewSize(height, this._height)) {
      this._height = height;
      this.computeAppliedHeight();
    }
  }

  /** Who takes the gestures, after all that have a say were heard. */
  get containerContentRelation(): ContainerContentRelations {
    return this._containerContentRelation;
  }

  /** Applies the record's section of the container. */
  applyConfiguration(configuration: ElementConfiguration, skipBindings = false): void {
    this.bindingPromises = [];
    const values = configuration.container;
    if (!values) {
      return;
    }
    const holder = this.parent ?? this;
    for (const member of Object.keys(values)) {
      const firstValue = applyConfiguredValue(this, member, values[member], holder, skipBindings);
      if (firstValue) {
        this.bindingPromises.push(firstValue);
      }
    }
  }

  /** Containers that lay out their box otherwise replace these two. */
  computeAppliedWidth(): void {
    this.appliedWidth = this.width;
  }

  computeAppliedHeight(): void {
    this.appliedHeight = this.height;
  }

  /** The views of the containers around this one add their own rotation. */
  @Computor({ inputs: ['scale', 'orientation'] })
  computeTransform(scale: number, orientation: PropagatingProperty<number> | undefined): void {
    this.transform = `scale(${scale}) rotate(${orientation?.localValue ?? 0}deg)`;
  }

  @Computor({ inputs: ['isShown.resultingValue'] })
  computeVisibilityResultingValueChanged(visible: boolean | null | undefined): void {
    if (this.ignoreVisibilityTriggers || !isPresent(visible)) {
      return;
    }
    if (visible) {
      this.raiseAssetShown();
    } else {
      this.raiseAssetHidden();
    }
  }

  @Computor({
    inputs: [
      'isVisibleToInteractivity.resultingValue',
      'isTransparentToTouch',
      'isAllowScrollEnabled',
      'isFocused',
    ],
  })
  computeTouchTransparency(): void {
    // Absent until an element receives the container.
    const isInteractive =
      !this.isVisibleToInteractivity || this.isVisibleToInteractivity.resultingValue;
    this.pointerEvents = isInteractive && !this.isTransparentToTouch ? 'auto' : 'none';
  }

  @Computor({ inputs: ['type', '_pinState', 'isFocused'] })
  computeLocalContainerContentRelation(): void {
    const { isFocusable, isFocused }: ContainerWithBehaviors = this;
    this.localContainerContentRelation =
      isFocusable && !isFocused
        ? ContainerContentRelations.ContainerExclusive
        : ContainerContentRelations.ContentFocused;
  }

  /** The strongest wish counts; without any the relation stays. */
  @Computor({
    inputs: [
      'inheritedContainerContentRelation',
      'parentOverrideContainerContentRelation',
      'localContainerContentRelation',
    ],
  })
  computeContainerContentRelation(
    inherited: ContainerContentRelations | undefined,
    parentOverride: ContainerContentRelations | null | undefined,
    local: ContainerContentRelations | undefined,
  ): void {
    const wishes = [inherited, parentOverride, local];
    const relation = relationsByPrecedence.find((candidate) => wishes.includes(candidate));
    if (relation && relation !== this._containerContentRelation) {
      this._containerContentRelation = relation;
      this.notifyPropertyChanged('containerContentRelation', relation);
    }
  }

  @Trigger({
    name: 'Hidden',
    displayName: 'Is hidden',
    description: 'Raised when this asset has been hidden.',
  })
  raiseAssetHidden(): void {}

  @Trigger({
    name: 'Shown',
    displayName: 'Is shown',
    description: 'Raised when this asset has been shown.',
  })
  raiseAssetShown(): void {}

  /** Completes when the opacity is reached. */
  @Action({ displayName: 'Set opacity', description: 'Set opacity of this asset.' })
  async setOpacity(
    @Parameter({
      name: 'opacity',
      displayName: 'Opacity',
      description: 'The opacity to apply.',
      type: Number,
      minValue: 0,
    })
    opacity: number,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    if (!configuration) {
      AnimationService.deleteConflictingAnimations(this, { opacity });
      this.opacity = opacity;
      return;
    }
    try {
      await AnimationService.animate(this, configuration, { opacity });
    } catch (failure) {
      LoggerService.error('player', 'Fail to animate the opacity.', failure);
    }
  }

  @Action({
    displayName: 'Toggle isVisibleToInteractivity',
    description: 'Change isVisibleToInteractivity property',
  })
  toggleVisibleToInteractivity(): void {
    this.isVisibleToInteractivity.localValue = !this.isVisibleToInteractivity.localValue;
  }

  @Action({
    displayName: 'Enable isVisibleToInteractivity',
    description: 'Enable isVisibleToInteractivity property',
  })
  enableVisibleToInteractivity(): void {
    this.isVisibleToInteractivity.localValue = true;
  }

  @Action({
    displayName: 'Disable isVisibleToInteractivity',
    description: 'Disable isVisibleToInteractivity property',
  })
  disableVisibleToInteractivity(): void {
    this.isVisibleToInteractivity.localValue = false;
  }

  /** The container, when it has such an action. */
  getTargetFromAction(name: string): ElementContainer | null {
    return isPresent((this as unknown as Record<string, unknown>)[name]) ? this : null;
  }

  /** The container, when the property is its own. */
  getTargetFromProperty(name: string): ElementContainer | null {
    return holdsValue(this, name) ? this : null;
  }

  /** Hands a member that combines values its inherited one. */
  setInheritedProperty(name: string, value: unknown): void {
    inheritValue(this, name, value);
  }

  /** Behaviours of containers end with them, not with their elements. */
  override dispose(): void {
    LifeCycleHookService.callHooks(this, 'element:dispose');
    super.dispose();
  }
}

Object.defineProperty(ElementContainer.prototype, containerBrand, { value: ElementContainer });

defineInitialValues(ElementContainer, {
  appliedWidth: 300,
  appliedHeight: 300,
  scale: 1,
  isTransparentToTouch: false,
  pointerEvents: 'auto',
  localContainerContentRelation: ContainerContentRelations.ContentFocused,
  _containerContentRelation: ContainerContentRelations.ContentFocused,
});

/** A size that is absent, not a number or negative changes nothing. */
export function isNewSize(size: unknown, current: number): boolean {
  return isPresent(size) && (size as number) >= 0 && size !== current;
}

/** A container with what its behaviours may bring; its element calls them when they are there. */
export interface ContainerWithBehaviors extends ElementContainer {
  /** Of items that their collection can put in focus. */
  isFocusable?: boolean;
  isFocused?: boolean;
  initializeTimerTriggerBehavior?(): void;
  initializeActivityBehavior?(): void;
  initializeDropTargetTriggers?(): void;
  disposeTimerTriggerBehavior?(): void;
  disposeActivityBehavior?(): void;
  disposeDropTargetTriggers?(): void;
}
