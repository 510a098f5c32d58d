import type { ExperienceConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { Platform } from '../../core/platform/platform';
import { toCssUrl } from '../../core/utils/css-url';
import { hyphenateStretch } from '../../core/utils/hyphenate-stretch';
import { PromiseUtils } from '../../core/utils/promise-utils';

/** A face as it was given to the page. */
export interface RegisteredFontFace {
  fontFamily: string;
  fontStyle: string;
  fontWeight: string;
  fontStretch: string;
  src: string;
}

/** How long an experience waits for its fonts. Those that come later are shown when they come. */
const patience = 10_000;

/** The page knows a face only once it has loaded. Replaced when the fonts are unloaded. */
let loadsByFace = new Map<string, Promise<void>>();

/** Makes the fonts that an experience brings known to the page. */
export class FontService {
  /** In the order of registration, with those that failed to load. Snapshots embed them. */
  static fontFaces: RegisteredFontFace[] = [];

  /** Completes when every face has been tried, or after some time, and never fails. */
  static async loadFontFromNewJson({
    resources,
  }: Pick<ExperienceConfiguration, 'resources'>): Promise<void> {
    const loads: Promise<void>[] = [];
    for (const { uri: family = '', dependencies } of resources?.filter(isFont) ?? []) {
      for (const { uri = '', fontFaces } of dependencies ?? []) {
        if (!Array.isArray(fontFaces)) {
          console.error(`The font file '${uri}' of ${family} lists no faces.`);
          continue;
        }
        for (const { familyName, style, weight, stretch } of fontFaces) {
          loads.push(FontService.loadFont(family, familyName, uri, style, weight, stretch));
        }
      }
    }
    if (!(await PromiseUtils.waitUntil(Promise.allSettled(loads), patience, false))) {
      LoggerService.warn('player', 'Some fonts have not arrived yet.');
    }
  }

  /** `localName` is what the font is called where it is installed on the computer. */
  static async loadFont(
    family: string,
    localName: string | undefined,
    url: string,
    style = 'normal',
    weight: string | number = 'normal',
    stretch?: string,
  ): Promise<void> {
    if (typeof stretch !== 'string') {
      console.error(`Failed to load ${family} (${localName}) font`, 'It has no stretch.');
      return;
    }
    const face: RegisteredFontFace = {
      fontFamily: family,
      fontStyle: style,
      fontWeight: toSupportedWeight(String(weight)),
      fontStretch: hyphenateStretch(stretch),
      src: getSource(url, localName),
    };
    // A twin waits for the face before it, and is needed only when that one fails.
    const loads = loadsByFace;
    const isWanted = () => loads === loadsByFace;
    const key = JSON.stringify([family, style, face.fontWeight, face.fontStretch]);
    const start = () => register(face, localName, isWanted);
    const load = loads.get(key)?.then(start) ?? start();
    loads.set(key, load);
    await load;
  }

  /** Faces that are still loading never arrive. */
  static unloadAllFonts(): void {
    document.fonts?.clear();
    FontService.fontFaces = [];
    loadsByFace = new Map();
  }

  static checkFont(family: string, style: string, weight: string, stretch: string): boolean {
    return [...document.fonts].some(
      (face) =>
        unquote(face.family) === unquote(family) &&
        face.style === style &&
        face.weight === weight &&
        face.stretch === stretch,
    );
  }
}

async function register(
  record: RegisteredFontFace,
  localName: string | undefined,
  isWanted: () => boolean,
): Promise<void> {
  const { fontFamily: family, fontStyle: style, fontWeight: weight, fontStretch: stretch } = record;
  if (!isWanted() || FontService.checkFont(family, style, weight, stretch)) {
    return;
  }
  FontService.fontFaces.push(record);
  try {
    const face = await new FontFace(family, record.src, { style, weight, stretch }).load();
    if (isWanted()) {
      document.fonts.add(face);
    }
  } catch (error) {
    console.error(`Failed to load ${family} (${localName}) font`, error);
  }
}

function isFont({ type }: { type?: string }): boolean {
  return type === 'font';
}

function toSupportedWeight(weight: string): string {
  const number = parseInt(weight, 10);
  // eslint-disable-next-line no-restricted-syntax -- This web view knows only whole hundreds.
  return EnvironmentService.platform === Platform.Tizen && !Number.isNaN(number)
    ? String(Math.round(number / 100) * 100)
    : weight;
}

/** A player always uses the file: the experience must look the same on every device. */
function getSource(url: string, localName: string | undefined): string {
  return localName && !EnvironmentService.isCaching()
    ? `local(${localName}), ${toCssUrl(url)}`
    : toCssUrl(url);
}

function unquote(family: string): string {
  return family.replace(/^(["'])(.*)\1$/, '$2');
}
