/**
 * Converts bytes to Base64 and back through strings of one character per byte; encoding takes 8192
 * bytes at a time, since too many spread arguments overflow the stack.
 */
export function toBase64(bytes: Uint8Array): string {
  const step = 8192;
  let characters = '';
  for (let start = 0; start < bytes.length; start += step) {
    characters += String.fromCharCode(...bytes.subarray(start, start + step));
  }
  return btoa(characters);
}

export function fromBase64(base64: string): Uint8Array<ArrayBuffer> {
  const characters = atob(base64);
  const bytes = new Uint8Array(characters.length);
  for (let index = 0; index < bytes.length; index++) {
    bytes[index] = characters.charCodeAt(index);
  }
  return bytes;
}
