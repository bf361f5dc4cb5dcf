// loops.ts: what is always heard aboard: air, engines, the wind in a hole, a hull that rattles. Recordings take the place of
// made sounds as soon as they are there.

import { clamp01 } from '../../core/maths';
import type { Audio } from '../../fx/audio/audio';
import { filter, level, wire } from '../../fx/audio/graph';
import { fetchSound } from '../../fx/audio/recordings';
import type { PlaneCues } from './cues';
import type { PlaneSounds } from './plane-sounds';

const FILES = {
  inside: 'A320_inside_loop.mp3',
  outside: 'A320_outside_loop.mp3',
  alarm: 'A320_masteralarm_loop.mp3',
  apoff: 'A320_AP_off.mp3',
  turb: 'A320_turbulence_loop.mp3',
} as const;

export type Recording = keyof typeof FILES;

export interface RecordedLoop {
  src: AudioBufferSourceNode;
  g: GainNode;
  lp: BiquadFilterNode | null; // the cockpit's wall, before its alerts
}

interface Rush {
  f: BiquadFilterNode;
  g: GainNode;
}

export interface MadeLoops {
  hum: Rush;
  roar: Rush; // air that bursts out
  howl: Rush; // wind in a hole
  drone: { fans: [OscillatorNode, OscillatorNode]; g: GainNode };
  ears: GainNode; // they ring for lack of oxygen
}

const [WINDMILL, FULL] = [0.11, 0.73]; // N1 at which an engine is as good as silent, and above it full
const SILENT = 0.001;
const OPEN = 20_000; // Hz
const BEHIND_WALL = 900; // Hz

const wanted = new WeakMap<AudioParam, number>();

/** Moves towards a value at the rate 1 / tau. Asked for the same again it plans nothing new. */
function glide(param: AudioParam, value: number, now: number, tau: number): void {
  const last = wanted.get(param);
  if (last !== undefined && Math.abs(value - last) <= 0.002 * Math.abs(last)) return;
  wanted.set(param, value);
  param.setTargetAtTime(value, now, tau);
}

// ---- the beginning

export function begin(s: PlaneSounds, ctx: BaseAudioContext): MadeLoops {
  for (const key of ['inside', 'outside', 'alarm', 'apoff', 'turb'] as const) load(s, ctx, key);
  const { audio } = s;
  return {
    hum: rush(audio, ctx, filter(ctx, 'lowpass', 220, 0.6)),
    roar: rush(audio, ctx, filter(ctx, 'bandpass', 520, 0.5)),
    howl: rush(audio, ctx, filter(ctx, 'bandpass', 1500, 2.5)),
    drone: drone(audio, ctx),
    ears: ringing(audio, ctx),
  };
}

/** Without it the made sound stays. */
async function load({ recorded }: PlaneSounds, ctx: BaseAudioContext, key: Recording): Promise<void> {
  const bytes = await fetchSound(FILES[key]);
  const buffer = bytes && (await ctx.decodeAudioData(bytes).catch(() => null));
  if (buffer) recorded.set(key, buffer);
}

function rush({ noise, lasting }: Audio, ctx: BaseAudioContext, f: BiquadFilterNode): Rush {
  const src = new AudioBufferSourceNode(ctx, { buffer: noise, loop: true });
  const g = level(ctx, 0);
  wire(src, f, g, lasting.master);
  src.start(0, 0.4 * Math.random());
  return { f, g };
}

/** The fans turn at nearly one speed, and beat. */
function drone({ lasting }: Audio, ctx: BaseAudioContext): MadeLoops['drone'] {
  const g = level(ctx, 0);
  const dull = filter(ctx, 'lowpass', 600);
  wire(dull, g, lasting.master);
  const fan = () => {
    const source = new OscillatorNode(ctx, { type: 'sawtooth', frequency: 100 });
    source.connect(dull);
    source.start();
    return source;
  };
  return { fans: [fan(), fan()], g };
}

function ringing({ lasting }: Audio, ctx: BaseAudioContext): GainNode {
  const source = new OscillatorNode(ctx, { frequency: 5600 });
  const g = level(ctx, 0);
  wire(source, g, lasting.master);
  source.start();
  return g;
}

// ---- every frame

