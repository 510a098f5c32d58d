import { onTestFinished, vi } from 'vitest';

/**
 * The cache never answers, as those of Chromium after their page was closed while it wrote to them. Once it is
 * deleted, a new one of its name does. Completes with a promise of the first question.
 */
export async function silenceCache(name: string): Promise<{ isAsked: Promise<void> }> {
  let onAsked: () => void;
  const isAsked = new Promise<void>((resolve) => (onAsked = resolve));
  const silence = () => {
    onAsked();
    return new Promise<never>(() => undefined);
  };
  const silent = { match: silence, keys: silence, put: silence, delete: silence };
  const [open, remove] = [caches.open.bind(caches), caches.delete.bind(caches)];
  await open(name);
  const opening = vi.spyOn(caches, 'open');
  opening.mockImplementation(async (asked) =>
    asked === name ? (silent as unknown as Cache) : open(asked),
  );
  const deleting = vi.spyOn(caches, 'delete').mockImplementation((asked) => {
    if (asked === name) {
      opening.mockImplementation(open);
    }
    return remove(asked);
  });
  // Asked in this way, it keeps all others from answering too.
  const matching = vi.spyOn(caches, 'match').mockImplementation(silence);
  onTestFinished(() => [opening, deleting, matching].forEach((spy) => spy.mockRestore()));
  return { isAsked };
}
