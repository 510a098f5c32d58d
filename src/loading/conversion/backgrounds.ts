/*
 * Turns the stored background colour and file of an element into properties of its configuration.
 * The colour is written first and the file merged over it, so when both are given the type is that
 * of the file while the colour stays beside it. With neither, a background type already among the
 * properties is adapted instead, so the ordinary properties have to be in place before
 * addBackground runs.
 */
import { convertBinding } from './bindings';
import { bindValue, convertBoundValue } from './bound-values';
import type { Conversion, NamedConfiguration } from './conversion';
import type { StoredBackground, StoredElement } from './stored-experience';
import { convertValue, encodesFileNames } from './stored-values';

/** Only the background files of videos have these. */
const videoProperties = new Set(['autoplay', 'volume', 'playLoop', 'showControls']);

export function addBackground(
  { backgroundColor, backgroundAsset }: StoredElement,
  element: NamedConfiguration,
  conversion: Conversion,
): void {
  const properties = (element.properties ??= {});
  if (backgroundColor) {
    properties['backgroundColor'] = convertBoundValue(backgroundColor, element, conversion);
    properties['backgroundType'] = 'Color';
  }
  if (backgroundAsset) {
    Object.assign(properties, readBackgroundFile(backgroundAsset, element, conversion));
  }
  if (backgroundColor || backgroundAsset) {
    return;
  }
  // Whatever type a scene had is overwritten here: 'Image' without a file becomes 'None'.
  if (element.type === 'Scene') {
    properties['backgroundType'] = 'None';
  } else if (element.type === 'Experience') {
    if (properties['backgroundType'] === 'TransparentInteractive') {
      properties['backgroundType'] = 'None';
    } else if (properties['backgroundType'] === 'Transparent') {
      properties['backgroundType'] = 'Color';
      properties['backgroundColor'] = '#00000000';
    }
  }
}

function readBackgroundFile(
  { uri, properties: storedProperties }: StoredBackground,
  element: NamedConfiguration,
  conversion: Conversion,
): Record<string, unknown> {
  const properties = storedProperties ?? [];
  const value = convertValue(uri?.value?.defaultValue, conversion);
  // A binding is no address: encoded, "Rows/[1]/Main photo" would lead nowhere.
  const file =
    typeof value === 'string'
      ? (convertBinding(value, element, conversion)?.text ?? encodeAddress(value, conversion))
      : '';
  // When the behaviour is stored more than once, the last entry wins.
  const fill = properties.filter(({ name }) => name === 'displayFillBehavior').at(-1);
  return {
    ...(properties.some(({ name }) => videoProperties.has(name))
      ? { backgroundType: 'Video', backgroundVideo: file }
      : { backgroundType: 'Image', backgroundImage: file }),
    ...(fill && { fillBehavior: bindValue(fill.value, element, conversion) }),
  };
}

/** Addresses of the secure web and of downloaded files come encoded, others as plain text. */
function encodeAddress(address: string, { settings }: Conversion): string {
  const isEncoded =
    address.startsWith('https') ||
    (encodesFileNames(settings) && address.startsWith(settings.folder));
  // encodeURI also encodes the "%" of existing escapes, so "a%20b" becomes "a%2520b". For
  // addresses that came encoded the next step undoes just that, while a lone "%" stays encoded:
  // "100% wool" gives "100%25%20wool".
  const encoded = encodeURI(address);
  return isEncoded ? encoded.replace(/%25(?=[\da-f]{2})/gi, '%') : encoded;
}
