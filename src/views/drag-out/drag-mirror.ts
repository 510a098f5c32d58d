/** What would play or load a second time. */
const livingContent = 'audio, iframe, model-viewer';
/**
 * Set inline on the canvas that replaces a film or canvas, since the new element has none of the
 * source's classes or attributes.
 */
const copiedStyles = [
  ...['display', 'position', 'top', 'right', 'bottom', 'left'],
  ...['width', 'height', 'object-fit', 'opacity'],
];

/** The see-through picture of an item that follows the pointer. */
export class DragMirror {
  readonly #node: HTMLElement;
  readonly #pose: string;

  constructor(box: HTMLElement, scale: number, degrees: number) {
    // The rectangle includes transforms while the offset sizes do not. Both share a centre, which
    // places the unscaled copy: an item 100 wide, scaled by 1.5, with its left at 200, measures
    // 150, so the copy gets 200 + 25 = 225 and covers 200 to 350 again once scaled.
    const { left, top, width, height } = box.getBoundingClientRect();
    const { offsetWidth, offsetHeight } = box;
    this.#node = copyLook(box) as HTMLElement;
    this.#pose = `scale(${scale}) rotate(${degrees}deg)`;
    this.#node.classList.add('draggable-mirror');
    // Keeps pointers from everything inside, whatever that says itself.
    this.#node.inert = true;
    Object.assign(this.#node.style, {
      position: 'fixed',
      left: `${left + (width - offsetWidth) / 2}px`,
      top: `${top + (height - offsetHeight) / 2}px`,
      width: `${offsetWidth}px`,
      height: `${offsetHeight}px`,
      margin: '0',
      zIndex: '9999',
      opacity: '0.7',
      transition: 'none',
      transformOrigin: 'center',
      transform: this.#pose,
      font: getComputedStyle(box).font,
    });
    // In the body the copy no longer inherits from the item's ancestors, hence the font set above.
    document.body.append(this.#node);
  }

  /** Page pixels from where the item is. */
  moveTo(x: number, y: number): void {
    // The translation stands first, so neither the scale nor the rotation changes its length or
    // direction.
    this.#node.style.transform = `translate(${x}px, ${y}px) ${this.#pose}`;
  }

  remove(): void {
    this.#node.remove();
  }
}

function copyLook(node: Node): Node {
  if (node instanceof HTMLVideoElement || node instanceof HTMLCanvasElement) {
    return takeStill(node);
  }
  if (node instanceof Element && node.matches(livingContent)) {
    return document.createElement('span');
  }
  // A shallow clone, because the children have to pass through copyLook themselves to be replaced
  // where needed.
  const copy = node.cloneNode(false);
  node.childNodes.forEach((child) => copy.appendChild(copyLook(child)));
  return copy;
}

function takeStill(source: HTMLVideoElement | HTMLCanvasElement): HTMLCanvasElement {
  const still = document.createElement('canvas');
  const isVideo = source instanceof HTMLVideoElement;
  // The source's own pixel size, since drawImage below draws unscaled. The copied styles fit it to
  // the page.
  still.width = isVideo ? source.videoWidth : source.width;
  still.height = isVideo ? source.videoHeight : source.height;
  const style = getComputedStyle(source);
  for (const name of copiedStyles) {
    still.style.setProperty(name, style.getPropertyValue(name));
  }
  // Drawing a canvas without width or height throws, and a film has no size before its metadata is
  // there.
  if (still.width > 0 && still.height > 0) {
    still.getContext('2d')?.drawImage(source, 0, 0);
  }
  return still;
}
