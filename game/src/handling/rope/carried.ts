// carried.ts: ropes in a world that repeats. What they hang on goes along with whoever is tied to it.

import { Vector3 } from 'three';
import { nearestCopies, nearestCopy } from '../../core/repeating';
import { endAt, type RopeEnd } from './ends';
import type { Rope } from './rope';

const leads = new Vector3();

/** After something was put whole periods away: nails and ropes follow the end that moves by itself. */
export function bringRopes(ropes: readonly Rope[], period: number): void {
  for (const { a, b, nodes, prev } of ropes) {
    endAt(a.k === 'world' ? b : a, leads);
    for (const end of [a, b]) for (const p of placesOf(end)) nearestCopy(p, leads, period);
    for (const strand of [nodes, prev]) nearestCopies(strand, leads, period);
  }
}

function placesOf(end: RopeEnd): readonly Vector3[] {
  if (end.k === 'world') return [end.p];
  return end.k === 'mover' ? [end.p0] : [];
}
