import { isServiceLoaded } from '../../../behaviors/media/youtube-player-adapter';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { LoggerService } from '../../../core/logging/logger-service';
import { ListenerList } from '../../../core/observation/listener-list';

/** Milliseconds after which an attempt counts as lost: the script fetches a second one, of which no failure is told. */
const attemptDuration = 10_000;

const page = globalThis as { YT?: unknown; onYouTubeIframeAPIReady?(): void };
const listeners = new ListenerList<[]>();
let attempt: { script: HTMLScriptElement; start: number } | undefined;

/** Gives the end of the wait. */
export function waitForServiceScript(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.removeAll(listener);
}

/** Does nothing when the script is there, or on its way. */
export function requestServiceScript(): void {
  if (isServiceLoaded() || (attempt && Math.abs(Date.now() - attempt.start) < attemptDuration)) {
    return;
  }
  attempt?.script.remove();
  // What a lost attempt has left would tell the script that it is being loaded already.
  page.YT = undefined;
  page.onYouTubeIframeAPIReady = () => listeners.deliver();
  const script = document.createElement('script');
  script.src = `${deploymentSettings.videoService}/iframe_api`;
  script.onerror = () => {
    LoggerService.warn('player', 'The script of the video service could not be loaded.');
    script.remove();
    attempt = undefined;
  };
  attempt = { script, start: Date.now() };
  document.head.append(script);
}
