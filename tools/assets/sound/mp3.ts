// mp3.ts: recordings packed as the ear allows. The first frame tells players what to leave out at both ends: without it
// loops would pause, and moments come late.

import { createMp3Encoder } from 'wasm-media-encoders';
import type { Recording } from './recording';

const FRAME = 1152; // samples at 32 and 48 kHz
const DELAY = 576; // samples that the encoder puts before the first
const RUN_UP = 2 * FRAME; // samples of a loop's own end before its beginning, so that the codec comes to it in full swing
const BITRATE = 80; // kbit/s
const HEADER = 4; // bytes
const SIDE = 17; // bytes of a mono frame's side information

export async function mp3({ samples, rate }: Recording, loop = false): Promise<Uint8Array> {
  const encoder = await createMp3Encoder();
  encoder.configure({
    channels: 1,
    sampleRate: rate,
    outputSampleRate: rate === 48_000 ? 48_000 : 32_000,
    bitrate: BITRATE,
  });
  const before = loop ? RUN_UP : 0;
  const input = loop ? overlapping(samples) : samples;
  const frames = Buffer.concat([Buffer.from(encoder.encode([input])), Buffer.from(encoder.finalize())]);
  const count = countFrames(frames);
  const delay = DELAY + before;
  return Buffer.concat([notes(frames, count, delay, count * FRAME - delay - samples.length), frames]);
}

function overlapping(loop: Float32Array): Float32Array {
  const out = new Float32Array(loop.length + 2 * RUN_UP);
  out.set(loop.subarray(loop.length - RUN_UP));
  out.set(loop, RUN_UP);
  out.set(loop.subarray(0, RUN_UP), RUN_UP + loop.length);
  return out;
}

/** A silent frame with the numbers in it. */
function notes(frames: Buffer, count: number, delay: number, padding: number): Buffer {
  const frame = Buffer.alloc(frameSize(frames, 0));
  frames.copy(frame, 0, 0, HEADER);
  let at = HEADER + SIDE;
  at += frame.write('Info', at);
  at = frame.writeUInt32BE(15, at); // four entries follow
  at = frame.writeUInt32BE(count, at);
  at = frame.writeUInt32BE(frames.length + frame.length, at);
  for (let share = 0; share < 100; share++) at = frame.writeUInt8(Math.floor(2.56 * share), at);
  at = frame.writeUInt32BE(0, at); // quality: unknown
  at += frame.write('LAME3.100', at);
  at += 12; // levels, and how it was encoded: unknown
  frame.writeUIntBE((delay << 12) | Math.min(4095, padding), at, 3);
  return frame;
}

function countFrames(bytes: Buffer): number {
  let count = 0;
  for (let at = 0; at + HEADER <= bytes.length; at += frameSize(bytes, at)) count++;
  return count;
}

const RATES = [44_100, 48_000, 32_000]; // as the format numbers them

function frameSize(bytes: Buffer, at: number): number {
  if (bytes[at] !== 0xff) throw new Error('The encoder gave something else than frames.');
  const rate = RATES[(bytes[at + 2] >> 2) & 3];
  return Math.floor((144_000 * BITRATE) / rate) + ((bytes[at + 2] >> 1) & 1);
}
