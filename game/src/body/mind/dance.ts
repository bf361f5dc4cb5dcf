// dance.ts: one dance for everybody: a step aside each beat, knees and arms with it.

import { uniform } from '../../core/random';
import type { Human } from '../human/human';
import type { Brain } from './brain';
import { TENSE } from './tables';

const BEAT = 0.55; // s
const LEGS = 0.42; // share of the weight that they must carry

export interface Dance {
  readonly face: number; // rad
  ph: number; // beats
}

export function dance(h: Human, d: { ph: number }, base: number, dt: number): void {
  const { loco, want } = h;
  d.ph += dt / BEAT;
  h.faceLock = true;
  h.face = base + 0.3 * Math.sin((d.ph * Math.PI) / 2);
  want.set(Math.cos(base), 0, -Math.sin(base)).multiplyScalar(0.38 * Math.cos(d.ph * Math.PI));
  loco.crouch = 0.03 + 0.06 * Math.abs(Math.sin(d.ph * Math.PI));
  loco.armMode[0] = loco.armMode[1] = 'dance';
}

/** Nothing frightens it. */
export function atEase(b: Brain): void {
  b.fear = 0;
  b.knowsThreat = false;
  if (TENSE.has(b.h.state)) b.h.setState('calm');
}

/** Everybody who can dances. True: it drove the person in this frame. */
export function everybodyDances(b: Brain, dt: number): boolean {
  const { h } = b;
  if (h.phys.conscious < 0.5 || h.cuffed || h.ride || h.possessed) return false;
  if (h.loco.mode === 'stand' && h.support < LEGS) {
    h.setState('fallen');
    return false;
  }
  h._ed ??= { face: h.loco.heading, ph: uniform(0, 2) };
  atEase(b);
  dance(h, h._ed, h._ed.face, dt);
  return true;
}
