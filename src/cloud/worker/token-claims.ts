import { jwtDecode } from 'jwt-decode';
import { isPlainRecord } from '../../core/utils/is-plain-record';

/** In seconds of Unix time. */
interface TimeClaims {
  exp: number;
  iat: number;
}

/** What a signed token says; its signature is the server's to check. Fails for a malformed one. */
export function readClaims<Claims = unknown>(token: string): Partial<Claims & TimeClaims> {
  const claims = jwtDecode<unknown>(token);
  if (!isPlainRecord(claims)) {
    throw new Error('Invalid token specified: it has no claims');
  }
  return claims as Partial<Claims & TimeClaims>;
}

/**
 * The milliseconds that a token has to live at its arrival, whatever the device's clock says: by one that
 * is behind it would be kept for years, and by one that is ahead it has expired already.
 */
export function measureLife({ exp, iat }: Partial<TimeClaims>): number | undefined {
  if (exp === undefined) {
    return undefined;
  }
  const left = exp * 1000 - Date.now();
  if (iat === undefined) {
    return left;
  }
  const whole = (exp - iat) * 1000;
  return left > 0 ? Math.min(left, whole) : whole;
}
