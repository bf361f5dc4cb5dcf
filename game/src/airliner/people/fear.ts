// fear.ts: what frightens passengers. The crew keeps its head.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { flat, smoothstep } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Airbus } from '../airliner';

const ROUGH = { from: 3, worst: 9 }; // m/s2: from there on stomachs drop, and everybody expects to die
const STALLED = 0.8; // fear, of an aircraft that falls
const MASKED = 0.3; // as long as the masks are needed

const isPassenger = ({ crew, pilot }: Human): boolean => !crew && !pilot;

/** The air bursts out at p. Far from it, too: the whole cabin turns white. */
export function terrify(h: Human, p: Vector3): void {
  const { brain, pelvis } = h;
  brain.onHeard(p, flat(pelvis.x - p.x, pelvis.z - p.z), 1.5);
  if (!isPassenger(h)) return;
  brain.fear = Math.max(brain.fear, uniform(0.4, 0.9));
  brain._scream('terror', 0.5, 3);
}

/** Once a frame of dt s: who is thrown about braces for a crash. */
export function fear({ acc, stall, masks, cabHighT, game }: Airbus, dt: number): void {
  const rough = smoothstep(ROUGH.from, ROUGH.worst, acc.length());
  const level = Math.max(rough, stall ? STALLED : 0, masks && cabHighT >= 0 ? MASKED : 0);
  if (level === 0) return;
  for (const c of game.creatures) {
    if (!isPerson(c) || !isPassenger(c) || c.phys.conscious < 0.5 || c.brain.fear >= level) continue;
    c.brain.fear = level;
    if (level > 0.5) c.brain._scream('terror', dt, 6);
  }
}
