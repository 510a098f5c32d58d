/**
 * The CSS `url(…)` of an address. Blanks, quotes and brackets would end or break an unquoted address,
 * and a backslash would take the next character with it, so they are percent-encoded.
 */
export function toCssUrl(address: string): string {
  return `url(${address.replace(/[ \t\r\n\f'"()\\]/g, encode)})`;
}

function encode(character: string): string {
  return `%${character.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')}`;
}
