// ledges.ts: a person who drops past the top of a wall catches it, and climbs it if there is strength left.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { clamp, FRACTION, flat } from '../../core/maths';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import type { World } from '../../world/world';
import type { Human } from '../human/human';
import { P } from '../skeleton/particles';
import { gripHand } from './grip-hand';
import type { GripState, Grips } from './grips';

const HANGS = 1.3; // m over the ground: a lower edge can't be hung from
const ARM = 0.72; // m, from the shoulder to an edge within reach
const OTHER_ARM = 0.75; // m, the same for the hand that follows
const MISSES = 0.25; // chance that the reflex comes too late
const INSET = 0.04; // m, from the edge to the fingers

const near = new Int32Array(128);
const pelvis = new Vector3();
const chest = new Vector3();
const shoulder = new Vector3();
const anchor = new Vector3();
const best = new Vector3();

/** A box of the world. */
const ledge = { x0: FRACTION, z0: FRACTION, x1: FRACTION, z1: FRACTION, top: FRACTION };

function readLedge({ boxes }: World, box: number): void {
  const k = 6 * box;
  ledge.x0 = boxes[k];
  ledge.z0 = boxes[k + 2];
  ledge.x1 = boxes[k + 3];
  ledge.top = boxes[k + 4];
  ledge.z1 = boxes[k + 5];
}

// ---- the catch

export function tryLedge(grips: Grips, c: Human): void {
  if (!drops(c)) return;
  const { x: px, y: py, z: pz } = pelvis.fromArray(c.rag.x, 3 * P.PELVIS);
  const lowest = Math.max(0.3, py - 0.5, c.world.groundAt(px, pz, py) + HANGS);
  let nearest = ARM;
  let first = -1;
  let box = -1;
  const count = c.world.boxesIn(px - 1, pz - 1, px + 1, pz + 1, near);
  for (let n = 0; n < count; n++) {
    readLedge(c.world, near[n]);
    if (ledge.top < lowest || beside(px, pz) < 0.05) continue;
    for (let s = 0; s < 2; s++) {
      const far = grips._handOk(c, s) ? reachFor(c, s) : Number.POSITIVE_INFINITY;
      if (far > nearest || (far === nearest && first >= 0) || covered(c)) continue;
      nearest = far;
      first = s;
      box = near[n];
      best.copy(anchor);
    }
  }
  if (first < 0) return;
  grips.rest(c); // one try per fall
  if (!chance(MISSES)) take(grips, c, box, first);
}

const LOWERS_ITSELF: ReadonlySet<string> = new Set(['sitchair', 'sitwall', 'slump']);

/** Falls, unlike somebody who sits down or bobs while running past a table. */
function drops({ loco, rag, state, support, zombie }: Human): boolean {
  if (LOWERS_ITSELF.has(state) || (zombie && !zombie.dead)) return false;
  if (loco.mode === 'stand' && support > 0.5) return false;
  const y = 3 * P.PELVIS + 1;
  return (rag.x[y] - rag.px[y]) * S.sim.physicsHz < -0.6; // m/s
}

/** Horizontal distance from the ledge, m; 0 over it. */
function beside(x: number, z: number): number {
  return flat(x - clamp(x, ledge.x0, ledge.x1), z - clamp(z, ledge.z0, ledge.z1));
}

/** Puts `anchor` where hand s would hold the ledge; returns its distance from the shoulder, m. */
function reachFor({ def, rag }: Human, s: number): number {
  const { x0, x1, z0, z1, top } = ledge;
  shoulder.fromArray(rag.x, 3 * def.LONG_BONES[s].prox);
  if (top < shoulder.y - 0.6 || top > shoulder.y + 0.55) return Number.POSITIVE_INFINITY;
  const x = inward(clamp(shoulder.x, x0, x1), x0, x1);
  const z = inward(clamp(shoulder.z, z0, z1), z0, z1);
  return anchor.set(x, top + def.RADIUS[def.HANDS[s][1]], z).distanceTo(shoulder);
}

