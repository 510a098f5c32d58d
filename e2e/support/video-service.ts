/*
 * Answers requests for the video service's script with a small one that draws a frame in place of
 * a video. Its player gets its methods and reports that it is ready after 20 ms, as long as the
 * frame is still in the page. A later play, pause or stop takes effect in a timer of its own, and
 * reports nothing when the state stays the same.
 */
import type { Page } from 'playwright-core';

/** Its player is a frame that says "<identifier> cued", then "playing" or "paused". */
const script = `
  var YT = { Player: function (place, { videoId, width, height, events }) {
    const frame = Object.assign(document.createElement('iframe'), { width, height });
    frame.style.cssText = 'border: none; background: #9cf';
    place.replaceWith(frame);
    let state;
    const show = (text) => (frame.contentDocument.body.textContent = videoId + ' ' + text);
    const enter = (data, text) => () => setTimeout(() => {
      if (!frame.isConnected || data === state) return;
      state = data;
      show(text);
      events.onStateChange({ data, target: this });
    });
    Object.assign(this, { getIframe: () => frame, destroy: () => frame.remove() });
    setTimeout(() => {
      if (!frame.isConnected) return;
      for (const name of ['seekTo', 'mute', 'unMute', 'setVolume', 'setPlaybackRate']) this[name] = () => {};
      Object.assign(this, {
        playVideo: enter(1, 'playing'),
        pauseVideo: enter(2, 'paused'),
        stopVideo: enter(5, 'cued'),
        getPlayerState: () => state,
        getCurrentTime: () => 0,
        getDuration: () => 60,
      });
      show('cued');
      events.onReady({ target: this });
    }, 20);
  } };
  onYouTubeIframeAPIReady();`;

/** Stands in for the video service's script. */
export async function serveVideoService(page: Page) {
  // The route reads this at each request, so a test can set it to false at any time, and the next
  // request for the script fails.
  const service = { isReachable: true };
  // Requests pass through the service worker, where only the context sees them.
  await page
    .context()
    .route('**/iframe_api', (route) =>
      service.isReachable
        ? route.fulfill({ contentType: 'text/javascript', body: script })
        : route.abort(),
    );
  return service;
}
