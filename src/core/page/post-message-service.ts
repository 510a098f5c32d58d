import { isContainer, isElement } from '../declaration/brands';
import { ListenerList } from '../observation/listener-list';
import { toJsonText } from '../utils/json-text';

/** Origins of pages without address of their own; no message can be addressed to them. */
const unaddressableOrigins: readonly (string | undefined)[] = [undefined, '', 'null', 'file://'];

const listeners = new ListenerList<[unknown]>();
let otherWindow: Window | null | undefined;

/** Exchanges JSON messages with one other window, such as that of the authoring tool. */
export class PostMessageService {
  /**
   * The origin of the other window's page. Once it is known, messages go only there, and only those from
   * there are heard.
   */
  static otherOrigin: string | undefined;

  static get otherWindow(): Window | null | undefined {
    return otherWindow;
  }

  static set otherWindow(other: Window | null | undefined) {
    otherWindow = other;
    window.addEventListener('message', this.receiveMessage);
  }

  static addEventListener(listener: (message: unknown) => void): void {
    listeners.add(listener);
  }

  static sendMessage(message: unknown): void {
    otherWindow?.postMessage(toJsonText(message, 0, abridge), this.addressableOrigin ?? '*');
  }

  /** A text that is no JSON fails here, and so reaches the page's error capture. */
  static readonly receiveMessage = (event: MessageEvent): void => {
    const { addressableOrigin } = PostMessageService;
    const isFromPeer =
      event.source === otherWindow && event.origin === (addressableOrigin ?? event.origin);
    if (otherWindow && isFromPeer && typeof event.data === 'string' && event.data !== '') {
      listeners.deliver(JSON.parse(event.data));
    }
  };

  private static get addressableOrigin(): string | undefined {
    return unaddressableOrigins.includes(this.otherOrigin) ? undefined : this.otherOrigin;
  }
}

/** Every medium knows its element, and every element the whole experience: megabytes for one value. */
function abridge(value: unknown): unknown {
  if (isElement(value)) {
    const { korvelId, name, type } = value;
    return { korvelId, name, type };
  }
  return isContainer(value) ? { korvelId: value.korvelId } : value;
}
