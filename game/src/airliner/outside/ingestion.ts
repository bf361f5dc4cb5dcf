// ingestion.ts: an engine swallows what comes into its way.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import type { Flyer } from '../records';

const INTAKE = 2.1; // m ahead of the engine's middle
const DRAWS = 1.25; // x the nacelle's radius

const at = new Vector3();

/** The engine whose intake is passed on the way, close enough to be drawn in; -1 for none. A wreck draws nothing. */
export function intakeOn(a: Airbus, from: Vector3, to: Vector3): number {
  for (const { i, state } of a.eng) {
    const { x, y, z } = AB.ENG[i];
    const plane = x + INTAKE;
    if (state === 'destroyed' || from.x <= plane || to.x > plane) continue;
    at.lerpVectors(from, to, (from.x - plane) / (from.x - to.x));
    if (Math.hypot(at.y - y, at.z - z) < DRAWS * AB.ENG_R) return i;
  }
  return -1;
}

export function ingest(a: Airbus, f: Flyer, i: number): void {
  const big = f.kind !== 'item';
  a._flyerEnd(f);
  redMist(a, i, big);
  backfire(a, i, big);
  const { audio, camera } = a.game;
  audio.boom(a._engPos(i, at).distanceTo(camera.position), at, { size: big ? 0.35 : 0.08 });
  a.engHit(i, f.kind === 'c' ? uniform(30, 45) : big ? 50 : uniform(4, 10), 'ingest');
}

/** From the exhaust. */
function redMist({ gore }: Airbus, i: number, big: boolean): void {
  if (!S.fx.blood) return;
  const { x, y, z } = AB.ENG[i];
  for (let n = big ? 70 : 12; n > 0; n--) {
    const angle = uniform(0, 2 * Math.PI);
    const r = uniform(0, 0.7);
    const [vx, vy, vz] = [uniform(-140, -60), uniform(-3, 3), uniform(-3, 3)];
    const [py, pz] = [y + r * Math.cos(angle), z + r * Math.sin(angle)];
    gore.spawn(x - 2, py, pz, vx, vy, vz, 0.6, 3, uniform(1, 2), big ? 1.2 : 0.6);
  }
}

/** Flames from the intake. */
function backfire({ flame }: Airbus, i: number, big: boolean): void {
  const { x, y, z } = AB.ENG[i];
  for (let n = big ? 14 : 4; n > 0; n--) {
    const [py, pz] = [y + uniform(-0.5, 0.5), z + uniform(-0.5, 0.5)];
    flame.spawn(x + 2, py, pz, uniform(8, 18), uniform(-2, 2), uniform(-2, 2), 0.5, 2, 0.25, 1.3);
  }
}
