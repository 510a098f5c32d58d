import { type Color, isGradient } from './color';

/** For what can't be drawn in a gradient, such as lines, carets and fields. */
export function firstColorOf(color: Color | null | undefined): Color | null | undefined {
  return isGradient(color) ? color.gradientPoints.at(0)?.color : color;
}

/** Whether a property, or a custom style property, is the colour of lines or letters. */
export function isLineColor(name: string): boolean {
  return /(outline|font)-?color$/i.test(name);
}
