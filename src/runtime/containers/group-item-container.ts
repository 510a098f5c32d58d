import { Computor } from '../../core/declaration/computor';
import { InternalProperty, Property } from '../../core/declaration/property';
import { CssUnits, EGroupItemResizeMode } from '../../core/element-json/enumerations';
import { defineInitialValues } from '../element/initial-values';
import { VisualAssetContainer } from './visual-asset-container';

/** The container of an item in a group. Its position is its centre, in the group's design size. */
export class GroupItemContainer extends VisualAssetContainer {
  static override readonly className: string = 'GroupItemContainer';

  @Property({
    displayName: 'Type',
    type: EGroupItemResizeMode,
    defaultValue: EGroupItemResizeMode.Resize,
  })
  type!: EGroupItemResizeMode;

  /** The group's design size. */
  @InternalProperty() groupInitialWidth?: number;
  @InternalProperty() groupInitialHeight?: number;
  /** The group's size divided by its design size. */
  @InternalProperty() scaleX!: number;
  @InternalProperty() scaleY!: number;
  /** The CSS transform of an item that is scaled with its group. */
  @InternalProperty({ affectRendering: true }) groupTransform?: string;

  constructor() {
    super();
    this.position = 'absolute';
    this.transformOrigin = '0 0';
  }

  @Computor({ inputs: ['scaleX', 'scaleY'] })
  computeScaleTransform(): void {
    if (this.type === EGroupItemResizeMode.Scale) {
      this.groupTransform = `scale(${this.#factor})`;
    }
    this.computeAppliedWidth();
    this.computeAppliedHeight();
  }

  @Computor({ inputs: ['x', 'groupInitialWidth'] })
  override computeAppliedWidth(): void {
    this.leftUnit = CssUnits.Pixel;
    if (this.groupInitialWidth) {
      [this.left, this.appliedWidth] = this.#place(this.x, this.width);
    }
  }

  @Computor({ inputs: ['y', 'groupInitialHeight'] })
  override computeAppliedHeight(): void {
    this.topUnit = CssUnits.Pixel;
    if (this.groupInitialHeight) {
      [this.top, this.appliedHeight] = this.#place(this.y, this.height);
    }
  }

  /** One for both axes: a group never distorts its items. */
  get #factor(): number {
    return Math.min(this.scaleX, this.scaleY);
  }

  #place(centre: number, size: number): [offset: number, appliedSize: number] {
    const factor = this.#factor;
    switch (this.type) {
      case EGroupItemResizeMode.Scale:
        return [factor * (centre - size / 2), size];
      case EGroupItemResizeMode.NoResize:
        return [factor * centre - size / 2, size];
      default:
        return [factor * (centre - size / 2), factor * size];
    }
  }
}

defineInitialValues(GroupItemContainer, { scaleX: 1, scaleY: 1 });
