// player.ts: the cabin as a small room in which the player walks.

import { type Matrix4, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Player } from '../../player/player';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { Cabin, SolidBox } from '../specs/spec';

const OPEN = 0.7; // rad
const SLIM = 0.2; // m: as wide as somebody is who passes between seats
const LOW = 0.35; // m over the floor, that one steps over
const OVERHEAD = 1.5; // m over the feet
const BEFORE = 0.15; // m between the player and a car, up to which a doorway reaches
const STEP = 0.75; // m up to the floor, in one step
const ENTERS = 0.1; // m/s towards the car
const LEVEL = 0.5; // height of its upward axis, below which its doors are no way in

const l = new Vector3();

/** True: the player is in this cabin or in one of its doors, and stands where it let them. */
export function cabinPlayer(car: Car, player: Player, r: number): boolean {
  const { cab } = car.spec;
  if (!cab || !isAbout(car, player, car.inv)) return leave(car);
  const gap = gapAt(car, cab, r);
  if (!car.cabinP) {
    if (!gap || l.y >= cab.floor + 0.6 || !walksIn(car, player)) return false;
  } else if (!gap && !isInside(car, cab)) return leave(car);
  car.cabinP = true;
  if (gap) l.z = clamp(l.z, gap[0] + 0.6 * r, gap[1] - 0.6 * r);
  else l.x = clamp(l.x, r - cab.hw, cab.hw - r);
  l.z = clamp(l.z, cab.z0 + r, cab.z1 - r);
  for (const box of car.spec.solids ?? []) {
    if (box[4] >= cab.floor + LOW && box[1] <= l.y + OVERHEAD) pushOut(box, Math.min(r, SLIM));
  }
  standIn(car, cab, player);
  return true;
}

/**
 * On foot in the car or beside it; `inv` takes a point into its frame. Who flies through its walls, or was put elsewhere, no
 * longer asks for the cabin.
 */
export function isAbout({ spec }: Car, { vehicle, position }: Player, inv: Matrix4): boolean {
  l.copy(position).applyMatrix4(inv);
  const { x, y, z } = l;
  return !vehicle && Math.abs(z) <= spec.len / 2 + 1 && Math.abs(x) <= spec.wid / 2 + 1.2 && y < spec.y1;
}

function leave(car: Car): false {
  car.cabinP = false;
  return false;
}

/** The doorway in which the player stands, or right before which. */
function gapAt({ doorSt, spec, mat }: Car, cab: Cabin, r: number): DoorState['d']['gap'] | null {
  const aside = Math.abs(l.x);
  if (aside <= cab.hw - r - 0.02 || aside >= spec.wid / 2 + r + BEFORE) return null;
  if (l.y <= cab.floor - STEP || mat.elements[5] < LEVEL) return null;
  for (const { d, off, a } of doorSt) {
    if ((off || a > OPEN) && d.sg * l.x > 0 && l.z > d.gap[0] && l.z < d.gap[1]) return d.gap;
  }
  return null;
}

/** Whoever stands beside the car, or is pushed there by its door, stays on the road. */
function walksIn({ heading }: Car, { velocity }: Player): boolean {
  const left = velocity.x * Math.cos(heading) - velocity.z * Math.sin(heading); // m/s
  return left * Math.sign(l.x) < -ENTERS;
}

const isInside = ({ spec }: Car, { hw, z0, z1, floor }: Cabin): boolean =>
  Math.abs(l.x) < hw && l.z > z0 && l.z < z1 && l.y > floor - 0.7 && l.y < spec.y1;

/** Moves `l` beside a box, as seen from above. */
function pushOut([x0, , z0, x1, , z1]: SolidBox, r: number): void {
  const dx = l.x - clamp(l.x, x0, x1);
  const dz = l.z - clamp(l.z, z0, z1);
  const d2 = dx * dx + dz * dz;
  if (d2 >= r * r) return;
  if (d2 >= 1e-8) {
    const k = r / Math.sqrt(d2);
    l.x += dx * (k - 1);
    l.z += dz * (k - 1);
    return;
  }
  const out = Math.min(l.x - x0, x1 - l.x, l.z - z0, z1 - l.z);
  if (out === l.x - x0) l.x = x0 - r;
  else if (out === x1 - l.x) l.x = x1 + r;
  else if (out === l.z - z0) l.z = z0 - r;
  else l.z = z1 + r;
}

function standIn({ mat }: Car, cab: Cabin, player: Player): void {
  const { position, velocity } = player;
  const { x, z } = l;
  l.applyMatrix4(mat);
  position.x = l.x;
  position.z = l.z;
  const floor = l.set(x, cab.floor, z).applyMatrix4(mat).y;
  if (position.y > floor + 0.02 || position.y <= floor - STEP || velocity.y > 0) return;
  position.y = floor;
  velocity.y = 0;
  player.onGround = true;
}
