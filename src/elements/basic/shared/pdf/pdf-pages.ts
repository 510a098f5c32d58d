import type { DocumentBehavior } from '../../../../behaviors/document/document-behavior';
import {
  type PdfDocument,
  type PdfDrawing,
  type PdfPage,
  PdfRenderer,
} from '../../../../behaviors/document/pdf-renderer';
import { LoggerService } from '../../../../core/logging/logger-service';

/** In page pixels. */
export interface PageSize {
  readonly width: number;
  readonly height: number;
}

/** Which pages matter while one is in view. */
export interface PageSurroundings {
  /** The most urgent first. */
  drawn(pageInView: number): number[];
  kept(pageInView: number): [first: number, last: number];
}

/** A page from the request to draw it until it is cleared. */
interface DrawnPage {
  /** False when the drawing has failed. */
  outcome?: Promise<boolean>;
  page?: PdfPage;
  drawing?: PdfDrawing;
  isComplete?: boolean;
}

const TIME_BEFORE_CLEANING_CANVASES = 5000;
/** However fast somebody leafs. */
const mostDrawnPages = 12;

/** The canvases of a document's pages. Only those near the page in view have a bitmap. */
export class PdfPages {
  /** In page order. */
  readonly canvases: HTMLCanvasElement[];

  readonly #drawn = new Map<number, DrawnPage>();
  /** By page: the end of a drawing that was cancelled, which the next one has to wait for. */
  readonly #lastOutcomes = new Map<number, Promise<boolean>>();
  #size: PageSize = { width: 0, height: 0 };
  #pageInView = 1;
  #cleanTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly element: DocumentBehavior,
    private readonly pdfDoc: PdfDocument,
    private readonly surroundings: PageSurroundings,
  ) {
    this.canvases = Array.from({ length: pdfDoc.numPages }, () => {
      const canvas = document.createElement('canvas');
      canvas.className = 'pdf-page-canvas';
      canvas.width = canvas.height = 0;
      return canvas;
    });
  }

  get pageInView(): number {
    return this.#pageInView;
  }

  /** The box that each page has to fit. Another size clears them all. */
  resize(size: PageSize): void {
    if (size.width !== this.#size.width || size.height !== this.#size.height) {
      this.#size = size;
      this.#clear([...this.#drawn.keys()]);
    }
  }

  /** Draws the page and those around it. Gives false when that page could not be drawn. */
  async show(pageInView: number): Promise<boolean> {
    this.#pageInView = pageInView;
    if (this.#size.width > 0 && this.#size.height > 0 && !PdfRenderer.isDestroyed(this.pdfDoc)) {
      this.surroundings.drawn(pageInView).forEach((number) => this.#request(number));
    }
    clearTimeout(this.#cleanTimer);
    const [first, last] = this.surroundings.kept(pageInView);
    const farPages = [...this.#drawn.keys()].filter((number) => number < first || number > last);
    if (farPages.length > 0) {
      this.#cleanTimer = setTimeout(() => this.#clear(farPages), TIME_BEFORE_CLEANING_CANVASES);
    }
    return this.#drawn.get(pageInView)?.outcome ?? true;
  }

  /** A data URL, if the page is drawn. */
  takeThumbnail(number: number): string | undefined {
    return this.#drawn.get(number)?.isComplete
      ? this.canvases[number - 1].toDataURL('image/jpeg', 1)
      : undefined;
  }

  dispose(): void {
    clearTimeout(this.#cleanTimer);
    this.#clear([...this.#drawn.keys()]);
    this.canvases.forEach((canvas) => canvas.remove());
  }

  #request(number: number): void {
    if (!this.canvases[number - 1] || this.#drawn.has(number)) {
      return;
    }
    if (this.#drawn.size >= mostDrawnPages) {
      const distance = (other: number) => Math.abs(other - this.#pageInView);
      this.#clear([...this.#drawn.keys()].sort((a, b) => distance(b) - distance(a)).slice(0, 1));
    }
    const drawn: DrawnPage = {};
    this.#drawn.set(number, drawn);
    drawn.outcome = this.#draw(number, drawn);
    this.#lastOutcomes.set(number, drawn.outcome);
  }

  async #draw(number: number, drawn: DrawnPage): Promise<boolean> {
    const isWanted = () =>
      this.#drawn.get(number) === drawn && !PdfRenderer.isDestroyed(this.pdfDoc);
    try {
      await this.#lastOutcomes.get(number);
      drawn.page = isWanted() ? await this.pdfDoc.getPage(number) : undefined;
      if (drawn.page && isWanted()) {
        const scale = this.element.computeScale(drawn.page, this.#size.width, this.#size.height);
        drawn.drawing = PdfRenderer.draw(drawn.page, scale, this.canvases[number - 1]);
        await drawn.drawing.promise;
        drawn.isComplete = true;
      }
    } catch (failure) {
      // Otherwise it was cancelled.
      if (isWanted()) {
        const message = drawn.page
          ? 'Fail to render page'
          : `Can not get ${number} page of ${this.element.getSourceRelativePath()}`;
        LoggerService.error('document', message, failure);
        this.#clear([number]);
        return false;
      }
    }
    return true;
  }

  /** Emptied pixels would still take their memory: the bitmap has to go. */
  #clear(numbers: number[]): void {
    for (const number of numbers) {
      const drawn = this.#drawn.get(number);
      this.#drawn.delete(number);
      if (!drawn?.isComplete) {
        drawn?.drawing?.cancel();
      }
      drawn?.page?.cleanup();
      const canvas = this.canvases[number - 1];
      canvas.width = canvas.height = 0;
    }
  }
}
