import type { ActivityBehavior } from '../../../behaviors/input/activity-behavior';
import { ExperienceService } from '../../../core/experience/experience-service';
import { turnVector } from '../../../core/utils/turn-vector';
import { noteUse } from '../../../runtime/collections/item-use';
import { EKeyboardRequest } from '../../../runtime/experience/virtual-keyboard';
import type { AssetComponentBase } from '../../../views/base/asset-component-base';
import { Subscriptions } from '../../../views/base/subscriptions';
import type { GestureEvent } from '../../../views/gestures/gesture-event';

const activityEvents = [
  'touchstart',
  'touchmove',
  'touchend',
  'mousedown',
  'mouseup',
  'mousewheel',
  'click',
];
const typedInputs = new Set(['text', 'search', 'url', 'tel', 'email', 'password', 'number']);
const takenElements = 'a, input, textarea';

/**
 * Makes the document in a frame part of the experience: its touches are activity, its clicks are taps,
 * its keys reach the scene and its fields ask for the keyboard. Its nodes are no instances of this page's
 * classes.
 */
export abstract class FramedDocument<View extends AssetComponentBase = AssetComponentBase> {
  /** Ends with the document. */
  protected readonly subscriptions = new Subscriptions();
  readonly #fields = new WeakSet<EventTarget>();
  #editedField: EventTarget | undefined;

  constructor(protected readonly view: View) {}

  /** In place of the document before. One of another origin can't be reached, and is left alone. */
  takeOver(frame: HTMLIFrameElement): void {
    this.release();
    const content = frame.contentDocument;
    const page = content?.defaultView;
    if (!content || !page) {
      return;
    }
    const listen = <Type extends Event>(type: string, listener: (event: Type) => void) =>
      this.subscriptions.listen(page, type, listener, { capture: true, passive: true });
    for (const type of activityEvents) {
      listen(type, () => {
        noteUse(this.view.element);
        const container: Partial<ActivityBehavior> | null = this.view.element.container;
        container?.activityDetected?.('user');
      });
    }
    listen<MouseEvent>('click', (click) => {
      // A field that had the focus from the start tells of none.
      this.beginEdit(click.target);
      if (this.isTap(click)) {
        this.#raiseTap(click, frame);
      }
    });
    for (const type of ['keydown', 'keyup']) {
      listen<KeyboardEvent>(type, (key) => {
        const focused = content.activeElement as HTMLElement | null;
        if (!isTextField(focused) && !focused?.isContentEditable) {
          frame.dispatchEvent(new KeyboardEvent(type, key));
        }
      });
    }
    listen('focusin', ({ target }) => this.beginEdit(target));
    listen('focusout', () => this.#endEdit());
    // Not "beforeunload": that also comes for a download or a mail link, after which the page stays.
    listen('pagehide', () => this.release());
    content.querySelectorAll(takenElements).forEach((element) => this.takeElement(element));
    this.followDocument(content, page);
  }

  release(): void {
    this.subscriptions.end();
    this.#endEdit();
  }

  protected abstract takeLink(link: Element): void;

  /** Once for each document, after its elements have been taken. */
  protected abstract followDocument(content: Document, page: Window): void;

  /** Pixels of the player's page for one of the document. */
  protected get scale(): number {
    return 1;
  }

  protected isTap(_click: MouseEvent): boolean {
    return true;
  }

  protected takeElement(element: Element): void {
    if (element.localName === 'a') {
      this.takeLink(element);
    } else if (element.matches(takenElements)) {
      this.#fields.add(element);
    }
  }

  protected beginEdit(target: EventTarget | null): void {
    const field = target as Element | null;
    const isNew = field && field !== this.#editedField && this.#fields.has(field);
    if (isNew && isTextField(field) && !field.readOnly) {
      this.#editedField = field;
      this.view.element.requestToParents(EKeyboardRequest.Show, { requestor: field });
    }
  }

  #endEdit(): void {
    if (this.#editedField) {
      this.#editedField = undefined;
      this.view.element.requestToParents(EKeyboardRequest.Hide);
    }
  }

  #raiseTap({ clientX, clientY, screenX, screenY }: MouseEvent, frame: HTMLElement): void {
    const { left, top, width, height } = frame.getBoundingClientRect();
    const { scale } = this;
    const fromMiddle = turnVector(
      clientX * scale - width / 2,
      clientY * scale - height / 2,
      ExperienceService.getInstance().orientation,
    );
    const tap = {
      srcEvent: {
        clientX: left + width / 2 + fromMiddle.x,
        clientY: top + height / 2 + fromMiddle.y,
        screenX,
        screenY,
      },
      // By this the collections around find the item that was tapped.
      firstTarget: frame,
      tapCount: 1,
      stopPropagation: () => undefined,
    };
    this.view.onTap(tap as unknown as GestureEvent);
  }
}

function isTextField(element: Element | null): element is HTMLInputElement | HTMLTextAreaElement {
  return element?.localName === 'input'
    ? typedInputs.has((element as HTMLInputElement).type)
    : element?.localName === 'textarea';
}
