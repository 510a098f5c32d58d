import { EHorizontalAlignment } from '../../../behaviors/text/text-behavior';
import { Property } from '../../../core/declaration/property';

// Buttons declare these members of their behaviours again, for defaults of their own.

export const CenteredAlignmentProperty = Property({
  displayName: 'Horizontal alignment',
  description: 'Indicates the horizontal alignment of the text.',
  type: EHorizontalAlignment,
  defaultValue: EHorizontalAlignment.CENTER,
});

export const ThinOutlineProperty = Property({
  displayName: 'Outline thickness',
  description: 'Indicates the thickness of the border.',
  type: Number,
  defaultValue: 1,
  minValue: 0,
});
