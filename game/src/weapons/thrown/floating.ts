// floating.ts: thrown things in a pool: a splash, then they sink, or float as a bottle does.

import { G } from '../../core/gravity';
import { clamp01 } from '../../core/maths';
import { chance } from '../../core/random';
import type { Game } from '../../game';
import { KINDS, type LiveThrowable } from './kinds';

/**
 * Applies water to one thing for one step of its flight, after gravity and air drag and before it
 * is moved. Above the surface it changes nothing but `wet`; on entry plunge splashes and brakes
 * the thing once, then lift, drag and the damping of its spin grow with the part that is under.
 */
export function float(game: Game, g: LiveThrowable, dt: number): void {
  const { world, water } = game;
  const { p, v, r } = g;
  if (!water) return;
  const level = world.openWater(p.x, p.z);
  const depth = level - p.y; // m, of its middle
  if (depth < -r) {
    // Cleared only 5 cm clear of the surface, so that bobbing doesn't splash again and again.
    if (depth < -r - 0.05) g.wet = false;
    return;
  }
  if (!g.wet) plunge(game, g, level);
  const sub = clamp01((depth + r) / (2 * r));
  const { density } = KINDS[g.kind];
  v.y += ((G * sub) / density) * dt;
  // Dividing, not subtracting, keeps drag from reversing the motion, however long the step.
  v.divideScalar(1 + (3.2 * sub * v.length() + 1.5 * sub) * dt);
  g.w.multiplyScalar(Math.exp(-4 * sub * dt));
  if (density < 1 && sub < 1) {
    v.y *= Math.exp(-2.5 * dt);
    v.x += 0.02 * Math.sin(0.7 * game.simTime + 50 * r) * dt;
  }
  g.wetT += dt;
  const sinks = density > 1 && depth > 0.05 && g.wetT < 1.2;
  if (sinks && chance(14 * dt)) water.bubbles(p.x, p.y, p.z, 1, 0.004);
}

function plunge({ water, audio }: Game, g: LiveThrowable, level: number): void {
  const { p, v } = g;
  const fast = Math.max(0, -v.y);
  // Full at 14 m/s downward; 7 m/s gives 0.5.
  const k = Math.min(1, fast / 14);
  g.wet = true;
  g.wetT = 0;
  water.splash(p.x, p.z, Math.round(6 + 30 * k), 0.8 + 0.28 * fast, 0.25 + 0.3 * k);
  water.bubbles(p.x, level - 0.05, p.z, Math.round(4 + 14 * k), 0.006);
  audio.splash(0.2 + 0.6 * k, 0, p);
  v.x *= 0.55;
  v.y *= 0.6;
  v.z *= 0.55;
  g.w.multiplyScalar(0.4);
}
