// Gives abort reasons, `throwIfAborted` and `AbortSignal.timeout` to engines that lack them. The
// parts build on each other: the timeout passes its error to `abort` as the reason, and
// `throwIfAborted` throws that reason.
if (!('reason' in AbortSignal.prototype)) {
  const reasons = new WeakMap<AbortSignal, unknown>();
  const abort = AbortController.prototype.abort;
  AbortController.prototype.abort = function (reason = new DOMException('Aborted', 'AbortError')) {
    if (!this.signal.aborted) {
      // Only the first abort sets a reason, and it does so before the native call, whose listeners
      // may read it at once.
      reasons.set(this.signal, reason);
    }
    abort.call(this);
  };
  Object.defineProperty(AbortSignal.prototype, 'reason', {
    get(this: AbortSignal) {
      return reasons.get(this);
    },
  });
}

AbortSignal.prototype.throwIfAborted ??= function () {
  if (this.aborted) {
    throw this.reason;
  }
};

AbortSignal.timeout ??= (milliseconds) => {
  const controller = new AbortController();
  const expire = () => controller.abort(new DOMException('Timed out', 'TimeoutError'));
  setTimeout(expire, milliseconds);
  return controller.signal;
};
