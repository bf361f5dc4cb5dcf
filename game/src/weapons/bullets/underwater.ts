// underwater.ts: a bullet in a pool: a splash, a thread of bubbles, and hardly a metre to go.

import type { Vector3 } from 'three';
import type { Game } from '../../game';
import type { ShotState } from './shot-state';

const REACH = 0.6; // m: that of the first step, and the way on which the speed falls to 1 / e
const SPENT = 60; // m/s

export function inWater({ world }: Game, p: Vector3): boolean {
  return p.y < world.openWater(p.x, p.z);
}

/** The surface lies t m ahead. */
export function enterWater({ water, audio }: Game, st: ShotState, t: number): void {
  const { o, dir } = st;
  o.addScaledVector(dir, t);
  st.left = Math.min(st.left - t, REACH);
  st.wet = true;
  const k = Math.min(1, st.speed / 800);
  water.splash(o.x, o.z, Math.round(8 + 14 * k), 1.8 + 2.6 * k, 0.12);
  water.ripple(o.x, o.z, 0.45 + 0.4 * k);
  water.bubbles(o.x, o.y - 0.04, o.z, 6, 0.004);
  audio.splash(0.12 + 0.12 * k, 0, o);
}

/** After `way` m under water. */
export function slowInWater({ water }: Game, st: ShotState, way: number): void {
  if (way <= 0) return;
  const { o, dir } = st;
  const k = Math.exp(-way / REACH);
  st.speed *= k;
  st.budget *= k;
  const bubbles = Math.min(6, Math.ceil(way / 0.12));
  for (let i = 0; i < bubbles; i++) {
    const back = ((i + 0.5) / bubbles) * way;
    water.bubbles(o.x - dir.x * back, o.y - dir.y * back, o.z - dir.z * back, 1, 0.003);
  }
  if (st.speed >= SPENT) return;
  st.alive = false;
  water.bubbles(o.x, o.y, o.z, 3, 0.003);
}
