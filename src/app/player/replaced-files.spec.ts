/*
 * Checks how replaced pictures are read anew, with a replaced `fetch` that records the addresses.
 * Lists with growing lengths stand for successive versions of one experience, so the order of the
 * calls matters: the first only fills the record that the later ones are compared with.
 */
import { vi } from 'vitest';
import { recordLog } from '../../testing/recorded-log';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { TestClock } from '../../testing/test-clock';
import { forgetReplacedFiles } from './replaced-files';

it('reads replaced pictures anew for some time, but no film, which a device would read into its memory', async () => {
  useFileSystem();
  const log = recordLog();
  const addresses: unknown[] = [];
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    addresses.push(address);
    // What the desktop shell and signage players give for their own files.
    return { body: new ArrayBuffer(1) } as unknown as Response;
  });
  const lastModificationDate = '2024-01-01T00:00:00Z';
  const list = (length: number) => ({
    'https://storage.test/X1/Files/changed.png': { length, lastModificationDate },
    'https://storage.test/X1/Files/changed.mp4': { length, lastModificationDate },
    'https://storage.test/X1/Files/same.png': { length: 1, lastModificationDate },
  });
  await forgetReplacedFiles('X1', list(1));
  // This version does without them.
  await forgetReplacedFiles('X1', {});
  // The lengths go from 1 to 2 for both changed files. Only the picture is read, as the film's
  // type is excluded.
  await forgetReplacedFiles('X1', list(2));
  expect(addresses).toEqual(['file:///data/experiences/X1/Files/changed.png']);
  expect(log).toEqual([]);

  // A reading that never settles must still let the caller go on after 30 seconds.
  const clock = TestClock.install();
  fetch.mockReturnValue(new Promise(() => undefined));
  const attempt = forgetReplacedFiles('X1', list(3));
  await clock.advance(30_000);
  await attempt;
});
