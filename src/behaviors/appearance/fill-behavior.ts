import { Property } from '../../core/declaration/property';

/** How a picture or video takes the room of its element. */
export enum EFillBehavior {
  /** It is shown whole. */
  Fit = 'Fit',
  /** It covers the element, and what stands out is cut off. */
  Fill = 'Fill',
  Deform = 'Deform',
}

const objectFits: Readonly<Record<EFillBehavior, string>> = {
  [EFillBehavior.Fit]: 'contain',
  [EFillBehavior.Fill]: 'cover',
  [EFillBehavior.Deform]: 'fill',
};

/** An element that shows a picture or a video. */
export class FillBehavior {
  static readonly className = 'FillBehavior';

  @Property({
    displayName: 'Fill Behavior',
    description: 'Set the fill behavior of the asset.',
    type: EFillBehavior,
    defaultValue: EFillBehavior.Fit,
  })
  fillBehavior!: EFillBehavior;

  /** The value of the style "object-fit". */
  getObjectFit(): string {
    return Object.hasOwn(objectFits, this.fillBehavior) ? objectFits[this.fillBehavior] : 'unset';
  }
}
