// tearing.ts: what a shark has held comes off, and it swallows that.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { particleAt, particleAtRest } from '../body/health/rest-places';
import { S } from '../core/settings';
import type { Shark } from './shark';

const TRUNK = 2; // times that it must tear at a trunk
const NONE = -1;
const SLOTS = 10; // places for what it has swallowed
const APART = 0.8; // m between them

export function tear(s: Shark, c: Creature, pi: number): void {
  s.thrash = 0;
  s.jawT = 0;
  s.pi = -1;
  c.extractPull = null;
  s.enter('gulp');
  if (!S.fx.dismember || c.invuln) return;
  const { rag, def } = c;
  if (rag.detached[pi] > 0) {
    s._eat(c, rag.detached[pi]);
    return;
  }
  let cut = limbCut(c, pi);
  if (cut === NONE) {
    c.sharkTorso = (c.sharkTorso ?? 0) + 1;
    if (c.sharkTorso < TRUNK) return;
    const trunk = def.CUT_TORSO;
    if (trunk === undefined || rag.severed[trunk]) {
      s._eat(c, rag.detached[pi]);
      return;
    }
    cut = trunk;
  }
  const at = particleAt(c, pi);
  const way = new Vector3().subVectors(s.mouth, at).normalize();
  if (c.sever(cut, way, 1.5, at)) s._eat(c, rag.detached[pi]);
}

/** The cut nearest to the teeth that takes off what they hold, but never the trunk's. */
function limbCut({ def, rag }: Creature, pi: number): number {
  const { CUTS, CUT_INFO, CUT_TORSO } = def;
  const rest = particleAtRest(def, pi);
  const place = new Vector3();
  let nearest = NONE;
  let least = Number.POSITIVE_INFINITY;
  for (let cut = 0; cut < CUTS.length; cut++) {
    if (cut === CUT_TORSO || rag.severed[cut] || !CUTS[cut].piece.includes(pi)) continue;
    const away = place.fromArray(CUT_INFO[cut].at).distanceTo(rest);
    if (away >= least) continue;
    least = away;
    nearest = cut;
  }
  return nearest;
}

export function eat(s: Shark, c: Creature, d: number): void {
  const { game, cfg, eatN } = s;
  const { x, y, z } = cfg.dump;
  const slot = (eatN + 1) % SLOTS;
  const allGone = c.erasePiece(d, x, y + 0.5, z + slot * APART);
  if (allGone === null) return;
  s.eatN++;
  if (allGone) game.remove(c);
}
