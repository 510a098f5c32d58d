import { EElementState } from '../../core/declaration/element-state';
import { LoggerService } from '../../core/logging/logger-service';
import { arrivedFiles } from '../../core/resources/arrived-files';
import type { DocumentBehavior } from './document-behavior';
import { ELoadingState } from '../shared/enumerations';
import { getFailedLoadingState } from '../media/source-behavior';
import { type PdfDocument, type PdfLoadingTask, PdfRenderer } from './pdf-renderer';

/** Milliseconds until an interrupted load is tried again. */
const retryDelay = 1000;

/** Loads the source of one element. Of requests that overlap, only the last has an outcome. */
export class DocumentLoader {
  private lastRequest = 0;
  private task: PdfLoadingTask | undefined;
  private cleaning: Promise<void> | undefined;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private missingFile: string | undefined;

  private readonly loadAgain = () => void this.load();

  constructor(private readonly element: DocumentBehavior) {}

  async load(): Promise<void> {
    const { element } = this;
    const request = ++this.lastRequest;
    this.waitForFile(undefined);
    const isWanted = () => request === this.lastRequest && element.state !== EElementState.Disposed;
    await this.cleanUp();
    if (!isWanted()) {
      return;
    }
    if (!element.source) {
      LoggerService.error('player', `Document asset source not correct: "${element._source}"`);
      element.showDocument(null, getFailedLoadingState(element.source));
      return;
    }

    let pdfDoc: PdfDocument;
    try {
      this.task = PdfRenderer.load(element.source);
      pdfDoc = await this.task.promise;
    } catch (failure) {
      if (isWanted()) {
        await this.handleFailure(failure, isWanted);
      }
      return;
    }
    if (isWanted()) {
      element.showDocument(pdfDoc, ELoadingState.Loaded);
    }
  }

  /** Gives up the document, and any load that is under way or planned. */
  release(): Promise<void> {
    this.lastRequest++;
    this.waitForFile(undefined);
    return this.cleanUp();
  }

  private async handleFailure(failure: unknown, isWanted: () => boolean): Promise<void> {
    const isInterruption = PdfRenderer.isInterruption(failure);
    if (!isInterruption) {
      LoggerService.warn('player', `Fail to load the document of '${this.element.name}'.`, failure);
      this.element.loadingState = ELoadingState.Failed;
      this.waitForFile(this.element.source);
    }
    await this.cleanUp();
    if (isInterruption && isWanted()) {
      this.retryTimer = setTimeout(() => void this.load(), retryDelay);
    }
  }

  /** A later download may bring a file that is missing. */
  private waitForFile(address: string | undefined): void {
    if (this.missingFile !== undefined) {
      arrivedFiles.removeAll(this.missingFile, this.loadAgain);
    }
    this.missingFile = address;
    if (address !== undefined) {
      arrivedFiles.add(address, this.loadAgain);
    }
  }

  /** Who asks during a clean-up waits for that one. It never fails: the next load must not depend on it. */
  private cleanUp(): Promise<void> {
    clearTimeout(this.retryTimer);
    this.cleaning ??= this.destroyTask().finally(() => {
      this.cleaning = undefined;
    });
    return this.cleaning;
  }

  private async destroyTask(): Promise<void> {
    const { task } = this;
    this.task = undefined;
    try {
      await task?.destroy();
    } catch (failure) {
      const message = `Fail to release the document of '${this.element.name}'.`;
      LoggerService.error('player', message, failure);
    }
  }
}
