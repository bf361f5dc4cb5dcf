// listener.ts: puts the ears where the picture is taken, lets them dive, and ends what has fallen silent.

import type { Camera } from 'three';
import { uniform } from '../../core/random';
import type { Audio } from './audio';
import { makeWays } from './chain';
import { level, type Running, takeApart, wire } from './graph';
import { standStill } from './lasting';

/** The bed of sound under water. */
export interface UnderwaterBed extends Running {
  readonly g: GainNode;
  readonly on: number; // s of the context's clock
  off: number; // s, 0 while it sounds
}

const PROBE_EVERY = 0.25; // s
const SILENT = 2; // s after which a silent source is taken apart: it would go on costing the audio thread time

/** Once per frame, with the camera that is drawn. `still`: no world time passes. */
export function listen(a: Audio, cam: Camera | null, dt: number, still: boolean): void {
  const { ctx, lis, env } = a;
  if (!ctx || !cam) return;
  standStill(a, still);
  cam.updateWorldMatrix(true, false);
  const m = cam.matrixWorld.elements;
  lis.x = m[12];
  lis.y = m[13];
  lis.z = m[14];
  hearFrom(a, ctx.listener, m);
  const under = (a.world?.waterDepth(lis.x, lis.y, lis.z) ?? -1) > 0.02;
  if (under !== lis.under) crossSurface(a, ctx, under);
  if (under && !still) bubbleUp(a, dt);
  env.probeT -= dt;
  if (env.probeT <= 0) {
    env.probeT = PROBE_EVERY;
    a._probe();
  }
  a._reap(ctx.currentTime);
  makeWays(a, ctx);
}

/** Each with its place in the camera's matrix. Ahead is against its z axis. */
const HEAD = [
  ['positionX', 12, 1],
  ['positionY', 13, 1],
  ['positionZ', 14, 1],
  ['forwardX', 8, -1],
  ['forwardY', 9, -1],
  ['forwardZ', 10, -1],
  ['upX', 4, 1],
  ['upY', 5, 1],
  ['upZ', 6, 1],
] as const;
const FELT = 0.005; // m, and a third of a degree: each value told takes 4 us, and most stay as they were

function hearFrom({ _head }: Audio, ears: AudioListener, m: readonly number[]): void {
  if (!ears.positionX) {
    ears.setPosition(m[12], m[13], m[14]);
    ears.setOrientation(-m[8], -m[9], -m[10], m[4], m[5], m[6]);
    return;
  }
  for (let k = 0; k < HEAD.length; k++) {
    const { 0: param, 1: from, 2: sign } = HEAD[k];
    const value = sign * m[from];
    if (Math.abs(value - _head[k]) < FELT) continue;
    _head[k] = value;
    ears[param].value = value;
  }
}

function crossSurface(a: Audio, { currentTime: now }: BaseAudioContext, under: boolean): void {
  a.lis.under = under;
  const { frequency, Q } = a.envLP;
  frequency.cancelScheduledValues(now).setTargetAtTime(under ? 420 : 22_000, now, under ? 0.03 : 0.12);
  Q.setTargetAtTime(under ? 1.1 : 0.6, now, 0.05);
  a.smp('water_01', { gain: under ? 0.5 : 0.3, rate: under ? 0.85 : 1.1, send: 0.1 }) ??
    a.sfx('wSmall', { gain: 0.35, send: 0.1 });
  a._uwBed(under);
  a.env.probeT = 0;
}

/** Now and then a few bubbles leave the diver's mouth. */
function bubbleUp(a: Audio, dt: number): void {
  a._bubT -= dt;
  if (a._bubT > 0) return;
  a._bubT = uniform(2.5, 5.5);
  let at = 0;
  for (let n = 4 + Math.floor(uniform(0, 5)); n > 0; n--) {
    a.bubble(null, { gain: 0.35, rate: uniform(0.8, 1.3), at });
    at += uniform(0.05, 0.17);
  }
}

/** Past the filter that dulls the world from under water: this is how the water itself sounds. */
export function underwaterBed(a: Audio, on: boolean): void {
  const { ctx } = a;
  if (!ctx) return;
  const now = ctx.currentTime;
  if (on) a._uw ??= startBed(a, ctx);
  if (!a._uw) return;
  a._uw.g.gain.setTargetAtTime(on ? 0.5 : 0, now, on ? 0.1 : 0.2);
  a._uw.off = on ? 0 : now;
}

function startBed(a: Audio, ctx: BaseAudioContext): UnderwaterBed | null {
  const buffer = a._pick('uwBed');
  if (!buffer) return null;
  const src = new AudioBufferSourceNode(ctx, { buffer, loop: true });
  const g = level(ctx, 0);
  wire(src, g, a.lasting.out);
  src.start();
  return { sources: [src], stages: [g], g, on: ctx.currentTime, off: 0 };
}

/** Their events build them anew when they are needed again. */
export function reap(a: Audio, t: number): void {
  const quiet = (since: number) => t - since > SILENT;
  if (a._fire?.off && quiet(a._fire.off)) a._fire = takeApart(a._fire);
  if (a._uw?.off && quiet(a._uw.off)) a._uw = takeApart(a._uw);
  if (a._flame && !a._flOn && quiet(a._flame.on)) a._flame = takeApart(a._flame);
  if (a._rumble && quiet(a._rumble.on)) a._rumble = takeApart(a._rumble);
  if (a._horn && quiet(a._horn.on) && a._horn.song <= t) a._horn = takeApart(a._horn);
}
