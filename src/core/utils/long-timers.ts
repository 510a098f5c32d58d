/** Milliseconds. The page runs a timer with a longer delay at once. */
export const longestTimerDelay = 2 ** 31 - 1;

/** Calls back once, after any delay in milliseconds. Gives the function that cancels it. */
export function startTimeout(callback: () => void, delay: number): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = (remaining: number) => {
    const part = Math.min(remaining, longestTimerDelay);
    timer = setTimeout(() => {
      if (remaining > part) {
        wait(remaining - part);
      } else {
        callback();
      }
    }, part);
  };
  wait(delay);
  return () => {
    clearTimeout(timer);
  };
}

/** Calls back again and again, after each period in milliseconds. Gives the function that ends it. */
export function startInterval(callback: () => void, period: number): () => void {
  if (period <= longestTimerDelay) {
    const timer = setInterval(callback, period);
    return () => {
      clearInterval(timer);
    };
  }
  let cancel: () => void;
  const wait = () => {
    cancel = startTimeout(() => {
      wait();
      callback();
    }, period);
  };
  wait();
  return () => {
    cancel();
  };
}
