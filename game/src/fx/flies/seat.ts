// seat.ts: a place on a body's skin, kept in the frame of its bone: who sits there rides along with the body.

import type { Vector3 } from 'three';
import { worldDirToBone, worldToBone } from '../../body/creature/bone-space';
import type { Creature } from '../../body/creature/creature';
import { traceSkin } from '../../body/health/skin-crossings';
import type { SkinBone } from '../../body/shape/body-def';
import { xformDir, xformPoint } from '../../body/skeleton/transform';
import { approach, setXYZ } from '../../core/maths';

const CLEAR = 0.003; // m between the skin and the middle of a fly
const CRAWL = 14; // 1/s: a centimetre takes a sixth of a second

/** All vectors in the bone's frame. */
export interface Seat {
  bone: SkinBone;
  readonly at: Float32Array; // m
  readonly goal: Float32Array; // m, where it crawls to
  readonly up: Float32Array; // outward normal of the skin
  readonly ahead: Float32Array; // along the skin
}

export const newSeat = (): Seat => ({
  bone: 0,
  at: new Float32Array(3),
  goal: new Float32Array(3),
  up: new Float32Array(3),
  ahead: new Float32Array(3),
});

/**
 * Moves the seat to the skin that is met first from `reach` m outside the world point p, against the direction `out`.
 * False where there is none: it stays as it was.
 */
export function findSeat(seat: Seat, c: Creature, p: Vector3, out: Vector3, reach: number): boolean {
  const x = p.x + reach * out.x;
  const y = p.y + reach * out.y;
  const z = p.z + reach * out.z;
  const skin = traceSkin(c, x, y, z, -out.x, -out.y, -out.z, 2 * reach).find((hit) => hit.entry);
  if (!skin) return false;
  const { t, nx, ny, nz } = skin;
  seat.bone = skin.bone;
  worldToBone(
    c,
    seat.bone,
    x - t * out.x + CLEAR * nx,
    y - t * out.y + CLEAR * ny,
    z - t * out.z + CLEAR * nz,
    seat.goal,
  );
  worldDirToBone(c, seat.bone, nx, ny, nz, seat.up);
  return true;
}

/** From the world point p, looking along `ahead` as far as the skin allows. */
export function takeSeat(seat: Seat, c: Creature, p: Vector3, ahead: Vector3): void {
  worldToBone(c, seat.bone, p.x, p.y, p.z, seat.at);
  worldDirToBone(c, seat.bone, ahead.x, ahead.y, ahead.z, seat.ahead);
}

export function crawl({ at, goal }: Seat, dt: number): void {
  const share = approach(CRAWL, dt);
  for (let i = 0; i < 3; i++) at[i] += share * (goal[i] - at[i]);
}

const world = new Float32Array(3);

export function seatPoint({ bone }: Seat, { rag }: Creature, local: Float32Array, out: Vector3): Vector3 {
  xformPoint(rag.frames, 16 * bone, local[0], local[1], local[2], world, 0);
  setXYZ(out, world[0], world[1], world[2]);
  return out;
}

/** A unit vector in the world. */
export function seatDir({ bone }: Seat, { rag }: Creature, local: Float32Array, out: Vector3): Vector3 {
  xformDir(rag.frames, 16 * bone, local[0], local[1], local[2], world, 0);
  setXYZ(out, world[0], world[1], world[2]);
  return out.normalize();
}

/** At a right angle to `up`; any such direction where `ahead` is parallel to it. */
export function layAlong(ahead: Vector3, up: Vector3): Vector3 {
  ahead.addScaledVector(up, -ahead.dot(up));
  if (ahead.lengthSq() < 1e-6) setXYZ(ahead, up.y - up.z, up.z - up.x, up.x - up.y);
  return ahead.normalize();
}
