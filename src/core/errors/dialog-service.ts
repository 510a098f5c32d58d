import { Service } from '../declaration/service-registry';
import { textToHtml } from '../utils/html-text';
import { isPresent } from '../utils/is-present';
import { toJsonText } from '../utils/json-text';
import { I18nService, type MessageData } from './i18n-service';
import { PlayerError } from './player-error';

/** A button of a dialog. */
export interface DialogAction {
  name: string;
  displayName: string;
  isDefaultChoice?: boolean;
  callback?: () => void;
}

export interface DialogRequest {
  title: string;
  message: string;
  /** Whether the message is HTML. */
  isHtml?: boolean;
  code?: number | string;
  actions?: DialogAction[];
  /** Called once the dialog has closed. */
  onClose?: () => void;
  /** Closes the dialog without an answer, when what it tells no longer holds. */
  signal?: AbortSignal;
}

const linkMarkup = /\[url=([^\]]*)\](.*)\[\/url\]/is;

/** Shows dialogs through the handler that the application installs; without one they are dropped. */
@Service({ name: 'DialogService' })
export class DialogService {
  static dialogHandler: ((request: DialogRequest) => void) | undefined;

  static showAlert(value: unknown): void {
    alert(typeof value === 'string' ? value : toJsonText(value, 3));
  }

  static showDialog(request: DialogRequest): void {
    if (!this.dialogHandler) {
      return;
    }
    const message = request.message && this.replaceURLByHREF(request.message, request.isHtml);
    this.dialogHandler(
      message === request.message ? request : { ...request, message, isHtml: true },
    );
  }

  /** With `isHtml`, what data and errors put into the message is shown as they wrote it. */
  static showError(
    error: unknown,
    actions?: DialogAction[],
    data?: MessageData,
    isHtml?: boolean,
    onClose?: () => void,
  ): void {
    if (!isPresent(error)) {
      return;
    }
    const { title, message } = I18nService.getErrorMessages(
      error,
      data,
      isHtml ? textToHtml : undefined,
    );
    this.showDialog({ title, message, code: dialogCodeOf(error), actions, isHtml, onClose });
  }

  /**
   * Turns the markup "[url=address]label[/url]" into a link, and with it a plain text into HTML. A text
   * without such markup, or with an address that no browser should open from here, stays as it is.
   */
  static replaceURLByHREF(text: string, isHtml = false): string {
    const match = linkMarkup.exec(text);
    if (!match || !/^(https?:\/\/|mailto:)/i.test(match[1])) {
      return text;
    }
    const [markup, address, label] = match;
    const before = text.slice(0, match.index);
    const after = text.slice(match.index + markup.length);
    const write = isHtml ? (part: string) => part : textToHtml;
    const target = isHtml ? address.replaceAll('"', '&quot;') : textToHtml(address);
    return `${write(before)}<a href="${target}" target="_blank" rel="noopener">${write(label)}</a>${write(after)}`;
  }
}

function dialogCodeOf(error: unknown): number | string | undefined {
  if (error instanceof PlayerError) {
    return error.code;
  }
  return typeof error === 'object' ? undefined : String(error);
}
