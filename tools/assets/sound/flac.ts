// flac.ts: recordings without loss, packed: what a curve through the last two samples does not foresee is stored in few bits.

import type { Recording } from './recording';

const BLOCK = 4096; // samples
const BITS = 16;
const RICE_BITS = 5; // of each block's parameter: it may exceed 14
const ORDER = 2;

export function flac({ samples, rate }: Recording): Uint8Array {
  const data = Int32Array.from(samples, (x) => Math.round(32767 * x));
  const out = new Bits();
  for (const letter of 'fLaC') out.put(letter.charCodeAt(0), 8);
  out.put(1, 1); // the only block of notes
  out.put(0, 7); // says how the stream is built
  out.put(34, 24);
  out.put(BLOCK, 16);
  out.put(BLOCK, 16);
  out.put(0, 24); // sizes of the frames: unknown
  out.put(0, 24);
  out.put(rate, 20);
  out.put(0, 3); // one channel
  out.put(BITS - 1, 5);
  out.put(0, 4); // 36 bits
  out.put(data.length, 32);
  for (let i = 0; i < 4; i++) out.put(0, 32); // no checksum of the whole
  for (let i = 0; i * BLOCK < data.length; i++) {
    writeFrame(out, data.subarray(i * BLOCK, (i + 1) * BLOCK), i);
  }
  return Uint8Array.from(out.bytes);
}

function writeFrame(out: Bits, block: Int32Array, index: number): void {
  const start = out.bytes.length;
  out.put(0b1111_1111_1111_1000, 16); // blocks of equal length
  out.put(0b0111, 4); // the length follows in 16 bits
  out.put(0, 4); // rate as in the notes
  out.put(0, 4); // one channel
  out.put(0b100, 3); // 16 bits a sample
  out.put(0, 1);
  if (index > 127) throw new Error('The recording is too long for one-byte frame numbers.');
  out.put(index, 8);
  out.put(block.length - 1, 16);
  out.put(checksum(out.bytes, start, 0x07, 8), 8);
  writeSamples(out, block);
  out.align();
  out.put(checksum(out.bytes, start, 0x8005, 16), 16);
}

function writeSamples(out: Bits, block: Int32Array): void {
  const order = Math.min(ORDER, block.length);
  out.put(0, 1);
  out.put(0b001000 | order, 6); // fixed predictor
  out.put(0, 1);
  for (let i = 0; i < order; i++) out.put(block[i] & 0xffff, BITS);
  const errors: number[] = [];
  for (let i = order; i < block.length; i++) {
    const error = order === ORDER ? block[i] - 2 * block[i - 1] + block[i - 2] : block[i] - block[i - 1];
    errors.push(error < 0 ? -2 * error - 1 : 2 * error);
  }
  const mean = errors.reduce((a, b) => a + b, 0) / Math.max(1, errors.length);
  const low = Math.max(0, Math.floor(Math.log2(mean + 1))); // bits stored as they are; the rest is counted out
  out.put(1, 2);
  out.put(0, 4); // one part
  out.put(low, RICE_BITS);
  for (const error of errors) {
    for (let n = error >> low; n > 0; n--) out.put(0, 1);
    out.put(1, 1);
    out.put(error & ((1 << low) - 1), low);
  }
}

function checksum(bytes: readonly number[], from: number, polynomial: number, width: 8 | 16): number {
  const top = 1 << (width - 1);
  let sum = 0;
  for (let i = from; i < bytes.length; i++) {
    sum ^= bytes[i] << (width - 8);
    for (let bit = 0; bit < 8; bit++) sum = (sum & top ? (sum << 1) ^ polynomial : sum << 1) & (2 * top - 1);
  }
  return sum;
}

class Bits {
  readonly bytes: number[] = [];
  private held = 0;
  private count = 0;

  put(value: number, width: number): void {
    for (let i = width - 1; i >= 0; i--) {
      this.held = (this.held << 1) | ((value >>> i) & 1);
      if (++this.count < 8) continue;
      this.bytes.push(this.held);
      this.held = this.count = 0;
    }
  }

  align(): void {
    while (this.count > 0) this.put(0, 1);
  }
}
