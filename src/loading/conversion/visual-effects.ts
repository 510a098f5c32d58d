/*
 * Turns stored effects into pairs of name and value. A collection takes precedence and gives
 * numbers; without one, a text is treated as a binding, which is split into one binding for each
 * known effect, or kept whole as 'effects' when its ending isn't recognised.
 */
import { StringUtils } from '../../core/utils/string-utils';
import type { StoredEffects } from './stored-experience';

export interface VisualEffect {
  name: string;
  value: unknown;
}

const effectNames = ['blur', 'sepia', 'hueRotation', 'grayscale', 'brightness'];

/** The effects one by one. Those taken over from another element are bound to it one by one, too. */
export function getVisualEffects({ effectsCollection, value }: StoredEffects = {}): VisualEffect[] {
  if (effectsCollection) {
    return effectsCollection.flatMap(({ effectType, factor, radius, angle }) =>
      effectType
        ? [{ name: getEffectName(effectType), value: readInteger(factor || radius || angle) }]
        : [],
    );
  }
  if (typeof value !== 'string' || value === '') {
    return [];
  }
  const prefix = getPrefix(value);
  return prefix === undefined
    ? [{ name: 'effects', value }]
    : effectNames.map((name) => ({ name, value: prefix + name }));
}

function getEffectName(effectType: string): string {
  const name = StringUtils.toLowerCaseFirstChar(effectType);
  return name === 'hueRotate' ? 'hueRotation' : name;
}

function readInteger(value: unknown): number | undefined {
  // Parsing stops at the first character that doesn't fit, so '12px' gives 12. A missing value is
  // read as the text 'undefined' and ends as undefined again.
  const integer = parseInt(String(value), 10);
  return Number.isNaN(integer) ? undefined : integer;
}

/** The binding text up to the name of a single effect. */
function getPrefix(text: string): string | undefined {
  const ofElement = 'BackgroundEffects';
  const ofContainer = 'View/Effects';
  if (text.endsWith(ofElement)) {
    return text.slice(0, -ofElement.length);
  }
  // 'a/View/Effects' gives 'a/Container/', and so 'a/Container/blur', whereas
  // 'a/BackgroundEffects' gives 'a/blur'.
  return text.endsWith(ofContainer) ? `${text.slice(0, -ofContainer.length)}Container/` : undefined;
}
