// trauma.ts: what a wheel, a falling container or a hard blow does beyond bruises: crushed limbs, ruptured organs,
// bodies pressed flat. The creature has dealt with the blow's pain and plain fractures before.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import type { Creature } from '../creature/creature';
import type { Particle, Region } from '../shape/body-def';
import { disposeShards, openFracture } from './bone-shards';
import { burstBelly, burstSkull } from './bursts';
import { injured } from './injured';
import { particleAt, particleAtRest, restNearestBone } from './rest-places';
import { addSquash } from './squash';

export { addSquash, disposeShards, openFracture };

interface Blow {
  v: number; // m/s, equivalent speed
  part: Particle;
  pressing: boolean; // a wheel or a weight, whose tonnes need less speed
  axis: Vector3; // the way it drives the body
}

const DOWN = new Vector3(0, -1, 0);
const SEVERE = { pressing: 8, impact: 9 }; // m/s

/**
 * @param zone what struck: 'under' a wheel and 'crush' by a weight press, all else strikes
 * @param li long bone that the particle belongs to, or -1
 * @param hv speed that is left for the head behind a helmet
 * @param wasFr whether that bone was broken before this blow
 */
export function impactTrauma(
  c: Creature,
  v: number,
  part: Particle,
  zone: string | null,
  li: number,
  head: boolean,
  hv: number,
  wasFr: boolean,
): void {
  const pressing = zone === 'under' || zone === 'crush';
  if (v < (pressing ? SEVERE.pressing : SEVERE.impact) || c.rag.detached[part]) return;
  const blow = { v, part, pressing, axis: pressing ? DOWN : motionOf(c, part) };
  if (head) crushHead(c, blow, hv);
  else if (li >= 0) crushLimb(c, blow, li, wasFr);
  else if (c.def.EXTREMITY?.has(part)) crushHandOrFoot(c, blow);
  else if (part === c.def.CHEST || part === c.def.NECK) crushChest(c, blow);
  else crushAbdomen(c, blow);
}

function motionOf({ rag: { x, px } }: Creature, part: Particle): Vector3 {
  const way = new Vector3().fromArray(x, 3 * part).sub(new Vector3().fromArray(px, 3 * part));
  return way.lengthSq() < 1e-10 ? DOWN : way.normalize();
}

// ---- head

function crushHead(c: Creature, { pressing, axis }: Blow, v: number): void {
  const bursts = pressing ? v > 15 && chance((v - 15) / 5) : v > 24 && chance(Math.min(0.8, (v - 24) / 10));
  if (bursts) {
    burstSkull(c, axis, v);
    return;
  }
  const holds = pressing ? 11 : 16;
  const k = 1 - Math.min(0.24, (v - holds) * 0.035);
  if (k < 0.95 && addSquash(c, c.def.HEAD_BONE, particleAt(c, c.def.HEAD), axis, k)) {
    c.phys.addPlain('flattened', 'a.skull', 1.4);
  }
}

// ---- limbs

function crushLimb(c: Creature, { v, pressing, axis }: Blow, li: number, wasFr: boolean): void {
  const { def, rag, phys } = c;
  const { id, prox, mid, dist } = def.LONG_BONES[li];
  const key = `a.${id}`;
  if (rag.severed[li]) return;

  if ((pressing || v > 12) && !injured(c, 'crush', key)) {
    phys.addPlain('crush', key, 0.9);
    phys.addBleed('tissue', 'a.muscle', 0.5 + 0.05 * v, true, null, 0.4);
    pressNerve(c, li, pressing ? 0.55 : 0.75);
  }
  if (pressing && v > 11 && !rag.fractured[li] && chance(0.8) && rag.fracture(li, uniform(0.3, 0.7))) {
    phys.addPlain('comminuted', key, 1.1);
  }
  if (pressing && v > 13) {
    const k = limbLeft(v);
    const [near, far] = def.CUT_BONES[li];
    const middle = (a: Particle, b: Particle) => particleAt(c, a).lerp(particleAt(c, b), 0.5);
    const nearFlat = addSquash(c, near, middle(prox, mid), axis, k);
    const farFlat = addSquash(c, far, middle(mid, dist), axis, k);
    if ((nearFlat || farFlat) && k < 0.85) phys.addPlain('flattened', key, 1);
  }
  if (!rag.fractured[li] || (wasFr && !pressing)) return;
  if (v > (pressing ? 13 : 16) && chance(0.65)) shatter(c, li);
  const pierces = pressing ? Math.min(0.8, (v - 11) / 10) : Math.min(0.6, (v - 9) / 14);
  if (chance(pierces)) openFracture(c, li, chance(0.65));
}