export function mix(s: PlaneSounds, ctx: BaseAudioContext, made: MadeLoops, st: PlaneCues): void {
  const now = ctx.currentTime;
  const heard = st.dead ? 0 : 1;
  cabin(s, ctx, made, st, heard);
  const flow = Math.min(1, st.flow);
  glide(made.roar.g.gain, Math.min(0.9, 0.9 * st.flow) * heard, now, 0.08);
  glide(made.roar.f.frequency, 300 + 600 * flow, now, 0.1);

  const rough = Math.min(1, st.turb);
  record(s, ctx, 'turb', (0.25 + 2.6 * rough) * heard);
  const rattle = s.running.get('turb');
  if (rattle) glide(rattle.src.playbackRate, 0.95 + 0.15 * rough, now, 0.3);

  const recorded = record(s, ctx, 'outside', Math.min(0.9, 0.9 * st.howl) * heard);
  glide(made.howl.g.gain, recorded ? 0 : Math.min(0.5, 0.5 * st.howl) * heard, now, 0.2);
  glide(made.ears.gain, 0.05 * Math.max(0, st.hyp - 0.25) * heard, now, 0.4);
}

function cabin(
  s: PlaneSounds,
  ctx: BaseAudioContext,
  { hum, drone }: MadeLoops,
  st: PlaneCues,
  heard: number,
): void {
  const now = ctx.currentTime;
  const [left, right] = st.n1;
  const n = (left + right) / 2;
  const power = clamp01((n - WINDMILL) / FULL);
  const recorded = record(s, ctx, 'inside', (0.32 + 0.6 * power) * heard * (st.inCockpit ? 0.8 : 1));
  const inside = s.running.get('inside');
  if (inside) glide(inside.src.playbackRate, 0.9 + 0.12 * power, now, 0.5);
  const own = recorded ? 0 : heard;
  glide(hum.g.gain, (0.07 + 0.05 * n) * own, now, 0.3);
  glide(hum.f.frequency, 160 + 120 * n, now, 0.3);
  glide(drone.fans[0].frequency, 48 + 70 * left, now, 0.2);
  glide(drone.fans[1].frequency, 49.5 + 70 * right, now, 0.2);
  glide(drone.g.gain, 0.012 * Math.max(left, right) * own, now, 0.3);
}

/**
 * Plays a recording as loud as wanted; false while there is none. `ck`: for an alert of the cockpit, how much of the
 * cockpit is heard. An alert begins from its start each time.
 */
export function record(
  s: PlaneSounds,
  ctx: BaseAudioContext,
  key: Recording,
  gain: number,
  ck?: number,
): boolean {
  const buffer = s.recorded.get(key);
  if (!buffer) return false;
  const now = ctx.currentTime;
  const alert = ck !== undefined;
  const tau = alert ? 0.02 : 0.25;
  let loop = s.running.get(key);
  if (gain <= SILENT) {
    if (!loop) return true;
    glide(loop.g.gain, 0, now, tau);
    if (alert) {
      loop.src.stop(now + 0.15);
      s.running.delete(key);
    }
    return true;
  }
  if (!loop) {
    loop = start(s.audio, ctx, buffer, alert);
    s.running.set(key, loop);
  }
  glide(loop.g.gain, gain, now, tau);
  if (loop.lp) glide(loop.lp.frequency, (ck ?? 1) > 0.9 ? OPEN : BEHIND_WALL, now, 0.1);
  return true;
}

function start(
  { lasting: { master } }: Audio,
  ctx: BaseAudioContext,
  buffer: AudioBuffer,
  alert: boolean,
): RecordedLoop {
  const src = new AudioBufferSourceNode(ctx, { buffer, loop: true });
  const g = level(ctx, 0);
  const lp = alert ? filter(ctx, 'lowpass', OPEN) : null;
  if (lp) wire(src, lp, g, master);
  else wire(src, g, master);
  src.start();
  src.onended = () => g.disconnect();
  return { src, g, lp };
}

export function silence({ audio: { ctx }, made, running }: PlaneSounds): void {
  if (!ctx || !made) return;
  const { hum, roar, howl, drone, ears } = made;
  const all = [hum.g, roar.g, howl.g, drone.g, ears, ...[...running.values()].map(({ g }) => g)];
  for (const { gain } of all) glide(gain, 0, ctx.currentTime, 0.05);
}