const inward = (v: number, min: number, max: number): number =>
  v === min ? v + INSET : v === max ? v - INSET : v;

/** Another box stands on the edge: two boxes of one wall leave nothing to hold. */
const covered = ({ world }: Human): boolean => world.sphere(anchor.x, anchor.y, anchor.z, INSET, away) > 0.01;

const away = new Vector3();

function take(grips: Grips, c: Human, box: number, first: number): void {
  const { HANDS } = c.def;
  const other = 1 - first;
  const hands = [gripHand(HANDS[first][1], best, false)];
  readLedge(c.world, box);
  if (grips._handOk(c, other) && reachFor(c, other) < OTHER_ARM) {
    hands.push(gripHand(HANDS[other][1], anchor, false));
  }
  c.grip = { hands, str: grips._strength(c), t: 0, climb: 0, box, mover: null, stopT: 0, run: false };
  c.setState('fallen');
  c.phys.scare(0.8);
  c.rag.wake();
}

// ---- hanging and climbing

const CLIMBS_FOR = 2.2; // s
const OVER = 0.25; // m that pelvis and chest lie in from the edge
const WEIGHT = 70 * G; // N
const HARDER = 1.3; // x, under small steps, where knees rub on the wall

export function ledgeTick(grips: Grips, c: Human, grip: GripState, dt: number): void {
  readLedge(c.world, grip.box);
  const { x } = c.rag;
  pelvis.fromArray(x, 3 * P.PELVIS);
  chest.fromArray(x, 3 * P.CHEST);
  const above = pelvis.y > ledge.top;
  if ((above && depth(pelvis) > OVER && depth(chest) > OVER) || stands(c, grip)) {
    grips.release(c);
    return;
  }
  const hangs = grip.hands.some(({ reach }) => !reach);
  if (hangs && grip.climb === 0 && grip.t > 0.8 && grip.str > 0.45) grip.climb = CLIMBS_FOR;
  if (grip.climb <= 0) return;
  grip.climb -= dt;
  if (grip.climb > 0) haulUp(c, dt);
  else grip.climb = -1;
}

/** How far in from the edge, m; negative outside. */
const depth = ({ x, z }: Vector3): number => Math.min(x - ledge.x0, ledge.x1 - x, z - ledge.z0, ledge.z1 - z);

/** The feet have reached the ground. While it climbs, the top under its belly is none. */
function stands({ def, world }: Human, { climb }: GripState): boolean {
  if (climb > 0 && depth(pelvis) > 0) return false;
  const ground = world.groundAt(pelvis.x, pelvis.z, pelvis.y);
  return ledge.top - ground < HANGS || pelvis.y - ground < 0.35 * def.height;
}

const TRUNK = [P.CHEST, P.SPINE, P.PELVIS];

/** Up first, then in over the edge: the legs that still hang outside would pull the body back. */
function haulUp({ rag }: Human, dt: number): void {
  const { top, x0, x1, z0, z1 } = ledge;
  const rolls = pelvis.y > top;
  const chestOver = chest.y > top;
  const weight = S.body.ragdollV2 ? HARDER * WEIGHT : WEIGHT;
  const up = weight * (pelvis.y >= top + 0.1 ? 0.3 : chest.y > top + 0.15 ? 0.85 : 1.2);
  const inwards = rolls ? 750 : chestOver ? 480 : 80; // N
  const dx = wellInside(pelvis.x, x0, x1) - pelvis.x;
  const dz = wellInside(pelvis.z, z0, z1) - pelvis.z;
  const push = inwards / (flat(dx, dz) || 1);
  const share = dt / TRUNK.length;
  const substep = 1 / S.sim.physicsHz;
  for (const i of TRUNK) rag.impulse(i, push * dx * share, up * share, push * dz * share, substep);
}

/** The nearest place to lie. On a long wall its middle would be somewhere along the edge. */
function wellInside(v: number, min: number, max: number): number {
  const margin = Math.min(2 * OVER, (max - min) / 2);
  return clamp(v, min + margin, max - margin);
}
