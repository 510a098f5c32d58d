import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';
import { findPageByColor } from '../../dev/create-pdf';

/** An address for the content, until the test ends. */
export function serveBlob(content: BlobPart): string {
  const address = URL.createObjectURL(new Blob([content]));
  onTestFinished(() => URL.revokeObjectURL(address));
  return address;
}

export async function serveMedium(name: 'colours.mp4' | 'tone.mp3'): Promise<string> {
  return serveBlob(await readBytes(`src/testing/media/${name}`));
}

let fontFamily: Promise<string> | undefined;

/** For tests that measure texts, since people's machines have other fonts. Gives the family's name. */
export function loadTestFont(): Promise<string> {
  return (fontFamily ??= loadFont());
}

async function loadFont(): Promise<string> {
  const data = await readBytes('node_modules/pdfjs-dist/standard_fonts/LiberationSans-Regular.ttf');
  const font = await new FontFace('Test font', data).load();
  document.fonts.add(font);
  return font.family;
}

async function readBytes(path: string): Promise<Uint8Array<ArrayBuffer>> {
  const text = await commands.readFile(path, 'base64');
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}

/** The colour in the middle of a picture. */
export function readColor(picture: HTMLVideoElement | HTMLCanvasElement): number[] {
  const context = new OffscreenCanvas(9, 9).getContext('2d')!;
  context.drawImage(picture, 0, 0, 9, 9);
  return [...context.getImageData(4, 4, 1, 1).data.slice(0, 3)];
}

/** The number of the page of `createPdf` that is drawn at this point, told by its pixels. */
export function readPageAt(x: number, y: number): number | undefined {
  const canvas = document.elementsFromPoint(x, y).find((node) => node instanceof HTMLCanvasElement);
  return canvas?.width ? findPageByColor(readColor(canvas)) : undefined;
}

/** The numbers of the pages that have a bitmap. */
export function listDrawnPages(canvases: HTMLCanvasElement[]): number[] {
  return canvases.flatMap((canvas, index) => (canvas.width > 0 ? [index + 1] : []));
}
