import { LoggerService } from '../../core/logging/logger-service';

/**
 * A framed page as the visitor sees it, scrolled and on its own background: the renderer itself would copy
 * only its text. Gives a data URL; nothing for a page of another origin, which can't be read.
 */
export async function drawFrame(
  frame: HTMLIFrameElement,
  loading: { imagePlaceholder: string; includeQueryParams: boolean },
): Promise<string | undefined> {
  const { contentDocument, contentWindow, clientWidth: width, clientHeight: height } = frame;
  const page = contentDocument?.documentElement;
  if (!page || !contentWindow || width === 0 || height === 0) {
    return undefined;
  }
  try {
    const { toPng } = await import('html-to-image');
    return await toPng(page, {
      ...loading,
      width,
      height,
      canvasWidth: width,
      canvasHeight: height,
      onImageErrorHandler: () => undefined,
      style: {
        // As in the root of a page, the margin of its first paragraph lies on the background.
        display: 'flow-root',
        width: `${page.scrollWidth}px`,
        height: `${Math.max(page.scrollHeight, height)}px`,
        background: findBackground(contentDocument),
        transformOrigin: 'top left',
        transform: `translate(${-contentWindow.scrollX}px, ${-contentWindow.scrollY}px)`,
      },
    });
  } catch (failure) {
    LoggerService.warn('player', 'Fail to draw a framed page for a snapshot.', failure);
    return undefined;
  }
}

/** Without one of its own, the whole page has its body's. */
function findBackground({ documentElement, body }: Document): string {
  const styles = [documentElement, body]
    .filter(Boolean)
    .map((element) => getComputedStyle(element));
  const own = styles.find(
    ({ backgroundColor, backgroundImage }) =>
      backgroundImage !== 'none' || backgroundColor !== 'rgba(0, 0, 0, 0)',
  );
  return own?.background ?? 'none';
}
