// machine-hits.ts: what a machine answers to a bullet, like all steel: a hole in its paint, chips, sparks and a clang.

import { Vector3 } from 'three';
import { DROP } from '../body/health/fluids';
import { uniform } from '../core/random';
import type { Game } from '../game';
import type { Mover } from '../world/movers';
import { markMover } from './blood/mark';
import { BR } from './paint/brushes';

const HOLE = 0.0055; // m, half of a bullet's
const OFF = 0.002; // m: a grain that starts on the surface would count as inside, and end at once

const back = new Vector3();
const from = new Vector3();

/** At p on a face with the normal n, by a bullet or a fragment that flew along d. A fragment is not heard. */
export function shotMachine(
  { blood, fire, audio }: Game,
  m: Mover,
  p: Readonly<Vector3>,
  n: Readonly<Vector3>,
  d: Readonly<Vector3>,
  frag = false,
): void {
  markMover(blood.surf, m, BR.HOLE, p, n, frag ? uniform(0.003, 0.007) : HOLE, frag ? 0.8 : 1);
  fire.sparks(p, n, d, frag ? 1 : 4);
  if (frag) return;
  back.copy(n).multiplyScalar(0.8).addScaledVector(d, -0.3).normalize();
  blood.spray(from.copy(p).addScaledVector(n, OFF), back, 5, 0.8, 3, 0.5, 0.003, 0.008, 0, DROP.DUST);
  audio.impact('metal', p);
}
