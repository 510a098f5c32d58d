/*
 * Checks the digests of an empty text, a short one, 80 digits that fill two blocks, and a two-byte
 * letter.
 */
import { md5 } from './md5';

it('gives the published digests, over one block and more, and of letters beyond ASCII', () => {
  expect(['', 'message digest', '1234567890'.repeat(8), 'é'].map(md5)).toEqual([
    'd41d8cd98f00b204e9800998ecf8427e',
    'f96b697d7cb7938d525a2f31aaf161d0',
    '57edf4a22be3c955ac49da2e2107b67a',
    '66ddcd97cfdeabb2f6fb8a999b4bc76f',
  ]);
});
