// variants.ts: generated sounds: a worker computes them after the first click, an event plays one of a sound's variants.

import { uniform } from '../../core/random';
import type { Audio } from './audio';
import type { SoundOptions, Spot } from './chain';
import { computeVariant } from './computing';
import { bankLoop } from './loop-buffers';
import type { Voice } from './playing';
import { fillReverbs, stereo } from './reverb';
import { VARIANTS } from './synthesis/table';
import type { Delivery, Order } from './worker';

/** Needed first: steps, shots, hits and cases, then blasts and blows. */
const PRIORITY =
  'stepWalk stepRun flesh sh9 sh762 hard exit bone fleshHeavy whFist punch wBullet boomNear debris boomFar whBlade roll9 ' +
  'roll762 metal skull tear';

/** Every sound with all its variants: one of each comes first, so that soon none is missing. */
export function synthesisQueue(): [name: string, v: number][] {
  const names = new Set([...PRIORITY.split(' '), ...Object.keys(VARIANTS)]);
  const all = [...names].flatMap((name) =>
    Array.from({ length: VARIANTS[name] ?? 1 }, (_, v): [string, number] => [name, v]),
  );
  return all.sort(([, v], [, w]) => Math.min(v, 1) - Math.min(w, 1));
}

/**
 * Hands the queue and the rooms' responses to the game's only worker: a large blast takes 60 ms, and a frame has 16.
 * Without a worker each sound is computed when it is first played.
 */
export function pump(a: Audio, ctx: BaseAudioContext): void {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
  a._awaited = true;
  const end = () => {
    a._awaited = false;
    worker.terminate();
  };
  worker.onmessage = ({ data }: MessageEvent<Delivery>) => {
    if (data.what === 'room') a.reverbs[data.index].convolver.buffer ??= stereo(ctx, data.channels);
    else if (data.what === 'variant') bank(a, ctx, `${data.name}#${data.v}`, data.samples);
    else if (data.what === 'loop') bankLoop(a, ctx, data.name, data.samples);
    else end();
  };
  worker.onerror = () => {
    end();
    fillReverbs(a, ctx);
  };
  const rooms = a.reverbs.map(({ shape }) => shape);
  const order: Order = { rate: ctx.sampleRate, rooms, variants: synthesisQueue() };
  worker.postMessage(order);
}

function bank(a: Audio, ctx: BaseAudioContext, key: string, samples: Float32Array): AudioBuffer {
  const buffer = ctx.createBuffer(1, samples.length, ctx.sampleRate);
  buffer.getChannelData(0).set(samples);
  a.bank.set(key, buffer);
  return buffer;
}

/** Variant v. None while the worker is on its way to it; without a worker it is computed here. */
export function generate(a: Audio, name: string, v: number): AudioBuffer | null {
  const { ctx } = a;
  if (!ctx) return null;
  const key = `${name}#${v}`;
  const held = a.bank.get(key) ?? null;
  if (held || a._awaited) return held;
  const samples = computeVariant(name, v, ctx.sampleRate);
  return samples && bank(a, ctx, key, samples);
}

/** Any variant but the last one. While the worker is busy, one that is ready; rather the last one than none. */
export function pick(a: Audio, name: string): AudioBuffer | null {
  const count = VARIANTS[name] ?? 1;
  const last = a._last.get(name);
  let v = Math.floor(uniform(0, count));
  if (count > 1 && v === last) v = (v + 1) % count;
  for (let k = 0; k < count && !a.bank.has(`${name}#${v}`); k++) {
    const other = (v + 1 + k) % count;
    if (other !== last && a.bank.has(`${name}#${other}`)) v = other;
  }
  if (a._awaited && last !== undefined && !a.bank.has(`${name}#${v}`)) v = last;
  a._last.set(name, v);
  return a._gen(name, v);
}

/** One bubble. */
export function bubble(a: Audio, pos: Spot | null | undefined, o: SoundOptions): Voice | null {
  if (a.bubbleCuts.length === 0) return a.sfx('bubbles', { pos, gain: 0.3, ...o });
  const cut = a.bubbleCuts[Math.floor(uniform(0, a.bubbleCuts.length))];
  return a.play(cut.b, {
    pos,
    ref: 1.5,
    send: 0.2,
    key: 'bub',
    max: 8,
    jit: 0.12,
    ...o,
    offset: cut.at,
    dur: cut.dur,
  });
}
