import type { StyleConfiguration } from '../element-json/records';
import { LinearGradient, RadialGradient, SolidColor, isValidColorHexaCode } from '../values/color';
import { firstColorOf, isLineColor } from '../values/first-color';
import { toFlagText } from './button-style';

const builtInStyles = ['korvel-legacy-style', 'korvel-white-style', 'korvel-black-style'];

/** Gives an experience's style to the page, as custom style properties of its root. */
export class StyleService {
  /** The name of the style in use. */
  currentStyle?: string;

  private readonly writtenNames = new Set<string>();

  setStyle(style: StyleConfiguration): void {
    this.currentStyle = style.name;
    for (const name of Object.keys(style.properties)) {
      document.documentElement.style.setProperty(name, toStyleText(name, this.read(style, name)));
      this.writtenNames.add(name);
    }
  }

  /** The next experience must not be drawn with the colours and icons of this one. */
  clearStyle(): void {
    this.writtenNames.forEach((name) => document.documentElement.style.removeProperty(name));
    this.writtenNames.clear();
    this.currentStyle = undefined;
  }

  isDefaultStyle(name: string): boolean {
    return builtInStyles.includes(name);
  }

  /** The built-in styles were drawn for checked buttons in the fill colour. */
  private read({ name: styleName, properties }: StyleConfiguration, name: string): unknown {
    return name === '--display-buttons-checked-color' && this.isDefaultStyle(styleName)
      ? properties['--display-buttons-fill-color']
      : properties[name];
  }
}

function toStyleText(name: string, value: unknown): string {
  if (typeof value === 'boolean') {
    return toFlagText(name, value);
  }
  if (typeof value === 'string' && isValidColorHexaCode(value)) {
    return SolidColor.convertFrom(value).toString();
  }
  const gradient = [LinearGradient, RadialGradient]
    .find((kind) => kind.canConvertFrom(value))
    ?.convertFrom(value);
  return String((isLineColor(name) ? firstColorOf(gradient) : gradient) ?? value ?? '');
}
