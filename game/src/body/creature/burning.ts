// burning.ts: fire on a body. Clothes catch, the fire climbs, rolling smothers it; skin that burns on is burnt
// through, and a body that lies still feeds the flame with its own fat.

import { flat } from '../../core/maths';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import { CharredView } from '../insides/charred-view';
import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';

// Burn level of the skin, 0..1.
const SECOND_DEGREE = 0.3;
const SPLIT = 0.55; // the fat lies open
const THIRD_DEGREE = 0.6;
const CHARRED = 0.9; // nothing left for a spreading flame
const BURNS_THROUGH = 0.92;

const MOST_FUEL = 30; // s
const REACH2 = 0.09; // m2, a spreading flame's reach squared
const PHYSIO_EVERY = 0.25; // s

/** Sets particle i alight: its clothes, unless they burn already, and `fuel` s of what was spilt on it. */
export function ignite(c: Creature, i: Particle, fuel: number): void {
  if (c.invuln) return;
  const before = c.fuel[i] > 0 ? c.fuel[i] : c.cloth;
  c.fuel[i] = Math.min(MOST_FUEL, before + fuel);
  c.burning ||= 1; // until they are counted
  c.rag.wake();
}

export function tickBurn(c: Creature, dt: number): void {
  const { fuel } = c;
  c.burning = 0;
  for (let i = 0; i < fuel.length; i++) if (fuel[i] > 0) c.burning++;
  if (c.burning === 0) return;

  for (let i = 0; i < fuel.length; i++) {
    if (fuel[i] <= 0) continue; // else alight, maybe only since this very pass
    fuel[i] = Math.max(0, fuel[i] - dt * burnRate(c, i));
    c.marks.addHeat(i, 0.11 * dt);
    burnThrough(c, i, dt);
    feedOnFat(c, i, dt);
    if (c.marks.cons[i] >= 1) fuel[i] = Math.min(fuel[i], 0.3); // bare bone
    spread(c, i, dt);
  }

  c._burnT -= dt;
  if (c._burnT > 0) return;
  c._burnT = PHYSIO_EVERY;
  c._burnPhysio();
}

/** Seconds of fuel a second: the ground smothers, most of all who rolls on it. */
function burnRate({ world, rag, def }: Creature, i: Particle): number {
  const { x, px } = rag;
  const o = 3 * i;
  const onGround = x[o + 1] - def.RADIUS[i] - world.groundAt(x[o], x[o + 2], x[o + 1]) < 0.03;
  if (!onGround) return 1;
  const speed = flat(x[o] - px[o], x[o + 2] - px[o + 2]) * S.sim.physicsHz;
  return speed > 0.25 ? 6 : 1.6;
}

function burnThrough(c: Creature, i: Particle, dt: number): void {
  const { heat, cons } = c.marks;
  if (heat[i] <= BURNS_THROUGH || cons[i] >= 1) return;
  cons[i] = Math.min(1, cons[i] + dt / (35 + 120 * c.def.RADIUS[i]));
  c.marks.dirty = true;
  if (cons[i] > 0.04) c.charView ??= new CharredView(c);
}

/** Clothes are the wick, body fat is the candle. Who moves is not still enough for it. */
function feedOnFat({ phys, marks, fat, fuel }: Creature, i: Particle, dt: number): void {
  const still = phys.dead || phys.conscious < 0.2;
  if (!still || marks.heat[i] <= SPLIT || marks.cons[i] >= 1 || fat[i] <= 0) return;
  fat[i] = Math.max(0, fat[i] - dt);
  fuel[i] = Math.max(fuel[i], 1.2);
}

function spread(c: Creature, i: Particle, dt: number): void {
  const { rag, fuel, marks } = c;
  const { x, attached } = rag;
  const o = 3 * i;
  for (let j = 0, q = 0; j < fuel.length; j++, q += 3) {
    if (j === i || fuel[j] > 0 || attached[j]) continue; // burnt out right now, it doesn't light itself again
    const d2 = (x[q] - x[o]) ** 2 + (x[q + 1] - x[o + 1]) ** 2 + (x[q + 2] - x[o + 2]) ** 2;
    if (d2 > REACH2) continue;
    const near = 1 - d2 / REACH2;
    marks.addHeat(j, 0.03 * dt * near);
    const upward = x[q + 1] > x[o + 1] ? 0.9 : 0.25;
    if (marks.heat[j] < CHARRED && chance(dt * upward * near)) c.ignite(j);
  }
}

/** Tells the physiology how much skin is burnt. */
export function burnPhysio(c: Creature): void {
  const { def, marks, phys } = c;
  const { heat } = marks;
  let skin = 0;
  let second = 0;
  let third = 0;
  for (let i = 0; i < def.NP; i++) {
    const area = def.RADIUS[i] ** 2;
    skin += area;
    if (heat[i] > SECOND_DEGREE) second += area;
    if (heat[i] > THIRD_DEGREE) third += area;
  }
  phys.setBurns(second / skin, third / skin, Math.max(heat[def.HEAD], heat[def.MOUTH]));
  if (second > 0) phys.addPlain('burn', 'a.burn', 0);
  c._deepBurn(skin);
}

/** What flesh burnt through does. `tot`: sum of all squared radii, the measure of the body's skin. */
export function deepBurn(c: Creature, tot: number): void {
  const { phys, def, marks, fuel } = c;
  const lost = newlyBurnt(c);
  if (phys.dead || S.debug.godMode) return;
  if (lost > 0) phys.blood = Math.max(0, phys.blood - (phys.volume * 1.5 * lost) / tot);

  const { cons } = marks;
  const head = Math.max(cons[def.HEAD], cons[def.MOUTH]);
  const neck = cons[def.NECK];
  const chest = cons[def.CHEST];
  if (head > 0.25) phys.brainDamage = Math.min(1, Math.max(phys.brainDamage, (head - 0.25) / 0.35));
  if (neck > 0.3 || chest > 0.2) {
    const left = Math.max(0, 1 - Math.max((neck - 0.3) / 0.4, (chest - 0.2) / 0.35));
    phys.lungL = Math.min(phys.lungL, left);
    phys.lungR = Math.min(phys.lungR, left);
  }
  if (fuel[def.HEAD] > 0 || fuel[def.MOUTH] > 0) {
    phys.lungL = Math.max(0, phys.lungL - 0.012); // breathes flame
    phys.lungR = Math.max(0, phys.lungR - 0.012);
  }

  const headGone = head > 0.6;
  if (!headGone && chest <= 0.55 && phys.brainDamage < 1) return;
  phys.cardiacArrest = true;
  phys.deathCause ||= 'burns';
  if (!headGone) return;
  phys.brainDamage = 1;
  phys.dead = true;
}

/** Squared radii burnt through since the last call. */
function newlyBurnt(c: Creature): number {
  const { cons } = c.marks;
  c._consPrev ??= new Float32Array(cons.length);
  let area = 0;
  for (let i = 0; i < cons.length; i++) area += Math.max(0, cons[i] - c._consPrev[i]) * c.def.RADIUS[i] ** 2;
  c._consPrev.set(cons);
  return area;
}
