/*
 * Sends one OPTIONS request and judges the framing headers of its answer, X-Frame-Options before
 * the content security policies, the first refusal giving the message.
 */
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { EnvironmentService } from '../../../core/environment/environment-service';

/**
 * Why the page won't be shown in a frame; nothing when it will, or when its server doesn't say. The frame
 * itself tells of no refusal.
 */
export async function findFramingRefusal(
  address: string,
  signal: AbortSignal,
): Promise<string | undefined> {
  // A failed or aborted request leaves every header empty and so finds no refusal; the caller has
  // to look at its signal itself.
  const response = await fetch(address, { method: 'OPTIONS', signal }).catch(() => undefined);
  const read = (name: string) => response?.headers.get(name)?.toLowerCase() ?? '';
  if (['deny', 'sameorigin'].includes(read('x-frame-options'))) {
    return 'This webpage will not load due to an X-frame Options restriction.';
  }
  if (['content-security-policy', 'x-content-security-policy'].map(read).some(refusesFraming)) {
    return 'This webpage will not load due to an Content-Security-Policy Options restriction.';
  }
  return undefined;
}

function refusesFraming(policy: string): boolean {
  // "default-src 'self'; frame-ancestors 'none'" gives ["'none'"], as the match ends at the
  // semicolon.
  const sources = /frame-ancestors([^;]*)/.exec(policy)?.[1].trim().split(/\s+/);
  if (!sources) {
    return false;
  }
  if (EnvironmentService.applicationKind === 'embedded-experience') {
    const { prod, dev } = deploymentSettings.webApplication;
    const isPlayer = (source: string) => source.startsWith(prod) || source.startsWith(dev);
    // One source that begins with either player address is enough, unless 'none' is listed too.
    return sources.includes("'none'") || !sources.some(isPlayer);
  }
  // Elsewhere the listed sources don't count: the trait alone decides.
  return EnvironmentService.traits.obeysFramePolicies;
}
