const blankAddress = 'about:blank';
const unsafeScheme = /^(javascript|data|vbscript):/i;
const invisibleCharacters = /[\p{Cc}\u2000-\u200d\ufeff]/gu;
const blankEntities = /&(newline|tab);/gi;
const characterReference = /&#(?:x([\da-f]+)|(\d+));?/gi;

/** The beginnings of addresses, and how many segments ".." can't remove: the scheme, and the host. */
const addressRoots = [
  { scheme: /^(https?|ftps?):$/i, slashes: '/', length: 2 },
  { scheme: /^capacitor:/, slashes: '/', length: 2 },
  { scheme: /^(file|media):/, slashes: '//', length: 1 },
];

/** Cleans addresses and paths before they are fetched or shown. */
export class SanitizerUtils {
  static sanitizeUrl(url: string): string {
    const queryStart = url.indexOf('?');
    if (queryStart >= 0) {
      return cleanAddress(url.slice(0, queryStart)) + url.slice(queryStart);
    }
    return url.startsWith('data:') ? SanitizerUtils.sanitizeB64Image(url) : cleanAddress(url);
  }

  /** Resolves "." and ".." and gives all slashes one form. */
  static sanitizePath(path: string, encode = false): string {
    // Encoding once more protects what is encoded already: it comes out as it went in.
    const text = (encode ? encodeURI(path) : path)
      .replace(/\\|%2f|%5c/gi, '/')
      .replace(/%2e/gi, '.')
      .replace(blankEntities, '')
      .replace(invisibleCharacters, '')
      .trim();
    const resolved = resolveSegments(text);
    return encode ? decodeURI(resolved) : resolved;
  }

  /** Anything but an image in this form gives an empty text. */
  static sanitizeB64Image(url: string): string {
    const prefix = /^data:image\/\w+;base64,/i.exec(url)?.[0];
    return prefix ? prefix + decodeURIComponent(url.slice(prefix.length)) : '';
  }

  static escapeRegex(text: string): string {
    return text.replace(/[/\-\\^$*+?.()|[\]{}]/g, '\\$&');
  }
}

function cleanAddress(address: string): string {
  const readable = removeDisguise(address);
  if (readable === '' || unsafeScheme.test(readable)) {
    return blankAddress;
  }
  const path = SanitizerUtils.sanitizePath(readable, true);
  // Without its "./", a relative path can begin with a scheme.
  return unsafeScheme.test(path) ? blankAddress : path;
}

function removeDisguise(address: string): string {
  let readable = address;
  let previous: string;
  // One removal can uncover the next character reference.
  do {
    previous = readable;
    readable = previous
      .replace(characterReference, readCharacter)
      .replace(blankEntities, '')
      .replace(invisibleCharacters, '')
      .trim();
  } while (readable !== previous);
  return readable;
}

function readCharacter(_reference: string, hexadecimal?: string, decimal?: string): string {
  const codePoint = hexadecimal ? parseInt(hexadecimal, 16) : Number(decimal);
  return codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : '';
}

function resolveSegments(text: string): string {
  const segments = text.split('/').filter((segment) => segment !== '');
  const taken: string[] = [];
  let rootLength = 0;
  const root = addressRoots.find(({ scheme }) => scheme.test(segments[0]));
  if (root) {
    taken.push(segments.shift() + root.slashes);
    rootLength = root.length;
  } else if (text.startsWith('/')) {
    taken.push('');
    rootLength = 1;
  }
  for (const segment of segments) {
    if (segment !== '..' && segment !== '.') {
      taken.push(segment);
    } else if (segment === '..' && taken.length > rootLength) {
      taken.pop();
    }
  }
  return taken.join('/');
}
