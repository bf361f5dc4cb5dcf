// hanging.ts: what hangs on a piece of the world that is taken away.

import { Vector3 } from 'three';
import type { Game } from '../game';
import type { LiveThrowable } from '../weapons/thrown/kinds';
import { AXE_EDGE } from '../weapons/thrown/models/axe';

const SLACK = 0.03; // m that a charge or a nail stands off the surface

const at = new Vector3();

/** Charges and axes come off the box (its lowest and highest corner) with the speed v, and ropes nailed to it are gone. */
export function dropHanging({ grenades, ropes }: Game, box: ArrayLike<number>, v?: Readonly<Vector3>): void {
  for (const g of grenades.live) {
    if (g.stuck?.to !== 'world' || !touches(box, heldAt(g))) continue;
    g.stuck = null;
    if (v) g.v.copy(v);
  }
  for (const rope of [...ropes.list]) {
    if ([rope.a, rope.b].some((end) => end.k === 'world' && touches(box, end.p))) ropes._remove(rope);
  }
}

/** An axe holds by its edge. */
const heldAt = ({ kind, mesh, p }: LiveThrowable): Vector3 =>
  kind === 'axe' ? at.copy(AXE_EDGE).applyQuaternion(mesh.quaternion).add(p) : p;

function touches(box: ArrayLike<number>, { x, y, z }: Vector3): boolean {
  const within = (p: number, axis: number) => p > box[axis] - SLACK && p < box[axis + 3] + SLACK;
  return within(x, 0) && within(y, 1) && within(z, 2);
}
