import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';
import { md5 } from '../../src/core/utils/md5';
import { SteadyClock } from '../../src/core/utils/steady-clock';
import type { Host } from './hosts';

export type CloudContext = Context<{ Bindings: Host }>;

/** Who calls, as the token says. */
export interface Claims {
  userId: string;
  licenseId: string;
  environment: string;
  playerId?: string;
  computerName?: string;
  [claim: string]: unknown;
}

type TokenKind = keyof Tokens['lifetimes'];

const day = 86_400;

/**
 * JSON Web Tokens and signed addresses. They are checked without a list, so they outlive a restart. The date
 * is the cloud's own, whatever a test sets that of the device to.
 */
export class Tokens {
  /** In seconds, for those that are issued from now on. */
  readonly lifetimes = {
    session: 365 * day,
    refresh: 365 * day,
    api: 3600,
    storage: 3600,
    content: 3600,
    email: 300,
    relay: 3600,
    grant: 600,
  };
  private readonly spent = new Set<unknown>();

  issue(kind: TokenKind, claims: object): string {
    const iat = Math.floor(SteadyClock.now() / 1000);
    const exp = iat + this.lifetimes[kind];
    const payload = encode({ ...claims, kind, iat, exp, jti: crypto.randomUUID() });
    return `${encode({ alg: 'MD5', typ: 'JWT' })}.${payload}.${sign(payload)}`;
  }

  /** Nothing for a token that is forged, expired, spent, of another kind or of another environment. */
  read(kind: TokenKind, token: unknown, { environments }: Host): Claims | undefined {
    const [, payload, signature] = String(token).split('.');
    const claims = verify(payload, signature);
    const isValid =
      claims?.['kind'] === kind &&
      environments.includes(claims.environment) &&
      !this.spent.has(claims['jti']);
    return isValid ? claims : undefined;
  }

  /** Ends the request with 401 unless it bears a valid token. A grant serves as an API token. */
  authorize({ req, env }: CloudContext, kind: TokenKind = 'api'): Claims {
    const token = /^Bearer (.+)/.exec(req.header('authorization') ?? '')?.[1];
    const claims =
      this.read(kind, token, env) ?? (kind === 'api' ? this.read('grant', token, env) : undefined);
    return claims ?? refuse(401, 'The token is missing, wrong or expired.');
  }

  spend(claims: Claims): void {
    this.spent.add(claims['jti']);
  }

  /** The values that open all files below a path, such as "/experiences/X1/". */
  signPath(path: string, seconds: number): Record<string, string> {
    const policy = encode({ path, exp: Math.floor(SteadyClock.now() / 1000) + seconds });
    return {
      'CloudFront-Policy': policy,
      'CloudFront-Signature': sign(policy),
      'CloudFront-Key-Pair-Id': 'stand-in',
    };
  }

  /** Ends the request with 403 unless its query holds the values of `signPath`. */
  requireSignature({ req }: CloudContext): void {
    const policy = verify(req.query('Policy'), req.query('Signature'));
    if (!policy || !req.query('Key-Pair-Id') || !req.path.startsWith(String(policy['path']))) {
      refuse(403, 'The signature is missing, wrong or expired.');
    }
  }
}

export function refuse(status: 400 | 401 | 403 | 404, error: string): never {
  throw new HTTPException(status, { res: Response.json({ error }, { status }) });
}

/** It protects nothing, and unlike the browser's own digests it never lags behind a test's clock. */
function sign(payload: string): string {
  return md5(`stand-in ${payload}`);
}

function verify(payload = '', signature = ''): Claims | undefined {
  if (signature !== sign(payload)) return undefined;
  const bytes = atob(payload.replaceAll('-', '+').replaceAll('_', '/'));
  const text = new TextDecoder().decode(Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)));
  const claims = JSON.parse(text) as Claims & { exp: number };
  return claims.exp * 1000 > SteadyClock.now() ? claims : undefined;
}

function encode(record: object): string {
  const bytes = String.fromCharCode(...new TextEncoder().encode(JSON.stringify(record)));
  return btoa(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}
