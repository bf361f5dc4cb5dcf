// dressings.ts: closes wounds: plasters, packed gauze and tourniquets.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { WOUND } from '../body/creature/wound-kind';
import type { Wound } from '../body/creature/wounds';
import type { Follower } from './followers';
import { strapOn } from './props/tourniquet';

const FINGER = 0.16; // m within which a wound counts as pointed at

const place = new Vector3();

function woundAt(c: Creature, w: Wound): Vector3 {
  return c.woundWorld(w, place);
}

/** The open wound nearest to a point of the body; null when none is near. */
export function openWound(c: Creature, point: Vector3): Wound | null {
  let nearest: Wound | null = null;
  let best = FINGER;
  for (const w of c.wounds) {
    if (w.detached || w.dressed || w.mouth) continue;
    const d = woundAt(c, w).distanceTo(point);
    if (d >= best) continue;
    best = d;
    nearest = w;
  }
  return nearest;
}

const SMALL = { bleeds: 0.5, hole: 0.007 }; // ml/s and m that a plaster still covers

export function dress(c: Creature, w: Wound): 'bandaid' | 'gauze' {
  const injuries = c.phys.injuries.filter(({ wound, internal }) => wound === w && !internal);
  const bleeds = injuries.reduce((sum, { bleed, clot }) => sum + bleed * (1 - clot), 0);
  const arterial = injuries.some(({ type }) => type === 'artery');
  const small = bleeds < SMALL.bleeds && w.hole < SMALL.hole && w.kind !== WOUND.STUMP;
  const kind = small && !arterial ? 'bandaid' : 'gauze';
  for (const injury of injuries) {
    const holds = kind === 'gauze' && injury.type === 'artery' ? 0.97 : 1;
    injury.dress = Math.max(injury.dress, holds);
  }
  w.dressed = kind;
  w.soak = 0;
  c.marks.dirty = true;
  c.game.audio.med(kind, woundAt(c, w));
  return kind;
}

/** Stops what bleeds inside the limb, too. Returns the strap, which stays on it. */
export function tourniquet(c: Creature, w: Wound): Follower {
  for (const injury of c.phys.injuries) if (injury.wound === w) injury.dress = 1;
  w.tq = true;
  c.marks.dirty = true;
  c.game.audio.med('tourniquet', woundAt(c, w));
  return strapOn(c, w);
}