/** Share of a limb's thickness that is left under a wheel. */
const limbLeft = (v: number) => 1 - Math.min(0.4, (v - 13) * 0.04);

/** The bone goes to pieces, which cut the vessel and press the nerve beside it. */
function shatter(c: Creature, li: number): void {
  const key = `a.${c.def.LONG_BONES[li].id}`;
  if (injured(c, 'shattered', key)) return;
  c.phys.addPlain('shattered', key, 1.6);
  const vessel = c.def.CUT_INFO[li];
  c.phys.addBleed('artery', vessel.key, 0.3 * vessel.bleed, true, null, 0.6);
  pressNerve(c, li, 0.3);
}

/** Leaves the nerve along a long bone at most the share k of its function. */
function pressNerve({ def, phys: { nerve } }: Creature, li: number, k: number): void {
  const { id, limb } = def.LONG_BONES[li];
  const side = id.endsWith('_l') ? 0 : 1;
  const press = (pair: [number, number], most: number) => {
    pair[side] = Math.min(pair[side], most);
  };
  if (limb === 'arm') press(nerve.median, k);
  else press(nerve.peroneal, k);
  if (id.startsWith('femur')) press(nerve.femoral, k + 0.3);
}

const ENDS: Partial<Record<Region, string>> = {
  armL: 'a.hand_l',
  armR: 'a.hand_r',
  legL: 'a.foot_l',
  legR: 'a.foot_r',
};

function crushHandOrFoot(c: Creature, { v, part, pressing, axis }: Blow): void {
  if (!pressing && v < 12) return;
  const { def, phys } = c;
  const bone = restNearestBone(def, particleAtRest(def, part));
  const region = def.regionOf(bone);
  const key = ENDS[region] ?? `rg.${region}`;
  if (!injured(c, 'crush', key)) {
    phys.addPlain('crush', key, 0.8);
    phys.addBleed('tissue', 'a.muscle', 0.3 + 0.03 * v, true, null, 0.3);
  }
  if (!pressing || v <= 13) return;
  if (addSquash(c, bone, particleAt(c, part), axis, limbLeft(v)) && v > 15) {
    phys.addPlain('flattened', key, 0.8);
  }
}

// ---- trunk

const TRUNK_HOLDS = { pressing: 9, impact: 13 }; // m/s

/** m/s more than a trunk stands. */
const excess = ({ v, pressing }: Blow) => v - (pressing ? TRUNK_HOLDS.pressing : TRUNK_HOLDS.impact);

const rupturesOrgans = (blow: Blow) =>
  chance(blow.pressing ? Math.min(0.95, excess(blow) / 8) : Math.min(0.7, excess(blow) / 12));

function crushChest(c: Creature, blow: Blow): void {
  const { v, part, pressing, axis } = blow;
  const { def, phys } = c;
  if (excess(blow) <= 0) return;
  crushRegion(c, 'a.chest');
  if (rupturesOrgans(blow)) {
    rupture(c, chance(0.5) ? 'a.lung_l' : 'a.lung_r', 3 + 0.3 * v);
    const tamponade = v > (pressing ? 18 : 24) && chance(0.5) && rupture(c, 'a.heart', 60);
    if (tamponade && !phys.dead) phys.kill('crush');
  }
  if (pressing && v > 15 && addSquash(c, def.CHEST_BONE, particleAt(c, part), axis, trunkLeft(v))) {
    phys.addPlain('flattened', 'a.chest', 1.6);
    // Flail chest: loose ribs no longer draw the lungs open.
    phys.addPlain('fracture', 'a.ribs_l', 0.8);
    phys.addPlain('fracture', 'a.ribs_r', 0.8);
    phys.lungL = Math.max(0, phys.lungL - 0.3);
    phys.lungR = Math.max(0, phys.lungR - 0.3);
  }
  partTrunk(c, blow);
}

