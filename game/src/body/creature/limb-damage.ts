// limb-damage.ts: flesh that was shot or hacked away adds up. Enough of it at one place parts the limb, enough of it
// all round parts the trunk.

import { Vector3 } from 'three';
import type { Job } from '../../game';
import type { BodyDef } from '../shape/body-def';
import { keepSpare } from '../skin/skin-draft';
import type { Creature } from './creature';
import { prepareForRays } from './shots';
import { WOUND, type Wound } from './wounds';

export interface LimbDamage {
  ci: number; // cut point
  rp: Float32Array; // of the wound, rest pose
  e: number; // J
}

export interface TorsoDamage {
  y: number; // m, height in the rest pose
  a: number; // rad round the trunk
  e: number; // J
}

// J that part each limb of a body of 1.75 m: upper arms, forearms, thighs, shins, neck.
const LIMB_TOUGHNESS = [2250, 2250, 1650, 1650, 3900, 3900, 3000, 3000, 4950];
const OTHER_LIMB = 3000;
const LIMB_REACH = 0.09; // m between wounds that add up
const MOST_LIMB = 64;

const TRUNK_TOUGHNESS = 18_000; // J
const TRUNK_REACH = 0.07; // m of height
const MOST_TORSO = 128;
const SECTORS = 8;

const RING_BINS = 48;
const RING_OPEN = 0.62; // of the skin round the trunk gone: the rest can't carry the upper body
const TRUNK_RADIUS = 0.135; // m, mean
const TURN = 2 * Math.PI;

const at = new Vector3();
const sectors = new Float64Array(SECTORS);
const bins = new Uint8Array(RING_BINS);

const sizeOf = (def: BodyDef) => def.height / 1.75;

/** Where a rest point lies round the trunk, an ellipse of 0.16 by 0.11 m: 0 in front, a quarter turn at the left side. */
function torsoAngle(rp: Float32Array): number {
  return Math.atan2(rp[0] / 0.16, (rp[2] + 0.01) / 0.11);
}

/**
 * Adds `dep` J of destroyed flesh at a wound; `through`: what did it went out on the other side. Returns how much of
 * what parts the limb is reached, 0..1: 0 on the trunk, on hands and feet and once the limb is off.
 */
export function limbHit(c: Creature, w: Wound, dep: number, dir: Vector3, through: boolean): number {
  const { def } = c;
  if (def.CUT_TORSO !== undefined && def.regionOf(w.bone) === 'torso') {
    c._torsoHit(w, dep, dir, through);
    return 0;
  }
  const ci = def.CUT_BONES.findIndex((pair, cut) => cut !== def.CUT_TORSO && pair.includes(w.bone));
  if (ci < 0 || c.rag.severed[ci]) return 0;

  const log = c._limbDmg;
  log.push({ ci, rp: w.rp, e: dep });
  if (log.length > MOST_LIMB) log.shift();
  let sum = 0;
  for (const hit of log) if (hit.ci === ci && near(hit.rp, w.rp)) sum += hit.e;

  const enough = (LIMB_TOUGHNESS[ci] ?? OTHER_LIMB) * sizeOf(def) ** 2;
  if (sum < enough) return sum / enough;
  partAt(c, ci, w, dir, 2.5);
  for (const hit of log) if (hit.ci === ci) hit.e = 0;
  return 0;
}

const near = (a: Float32Array, b: Float32Array) =>
  Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]) <= LIMB_REACH;

/**
 * Cutting a skin takes milliseconds, and so does sorting it for rays: each gets one of the next frames to itself. Only a
 * blade cuts at once, since the player may swing it while time stands still.
 */
function partAt(c: Creature, ci: number, w: Wound, dir: Vector3 | null, speed: number): void {
  if (w.kind === WOUND.SLIT) {
    c.sever(ci, dir, speed, c.woundWorld(w, at));
    return;
  }
  const { later, creatures } = c.game;
  const way = dir?.clone() ?? null;
  const cut = () => {
    if (!creatures.includes(c) || !c.sever(ci, way, speed, c.woundWorld(w, at))) return;
    later.push(
      alone(() => prepareForRays(c)), // before the burst's next shot
      alone(() => keepSpare(creatures)),
    );
  };
  later.unshift(Object.assign(alone(cut), { cut: true }));
}

const alone = (job: Job): Job => Object.assign(job, { alone: true });

/** Adds `dep` J to the trunk at a wound; what went through leaves two fifths of it on the far side. */
export function torsoHit(c: Creature, w: Wound, dep: number, dir: Vector3, through: boolean): void {
  const cut = c.def.CUT_TORSO;
  if (cut === undefined || c.rag.severed[cut]) return;
  const log = c._torsoDmg;
  const y = w.rp[1];
  const a = torsoAngle(w.rp);
  log.push({ y, a, e: through ? 0.6 * dep : dep });
  if (through) log.push({ y, a: a + Math.PI, e: 0.4 * dep });
  while (log.length > MOST_TORSO) log.shift();

  sectors.fill(0);
  let sum = 0;
  for (const hit of log) {
    if (Math.abs(hit.y - y) > TRUNK_REACH) continue;
    sectors[wrap(Math.floor((hit.a / TURN) * SECTORS), SECTORS)] += hit.e;
    sum += hit.e;
  }
  const enough = TRUNK_TOUGHNESS * sizeOf(c.def) ** 2;
  let covered = 0;
  for (const e of sectors) if (e >= enough / 14) covered++;
  const shotAllRound = sum >= enough && covered >= 5;
  const crushedFromOneSide = sum >= 2.2 * enough && covered >= 3;
  if (!shotAllRound && !crushedFromOneSide) return;
  partAt(c, cut, w, dir, 1.5);
  log.length = 0;
}

/** Parts the trunk once the holes at the height of w close round it. */
export function torsoRing(c: Creature, w: Wound): void {
  const { def } = c;
  const cut = def.CUT_TORSO;
  if (cut === undefined || c.rag.severed[cut] || def.regionOf(w.bone) !== 'torso') return;
  const radius = TRUNK_RADIUS * sizeOf(def);
  bins.fill(0);
  for (const q of c.wounds) {
    if (q.kind !== WOUND.DEFECT || q.detached || def.regionOf(q.bone) !== 'torso') continue;
    if (Math.abs(q.rp[1] - w.rp[1]) > 0.05 + 0.5 * q.hole) continue;
    markOpen(torsoAngle(q.rp), q.hole / radius);
  }
  let open = 0;
  for (const bin of bins) open += bin;
  if (open >= RING_OPEN * RING_BINS) partAt(c, cut, w, null, 0.8);
}

function markOpen(a: number, half: number): void {
  const first = Math.floor(((a - half) / TURN) * RING_BINS);
  const last = Math.min(Math.floor(((a + half) / TURN) * RING_BINS), first + RING_BINS - 1);
  for (let i = first; i <= last; i++) bins[wrap(i, RING_BINS)] = 1;
}

const wrap = (i: number, n: number) => ((i % n) + n) % n;
