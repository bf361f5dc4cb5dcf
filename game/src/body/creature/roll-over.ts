// roll-over.ts: hands turn somebody over who lies there. Once a frame.

import { Vector3 } from 'three';
import type { Creature } from './creature';
import { headOf, rootOf } from './points';

const SPEED = 1.6; // rad/s
const RISES = 0.3; // m/s upwards: an arm under the body would else throw it up
const STEP = 1 / 120; // s, of the body's own physics
const UPRIGHT = 0.8; // share of the trunk's length that is height: nobody turns who sits or stands

const UP = new Vector3(0, 1, 0);
const axis = new Vector3();
const middle = new Vector3();
const way = new Vector3();

/**
 * Until `side` of the body looks up. About the long axis, the shorter way round, and in place: hands hold the body, or it
 * would roll away from them. True while it needs a push.
 */
export function rollOver(c: Creature, side: Readonly<Vector3>): boolean {
  const { rag, def } = c;
  headOf(c, axis).sub(rootOf(c, way));
  axis.normalize();
  if (Math.abs(axis.y) > UPRIGHT) return false;
  if (side.x * axis.z < side.z * axis.x) axis.negate();
  centre(rag, def);
  const more = SPEED - spin(rag, def, axis);
  if (more <= 0) return false;
  const yaw = spin(rag, def, UP);
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i]) continue;
    way.fromArray(rag.x, 3 * i).sub(middle);
    speed.crossVectors(UP, way).multiplyScalar(yaw).add(drift);
    way.cross(axis).multiplyScalar(-more).sub(speed).multiplyScalar(def.MASS[i]);
    rag.impulse(i, way.x, way.y, way.z, STEP);
  }
  return true;
}

const speed = new Vector3();
const drift = new Vector3(); // m/s, of the whole body: over the ground, and upwards too fast

/** Writes `middle`, about which turning neither lifts nor moves the body, and `drift`. */
function centre({ x, px, detached }: Creature['rag'], { NP, MASS }: Creature['def']): void {
  let mass = 0;
  middle.set(0, 0, 0);
  drift.set(0, 0, 0);
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (detached[i]) continue;
    way.fromArray(x, o);
    middle.addScaledVector(way, MASS[i]);
    drift.addScaledVector(way.sub(speed.fromArray(px, o)), MASS[i]);
    mass += MASS[i];
  }
  middle.divideScalar(mass);
  drift.divideScalar(mass * STEP);
  drift.y = Math.max(0, drift.y - RISES);
}

/** rad/s of the whole body about a direction. */
function spin({ x, px, detached }: Creature['rag'], { NP, MASS }: Creature['def'], about: Vector3): number {
  let turns = 0;
  let inertia = 0;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (detached[i]) continue;
    way.fromArray(x, o).sub(middle).cross(about).negate();
    speed.set(x[o] - px[o], x[o + 1] - px[o + 1], x[o + 2] - px[o + 2]).divideScalar(STEP);
    turns += MASS[i] * way.dot(speed);
    inertia += MASS[i] * way.lengthSq();
  }
  return turns / inertia;
}
