import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export function pathOf(file: string): string {
  return fileURLToPath(new URL(`../Files/${file}`, import.meta.url));
}

/** A drawing or a font as an address that holds it. */
export function inline(file: string): string {
  const type = file.endsWith('.svg') ? 'image/svg+xml' : 'font/woff2';
  return `data:${type};base64,${readFileSync(pathOf(file), 'base64')}`;
}

/** For pages of their own, which don't see the fonts of the experience. */
export function fontFace(family: string): string {
  return `@font-face { font-family: ${family}; src: url(${inline(`fonts/${family}.woff2`)}) }`;
}

/** @param options those of ffmpeg, which reads the input as "-" */
export function encode(input: Uint8Array, options: string, file: string): void {
  execFileSync('ffmpeg', ['-y', '-v', 'error', ...options.split(' '), file], { input });
}
