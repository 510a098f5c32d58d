import type {
  StoredAction,
  StoredAttachment,
  StoredCondition,
  StoredElement,
} from '../../../src/loading/conversion/stored-experience';
import type { AssetParts, Values } from '../../stored';
import { asset } from '../../stored';

/** Its middle, and its size. */
type Frame = [x: unknown, y: unknown, width: number, height: number];

export const colors = {
  night: '#0b1030',
  panel: '#1d2560',
  line: '#454f9c',
  lavender: '#a9b1e8',
  cream: '#fdf3dc',
  gold: '#ffc857',
  teal: '#5cc8c2',
};

export const fonts = {
  display: { family: 'Fraunces', weight: '600', style: 'normal', stretch: 'normal' },
  body: { family: 'Outfit', weight: '400', style: 'normal', stretch: 'normal' },
};

export const wholeScreen: Frame = [960, 540, 1920, 1080];

export const centered = { horizontalAlignment: 'Center' };

/** The look of the large buttons. Their pictures and texts lie over them. */
export const card = {
  text: '',
  backgroundColor: colors.panel,
  pressedVeilColor: '#33ffc857',
  borderColor: colors.line,
  borderThickness: 2,
  backgroundRadius: 32,
};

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

export function label(name: string, frame: Frame, text: unknown, style?: Values, box?: Values) {
  const plain = { font: fonts.body, fontSize: 32, fontColor: colors.cream, lineWrap: true };
  const properties = { text, ...plain, verticalAlignment: 'Center', ...style };
  return decor('Text', name, frame, { box, properties });
}

/** The title of a scene, and under it the "Hint" that says what to do. */
export function heading(title: string, hint: string) {
  return [
    label('Title', [750, 110, 1300, 110], title, { font: fonts.display, fontSize: 72 }),
    label('Hint', [750, 190, 1300, 56], hint, { fontSize: 34, fontColor: colors.lavender }),
  ];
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
