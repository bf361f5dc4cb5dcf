// predict.ts: where a bullet will arrive. It flies as the bullets themselves do, in short steps and at once.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';

export interface ImpactPrediction {
  p: number; // 0..1, how far the marks in the scope have closed in
  ok: boolean; // something lies in the way
  c: Creature | null; // who will be hit
  readonly point: Vector3; // where the flight ends
  dist: number; // m flown
}

const STEP = 1 / 240; // s
const BODY = 5; // m: beyond that from its root nobody of size 1 is hit, however they lie

const at = new Vector3();
const normal = new Vector3();
const flight = { dir: new Vector3(), speed: 0 };

export const noImpact = (): ImpactPrediction => ({
  p: 0,
  ok: false,
  c: null,
  point: new Vector3(),
  dist: 0,
});

/** Flies from `o` along `dir` for at most maxD m and writes where that ends. dragK and gravK: see GunProfile. */
export function predict(
  { world, bullets, creatures }: Game,
  o: Vector3,
  dir: Vector3,
  speed: number,
  dragK: number,
  maxD: number,
  out: ImpactPrediction,
  gravK: number,
): ImpactPrediction {
  at.copy(o);
  flight.dir.copy(dir);
  flight.speed = speed;
  out.ok = false;
  out.c = null;
  out.dist = 0;
  while (out.dist < maxD && !out.ok) {
    bullets.gravity(flight, STEP / 2, dragK, gravK);
    const { dir: d } = flight;
    const length = flight.speed * STEP;
    let way = Math.min(length, world.rayInFlight(at.x, at.y, at.z, d.x, d.y, d.z, length, normal));
    out.ok = way < length;
    for (const c of creatures) {
      if (!isNear(c, way)) continue;
      const pick = c.pick(at, d, way);
      if (!pick) continue;
      way = pick.t;
      out.c = c;
      out.ok = true;
    }
    at.addScaledVector(d, way);
    out.dist += way;
    bullets.gravity(flight, STEP / 2, dragK, gravK);
  }
  out.point.copy(at);
  return out;
}

/** Whether a step of so many m may reach them. To ask every body would put 30 kB of fractions on the heap each flight. */
function isNear({ def, rag: { x, anyCut } }: Creature, way: number): boolean {
  if (anyCut) return true; // pieces may lie anywhere
  const r = 3 * def.ROOT;
  const reach = way + BODY * Math.max(1, def.scale ?? 1);
  return (x[r] - at.x) ** 2 + (x[r + 1] - at.y) ** 2 + (x[r + 2] - at.z) ** 2 < reach ** 2;
}
