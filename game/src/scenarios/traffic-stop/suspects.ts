// suspects.ts: whom the player may order out, tackle, disarm and restrain, and whom the officers who come deal with.

import type { Human } from '../../body/human/human';
import { seated } from './occupant';
import type { TrafficStop } from './stop';

/** Into `out`: it is asked for every frame. Each once. */
export function suspectsOf(stop: TrafficStop, out: Human[]): readonly Human[] {
  const { hostiles, runners, walker, held, victims } = stop;
  out.length = 0;
  add(out, hostiles);
  add(out, runners);
  if (walker && !out.includes(walker)) out.push(walker);
  add(out, held);
  add(out, victims);
  return out;
}

/** Whoever sits there hurt, with raised hands, is not their business. */
export function copSuspectsOf(stop: TrafficStop, out: Human[]): readonly Human[] {
  const { hostiles, runners, walker, held } = stop;
  out.length = 0;
  add(out, hostiles);
  add(out, runners);
  if (walker && !seated(walker) && !out.includes(walker)) out.push(walker);
  add(out, held);
  return out;
}

function add(out: Human[], people: readonly Human[]): void {
  for (const h of people) if (!out.includes(h)) out.push(h);
}
