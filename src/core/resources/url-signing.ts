import { isPresent } from '../utils/is-present';

/** Credential name to value, as the cloud storage hands them out. */
export type StorageTokens = Readonly<Record<string, string>>;

const tokensByPrefix = new Map<string, StorageTokens>();

/** From now on addresses below the prefix are signed. */
export function setCredentials(prefix: string, tokens: StorageTokens): void {
  tokensByPrefix.set(prefix, tokens);
}

export function clearCredentials(prefix: string): void {
  tokensByPrefix.delete(prefix);
}

/** The address with the parameters that open a protected file; other addresses stay as they are. */
export function signUrl(address: string | URL): string;
export function signUrl(address: string | URL | null | undefined): string | null;
export function signUrl(address: string | URL | null | undefined): string | null {
  return rewriteQuery(address, (parameters, name, value) => {
    parameters.set(name, value);
  });
}

export function unsignUrl(address: string | URL): string;
export function unsignUrl(address: string | URL | null | undefined): string | null;
export function unsignUrl(address: string | URL | null | undefined): string | null {
  return rewriteQuery(address, (parameters, name) => {
    parameters.delete(name);
  });
}

function rewriteQuery(
  address: string | URL | null | undefined,
  rewrite: (parameters: URLSearchParams, name: string, value: string) => void,
): string | null {
  if (!isPresent(address)) {
    return null;
  }
  const text = String(address);
  const tokens = findTokens(text);
  if (!tokens) {
    return text;
  }
  const url = new URL(text);
  for (const [name, value] of Object.entries(tokens)) {
    rewrite(url.searchParams, name.replace('CloudFront-', ''), value);
  }
  return url.href;
}

function findTokens(address: string): StorageTokens | undefined {
  for (const [prefix, tokens] of tokensByPrefix) {
    if (isBelow(address, prefix)) {
      return tokens;
    }
  }
  return undefined;
}

/** The prefix of experience 12 must not match the files of experience 123. */
function isBelow(address: string, prefix: string): boolean {
  return (
    address.startsWith(prefix) &&
    (prefix.endsWith('/') || /^([/?#]|$)/.test(address.slice(prefix.length)))
  );
}
