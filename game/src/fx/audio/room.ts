// room.ts: feels out the space around the listener with rays, and lets reverb and echoes answer like it.

import { Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import type { Audio } from './audio';
import { setPos } from './graph';
import type { EchoTap, RoomLevel } from './reverb';

/** What the listener's surroundings are like. */
export interface Surroundings {
  room: number; // shares of small rooms, halls and the open, 0..1
  hall: number;
  out: number;
  probeT: number; // s until the next look around
  readonly dist: Float64Array; // m to the first wall along each of PROBES, 99 where there is none
  readonly from: Vector3; // m, where that was
  under: boolean; // and whether it was under water
}

export const AROUND = 8; // of the directions are level, the first ones

/** Eight around, one up, four slanted. */
const PROBES = Array.from({ length: 13 }, (_, k) => {
  if (k === AROUND) return new Vector3(0, 1, 0);
  const turn = k < AROUND ? k / AROUND : (k - AROUND - 0.5) / 4;
  const flat = k < AROUND ? 1 : Math.SQRT1_2;
  const angle = 2 * Math.PI * turn;
  return new Vector3(Math.sin(angle) * flat, k < AROUND ? 0 : flat, Math.cos(angle) * flat);
});

const REACH = 70; // m
const NOTHING = 99; // m

export const surroundings = (): Surroundings => ({
  room: 0,
  hall: 0,
  out: 1,
  probeT: 0,
  dist: new Float64Array(PROBES.length),
  from: new Vector3(),
  under: false,
});

const normal = new Vector3();
const found = new Float64Array(PROBES.length);
const SAME = 0.05; // m

export function probe(a: Audio): void {
  const { world, ctx, env } = a;
  if (!world || !ctx) return;
  const { dist } = env;
  let same = env.under === a.lis.under && env.from.distanceTo(a.lis) < SAME;
  for (let k = 0; k < PROBES.length; k++) {
    const { x, y, z } = PROBES[k];
    const d = world.raycast(a.lis.x, a.lis.y, a.lis.z, x, y, z, REACH, normal);
    found[k] = d < REACH ? d : NOTHING;
    if (Math.abs(found[k] - dist[k]) > SAME) same = false;
  }
  if (same) return; // to tell the browser takes ten times as long as to look
  dist.set(found);
  env.from.copy(a.lis);
  env.under = a.lis.under;
  const roof = roofOver(dist);
  judge(env, roof, a.lis.under);
  share(a.rvRoom, env.room, ctx);
  share(a.rvHall, env.hall, ctx);
  share(a.rvOut, env.out, ctx);
  for (let k = 0; k < a.taps.length; k++) tune(a, ctx, a.taps[k], k, roof);
}

/** 0..1. Without a ceiling straight above, slanted walls make half a roof at most. */
function roofOver(dist: Float64Array): number {
  if (dist[AROUND] < 20) return 1;
  let slanted = 0;
  for (let k = AROUND + 1; k < dist.length; k++) if (dist[k] < 25) slanted++;
  return slanted / 8;
}

function judge(env: Surroundings, roof: number, under: boolean): void {
  if (under) {
    env.room = 0.9;
    env.hall = env.out = 0;
    return;
  }
  let walls = 0;
  let sum = 0;
  for (let k = 0; k < AROUND; k++) {
    if (env.dist[k] < 35) walls++;
    sum += Math.min(env.dist[k], 40);
  }
  const enclosed = (walls / AROUND) * (0.35 + 0.65 * roof);
  env.room = enclosed * clamp01(1 - (sum / AROUND - 3.5) / 9);
  env.hall = enclosed - env.room;
  env.out = 1 - enclosed;
}

function share({ stage, _lvl }: RoomLevel, k: number, { currentTime }: BaseAudioContext): void {
  stage.gain.setTargetAtTime(k * _lvl, currentTime, 0.4);
}

/** Nearer walls belong to the reverb. */
function tune(
  { lis, env }: Audio,
  { currentTime }: BaseAudioContext,
  tap: EchoTap,
  k: number,
  roof: number,
): void {
  const d = env.dist[k];
  const on = !lis.under && d > 6 && d < REACH;
  const loud = on ? 0.5 * Math.min(1, 12 / (2 * d)) * (0.6 + 0.4 * (1 - roof)) : 0;
  tap.gain.gain.setTargetAtTime(loud, currentTime, 0.25);
  if (!on) return;
  tap.delay.delayTime.setTargetAtTime(Math.min(0.95, (2 * d) / 343), currentTime, 0.15);
  tap.lp.frequency.setTargetAtTime(Math.max(900, 5000 - 50 * d), currentTime, 0.3);
  setPos(tap.pan, lis.x + PROBES[k].x * d, lis.y, lis.z + PROBES[k].z * d);
}
