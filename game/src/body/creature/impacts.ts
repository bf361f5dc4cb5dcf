// impacts.ts: what blunt blows, walls and falls do to a body.

import { Vector3 } from 'three';
import { chance, either, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { headImpactK } from '../armor/protection';
import { impactTrauma, openFracture } from '../health/trauma';
import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';

export interface ImpactEntry {
  t: number; // s of game time
  v: number; // m/s
  part: Particle;
  zone: string | null;
  bump: boolean; // into something that stands still
}

const FELT = 2.5; // m/s below which a blow does nothing
const LOG = 20; // entries
const SEEN = 4; // m/s
const HEARD = 9; // m/s

/**
 * Something that moves has struck it: a vehicle, a machine, a flying body. Who stands near sees that, but not into a car;
 * a hard blow is also heard, and frightens twice as much.
 */
export function takeBlow(c: Creature, v: number, part: Particle): void {
  c._applyImpact(v, part);
  if (v <= SEEN || c.invuln || c.rag.rideCar) return;
  c.game.onHumanHit?.(c);
  if (v > HEARD) c.game.onHumanHit?.(c);
}

/** A blow at v m/s. Who knows where it comes from sets `_impactZone` right before. */
export function applyImpact(c: Creature, v: number, part: Particle): void {
  const zone = c._impactZone;
  c._impactZone = null;
  if (v < FELT || c.invuln) return;
  const { def, phys, rag } = c;
  if (v > 4) c.lastHitT = c.time;
  c._sndPart = part;
  const bump = zone === 'wall' || zone === 'ground' || c.rag.hitStands;
  c.dmgLog.push({ t: c.game.simTime, v, part, zone, bump });
  if (c.dmgLog.length > LOG) c.dmgLog.shift();

  const sev = Math.min(1, (v - FELT) / 16);
  phys.addPlain('blunt', 'a.impact', 0.4 + 1.6 * sev);
  phys.scare(0.7 + 0.3 * sev);
  c.flinch = Math.max(c.flinch, 0.3 + 0.5 * sev);

  const li = longBoneAt(c, part);
  const wasBroken = li < 0 || rag.fractured[li] === 1;
  const isHead = part === def.HEAD || part === def.MOUTH;
  const hk = isHead ? headImpactK(c) : 1;
  if (isHead) hitHead(c, part, v * hk, sev, hk);
  else if (li >= 0) hitLongBone(c, li, v, sev);
  else if (def.EXTREMITY?.has(part)) hitHandOrFoot(c, part, v);
  else hitTorso(c, part, v, sev);
  impactTrauma(c, v, part, zone, li, isHead, v * hk, wasBroken);

  if (knocksDown(c, v, part)) c.setState('fallen');
  c.brain?.onTrauma(Math.min(1.2, 0.3 + 1.5 * sev));
  rag.wake();
}

/** The long bone that a particle belongs to, or -1. Joints count to the bone below, shoulders and hips too. */
function longBoneAt({ def: { LONG_BONES } }: Creature, part: Particle): number {
  const shaft = LONG_BONES.findIndex(({ mid }) => mid === part);
  return shaft >= 0 ? shaft : LONG_BONES.findLastIndex(({ prox, dist }) => prox === part || dist === part);
}

function knocksDown(c: Creature, v: number, part: Particle): boolean {
  const runsAlong = c.grip?.run === true && v < 7;
  if (runsAlong || c.inWater || c.state === 'dead' || c.state === 'fallen') return false;
  return v > (c.def.EXTREMITY?.has(part) ? 7 : 4.5);
}

// ---- by what was hit; sev 0..1

/** v: what the helmet, which lets the share hk through, leaves of the speed. */
function hitHead(c: Creature, part: Particle, v: number, sev: number, hk: number): void {
  const { phys } = c;
  phys.concuss = Math.min(1, phys.concuss + (0.3 + 1.2 * sev) * (hk < 1 ? 0.8 : 1));
  seize(c, 0.5 * sev * hk);
  if (v > 9) {
    phys.addPlain('fracture', 'a.skull', 1);
    phys.brainDamage = Math.min(1, phys.brainDamage + (v - 9) / 11);
    if (phys.brainDamage >= 1 && !phys.dead && !S.debug.godMode) {
      phys.dead = true;
      phys.cardiacArrest = true;
      phys.deathCause = 'trauma';
    }
  }
  if (v > 12.5 && chance(Math.min(0.9, (v - 12.5) / 6))) c._openSkull(part, v);
}

function seize({ phys }: Creature, p: number): void {
  if (!phys.dead && phys.convulse <= 0 && chance(p)) phys.convulse = uniform(6, 20);
}

function hitLongBone(c: Creature, li: number, v: number, sev: number): void {
  const type = sev > 0.5 ? 'comminuted' : 'fracture';
  if (v > 7 && isWhole(c, li) && chance(Math.min(0.95, (v - 6) / 9))) {
    breakBone(c, li, uniform(0.3, 0.7), type, 1.1);
  }
  if (v > 18 && !c.rag.severed[li] && chance(0.45)) c.sever(li, null);
}

/** Neither broken nor cut off. */
const isWhole = ({ def, rag }: Creature, li: number) =>
  !rag.fractured[li] && !rag.detached[def.LONG_BONES[li].mid];

function breakBone(
  c: Creature,
  li: number,
  at: number,
  type: 'fracture' | 'comminuted',
  pain: number,
): boolean {
  if (!c.rag.fracture(li, at)) return false;
  c.phys.addPlain(type, `a.${c.def.LONG_BONES[li].id}`, pain);
  return true;
}

/** Fingertips, heels and toes pass the blow on to the forearm or shin. */
function hitHandOrFoot(c: Creature, part: Particle, v: number): void {
  const li = boneAbove(c, part);
  if (li < 0) return;
  const holds = c.def.LONG_BONES[li].id.startsWith('tib') ? 7 : 5; // m/s
  if (v > holds && isWhole(c, li) && chance(Math.min(0.9, (v - holds + 0.8) / 8))) {
    breakBone(c, li, uniform(0.15, 0.45), 'fracture', 1.1);
  }
}

function boneAbove({ def, rag: { x } }: Creature, part: Particle): number {
  let best = -1;
  let least = 0.2; // m
  def.LONG_BONES.forEach(({ dist }, li) => {
    const [o, q] = [3 * dist, 3 * part];
    const d = Math.hypot(x[o] - x[q], x[o + 1] - x[q + 1], x[o + 2] - x[q + 2]);
    if (d >= least) return;
    least = d;
    best = li;
  });
  return best;
}

function hitTorso({ def, phys }: Creature, part: Particle, v: number, sev: number): void {
  if (v > 5 && chance(Math.min(0.9, (v - 4) / 8))) {
    phys.addPlain('fracture', either('a.ribs_l', 'a.ribs_r'), 0.8);
  }
  if (v > 9) {
    phys.addBleed('organ', either('a.liver', 'a.spleen'), 1 + 7 * sev, true, null, 0.7);
    const lung = either('lungL' as const, 'lungR' as const);
    phys[lung] = Math.max(0, phys[lung] - 0.5 * sev);
  }
  if (v > 16 && chance(0.55)) phys.addBleed('artery', 'a.aorta', 25 + 30 * sev, true, null, 0.5);
  if (v > 9 && part === def.ROOT) {
    phys.pelvisIntact = false;
    phys.addBleed('organ', 'a.pelvis', 3 + 5 * sev, true, null, 0.9);
  }
}

/** The skull splits where it struck. v in m/s, behind the helmet. */
export function openSkull(c: Creature, part: Particle, v: number): void {
  const { rag, def, phys } = c;
  const at = new Vector3().fromArray(rag.x, 3 * part);
  const n = at.clone().sub(new Vector3().fromArray(rag.px, 3 * part));
  if (n.length() < 1e-6) n.set(0, -1, 0);
  n.normalize();
  at.addScaledVector(n, def.RADIUS[part]);
  const along = new Vector3(-n.z, 0, n.x);
  if (along.length() < 1e-6) along.set(1, 0, 0);
  along.normalize();
  const w = c.gash(def.HEAD_BONE, at.x, at.y, at.z, n.x, n.y, n.z, along, uniform(0.035, 0.065), 0.01);
  phys.brainDamage = Math.min(1, phys.brainDamage + 0.25);
  c.addCavity(w, true, Math.min(0.07, 0.025 + 0.006 * (v - 12.5)));
  phys.addBleed('artery', 'a.scalp', 3 + 0.4 * v, false, w, 0.4);
  c.structVer++;
}

// ---- walls and falls

/** Particle `part` runs into something that stands still, at v m/s. */
export function wallHit(c: Creature, v: number, part: Particle): void {
  const { rag, def, game } = c;
  if (!rag.wallFloor && kicksRiser(c, part)) return;
  const speed = def.MASS[part] < 1.5 ? 0.75 * v : v;
  game.audio.thud(speed, 5, new Vector3().fromArray(rag.x, 3 * part));
  c._impactZone = rag.wallFloor ? 'ground' : 'wall';
  applyImpact(c, speed, part);
}

/** Somebody who stands steps against the next stair. */
function kicksRiser(c: Creature, part: Particle): boolean {
  const { phys, def } = c;
  if (phys.dead || phys.conscious <= 0.5) return false;
  return heightOver(c, part) < 0.27 * def.height && heightOver(c, def.ROOT) > 0.4 * def.height;
}

/** Of a particle over the ground beneath it, m. */
export function heightOver({ rag: { x }, world }: Creature, i: Particle): number {
  return x[3 * i + 1] - world.groundAt(x[3 * i], x[3 * i + 2], x[3 * i + 1]);
}

const SOFT_LANDING = 6; // m/s, from about 2 m

/** A landing at v m/s downwards. */
export function applyFallDamage(c: Creature, v: number): void {
  if (v <= SOFT_LANDING || c.invuln) return;
  const { phys } = c;
  const sev = Math.min(1, (v - SOFT_LANDING) / 9);
  c._sndPart = -1;
  phys.addPlain('fracture', 'a.fall', 0.5 + 1.4 * sev);
  phys.addBleed('tissue', 'a.fall', 0.4 + 3 * sev, true, null, 0.3 + 0.6 * sev);
  phys.scare(0.6 + 0.4 * sev);

  if (sev > 0.35) landOnLeg(c, sev);
  if (sev > 0.6) phys.pelvisIntact = false;
  // The body stops, the organs do not.
  if (sev > 0.65 && chance(0.6 * sev)) {
    phys.addBleed('rupture', either('a.liver', 'a.spleen'), 4 + 10 * sev, true, null, 1);
  }
  if (chance(0.3 + 0.5 * sev)) phys.concuss = Math.min(1, phys.concuss + 0.2 + 0.7 * sev * Math.random());
  seize(c, 0.12 + 0.35 * sev);
  c.rag.wake();
}

function landOnLeg(c: Creature, sev: number): void {
  const { LONG_BONES } = c.def;
  const legs = LONG_BONES.flatMap(({ limb }, li) => (limb === 'leg' && isWhole(c, li) ? [li] : []));
  if (legs.length === 0 || !chance(0.25 + 0.45 * sev)) return;
  const li = legs[Math.floor(legs.length * Math.random())];
  if (!c.rag.fracture(li, uniform(0.4, 0.6))) return;
  c._sndPart = LONG_BONES[li].mid;
  c.phys.addPlain('comminuted', `a.${LONG_BONES[li].id}`, 1);
  if (sev > 0.4 && chance(0.7 * sev)) openFracture(c, li, chance(0.6));
}
