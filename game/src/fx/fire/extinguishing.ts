// extinguishing.ts: a cloud of powder takes the fuel from what burns in it, and makes people cough.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Car } from '../../cars/car';
import { uniform } from '../../core/random';
import type { FireFX } from './fire-fx';

const local = new Vector3();

/** r in m; k: the amount of powder. */
export function extinguish(fire: FireFX, p: Vector3, r: number, k: number): void {
  smother(fire, p, r, k);
  const { game } = fire;
  for (const c of game.creatures) {
    if (!c.phys.dead && distanceTo(c, c.def.MOUTH, p) <= r + 0.25) c.brain?.irritate?.(uniform(3, 5));
    if (c.burning > 0) putOut(c, p, r + 0.15, 40 * k);
  }
  for (const car of game.cars) {
    if (car.burn && gapToBody(car, p) <= r + 0.4) game.vehExtinguish?.(car, 0.0025 * k);
  }
}

/** A patch loses most in the middle of the cloud, half as much at its edge. */
function smother({ patches }: FireFX, p: Vector3, r: number, k: number): void {
  for (let i = patches.length - 1; i >= 0; i--) {
    const patch = patches[i];
    const reach = r + patch.r;
    const d = Math.hypot(patch.x - p.x, patch.y - p.y, patch.z - p.z);
    if (d > reach) continue;
    patch.fuel -= 5 * k * (1 - (0.5 * d) / reach);
    if (patch.fuel <= 0) patches.splice(i, 1);
  }
}

function putOut(c: Creature, p: Vector3, reach: number, amount: number): void {
  const { fuel } = c;
  for (let i = 0; i < fuel.length; i++) {
    if (fuel[i] > 0 && distanceTo(c, i, p) <= reach) fuel[i] = Math.max(0, fuel[i] - amount);
  }
}

function distanceTo({ rag: { x } }: Creature, i: number, p: Vector3): number {
  const o = 3 * i;
  return Math.hypot(x[o] - p.x, x[o + 1] - p.y, x[o + 2] - p.z);
}

/** m beside, before, behind or above the vehicle; what lies under it counts as near. */
function gapToBody({ spec, inv }: Car, p: Vector3): number {
  local.copy(p).applyMatrix4(inv);
  const beside = Math.max(0, Math.abs(local.x) - spec.wid / 2);
  const along = Math.max(0, Math.abs(local.z) - spec.len / 2);
  const above = Math.max(0, local.y - spec.y1 - 0.3);
  return Math.hypot(beside, along, above);
}
