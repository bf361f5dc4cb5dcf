// pushing.ts: the player walks against open doors, which swing; steps back from one that is opened from outside, and holds
// it against whoever pushes from within.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Player } from '../../player/player';
import type { Car } from '../car';
import type { DoorState } from './door-state';

const NEAR = 4; // m
const HALF_LEAF = 0.05; // m of its thickness
const STRONGEST = 400; // N
const LOSES = 0.8; // of the speed into the leaf
const HOLDS = 550; // N, by standing there: more than riders push with, less than rescuers and the player pull

// Whoever opens a door stands at its handle, in its way. Stopped by them it would stay ajar, so they step back
const STEPS_BACK = 1.6; // m/s away from the car; the leaf follows no faster
const CORNERED = 0.06; // m into the leaf: there is no room to step back, and it stops
const WALKS = 0.3; // m/s against the leaf: wants it shut

const feet = new Vector3();

/** Where the player touches a leaf, in the car's frame. */
const touch = {
  ex: 0, // along the leaf, from its hinge
  ez: 0,
  nx: 0, // from the leaf to the player
  nz: 0,
  arm: 0, // m from the hinge
  pen: 0, // m
};

export function doorPlayer(car: Car, P: Player, r: number, dt: number): void {
  const { pos, spec, heading } = car;
  if (spec.bus || P.vehicle || dt <= 0) return;
  const { position: p, velocity: v } = P;
  if ((p.x - pos.x) ** 2 + (p.z - pos.z) ** 2 > NEAR ** 2) return;
  feet.copy(p).applyMatrix4(car.inv);
  if (feet.y > 1.3 || feet.y + 1.6 < 0.42) return;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  for (const door of car.doorSt) {
    if (door.d.gull || door.off || door.latched || door.grab || door.a < 0.05) continue;
    if (!touches(door, r + HALF_LEAF)) continue;
    const { nx, nz, pen } = touch;
    const wx = nx * c + nz * s;
    const wz = nz * c - nx * s;
    const coming = -(v.x * wx + v.z * wz);
    let dx = nx * pen;
    const dz = nz * pen;
    if (coming < WALKS && opensAgainst(door)) {
      if (pen > CORNERED + Math.max(0, door.om) * touch.arm * dt) stop(car, door);
      else {
        door.om = Math.min(door.om, STEPS_BACK / touch.arm);
        dx += door.d.sg * STEPS_BACK * dt;
      }
    } else push(door, Math.max(0, coming) + (0.3 * pen) / dt, dt);
    feet.x += dx;
    feet.z += dz;
    p.x += dx * c + dz * s;
    p.z += dz * c - dx * s;
    if (coming > 0) {
      v.x += LOSES * coming * wx;
      v.z += LOSES * coming * wz;
    }
  }
}

/** Fills `touch` when the feet are nearer to the leaf than `limit` m. */
function touches({ d, k, a }: DoorState, limit: number): boolean {
  const [hx, hz] = d.hinge;
  const long = Math.abs(2 * (d.zc - hz));
  const way = Math.sign(d.zc - hz);
  const ex = way * Math.sin(k * a);
  const ez = way * Math.cos(k * a);
  const qx = feet.x - hx;
  const qz = feet.z - hz;
  const arm = long * clamp((qx * ex + qz * ez) / long, 0.12, 1);
  const nx = qx - ex * arm;
  const nz = qz - ez * arm;
  const away = Math.hypot(nx, nz);
  if (away >= limit || away < 1e-5) return false;
  Object.assign(touch, { ex, ez, nx: nx / away, nz: nz / away, arm, pen: limit - away });
  return true;
}

/** 1: on the side to which the door opens. */
const sideOf = ({ k }: DoorState): number => Math.sign(k * (touch.ez * touch.nx - touch.ex * touch.nz));

/** Somebody opens it towards the player, who can't hold it. */
const opensAgainst = (door: DoorState): boolean =>
  door.target === door.d.max && door.push > HOLDS && sideOf(door) > 0;

function stop(car: Car, door: DoorState): void {
  door.a = Math.max(door.minA, door.a - touch.pen / touch.arm);
  door.om = 0;
  door.target = null;
  car._doorPose();
}

/** At `into` m/s against the leaf. */
function push(door: DoorState, into: number, dt: number): void {
  if (into <= 0.05) return;
  const { arm } = touch;
  const want = (-sideOf(door) * into) / arm;
  const most = (STRONGEST * arm * dt) / (door.d.mass * door.I3);
  if (want > 0 ? door.om < want : door.om > want) door.om += clamp(want - door.om, -most, most);
  door.target = null;
}
