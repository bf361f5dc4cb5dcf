// colliders.ts: the boxes with which a car meets people: body, windscreen, cabin, bumpers.

import { type Mesh, Quaternion, Vector3 } from 'three';
import type { MoverOptions } from '../world/movers';
import type { Car } from './car';
import type { BumperMover, BumperPart, PlacedMover } from './parts';

type Point = readonly [x: number, y: number, z: number];

/**
 * The car's x axis, about which the windscreen slab tilts.
 */
const SIDEWAYS = new Vector3(1, 0, 0);

/** The body ends at the bonnet: who is run over is struck at the legs, falls onto it and slides up the windscreen. */
export function addColliders(car: Car, frontBumper: Mesh, rearBumper: Mesh): void {
  const { wid, len, y0, y1, hoodY = y1, bump } = car.spec;
  // Its position is left to placeColliders, which also resets half.z from ext. Without hoodY the
  // body box reaches up to y1.
  car.mover = car.game.world.movers.add(options(car, [wid / 2, (hoodY - y0) / 2, len / 2]));
  car.upper = [...windscreen(car), ...cabin(car)];
  car.bumpers = ([1, -1] as const).map((sg) => {
    const mesh = sg > 0 ? frontBumper : rearBumper;
    const part: BumperPart = { mesh, hp: 1, hinge: 0, droop: 0, deb: null, blood: null };
    // The 0.14 must equal HALF_BUMPER in collider-poses.ts, or the box no longer ends flush with
    // the car. Its half height is set anew there.
    const box = options(car, [wid / 2, bump[1] / 2, 0.14]);
    const bumper: BumperMover = car.game.world.movers.add(box, { sg, part });
    // Replaces the handler from options so that _hit also learns which bumper was struck. It
    // refers to the mover itself, so it is set after add.
    bumper.onHit = (c, speed, mass, particle) => car._hit(c, speed, mass, particle, bumper);
    return bumper;
  });
}

/** A thin slab along the glass. */
function windscreen(car: Car): PlacedMover[] {
  const { shield, wid } = car.spec;
  if (!shield) return [];
  const [ya, za, yb, zb] = shield;
  const rise = yb - ya;
  const back = zb - za;
  const long = Math.hypot(rise, back);
  // The centre moves back by the z part of the slab's half thickness. With rise 0.4 and back -0.3,
  // long is 0.5, the shift 0.04 m and the tilt below about -37 degrees from upright.
  const lc = new Vector3(0, (ya + yb) / 2, (za + zb) / 2 - (0.05 * rise) / long);
  const lq = new Quaternion().setFromAxisAngle(SIDEWAYS, Math.atan2(back, rise));
  return [addPlaced(car, [wid / 2 - 0.08, long / 2, 0.05], lc, lq)];
}

function cabin(car: Car): PlacedMover[] {
  const { cabin: span, wid, y1, hoodY = y1 } = car.spec;
  if (!span) return [];
  const [z0, z1] = span;
  const lc = new Vector3(0, (hoodY + y1) / 2, (z0 + z1) / 2);
  return [addPlaced(car, [wid / 2 - 0.06, (y1 - hoodY) / 2, (z1 - z0) / 2], lc, new Quaternion())];
}

/**
 * placeColliders starts from lc and lq at each pose, so both must stay in the car's frame.
 */
const addPlaced = (car: Car, half: Point, lc: Vector3, lq: Quaternion): PlacedMover =>
  car.game.world.movers.add(options(car, half), { lc, lq });

const options = (car: Car, half: Point): MoverOptions => ({
  half,
  roof: true,
  owner: car,
  mass: car.mass,
  onHit: (c, speed, mass, particle) => car._hit(c, speed, mass, particle),
});
