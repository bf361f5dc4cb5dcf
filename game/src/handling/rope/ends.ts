// ends.ts: what a rope is tied to: a body part, a point of a wall or floor, something that moves, or the player's wand.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Hold } from '../../body/ragdoll/ragdoll';
import type { Particle } from '../../body/shape/body-def';
import type { Car } from '../../cars/car';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { DoorPiece } from '../../doors/records';
import type { Mover } from '../../world/movers';
import { fitLoop, type Loop } from './loops';

/** A loop round a limb, or round the neck. */
export interface BodyEnd {
  k: 'body';
  readonly c: Creature;
  i: Particle;
  loop: Loop; // as it is drawn
  hang: boolean; // carries the body
  hT: number; // s for which that has been about to change
  T: number; // N, tension, smoothed
  nx: number; // unit direction of the pull
  ny: number;
  nz: number;
  readonly hold: Hold; // of this substep
}

export interface WorldEnd {
  k: 'world';
  readonly p: Vector3;
  readonly n: Vector3; // out of the surface
}

/** Nailed to something that moves: point and normal in its own coordinates. On a door the point is the leaf's. */
export interface MoverEnd {
  k: 'mover';
  m: Mover;
  readonly lp: Vector3;
  readonly ln: Vector3;
  readonly p0: Vector3; // in the world, when the substep began
}

export interface WandEnd {
  k: 'wand';
  readonly p: Vector3; // its tip
  readonly v: Vector3; // m/s
}

export type RopeEnd = BodyEnd | WorldEnd | MoverEnd | WandEnd;

/** Head and face are tied by the neck, the middle of a whole bone by its nearer end. */
export function bodyEnd(c: Creature, particle: Particle): BodyEnd {
  const i = tiedAt(c, particle);
  const hold = { i, t: new Float64Array(3), v: new Float64Array(3), f: FRACTION, share: 1, swings: true };
  const start = { hang: false, hT: FRACTION, T: FRACTION, nx: FRACTION, ny: FRACTION, nz: FRACTION };
  return { k: 'body', c, i, loop: fitLoop(c.def, i), ...start, hold };
}

function tiedAt({ def, rag }: Creature, i: Particle): Particle {
  const hasNeck = rag.detached[def.HEAD] === rag.detached[def.NECK];
  if (hasNeck && (i === def.HEAD || i === def.MOUTH)) return def.NECK;
  if (!rag.attached[i]) return i;
  const { prox, dist } = def.LONG_BONES[rag.prep.midOf[i]];
  return rag.attT[i] < 0.5 ? prox : dist;
}

/** The loop has slipped to another part. */
export function retie(end: BodyEnd, i: Particle): void {
  end.i = end.hold.i = i;
  end.loop = fitLoop(end.c.def, i);
}

/** At the world point p, where the surface has the normal n. */
export function moverEnd(m: Mover, p: Vector3, n: Vector3): MoverEnd {
  const back = m.quat.clone().conjugate();
  const lp = p.clone().sub(m.pos).applyQuaternion(back).add(middleOf(m));
  return { k: 'mover', m: leafOf(m)?.movers[0] ?? m, lp, ln: n.clone().applyQuaternion(back), p0: p.clone() };
}

/** The piece of a door or pane whose collider it is. */
export const leafOf = ({ owner }: Mover): DoorPiece | null => (owner && isLeaf(owner) ? owner : null);

const isLeaf = (owner: object): owner is DoorPiece => 'hingeMask' in owner;

/** On the leaf: its colliders are cut anew whenever a piece breaks out of it. */
const middleOf = ({ lc }: Mover): Vector3 => lc ?? ORIGIN;
const ORIGIN = new Vector3();

export function endAt(end: RopeEnd, out: Vector3): Vector3 {
  switch (end.k) {
    case 'body':
      return out.fromArray(end.c.rag.x, 3 * end.i);
    case 'mover':
      return out.copy(end.lp).sub(middleOf(end.m)).applyQuaternion(end.m.quat).add(end.m.pos);
    default:
      return out.copy(end.p);
  }
}

/** m/s */
export function endSpeed(end: RopeEnd, out: Vector3): Vector3 {
  switch (end.k) {
    case 'body': {
      const { x, px } = end.c.rag;
      const o = 3 * end.i;
      out.x = x[o] - px[o];
      out.y = x[o + 1] - px[o + 1];
      out.z = x[o + 2] - px[o + 2];
      return out.multiplyScalar(S.sim.physicsHz);
    }
    case 'mover':
      arm.copy(end.lp).sub(middleOf(end.m)).applyQuaternion(end.m.quat);
      return out.crossVectors(end.m.angVel, arm).add(end.m.vel);
    case 'wand':
      return out.copy(end.v);
    case 'world':
      return out.setScalar(0);
  }
}

const arm = new Vector3();

export function wakeEnd(end: RopeEnd): void {
  if (end.k === 'body') end.c.rag.wake();
}

/** A car or motorbike, as ropes pull at it. */
export type Towed = Pick<Car, 'ropePull' | 'ropeInv'>;

/** The one that an end is nailed to. */
export function carOf(end: RopeEnd): Towed | null {
  const owner = end.k === 'mover' ? end.m.owner : null;
  return owner && isTowed(owner) ? owner : null;
}

const isTowed = (owner: object): owner is Towed => 'ropePull' in owner;
