/*
 * Holds the shop's palette and the small builders its scenes share. Styles are plain objects meant
 * to be spread, so a later one overrides an earlier one. The amounts and counts passed in are
 * stored expressions that get their values while the shop runs, not numbers known here.
 */
import type { StoredAction } from '../../../src/loading/conversion/stored-experience';
import { converted, on, type Values } from '../../stored';
import { centered, control, decor, fonts, type Frame, labelsIn } from '../blocks';

export const colors = {
  paper: '#faf4e6',
  white: '#ffffff',
  line: '#eadfc6',
  ink: '#26352b',
  muted: '#6f7a68',
  green: '#2f6b4a',
  mint: '#dfe9cf',
  red: '#c2412d',
};

export const label = labelsIn(colors.ink);

export const title = (fontSize: number) => ({ font: fonts.display, fontSize });
export const small = { fontSize: 26, fontColor: colors.muted };
export const right = { horizontalAlignment: 'Right' };

/** The look of a round button of this height. */
export const pill = (height: number) => ({
  ...centered,
  font: fonts.body,
  fontSize: 30,
  fontColor: colors.ink,
  backgroundColor: colors.mint,
  pressedVeilColor: '#33000000',
  borderThickness: 0,
  backgroundRadius: height / 2,
});

/**
 * To be laid over pill, whose mint and ink it replaces.
 */
export const filled = { backgroundColor: colors.green, fontColor: colors.white };

/** A list that is scrolled up and down, with nothing around its items. */
export const plainList = {
  axis: 'Vertical',
  showControls: false,
  initialScrollEffect: false,
  centerJustify: false,
  backgroundColor: '#00000000',
  borderThickness: 0,
};

/**
 * The height, frame[3], sets the rounding: 76 gives a radius of 38. The style comes after pill and
 * so wins. The text doubles as the control's name, and the actions run in the given order on
 * 'Released'.
 */
export function button(text: string, frame: Frame, style: Values, ...actions: StoredAction[]) {
  return control('Button', text, frame, {
    properties: { text, ...pill(frame[3]), ...style },
    attachments: [on('Released', ...actions)],
  });
}

export function sheet(name: string, frame: Frame) {
  const outline = { borderColor: colors.line, borderThickness: 2, cornerRadius: 28 };
  return decor('Rectangle', name, frame, {
    properties: { backgroundColor: colors.white, ...outline },
  });
}

export function money(amount: string) {
  // The number is formatted on display, with two decimals: 2.4 becomes $2.40.
  return converted('ComputeOutput', { input: amount, format: '$0.00' });
}

/** For the box of something that shows only while a count is 0. */
export function whileNone(count: string) {
  return { isVisible: converted('IsEqualTo', { input: count, valueToTest: 0 }) };
}
