import { isPresent } from '../utils/is-present';
import type { ErrorCode } from './error-code';
import { ErrorMessageTable, type ErrorTexts } from './error-message-table';
import { PlayerError } from './player-error';

export type MessageData = Record<string, unknown>;

/** The finished texts of an error. */
export interface ErrorMessages extends ErrorTexts {
  shortMessage: string;
}

const unknownErrorTitle = 'Unknown error';

const texts = new Map([
  ['key1', 'value1'],
  ['updatePlayerTitle', 'Update player'],
  [
    'updatePlayerMessage',
    'The player will be updated to the latest available version. Do you want to update ?',
  ],
  ['unknownErrorTitle', unknownErrorTitle],
]);

/** The built-in texts, and what people read about errors. */
export class I18nService {
  static readonly language = 'en';

  static translate(key: string): string | undefined {
    return texts.get(key);
  }

  /**
   * The texts of a `PlayerError`, of a code, or of any other failure.
   *
   * `write` turns what data and errors bring into a part of the message; a message that will be shown as
   * HTML needs it escaped there.
   */
  static getErrorMessages(
    value?: unknown,
    data?: MessageData,
    write: (text: string) => string = unchanged,
  ): ErrorMessages {
    const code = codeOf(value);
    const { title, message, shortMessage, icon } = findTexts(value, code, write);
    const completeData = { ...data, error: value, errorCode: code };
    const finishedMessage = this.format(message, completeData, write);
    return {
      title: this.format(title, completeData),
      icon,
      message: finishedMessage,
      shortMessage: shortMessage ? this.format(shortMessage, completeData, write) : finishedMessage,
    };
  }

  /** Fills placeholders such as "{data.xpName}"; one without value stays as written. */
  static format<Text extends string | undefined>(
    text: Text,
    data?: MessageData,
    write: (text: string) => string = unchanged,
  ): Text {
    if (!text || !data) {
      return text;
    }
    return text.replace(/\{data\.([a-z\d]+(?:\.[a-z\d]+)*)\}/gi, (placeholder, path: string) => {
      const value = readPath(data, path);
      return isPresent(value) ? write(String(value)) : placeholder;
    }) as Text;
  }
}

function unchanged(text: string): string {
  return text;
}

function codeOf(value: unknown): number {
  if (value instanceof PlayerError) {
    return value.code;
  }
  return typeof value === 'number' ? value : 0;
}

function findTexts(value: unknown, code: number, write: (text: string) => string): ErrorTexts {
  if (isPresent(value) && typeof value !== 'number' && !(value instanceof PlayerError)) {
    return { title: unknownErrorTitle, message: write(describeFailure(value)) };
  }
  return (
    ErrorMessageTable[code as ErrorCode] ?? {
      title: unknownErrorTitle,
      message: `Error code ${code}`,
    }
  );
}

function describeFailure(failure: unknown): string {
  const { name, message, stack } = failure as Partial<Error>;
  const description = [name, message].filter(Boolean).join(': ');
  return stack ? `${description}\n(stack: ${stack})` : description;
}

function readPath(data: MessageData, path: string): unknown {
  return path
    .split('.')
    .reduce<unknown>((value, name) => (value as MessageData | null | undefined)?.[name], data);
}
