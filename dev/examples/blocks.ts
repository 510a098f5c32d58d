import type {
  StoredAction,
  StoredAttachment,
  StoredCondition,
  StoredElement,
} from '../../src/loading/conversion/stored-experience';
import type { AssetParts, Values } from '../stored';
import { asset } from '../stored';

// What the examples are built from.

/** Its middle, and its size. */
export type Frame = [x: unknown, y: unknown, width: number, height: number];

export const fonts = {
  display: { family: 'Fraunces', weight: '600', style: 'normal', stretch: 'normal' },
  body: { family: 'Outfit', weight: '400', style: 'normal', stretch: 'normal' },
};

/** Each example has the files of both fonts in "Files/fonts". */
export const fontResources = Object.values(fonts).map(({ family, weight, style, stretch }) => ({
  type: 'font',
  defaultValue: family,
  dependencies: [
    { URI: `player://data/fonts/${family}.woff2`, fontFaces: [{ weight, style, stretch }] },
  ],
}));

export const wholeScreen: Frame = [960, 540, 1920, 1080];

export const centered = { horizontalAlignment: 'Center' };

/** @param name of a drawing in "Files", without its ending */
export function drawing(name: string) {
  return `player://data/${name}.svg`;
}

/** An asset that stays where it is and answers to touches. */
export function control(
  type: string,
  name: string,
  [x, y, width, height]: Frame,
  parts: AssetParts,
) {
  const box = { x, y, ...parts.box };
  return asset(type, name, { container: 'Static', width, height, ...parts, box });
}

/** An asset that lets touches through to what lies under it. */
export function decor(type: string, name: string, frame: Frame, parts: AssetParts) {
  return control(type, name, frame, { ...parts, box: { isHitTestVisible: false, ...parts.box } });
}

export function picture(name: string, frame: Frame, file: string, box?: Values) {
  return decor('Image', name, frame, { box, properties: { source: drawing(file) } });
}

/** Makes texts that have this colour unless their style names another. */
export function labelsIn(fontColor: string) {
  const plain = { font: fonts.body, fontSize: 32, fontColor, verticalAlignment: 'Center' };
  return (name: string, frame: Frame, text: unknown, style?: Values, box?: Values) =>
    decor('Text', name, frame, { box, properties: { text, ...plain, ...style } });
}

interface FieldLook {
  fontSize: number;
  radius: number;
  colors: Record<'text' | 'instruction' | 'fill' | 'outline' | 'editedOutline', string>;
}

/** The properties of a text input for a few words. Only its outline changes while it is edited. */
export function field(instructionText: string, { fontSize, radius, colors }: FieldLook) {
  return {
    font: fonts.body,
    fontSize,
    fontColor: colors.text,
    caretColor: colors.text,
    textMargin: 22,
    maxCharacterNumber: 20,
    instructionText,
    instructionFont: fonts.body,
    instructionFontSize: fontSize,
    instructionFontColor: colors.instruction,
    instructionItalic: false,
    backgroundColor: colors.fill,
    borderColor: colors.outline,
    borderThickness: 2,
    borderRadius: radius,
    editionBackgroundColor: colors.fill,
    editionBorderColor: colors.editedOutline,
    editionBorderThickness: 2,
    editionBorderRadius: radius,
  };
}

/** Items that move as one. Their places count from its top left corner. */
export function group(name: string, frame: Frame, itemList: StoredElement[], parts?: AssetParts) {
  const [, , initialWidth, initialHeight] = frame;
  const properties = { initialWidth, initialHeight };
  return control('Group', name, frame, { itemList, properties, ...parts });
}

/** A scene whose items lie on one layer, "Layer", the first one lowest. */
export function scene(
  name: string,
  itemList: StoredElement[],
  parts?: Partial<StoredElement>,
): StoredElement {
  return { name, layers: [{ name: 'Layer', visual: 'DefaultPinboard', itemList }], ...parts };
}

/** A trigger that acts only while a value, or an argument of the event, equals another. */
export function onlyIf(
  eventName: string,
  [left, right]: [left: string | { argumentName: string }, right: unknown],
  ...actions: StoredAction[]
): StoredAttachment {
  const conditions = {
    operator: 'Equal',
    leftOperand:
      typeof left === 'string' ? { valueParameter: { value: left } } : { argumentParameter: left },
    rightOperand: { valueParameter: { value: right } },
  } as StoredCondition;
  return { eventTrigger: { eventName, conditions, actions } };
}

/** The parameters that make an action take its time. */
export function lasting(seconds: number, curve = 'eEaseOut') {
  return { dDuration: seconds, eTweeningTypes: curve, nRunningCount: 1 };
}

/** Added to those, the parameter that repeats it for ever. */
export const endlessly = { nRunningCount: Number.MAX_VALUE };
