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
