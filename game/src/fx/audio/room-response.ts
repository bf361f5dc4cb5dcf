// room-response.ts: how a room answers a clap: early reflections, then a tail that dies away and grows dull.

import { rng } from './synthesis/blocks';

export interface RoomShape {
  readonly rt: number; // s until the tail has lost 60 dB
  readonly pre: number; // s until the first answer
  readonly damp: number; // how fast the treble goes
  readonly er: number; // early reflections
}

const ENERGY = 0.35 ** 2; // of each channel, so that rooms change without a jump in level

/** Left and right, always the same for the same room. */
export function roomResponse(sr: number, { rt, pre, damp, er }: RoomShape): [Float32Array, Float32Array] {
  const random = rng(Math.round(rt * 1000) + er);
  const channel = () => {
    const data = new Float32Array(Math.ceil((1.1 * rt + pre) * sr));
    const from = Math.round(pre * sr);
    addTail(data, from, sr, rt, damp, random);
    addReflections(data, from, sr, er, random);
    return normalized(data);
  };
  return [channel(), channel()];
}

function addTail(
  data: Float32Array,
  from: number,
  sr: number,
  rt: number,
  damp: number,
  random: () => number,
): void {
  let y = 0;
  for (let i = from; i < data.length; i++) {
    const t = (i - from) / sr;
    const cutoff = 12_000 * Math.exp(-3 * damp * t) + 400;
    const c = Math.exp((-2 * Math.PI * cutoff) / sr);
    y = (1 - c) * (2 * random() - 1) + c * y;
    data[i] = y * 10 ** ((-3 * t) / rt) * Math.min(1, t / 0.004);
  }
}

function addReflections(
  data: Float32Array,
  from: number,
  sr: number,
  er: number,
  random: () => number,
): void {
  for (let k = 0; k < er; k++) {
    const at = from + Math.round((0.002 + random() ** 1.3 * 0.06) * sr);
    const sign = random() < 0.5 ? -1 : 1;
    const amplitude = 0.3 + 0.5 * random();
    if (at < data.length) data[at] += sign * amplitude * (1 - k / er);
  }
}

function normalized(data: Float32Array): Float32Array {
  let energy = 0;
  for (const x of data) energy += x * x;
  const k = Math.sqrt(ENERGY / Math.max(1e-9, energy));
  for (let i = 0; i < data.length; i++) data[i] *= k;
  return data;
}
