// dropped.ts: an empty cartridge on the ground, dragged along by whom its wires still hold.

import { Quaternion, Vector3 } from 'three';
import { G } from '../../core/gravity';
import type { World } from '../../world/world';
import type { DroppedCartridge, TaserShot } from './cartridge';

const HALF = 0.011; // m, of its thickness
const DRAGGED = 6; // m/s at most

const way = new Vector3();
const turn = new Quaternion();

export function dropStep(world: World, shot: TaserShot, drop: DroppedCartridge, dt: number): void {
  // Falling comes first, so that the wires have the last word on where the cartridge is and can
  // wake it from rest.
  if (!drop.rest) fall(world, drop, dt);
  shot.probes.forEach(({ host, pos }, i) => {
    const wire = shot.wires[i];
    // A probe without a host pulls at nothing. The pull starts a little before the wire is fully
    // taut.
    if (host && !wire.broken) drag(drop, pos, 0.98 * wire.len, dt);
  });
}

function fall(world: World, drop: DroppedCartridge, dt: number): void {
  const { p, v, q, w } = drop;
  v.y -= G * dt;
  p.addScaledVector(v, dt);
  const rate = w.length();
  if (rate > 0) q.premultiply(turn.setFromAxisAngle(way.copy(w).divideScalar(rate), rate * dt));
  const ground = world.groundAt(p.x, p.z, p.y + 0.1) + HALF;
  if (p.y >= ground) return;
  p.y = ground;
  // A landing at 2 m/s bounces up at 0.5; the next one is too slow and ends in rest.
  if (v.y < -0.8) {
    v.set(0.6 * v.x, -0.25 * v.y, 0.6 * v.z);
    w.multiplyScalar(0.5);
    return;
  }
  drop.rest = true;
  v.set(0, 0, 0);
  w.set(0, 0, 0);
}

function drag(drop: DroppedCartridge, to: Vector3, length: number, dt: number): void {
  const { p, v } = drop;
  const far = way.subVectors(to, p).length();
  if (far <= length) return;
  way.multiplyScalar((far - length) / far);
  p.add(way);
  drop.rest = false;
  // Half of the correction becomes speed: 0.1 m too far at `dt` = 1/60 adds 3 m/s. The lower bound
  // on `dt` keeps the division finite.
  v.addScaledVector(way, 0.5 / Math.max(0.001, dt)).clampLength(0, DRAGGED);
}
