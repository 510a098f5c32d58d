import { ListenerList } from '../observation/listener-list';
import type { AccountInfo } from './cloud-records';

/** Tells the core who is signed in. The cloud layer, which knows, stands above it. */
export class AccountSource {
  /** Installed by the cloud layer; nobody is signed in before that. */
  static query: (() => Promise<AccountInfo | null | undefined>) | undefined;
  /** The cloud layer delivers a change at every sign-in, sign-out and restore of the session. */
  static readonly changes = new ListenerList<[]>();

  static async getAccount(): Promise<AccountInfo | null> {
    return (await AccountSource.query?.()) ?? null;
  }
}
