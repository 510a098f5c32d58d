/**
 * Computes a 128-bit digest from the UTF-8 bytes of a text. The bytes are padded to whole 64-byte
 * blocks, and each block is mixed into four 32-bit words that are written out at the end, low byte
 * first. Blocks must be added in order, since each one starts from the state that the one before
 * it left.
 */
const shifts = [
  [7, 12, 17, 22],
  [5, 9, 14, 20],
  [4, 11, 16, 23],
  [6, 10, 15, 21],
];

const constants = Array.from({ length: 64 }, (_, i) =>
  Math.floor(Math.abs(Math.sin(i + 1)) * 2 ** 32),
);

/** The MD5 digest of a text, in lower-case hexadecimal digits. Browsers have none of their own. */
export function md5(text: string): string {
  const blocks = pad(new TextEncoder().encode(text));
  const state = Uint32Array.of(0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476);
  for (let start = 0; start < blocks.byteLength; start += 64) {
    addBlock(state, blocks, start);
  }
  const digest = new DataView(new ArrayBuffer(16));
  state.forEach((word, i) => {
    digest.setUint32(i * 4, word, true);
  });
  return Array.from({ length: 16 }, (_, i) =>
    digest.getUint8(i).toString(16).padStart(2, '0'),
  ).join('');
}

/** Whole blocks of 64 bytes: the content, a 1 bit, zeros, and the length of the content in bits. */
function pad(content: Uint8Array): DataView {
  // The 9 extra bytes are the 0x80 marker and the 8-byte length: 55 bytes of content still fit one
  // block, 56 need two.
  const bytes = new Uint8Array(Math.ceil((content.length + 9) / 64) * 64);
  bytes.set(content);
  bytes[content.length] = 0x80;
  const blocks = new DataView(bytes.buffer);
  blocks.setBigUint64(bytes.length - 8, BigInt(content.length) * 8n, true);
  return blocks;
}

function addBlock(state: Uint32Array, blocks: DataView, start: number): void {
  let [a, b, c, d] = state;
  for (let step = 0; step < 64; step++) {
    const round = step >> 4;
    const [mixed, word] = [
      [(b & c) | (~b & d), step],
      [(d & b) | (~d & c), 5 * step + 1],
      [b ^ c ^ d, 3 * step + 5],
      [c ^ (b | ~d), 7 * step],
    ][round];
    // The sum can exceed 32 bits but stays exact as a double; the shifts below use its low 32
    // bits.
    const sum = a + mixed + constants[step] + blocks.getUint32(start + (word % 16) * 4, true);
    const shift = shifts[round][step % 4];
    [a, d, c, b] = [d, c, b, (b + ((sum << shift) | (sum >>> (32 - shift)))) | 0];
  }
  [a, b, c, d].forEach((word, i) => {
    // The typed array wraps each sum at 32 bits.
    state[i] += word;
  });
}
