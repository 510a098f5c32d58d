import type { TestScreen } from './test-screen';

/** Waits for the picture on the screen; gives its file name, the placeholder's text, or the empty text. */
export async function shownPicture(screen: TestScreen): Promise<string> {
  await screen.clock.settle();
  const picture = screen.find<HTMLImageElement>('korvel-picture > img');
  await screen.clock.until(() => picture.complete);
  // Its event comes in a later task; that of a twin, which begins only now, comes after it.
  await new Promise((resolve) => {
    const src = picture.getAttribute('src');
    Object.assign(new Image(), { onload: resolve, onerror: resolve, src });
  });
  const isShown = getComputedStyle(picture).opacity === '1';
  const placeholder = screen.findAll('media-error').map((node) => node.textContent.trim());
  return [isShown ? picture.src.split('/').pop() : '', ...placeholder].join('');
}
