// dragging.ts: the drag tool takes hold of a car's door and swings it.

import { Matrix4, Vector3 } from 'three';
import { clamp, wrapPi } from '../../core/maths';
import { inPoly } from '../../doors/car-glass';
import type { Car } from '../car';
import { rayHit } from '../shell/ray';
import type { DoorPick, DoorState } from './door-state';

/**
 * Shared by the functions below, so no two picks can overlap: `o` and `dir` are the ray in the
 * car's frame, `from` and `way` the same ray as the shut leaf sees it, set anew for each door.
 */
const o = new Vector3();
const dir = new Vector3();
const from = new Vector3();
const way = new Vector3();
const inv = new Matrix4();
const at = new Vector3();
const met = rayHit();

export function doorPick(car: Car, eye: Vector3, ahead: Vector3, maxT: number): DoorPick | null {
  const { deform, spec, inv: intoCar } = car;
  if (!deform) return null;
  o.copy(eye).applyMatrix4(intoCar);
  dir.copy(ahead).transformDirection(intoCar);
  // The panes of a bus are tried only when the ray meets no leaf's mesh.
  return nearest(car, maxT, meetLeaf) ?? (spec.bus ? nearest(car, maxT, meetPane) : null);
}

/** Each leaf is met as if it were shut. */
function nearest(
  car: Car,
  maxT: number,
  meet: (car: Car, door: DoorState, maxT: number) => number,
): DoorPick | null {
  let best: DoorPick | null = null;
  for (const st of car.doorSt) {
    if (st.off) continue;
    // Taking the ray back by the leaf's movement spares moving the mesh.
    inv.copy(st.M).invert();
    from.copy(o).applyMatrix4(inv);
    way.copy(dir).transformDirection(inv);
    // The best distance so far is the new limit, so a later door wins only if it is nearer.
    const t = meet(car, st, best?.t ?? maxT);
    if (t >= 0) best = { st, t, lp: from.clone().addScaledVector(way, t) };
  }
  return best;
}

function meetLeaf({ deform }: Car, { d: { id } }: DoorState, maxT: number): number {
  const { doorOpen } = deform;
  const open = doorOpen[id];
  // The raycast then takes the leaf for a part of the body. The old value goes back right after,
  // as other rays depend on it.
  doorOpen[id] = 0;
  const t = deform.raycast(from.x, from.y, from.z, way.x, way.y, way.z, maxT, met);
  doorOpen[id] = open;
  return t >= 0 && deform.triDoor[met.tri] === id ? t : -1;
}

/** The leaves of a bus are little but glass. */
function meetPane({ spec }: Car, { d }: DoorState, maxT: number): number {
  const { o: middle, X, Y, Z, poly } = spec.windows[d.win[0]];
  const slope = way.dot(Z);
  // A ray nearly along the pane would divide by almost zero.
  if (Math.abs(slope) < 1e-4) return -1;
  const t = at.subVectors(middle, from).dot(Z) / slope;
  if (t < 0 || t >= maxT) return -1;
  at.copy(from).addScaledVector(way, t).sub(middle);
  return inPoly(poly, at.dot(X), at.dot(Y)) ? t : -1;
}

/** Turns the leaf until the point `lp` of the shut door comes nearest to `target`. */
export function dragDoor(car: Car, door: DoorState, lp: Vector3, target: Vector3, dt: number): void {
  if (door.off) return;
  const { d, k } = door;
  at.copy(target).applyMatrix4(car.inv);
  // The second number is a height for a gull wing, whose axis runs lengthwise, and a z for other
  // doors.
  const [hx, h2] = d.hinge;
  if (d.gull && d.gw) {
    const turn = wrapPi(
      Math.atan2(at.y - h2, (at.x - hx) * d.sg) - Math.atan2(lp.y - h2, (lp.x - hx) * d.sg),
    );
    // A turn of `th1` and half of `th2` makes the full `d.max`.
    pullTo(door, (turn * d.max) / (d.gw.th1 + 0.5 * d.gw.th2), 10, 6, dt);
  } else {
    const turn = wrapPi(Math.atan2(at.x - hx, at.z - h2) - Math.atan2(lp.x - hx, lp.z - h2));
    pullTo(door, turn / k, 12, 8, dt);
  }
  door.latched = false;
  // A bus leaf let go beyond 0.2 rad goes on opening, below that it shuts; other doors swing
  // freely.
  door.target = d.bus === undefined ? null : door.a > 0.2 ? d.max : 0;
  door.grabT = car.game.simTime;
  // With both angles equal the picture doesn't blend back to before the pull.
  door.was = door.a;
  car._doorPose();
}

function pullTo(door: DoorState, want: number, rate: number, fastest: number, dt: number): void {
  const before = door.a;
  // At a rate of 12 and 1/60 s a fifth of the gap is closed: 0.1 of 0.5 rad, which makes 6 rad/s.
  door.a += (clamp(want, door.minA, door.d.max) - before) * Math.min(1, rate * dt);
  door.om = dt > 0 ? clamp((door.a - before) / dt, -fastest, fastest) : 0;
}
