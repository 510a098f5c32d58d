import type { PlayerEnvironment } from './player-environment';

/** What the page's address asks of the player. */
export interface UrlParameters {
  isLocal: boolean;
  scenario?: string;
  experienceId?: string;
  /** Whether the authoring tool plays the experience. */
  isScrivel: boolean;
  /** Where the authoring tool serves it on this machine. */
  port: string | number;
  splashscreen: boolean;
  env: PlayerEnvironment;
  /** Whether a recorded test scenario is replayed. */
  isQuillon: boolean;
  playlastexperience?: boolean;
}

/** Routes may stand in the fragment, with the parameters behind them. */
export function readPageParameters(): URLSearchParams {
  const { search, href } = window.location;
  const start = href.indexOf('?');
  return new URLSearchParams(search || (start < 0 ? '' : href.slice(start + 1)));
}

export function createUrlParameters(
  parameters: URLSearchParams,
  env: PlayerEnvironment,
): UrlParameters {
  const isTrue = (name: string) => parameters.get(name) === 'true';
  return {
    isLocal: isTrue('local'),
    scenario: parameters.get('scenario') ?? undefined,
    experienceId: parameters.get('id') ?? undefined,
    isScrivel: parameters.has('scrivel'),
    port: parameters.get('port') ?? 8000,
    splashscreen: !parameters.has('splashscreen') || isTrue('splashscreen'),
    env,
    isQuillon: isTrue('quillon'),
    playlastexperience: parameters.has('playlastexperience')
      ? isTrue('playlastexperience')
      : undefined,
  };
}

/** The authoring tool's port. The text comes from the page's address, and becomes part of another. */
export function toPort(text: string | number | null | undefined): number {
  const port = /^\d+$/.test(String(text)) ? Number(text) : 0;
  return port >= 1 && port <= 65535 ? port : 8000;
}
