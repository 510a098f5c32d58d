import { ListenerList } from '../observation/listener-list';

/** What the core reads of the signed-in account. */
export interface SignedInAccount {
  userId?: string;
  userMail?: string;
  /** This device's identifier within the account. */
  playerId?: string;
}

/** Tells the core who is signed in. The cloud layer, which knows, stands above it. */
export class AccountSource {
  /** Installed by the cloud layer; nobody is signed in before that. */
  static query: (() => Promise<SignedInAccount | null | undefined>) | undefined;
  /** The cloud layer delivers a change at every sign-in, sign-out and renewal of the session. */
  static readonly changes = new ListenerList<[]>();

  static async getAccount(): Promise<SignedInAccount | null> {
    return (await AccountSource.query?.()) ?? null;
  }
}
