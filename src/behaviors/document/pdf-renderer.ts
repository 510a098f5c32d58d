import type { PDFDocumentLoadingTask, PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { EnvironmentService } from '../../core/environment/environment-service';

export type PdfDocument = PDFDocumentProxy;
export type PdfPage = PDFPageProxy;

export interface PdfLoadingTask {
  /** Fails, or never ends, when the task is destroyed before. */
  readonly promise: Promise<PdfDocument>;
  /** Ends the load, and destroys its document and its worker. */
  destroy(): Promise<void>;
}

export interface PdfDrawing {
  /** Fails when the drawing is cancelled, too. */
  readonly promise: Promise<void>;
  /** Nothing more is drawn from then on. */
  cancel(): void;
}

export class PdfRenderer {
  static get workerLocation(): string {
    const { applicationKind, traits } = EnvironmentService;
    const folder = applicationKind === 'embedded-experience' ? './' : traits.scriptFolder;
    return `${folder}pdf.worker.js`;
  }

  static load(url: string): PdfLoadingTask {
    let task: PDFDocumentLoadingTask | undefined;
    let isDestroyed = false;
    const start = async () => {
      // This build also runs in the older web views of signage devices.
      const { GlobalWorkerOptions, getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs');
      if (isDestroyed) {
        throw new Error('Loading aborted');
      }
      GlobalWorkerOptions.workerSrc = this.workerLocation;
      const assets = new URL('assets/pdf/', new URL(this.workerLocation, document.baseURI)).href;
      task = getDocument({
        url,
        cMapUrl: `${assets}cmaps/`,
        iccUrl: `${assets}iccs/`,
        standardFontDataUrl: `${assets}standard_fonts/`,
        wasmUrl: `${assets}wasm/`,
      });
      return task.promise;
    };
    return {
      promise: start(),
      destroy: async () => {
        isDestroyed = true;
        await task?.destroy();
      },
    };
  }

  static isDestroyed(pdfDoc: PdfDocument): boolean {
    return pdfDoc.loadingTask.destroyed;
  }

  /** The size of the page's picture, which follows its rotation and its unit. */
  static measure(page: PdfPage, scale: number): { width: number; height: number } {
    return page.getViewport({ scale });
  }

  /** Gives the canvas the size of the picture. It must not be drawn into just then. */
  static draw(page: PdfPage, scale: number, canvas: HTMLCanvasElement): PdfDrawing {
    const viewport = page.getViewport({ scale });
    canvas.width = Math.max(Math.round(viewport.width), 1);
    canvas.height = Math.max(Math.round(viewport.height), 1);
    return page.render({ canvas, viewport });
  }

  /** Whether a load failed through no fault of its document. */
  static isInterruption(failure: unknown): boolean {
    return (failure as Error | null)?.message === 'Worker was destroyed';
  }
}
