/*
 * Declares what the tools bar of an element offers and how it looks: switches for its buttons,
 * style options, and the colours and pens for annotations. The many annotation icons are not
 * written out as members. One list of names yields their types through a merged interface and
 * their properties through a loop that runs when the module loads, so the two cannot drift apart.
 */
import { Property } from '../../core/declaration/property';
import { Resource } from '../../core/resources/resource';
import { toKebabCase } from '../../core/utils/kebab-case';
import { StringUtils } from '../../core/utils/string-utils';
import { Color, SolidColor } from '../../core/values/color';
import { StyleOption } from '../shared/style-option';

/** A pen for annotations. */
export interface Stroke {
  /** Pixels. */
  strokeWidth: number;
  /**
   * Both pens that are offered by default are as high as they are wide.
   */
  strokeHeight: number;
  /** From 0 to 1. */
  strokeOpacity: number;
  /** Pictures of its button, as values of "background-image". */
  uRI_StrokeIcon: string;
  uRI_SelectedStrokeIcon: string;
}

/**
 * A name added here becomes a typed and registered property with a title derived from it. Without
 * "as const" the names would widen to string and the type below would accept any key.
 */
const annotationIcons = [
  'annotationPenIcon',
  'annotationPenIconSelected',
  'annotationHighlighterIcon',
  'annotationHighlighterIconSelected',
  'annotationBrushLightIcon',
  'annotationBrushLightIconSelected',
  'annotationBrushLargeIcon',
  'annotationBrushLargeIconSelected',
  'annotationEraserIcon',
  'annotationEraserIconSelected',
  'annotationWipeIcon',
  'annotationTakeSnapshotIcon',
  'annotationEraserSmallIcon',
  'annotationEraserSmallIconSelected',
  'annotationEraserMediumIcon',
  'annotationEraserMediumIconSelected',
  'annotationEraserLargeIcon',
  'annotationEraserLargeIconSelected',
  'annotationEraserStrokeIcon',
  'annotationEraserStrokeIconSelected',
  'annotationBrushFeltIcon',
  'annotationBrushFeltIconSelected',
  'annotationRedoIcon',
  'annotationRedoIconPressed',
  'annotationUndoIcon',
  'annotationUndoIconPressed',
] as const;

type AnnotationIcons = Partial<Record<(typeof annotationIcons)[number], Resource | null>>;

/** An element that says which tools its bar offers and how they look. */
export class ToolsBarBehavior {
  static readonly className = 'ToolsBarBehavior';

  @Property({
    displayName: 'Show export button',
    description: 'Show export button',
    type: Boolean,
    defaultValue: false,
  })
  showExportButton!: boolean;

  @Property({
    displayName: 'Show drawing tools button',
    description: 'Show drawing tools button',
    type: Boolean,
    defaultValue: false,
  })
  showDrawingTools!: boolean;

  @StyleOption('Tool buttons fill color', Color, 'Display buttons fill color')
  toolButtonsFillColor?: Color | null;
  @StyleOption('Tool buttons outline color', Color) toolButtonsOutlineColor?: Color | null;
  @StyleOption('Tool buttons pressed color', Color) toolButtonsPressedColor?: Color | null;
  @StyleOption('Tool buttons activated color', Color) toolButtonsActivatedColor?: Color | null;
  @StyleOption('Tool buttons radius', Number) toolButtonsRadius?: number | null;
  @StyleOption('Tool buttons flat', Boolean) toolButtonsFlat?: boolean | null;
  @StyleOption('Tool buttons shadow', Boolean) toolButtonsShadow?: boolean | null;
  @StyleOption('Drawing Tools Icon', Resource) drawingToolsIcon?: Resource | null;
  @StyleOption('Drawing Tools Icon Activated', Resource)
  drawingToolsIconActivated?: Resource | null;
  @StyleOption('Export Button Icon', Resource) exportButtonIcon?: Resource | null;
  @StyleOption('Export Button Icon Selected', Resource) exportButtonIconSelected?: Resource | null;

  @Property({
    displayName: 'Available colors',
    description: 'available colors',
    itemType: Color,
    // A function, so that each call builds a new list with new colours. The parts are hexadecimal
    // with the opacity first: FF, 1D, 71, B8 is rgba(29, 113, 184, 1).
    defaultValue: () => [
      new SolidColor('FF', '1D', '71', 'B8'),
      new SolidColor('FF', '3C', '3C', '3B'),
      new SolidColor('FF', '95', 'C1', '1F'),
    ],
  })
  availableColors!: Color[];

  /**
   * This list is built once, together with the class. The spec expects that a change to a pen of
   * one element leaves those of another alone, so the default must not be handed out as it is.
   */
  @Property({
    displayName: 'Available strokes',
    description: 'available strokes',
    defaultValue: [createStroke('pen', 5, 1), createStroke('highlighter', 12, 0.7)],
  })
  availableStrokes!: Stroke[];
}

/**
 * Merging makes the icons known to the type checker but creates no members; the loop below
 * registers them.
 */
export interface ToolsBarBehavior extends AnnotationIcons {}

// Calls the decorator by hand, with the prototype and the member name that the decorator syntax
// would pass. It has to come after the class, which cannot be read before its definition.
for (const icon of annotationIcons) {
  StyleOption(getIconTitle(icon), Resource)(ToolsBarBehavior.prototype, icon);
}

/**
 * For the highlighter, a size of 12 gives both width and height, and its icon is
 * var(--annotation-highlighter-icon). The pictures depend on custom properties in the styles of
 * the page; where one is not defined, a background image falls back to none.
 */
function createStroke(pen: string, size: number, strokeOpacity: number): Stroke {
  return {
    strokeWidth: size,
    strokeHeight: size,
    strokeOpacity,
    uRI_StrokeIcon: `var(--annotation-${pen}-icon)`,
    uRI_SelectedStrokeIcon: `var(--annotation-${pen}-icon-selected)`,
  };
}

/** "Annotation Pen Icon" for `annotationPenIcon`; the light brush is shown as the brush. */
function getIconTitle(icon: string): string {
  // Only the title loses "Light": annotationBrushLightIconSelected becomes "Annotation Brush Icon
  // Selected", while the property keeps its name. The large brush does not match and stays
  // "Annotation Brush Large Icon".
  return toKebabCase(icon.replace('BrushLight', 'Brush'))
    .split('-')
    .map((word) => StringUtils.toUpperCaseFirstChar(word))
    .join(' ');
}