const ABDOMINAL = ['a.liver', 'a.spleen', 'a.kidney_l', 'a.kidney_r', 'a.intestine'];

function crushAbdomen(c: Creature, blow: Blow): void {
  const { v, part, pressing, axis } = blow;
  const { def, phys } = c;
  if (excess(blow) <= 0) return;
  crushRegion(c, 'a.abdomen');
  if (rupturesOrgans(blow)) {
    const severity = Math.min(1, excess(blow) / 14);
    for (let n = pressing && v > 15 ? 2 : 1; n > 0; n--) {
      rupture(c, ABDOMINAL[Math.floor(ABDOMINAL.length * Math.random())], 4 + 16 * severity);
    }
    if (part === def.ROOT && chance(0.5)) rupture(c, 'a.bladder', 2 + 4 * severity);
  }
  if (pressing && v > 15) {
    const bone = restNearestBone(def, particleAtRest(def, part));
    if (addSquash(c, bone, particleAt(c, part), axis, trunkLeft(v))) {
      phys.addPlain('flattened', 'a.abdomen', 1.6);
    }
  }
  const opens = pressing ? v > 14 && chance(Math.min(0.85, (v - 14) / 7)) : v > 22 && chance(0.35);
  if (opens) burstBelly(c, part, axis, v);
  partTrunk(c, blow);
}

/** Ribs and pelvis resist, so the trunk stays thicker than a limb. */
const trunkLeft = (v: number) => 1 - Math.min(0.28, (v - 15) * 0.03);

function crushRegion(c: Creature, key: string): void {
  if (!injured(c, 'crush', key)) c.phys.addPlain('crush', key, 1);
}

/** Organs that burst here. A liver that was torn in a fall can still burst under a wheel. */
const burst = new WeakMap<Creature, Set<string>>();

/** Bursts an organ; false when it had burst before. */
function rupture(c: Creature, key: string, bleed: number): boolean {
  const organs = burst.get(c) ?? new Set();
  if (organs.has(key)) return false;
  burst.set(c, organs.add(key));
  const { phys } = c;
  phys.addBleed('rupture', key, bleed, true, null, 1.1);
  if (key === 'a.intestine') phys.organ.intestine = Math.max(0, (phys.organ.intestine ?? 1) - 0.5);
  if (key === 'a.lung_l') phys.lungL = Math.max(0, phys.lungL - 0.5);
  if (key === 'a.lung_r') phys.lungR = Math.max(0, phys.lungR - 0.5);
  return true;
}

const PASS = 0.5; // s: a wheel's contacts within it are one pass
const PARTS = 2.2; // about three heavy passes

/** How often wheels have gone over a trunk, weighed by their speed, and when they last did. */
const passes = new WeakMap<Creature, { sum: number; t: number }>();

function partTrunk(c: Creature, { v, part, pressing, axis }: Blow): void {
  const cut = c.def.CUT_TORSO;
  if (!pressing || v <= 15 || cut === undefined || c.rag.severed[cut]) return;
  const last = passes.get(c) ?? { sum: 0, t: Number.NEGATIVE_INFINITY };
  passes.set(c, last);
  if (c.game.simTime - last.t > PASS) {
    last.t = c.game.simTime;
    last.sum += (v - 13) / 8;
  }
  if (last.sum >= PARTS || (v > 26 && chance(0.5))) c.sever(cut, axis, 0, particleAt(c, part));
}
