import { LogLevel } from '../logging/log-level';
import { LoggerService } from '../logging/logger-service';
import { isPresent } from '../utils/is-present';
import { Engine, type EngineReport } from './engine';
import { Pipeline } from './pipeline';

/** A view that can be refreshed, with all views below it, from its models. */
export interface RenderedView {
  changeDetector?: { detectChanges(): void };
  /** Tells which views are below it. */
  elementReference?: { nativeElement: Node };
}

interface RenderedElement {
  korvelId?: number;
}

/** A broken view fails in every frame, and its message may differ each time. */
const mostReportedFailures = 20;

/** Refreshes the views whose elements asked for it, each once per turn. */
export class RenderEngine extends Engine {
  /** The root view of the player screen. */
  static rootComponent: RenderedView | undefined;
  /** Told of each failure of a view once, until the next cleaning: the debug log is off in the field. */
  static errorHandler: { handleError(failure: unknown): void } | undefined;

  private static readonly views = new Map<number, RenderedView>();
  private static marked = new Set<RenderedView>();
  private static readonly reportedFailures = new Set<string>();
  private static isFullUpdateRequested = false;
  private static isRenderNeeded = false;

  static get mustRender(): boolean {
    return this.isRenderNeeded;
  }

  static set mustRender(value: boolean) {
    this.isRenderNeeded = value;
    if (value) {
      Pipeline.start();
    }
  }

  static registerComponent(element: RenderedElement, view: RenderedView): void {
    if (isPresent(element.korvelId)) {
      this.views.set(element.korvelId, view);
      this.askComponentUpdate(element);
    }
  }

  /**
   * Forgets the element's view. With a view given, only when it is still the registered one: the next
   * view of a moved element registers before the old one goes.
   */
  static unregisterComponent(element: RenderedElement, view?: RenderedView): void {
    if (!isPresent(element.korvelId)) {
      return;
    }
    const registered = this.views.get(element.korvelId);
    if (registered && (!view || view === registered)) {
      this.views.delete(element.korvelId);
      this.marked.delete(registered);
    }
  }

  static askComponentUpdate(element: RenderedElement): void {
    const view = isPresent(element.korvelId) ? this.views.get(element.korvelId) : undefined;
    if (view) {
      this.marked.add(view);
      this.mustRender = true;
    }
  }

  /** Refreshes the whole tree in the next turn. */
  static forceFullUpdate(): void {
    this.isFullUpdateRequested = true;
    this.mustRender = true;
  }

  static override update(): EngineReport {
    this.isRenderNeeded = false;
    const marked = this.marked;
    this.marked = new Set();
    const root = this.isFullUpdateRequested ? this.rootComponent : undefined;
    if (root?.changeDetector) {
      this.isFullUpdateRequested = false;
      if (!this.refresh(root)) {
        this.views.forEach((view) => this.refresh(view));
      }
    } else {
      const outermost = findOutermost(marked);
      const haveFailed = outermost.filter((view) => !this.refresh(view)).length > 0;
      if (haveFailed) {
        outermost.forEach((view) => marked.delete(view));
        marked.forEach((view) => this.refresh(view));
      }
    }
    return { work: this.isRenderNeeded };
  }

  static override clean(): void {
    this.views.clear();
    this.marked.clear();
    this.reportedFailures.clear();
  }

  static hasWork(): boolean {
    return this.isRenderNeeded;
  }

  /** A failing view must not leave the others stale. */
  private static refresh(view: RenderedView): boolean {
    try {
      view.changeDetector?.detectChanges();
      return true;
    } catch (failure) {
      LoggerService.debug(LogLevel.Error, 'player', 'Fail during RenderEngine update.', failure);
      this.reportOnce(failure);
      return false;
    }
  }

  private static reportOnce(failure: unknown): void {
    const text = String(failure);
    if (!this.reportedFailures.has(text) && this.reportedFailures.size < mostReportedFailures) {
      this.reportedFailures.add(text);
      this.errorHandler?.handleError(failure);
    }
  }
}

/** The refresh of a view reaches all views below it, and a new scene marks every view that it has. */
function findOutermost(views: ReadonlySet<RenderedView>): RenderedView[] {
  const hosts = new Set([...views].map((view) => view.elementReference?.nativeElement));
  const answers = new Map<Node, boolean>();
  const isReached = (node: Node | null | undefined): boolean => {
    if (!node) {
      return false;
    }
    const answer = answers.get(node) ?? (hosts.has(node) || isReached(node.parentNode));
    answers.set(node, answer);
    return answer;
  };
  return [...views].filter((view) => !isReached(view.elementReference?.nativeElement.parentNode));
}
