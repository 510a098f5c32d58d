import { LoggerService } from '../../core/logging/logger-service';
import { ListenerList } from '../../core/observation/listener-list';
import type { DragContext, createDragContext } from './drag-context';

const draggableItemClass = 'draggable-item';
const dropTargetClass = 'drop-target';

/** The view framework's means of changing style classes. */
export interface ClassRenderer {
  addClass(element: HTMLElement, name: string): void;
  removeClass(element: HTMLElement, name: string): void;
}

type StyledElement = Element & ElementCSSInlineStyle;

/** Knows which page elements can be dragged and dropped on, and keeps one drag context over them. */
export class DragDropManager {
  /** Whether an item is being dragged out of a collection. It keeps the context that it began with. */
  static isDragging = false;
  static draggedElement: HTMLElement | undefined;

  private static createDragContext: typeof createDragContext | undefined;
  private static draggableContext: DragContext | undefined;
  private static readonly listeners = new ListenerList<[]>();
  private static readonly temporarilyDisabledItems = new Set<HTMLElement>();
  private static frameRequest: number | undefined;
  /** The pointer events that page elements had, and the element whose drag suspended them. */
  private static readonly suspended = new Map<StyledElement, { root: Element; style: string }>();

  /** Only items that are dragged out of collections need it, so the first context waits for this. */
  static async loadLibrary(): Promise<void> {
    this.createDragContext ??= (await import('./drag-context')).createDragContext;
  }

  static registerDraggableItem(renderer: ClassRenderer, element: HTMLElement): void {
    renderer.addClass(element, draggableItemClass);
    this.refreshDraggableContext();
  }

  static unregisterDraggableItem(renderer: ClassRenderer, element: HTMLElement): void {
    renderer.removeClass(element, draggableItemClass);
    this.refreshDraggableContext();
  }

  static registerDropTarget(renderer: ClassRenderer, element: HTMLElement): void {
    element.dataset['isDropTarget'] = 'true';
    renderer.addClass(element, dropTargetClass);
    this.refreshDraggableContext();
  }

  static unregisterDropTarget(renderer: ClassRenderer, element: HTMLElement): void {
    delete element.dataset['isDropTarget'];
    renderer.removeClass(element, dropTargetClass);
    this.refreshDraggableContext();
  }

  /** The drop target that the node is, or lies in. */
  static getDropTarget(node: Node | null | undefined): HTMLElement | undefined {
    if (!node) {
      return undefined;
    }
    return node instanceof HTMLElement && node.dataset['isDropTarget']
      ? node
      : this.getDropTarget(node.parentElement?.closest(`.${dropTargetClass}`));
  }

  /** Where there is none, the listeners hear of one in the next frame. */
  static getDraggableContext(): DragContext | undefined {
    if (!this.draggableContext) {
      this.refreshDraggableContext();
    }
    return this.draggableContext;
  }

  static subscribeToContextChanges(listener: () => void): void {
    this.listeners.add(listener);
  }

  static unsubscribeFromContextChanges(listener: () => void): void {
    this.listeners.removeFirst(listener);
  }

  static updateListeners(): void {
    this.listeners.deliver();
  }

  /** Makes a new context in the next frame, one for all registrations until then. */
  static refreshDraggableContext(): void {
    if (this.isDragging) {
      return;
    }
    this.draggableContext?.destroy();
    this.draggableContext = undefined;
    this.frameRequest ??= requestAnimationFrame(() => {
      this.frameRequest = undefined;
      this.createContext();
    });
  }

  /** Keeps the element from counting as something that the running drag passes over. */
  static disableElementWhileDragging(element: HTMLElement): void {
    this.draggableContext?.removeContainer(element);
    this.temporarilyDisabledItems.add(element);
  }

  static restoreDisabledElementWhileDragging(): void {
    this.draggableContext?.addContainer(...this.temporarilyDisabledItems);
    this.temporarilyDisabledItems.clear();
    this.refreshDraggableContext();
  }

  /** Makes what lies beneath the element findable under the pointer. */
  static disablePointerEvents(root: StyledElement | null | undefined): void {
    // The copy that is dragged out of a collection leaves the page without being restored.
    this.restorePointerEvents((former) => !former.isConnected);
    if (!root) {
      return;
    }
    for (const element of [root, ...root.querySelectorAll<StyledElement>('*')]) {
      if (element.style && !this.suspended.has(element)) {
        this.suspended.set(element, { root, style: element.style.pointerEvents });
        element.style.pointerEvents = 'none';
      }
    }
  }

  /** Ends the suspension of one element, while other drags go on; without an element, of all. */
  static resetPointerEvents(element?: Element): void {
    this.restorePointerEvents((root) => !element || root === element);
  }

  private static restorePointerEvents(isEnded: (root: Element) => boolean): void {
    for (const [element, { root, style }] of this.suspended) {
      if (isEnded(root)) {
        element.style.pointerEvents = style;
        this.suspended.delete(element);
      }
    }
  }

  /** A context listens to the whole page, so there is none while nobody has a use for it. */
  private static createContext(): void {
    const items = `.${draggableItemClass}`;
    if (this.listeners.size === 0 && !document.querySelector(items)) {
      return;
    }
    if (!this.createDragContext) {
      this.loadLibrary().then(
        () => this.refreshDraggableContext(),
        (failure: unknown) => LoggerService.error('player', 'Fail to load drag and drop.', failure),
      );
      return;
    }
    const marked = document.querySelectorAll<HTMLElement>(`${items}, .${dropTargetClass}`);
    this.draggableContext = this.createDragContext([...marked], items);
    this.updateListeners();
  }
}
