/*
 * Derives the page's status from visibility and focus and tells listeners when it changes. Four
 * window events lead to the same computation, whose last result is shared by the whole module.
 * Before the first listener the status is undefined.
 */
import { ListenerList } from '../observation/listener-list';

/** "passive" is visible without focus. */
export type PageStatus = 'active' | 'passive' | 'hidden';

const events = ['pageshow', 'focus', 'blur', 'visibilitychange'];
const listeners = new ListenerList<[PageStatus]>();
let isInitialized = false;
let status: PageStatus | undefined;

/** Whether the page is in front, behind or hidden. It watches the page from the first listener on. */
export class PageStatusService {
  static get status(): PageStatus | undefined {
    return status;
  }

  static addListenerToStatusChanges(listener: (status: PageStatus) => void): void {
    listeners.add(listener);
    // A later listener is not told the current status when it is added; it hears the next change.
    if (!isInitialized) {
      isInitialized = true;
      for (const event of events) {
        // Capturing also catches focus moves between elements of the page, which do not bubble;
        // the comparison in `updateStatus` keeps them quiet.
        window.addEventListener(event, updateStatus, { capture: true });
      }
      updateStatus();
    }
  }

  static removeListenerFromStatusChanges(listener: (status: PageStatus) => void): void {
    listeners.removeAll(listener);
  }
}

function updateStatus(): void {
  const current = computeStatus();
  if (current !== status) {
    status = current;
    listeners.deliver(current);
  }
}

function computeStatus(): PageStatus {
  if (document.visibilityState === 'hidden') {
    return 'hidden';
  }
  return document.hasFocus() ? 'active' : 'passive';
}
