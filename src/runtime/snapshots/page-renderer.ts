import { drawFrame } from './frame-picture';
import { SnapshotPictures } from './snapshot-pictures';

export interface RenderRequest {
  /** Page pixels. */
  width: number;
  height: number;
  /** The "@font-face" rules of the fonts that the page's style sheets don't know. */
  fontRules: string;
}

const hiddenScrollBars =
  '.viewport::-webkit-scrollbar { display: none; } textarea.text::-webkit-scrollbar { display: none; }';

/** A grey square of 60 pixels, in place of pictures that can't be read. */
const imagePlaceholder =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAADwAAAA8AQMAAAAAMksxAAAAA1BMVEXMzMzKUkQnAAAAD0lEQVR42mNgGAWjADsAAAIcAAFXfAS9AAAAAElFTkSuQmCC';
/** Pictures made by a web service often differ in their queries only. */
const loading = { imagePlaceholder, includeQueryParams: true };

/** Draws a page node as it is shown. Gives a data URL. */
export async function renderNode(
  node: HTMLElement,
  format: 'png' | 'svg',
  request: RenderRequest,
): Promise<string> {
  const pictures = new SnapshotPictures();
  try {
    for (const frame of node.querySelectorAll('iframe')) {
      const picture = await drawFrame(frame, loading);
      if (picture) {
        pictures.replace(frame, picture);
      }
    }
    pictures.insertBelow(node);
    return await draw(node, format, request, pictures);
  } finally {
    pictures.remove();
  }
}

async function draw(
  node: HTMLElement,
  format: 'png' | 'svg',
  { width, height, fontRules }: RenderRequest,
  pictures: SnapshotPictures,
): Promise<string> {
  const { getFontEmbedCSS, toPng, toSvg } = await import('html-to-image');

  // The renderer embeds the fonts that it finds in style sheets.
  const style = document.createElement('style');
  style.textContent = fontRules;
  node.append(style);
  const embeddedFonts = await getFontEmbedCSS(node, loading).finally(() => {
    style.remove();
  });

  return (format === 'png' ? toPng : toSvg)(node, {
    ...loading,
    quality: 1,
    width,
    height,
    canvasWidth: width,
    canvasHeight: height,
    // One medium that can't be drawn must not cost the whole picture.
    filter: (child) =>
      !pictures.leavesOut(child) && (!(child instanceof HTMLVideoElement) || canDrawVideo(child)),
    onImageErrorHandler: () => undefined,
    // The one style text that reaches the picture without touching the page.
    fontEmbedCSS: `${embeddedFonts}\n${hiddenScrollBars}\n${SnapshotPictures.styleRule}`,
  });
}

function canDrawVideo(video: HTMLVideoElement): boolean {
  if (!video.currentSrc) {
    return video.poster !== '';
  }
  try {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1, height: 1 });
    canvas.getContext('2d')?.drawImage(video, 0, 0);
    canvas.toDataURL();
  } catch {
    // The browser lets nobody read the frames of another site's video.
    return false;
  }
  return video.clientWidth > 0 && video.clientHeight > 0;
}
