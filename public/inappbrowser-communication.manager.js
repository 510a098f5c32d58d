// Runs in the foreign pages of the in-app browser. The player sees nothing of what a visitor does
// there, and would take her for gone; this tells it. The shells know the file by its name.
(function () {
  if (window.InAppBrowserCommunicationManager) return;

  const mouseAndTouchEvents = [
    'touchstart',
    'touchmove',
    'touchend',
    'mousedown',
    'mouseup',
    'mousewheel',
    'click',
  ];
  const keyEvents = ['keydown', 'keyup'];
  /** On the way down, so that the page can't hide an event; and without slowing its scrolling. */
  const watching = { capture: true, passive: true };
  const batchDuration = 100;

  /** The last message of each type, in the order in which the types came. */
  const batch = new Map();
  let messagePort;

  class InAppBrowserCommunicationManager {
    static initialize() {
      window.addEventListener('click', onLinkClicked, watching);
      for (const type of [...mouseAndTouchEvents, ...keyEvents]) {
        window.addEventListener(type, onUserInteracted, watching);
      }
      // Only that of the window: a ticker that scrolls by itself is no visitor.
      window.addEventListener('scroll', onUserInteracted);
      if (typeof window.BSMessagePort === 'function') messagePort = new window.BSMessagePort();
    }

    static postMessage(message) {
      if (batch.size === 0) setTimeout(sendBatch, batchDuration);
      batch.set(message.type, message);
    }
  }

  function onLinkClicked({ target }) {
    const link = target instanceof Element && target.closest('a');
    const url = link && link.href;
    if (url && typeof url === 'string') {
      InAppBrowserCommunicationManager.postMessage({ type: 'linkClicked', url });
    }
  }

  function onUserInteracted({ type }) {
    InAppBrowserCommunicationManager.postMessage({ type });
  }

  function sendBatch() {
    const messages = [...batch.values()];
    batch.clear();
    const handlers = window.webkit && window.webkit.messageHandlers;
    for (const message of messages) {
      if (messagePort) {
        messagePort.PostBSMessage(message);
      } else if (handlers && handlers.cordova_iab) {
        handlers.cordova_iab.postMessage(JSON.stringify(message));
      }
    }
  }

  window.InAppBrowserCommunicationManager = InAppBrowserCommunicationManager;
  InAppBrowserCommunicationManager.initialize();
})();
