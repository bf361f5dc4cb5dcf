// corpse-water.ts: a body without muscle tone in the water: it lets out air in bursts, turns face down, sinks, and raises
// silt once where it comes to lie.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Creature } from './creature';

const LIMP = 0.2; // consciousness
const SETTLED = 6; // s on the bottom, after which nothing turns it any more

const mouth = new Vector3();

export function corpseWater(c: Creature, dt: number): void {
  const { phys, rag, def } = c;
  c._rollOn = false;
  const limp = phys.dead || phys.conscious < LIMP;
  const soaked = c.inWater || rag.sub[def.CHEST] >= 0.2;
  if (!limp || !soaked || c.ride || c.inCab) {
    c._onBed = false;
    return;
  }
  burp(c, dt);
  c._bedT = c._onBed ? c._bedT + dt : 0;
  if (def.kind === 'human') turnFaceDown(c);
  c._siltT -= dt;
  if (c._siltT > 0) return;
  c._siltT = 0.15;
  touchBottom(c);
}

function burp(c: Creature, dt: number): void {
  const { phys, rag, def, game } = c;
  if (!phys.dead || !phys.mouthUnder || phys.lungAir <= 0.3) return;
  c._burpT -= dt;
  if (c._burpT > 0) return;
  c._burpT = uniform(3, 13);
  const litres = Math.min(phys.lungAir - 0.25, uniform(0.04, 0.16));
  phys.lungAir -= litres;
  mouth.fromArray(rag.x, 3 * def.MOUTH);
  game.water.bubbles(mouth.x, mouth.y, mouth.z, 4 + Math.round(120 * litres), 0.007);
  game.audio.bubble(mouth, { gain: 0.12 + litres });
}

/** Lungs float, head and limbs hang: a couple at the shoulders rolls the body toward its lower side. */
function turnFaceDown(c: Creature): void {
  const { rag, def } = c;
  const afloat = rag.sub[def.CHEST];
  const strength = afloat < 0.995 ? 1 : c._bedT < SETTLED ? 0.45 : 0;
  if (afloat <= 0.2 || strength === 0) return;
  const o = 16 * def.CHEST_BONE;
  const left = rag.frames[o + 1]; // how high the chest's left points
  const face = rag.frames[o + 9]; // 1 face up
  if (face <= -0.85) return;
  const way = left < -0.02 ? 1 : left > 0.02 ? -1 : c.id % 2 === 1 ? 1 : -1;
  const k = 9 * strength * (1 + face) * way; // N
  for (let axis = 0; axis < 3; axis++) c._rollF[axis] = -k * rag.frames[o + 8 + axis];
  c._rollOn = true;
}

function touchBottom(c: Creature): void {
  const { rag, def, world, game } = c;
  const { x, px } = rag;
  const o = 3 * def.CHEST;
  const ground = world.groundAt(x[o], x[o + 2], x[o + 1]);
  const height = Math.min(x[o + 1], x[3 * def.ROOT + 1]) - ground;
  if (height > 0.8) c._onBed = false;
  if (height >= 0.3 || c._onBed || !world.inHole(x[o], x[o + 2])) return;
  c._onBed = true;
  const fall = (px[o + 1] - x[o + 1]) * S.sim.physicsHz; // m/s
  if (fall > 0.06) game.water.silt(x[o], ground, x[o + 2], Math.min(1, 1.5 * fall));
}
