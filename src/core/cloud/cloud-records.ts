import type { ExperienceInfo } from '../storage/database-records';

/** How the worker tells of an expected failure; a request itself fails only for the unexpected. */
export interface FailedResult {
  ok: false;
  /** An `ErrorCode`, an HTTP status or a server's own code. */
  code?: number;
  errorMessage?: string;
  /** Reaches the page as text. */
  exception?: unknown;
}

export type WorkerResult<Success = unknown> = ({ ok: true } & Success) | FailedResult;

/** What the device tells of itself in the requests of its account. */
export interface BaseParams {
  deviceId: string;
  /** URI-encoded. */
  deviceName: string;
  application: string;
  version: string;
}

export interface LoginParams extends BaseParams {
  userName: string;
  pwd: string;
}

/** Without the device, the session is only looked for. With it, it is renewed too. */
export interface RestoreSessionParams extends Partial<BaseParams> {
  /** Whether the authoring tool plays, where nobody is going to sign in. */
  isScrivel?: boolean;
}

/** It has a code, and the server's own texts, when the server refused. */
export interface FailedLogin extends FailedResult {
  errorLevel?: unknown;
  errorTitle?: string;
  errorShortMessage?: string;
}

export type LoginResult = { ok: true } | FailedLogin;

export type ExperiencesResult = WorkerResult<{ experiences: ExperienceInfo[] }>;

export type StorageTokenResult = WorkerResult<{
  /** The parameters that sign the addresses of the experience's files. */
  tokens: Record<string, string>;
  tokensExpiration: Date;
  experienceDomain: string;
}>;

export type ZorvanetCredentialsResult = WorkerResult<{
  credentials: unknown;
  email?: string;
  /** In milliseconds. */
  expirationDelay: number;
}>;

/** The signed-in account, as its session token describes it. */
export interface AccountInfo {
  /** The account's seat. */
  licenseId?: string;
  userId?: string;
  userMail?: string;
  /** This device's identifier within the account. */
  playerId?: string;
  expirationDate?: Date;
  canSwitchEnvironment?: boolean;
  /** This device's name within the account. */
  computerName?: string;
}
