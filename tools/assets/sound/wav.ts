// wav.ts: recordings without loss in 16 bits, or in 8 on a scale as fine as the ear's (mu-law): half the size.

import type { Recording } from './recording';

const MU_LAW = 7; // the format's own numbers
const PCM = 1;

export function wav({ samples, rate }: Recording, clean = false): Uint8Array {
  const width = clean ? 2 : 1; // bytes
  const data = samples.length * width;
  const bytes = Buffer.alloc(44 + data + (data % 2));
  bytes.write('RIFF', 0);
  bytes.writeUInt32LE(bytes.length - 8, 4);
  bytes.write('WAVEfmt ', 8);
  bytes.writeUInt32LE(16, 16);
  bytes.writeUInt16LE(clean ? PCM : MU_LAW, 20);
  bytes.writeUInt16LE(1, 22); // channel
  bytes.writeUInt32LE(rate, 24);
  bytes.writeUInt32LE(rate * width, 28);
  bytes.writeUInt16LE(width, 32);
  bytes.writeUInt16LE(8 * width, 34);
  bytes.write('data', 36);
  bytes.writeUInt32LE(data, 40);
  samples.forEach((x, i) => {
    if (clean) bytes.writeInt16LE(Math.round(32767 * x), 44 + 2 * i);
    else bytes[44 + i] = muLaw(x);
  });
  return bytes;
}

const BIAS = 33; // of 8192 steps: makes each of the eight ranges twice as wide as the last

/** Sign, range and place in the range, all bits inverted. */
function muLaw(x: number): number {
  const level = Math.min(8191, Math.round(8192 * Math.abs(x)) + BIAS);
  const range = Math.max(0, 31 - Math.clz32(level) - 5);
  const place = (level >> (range + 1)) & 15;
  return ~((x < 0 ? 128 : 0) | (range << 4) | place) & 255;
}
