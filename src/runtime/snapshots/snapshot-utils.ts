import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { Platform } from '../../core/platform/platform';
import { PromiseUtils } from '../../core/utils/promise-utils';
import { FontService, type RegisteredFontFace } from '../../loading/fonts/font-service';

/** The steps around the rendering of a snapshot. */
export class SnapshotUtils {
  /** Adds one rule for each face of the experience's fonts in which a text of the node is written. */
  static getFonts(node: HTMLElement, rules = ''): string {
    try {
      return [node, ...node.querySelectorAll<HTMLElement>('.text')]
        .filter(({ classList }) => classList.contains('text'))
        .flatMap(({ style }) => findFaces(style))
        .map(writeFontRule)
        .reduce((text, rule) => (text.includes(rule) ? text : text + rule), rules);
    } catch (failure) {
      LoggerService.error('player', 'Too much fonts to load for the snapshot', failure);
      return '';
    }
  }

  /** Safari draws an SVG image before the pictures in it are decoded, so it is drawn again and again. */
  static async svgToPngForSafari(source: HTMLElement, svg: string): Promise<string> {
    const image = await loadImage(svg);
    const canvas = document.createElement('canvas');
    const ratio = window.devicePixelRatio || 1;
    canvas.width = image.width * ratio;
    canvas.height = image.height * ratio;
    const pictures = source.querySelectorAll(
      'korvel-image, korvel-video, korvel-document, korvel-webcam, model-viewer',
    );
    for (let drawing = 0; drawing < pictures.length + 2; drawing++) {
      await PromiseUtils.timeout(100 + drawing);
      try {
        const context = canvas.getContext('2d');
        // What is half transparent must not add up.
        context?.clearRect(0, 0, canvas.width, canvas.height);
        context?.drawImage(image, 0, 0, canvas.width, canvas.height);
      } catch (failure) {
        console.warn('Failed to image to canvas', failure);
      }
    }
    return canvas.toDataURL('image/png');
  }
}

/** Without an exact match the whole family goes along, and the nearest face is chosen as on the screen. */
function findFaces({
  fontFamily,
  fontStyle,
  fontWeight,
  fontStretch,
}: CSSStyleDeclaration): RegisteredFontFace[] {
  const names = [fontFamily, fontFamily.replaceAll('"', '')];
  const family = FontService.fontFaces.filter((face) => names.includes(face.fontFamily));
  const exact = family.find(
    (face) =>
      face.fontStyle === fontStyle &&
      face.fontWeight === fontWeight &&
      face.fontStretch === fontStretch,
  );
  return exact ? [exact] : family;
}

function writeFontRule({
  fontFamily,
  fontStyle,
  fontWeight,
  fontStretch,
  src,
}: RegisteredFontFace): string {
  const source =
    // eslint-disable-next-line no-restricted-syntax -- In this web view, pictures can't fetch bare paths.
    EnvironmentService.platform === Platform.BrightSign
      ? src.replace(/url\((?![a-z]+:)/i, 'url(file://')
      : src;
  const family = fontFamily.replace(/['\\]/g, '\\$&');
  return `@font-face { font-family: '${family}'; font-style: ${fontStyle}; font-weight: ${fontWeight}; font-stretch: ${fontStretch}; src: ${source} }`;
}

function loadImage(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => {
      resolve(image);
    };
    image.onerror = () => {
      reject(new Error('The SVG of the snapshot could not be loaded as an image.'));
    };
    image.src = address;
  });
}
