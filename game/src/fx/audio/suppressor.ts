// suppressor.ts: turns the recording of a bare shot into the suppressed one: muzzle blast off, thump and tube on.

import { uniform } from '../../core/random';
import type { Audio } from './audio';
import { filter, level, wire } from './graph';
import type { Voice } from './playing';
import { rms } from './slicing';
import { type Suppressor, supOf } from './suppressor-table';

const WHOLE = 4; // s of tail from which the recording plays to its end
const UNMEASURED = 0.05; // loudness ratio until it is known

/** The tube: a short, dense, metallic reverberation. */
function chamberIR(ctx: BaseAudioContext, { chLen, chSpace, chDecay }: Readonly<Suppressor>): AudioBuffer {
  const { sampleRate: sr } = ctx;
  const n = Math.max(8, Math.round(sr * chLen));
  const buffer = ctx.createBuffer(1, n, sr);
  const data = buffer.getChannelData(0);
  const random = xorshift(77);
  data[0] = 1;
  for (let k = 1; k < 200; k++) {
    const at = Math.round((sr * chSpace * k * (0.9 + 0.2 * random())) / 1000);
    if (at >= n) break;
    data[at] += (random() < 0.5 ? -0.7 : 0.7) * Math.exp(-k / chDecay);
  }
  for (let i = 1; i < n; i++) data[i] += (2 * random() - 1) * 0.04 * Math.exp(-i / (sr * 0.006));
  return buffer;
}

function xorshift(seed: number): () => number {
  let s = seed >>> 0 || 1;
  return () => {
    s ^= s << 13;
    s ^= s >>> 17;
    s = (s ^ (s << 5)) >>> 0;
    return (s % 1_000_000) / 1_000_000;
  };
}

/** Wires the chain behind `src`, whose shot sounds from `t` on, and returns its last stage. */
function buildSuppressor(
  ctx: BaseAudioContext,
  src: AudioNode,
  t: number,
  P: Readonly<Suppressor>,
  ir = chamberIR(ctx, P),
  norm = 1, // scales the processed share
): GainNode {
  const envelope = level(ctx, 1);
  const out = level(ctx, 1);
  wire(
    src,
    filter(ctx, 'lowpass', P.lp1, P.lp1Q),
    filter(ctx, 'lowpass', P.lp2, P.lp2Q),
    filter(ctx, 'peaking', P.notchF, P.notchQ, P.notchDb),
    filter(ctx, 'peaking', P.subF, P.subQ, P.subDb),
    new DynamicsCompressorNode(ctx, {
      threshold: P.compTh,
      knee: P.compKnee,
      ratio: P.compRatio,
      attack: P.compAtk,
      release: P.compRel,
    }),
    level(ctx, P.makeup),
    envelope,
  );
  shape(envelope.gain, t, P);
  wire(envelope, level(ctx, P.dry * P.mix * norm), out);
  const tube = new ConvolverNode(ctx, { disableNormalization: true, buffer: ir });
  wire(envelope, tube, level(ctx, P.wet * P.mix * norm), out);
  if (P.mix < 1) wire(src, level(ctx, 1 - P.mix), out);
  return out;
}

function shape(gain: AudioParam, t: number, { attack, hold, decay }: Readonly<Suppressor>): void {
  if (attack > 0.001) gain.setValueAtTime(0.0001, t).linearRampToValueAtTime(1, t + attack);
  else gain.setValueAtTime(1, t);
  gain.setTargetAtTime(0, t + attack + hold, Math.max(0.005, decay));
}

/** How much louder the bare shot is than what the chain makes of it. */
async function supNorm(buf: AudioBuffer, P: Readonly<Suppressor>): Promise<number> {
  const { sampleRate: sr, duration } = buf;
  const length = Math.min(P.tail >= WHOLE ? 99 : P.tail, duration / P.rate) + 0.05;
  const ctx = new OfflineAudioContext(1, Math.ceil(length * sr), sr);
  const src = new AudioBufferSourceNode(ctx, { buffer: buf, playbackRate: P.rate });
  buildSuppressor(ctx, src, 0, { ...P, mix: 1 }).connect(ctx.destination);
  src.start();
  const processed = loudness((await ctx.startRendering()).getChannelData(0), sr);
  return processed > 1e-7 ? loudness(mono(buf), sr) / processed : 1;
}

function mono(buf: AudioBuffer): Float32Array {
  const sum = new Float32Array(buf.length);
  for (let c = 0; c < buf.numberOfChannels; c++) {
    const data = buf.getChannelData(c);
    for (let i = 0; i < sum.length; i++) sum[i] += data[i] / buf.numberOfChannels;
  }
  return sum;
}

/** Of the 0.3 s around the loudest moment. */
function loudness(data: Float32Array, sr: number): number {
  let loudest = 0;
  for (let i = 1; i < data.length; i++) if (Math.abs(data[i]) > Math.abs(data[loudest])) loudest = i;
  const from = Math.max(0, loudest - Math.round(0.01 * sr));
  return rms(data.subarray(from, from + Math.round(0.3 * sr)));
}

/** In the background, whenever a kind's bare shot has been decoded. */
export function measure(a: Audio, kind: string, buffer: AudioBuffer): void {
  supNorm(buffer, supOf(kind)).then(
    (norm) => a._supNorm.set(kind, norm),
    () => {}, // the first guess stays
  );
}

function chamberOf(a: Audio, ctx: BaseAudioContext, kind: string): AudioBuffer {
  const held = a._chambers.get(kind);
  if (held) return held;
  const ir = chamberIR(ctx, supOf(kind));
  a._chambers.set(kind, ir);
  return ir;
}

/** Puts the suppressor between a shot's recording and its way to the ear. */
export function suppress(a: Audio, { src, ch, t0 }: Voice, kind: string): void {
  const { ctx } = a;
  if (!ctx) return;
  const P = supOf(kind);
  src.disconnect();
  ch.own(); // the tube goes on ringing
  const norm = a._supNorm.get(kind) ?? UNMEASURED;
  buildSuppressor(ctx, src, t0, P, chamberOf(a, ctx, kind), norm).connect(ch.input);
  if (P.tail < WHOLE) src.stop(t0 + P.tail);
  boltSound(a, kind);
}

/** Without the blast, the moving bolt is heard. A pump gun has none. */
export function boltSound(a: Audio, kind: string): void {
  const { bolt } = supOf(kind);
  if (kind === 'shotgun' || bolt === 0) return;
  a._tick(uniform(3400, 3800), 0.03, 0.22 * bolt);
  a._tick(2300, 0.025, 0.12 * bolt);
}
