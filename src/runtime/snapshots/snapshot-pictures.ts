/** Gives a data URL, or nothing while the node has no picture. */
type TakePicture = () => string | undefined;

const className = 'snapshotPicture';
const sources = new Map<HTMLElement, TakePicture>();

/**
 * For a node whose content the renderer can't copy, such as a camera's picture or a 3D canvas. In
 * snapshots the picture takes its place in the flow, with its size, "object-fit" and transform. Gives
 * the end of that.
 */
export function provideSnapshotPicture(node: HTMLElement, take: TakePicture): () => void {
  sources.set(node, take);
  return () => void sources.delete(node);
}

/** The pictures of one snapshot, taken at one moment. On the page they are unseen and take no room. */
export class SnapshotPictures {
  static readonly styleRule = `.${className} { position: static !important; visibility: inherit !important; }`;

  readonly #pictures = new Map<HTMLElement, HTMLElement>();

  insertBelow(root: HTMLElement): void {
    for (const [node, take] of sources) {
      const src = root.contains(node) && take();
      if (src) {
        this.replace(node, src);
      }
    }
  }

  replace(node: HTMLElement, src: string): void {
    const picture = Object.assign(new Image(), { src, className });
    const { width, height, objectFit, transform } = getComputedStyle(node);
    picture.style.cssText = 'display: block; position: absolute; visibility: hidden';
    Object.assign(picture.style, { width, height, objectFit, transform });
    node.before(picture);
    this.#pictures.set(node, picture);
  }

  /** Whether the node is replaced by its picture, or is a picture of another snapshot. */
  leavesOut(node: HTMLElement): boolean {
    return node instanceof HTMLImageElement && node.className === className
      ? ![...this.#pictures.values()].includes(node)
      : this.#pictures.has(node);
  }

  remove(): void {
    this.#pictures.forEach((picture) => picture.remove());
  }
}
