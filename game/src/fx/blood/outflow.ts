// outflow.ts: the blood that leaves a body through its wounds and its mouth, as far as the body's own skin shows it.

import type { Creature } from '../../body/creature/creature';
import { WOUND } from '../../body/creature/wounds';
import { S } from '../../core/settings';

const LEAST_RATE = 0.005; // ml/s

/** Books on each wound what comes out of it in dt. The stains on the skin grow from that. */
export function bleed(c: Creature, dt: number): void {
  for (const w of c.wounds) {
    if (w.rate <= LEAST_RATE) continue;
    let ml = w.rate * dt;
    if (w.detached) {
      // A severed piece bleeds no faster than the clock, and only what it holds
      const left = w.budget ?? 0;
      ml = Math.min(ml, left);
      w.budget = left - ml;
      if (w.budget <= 0) w.rate = 0;
    } else ml *= S.sim.physiologyScale;
    c.addLost(w, ml);
  }
}

/** Blood that the mouth cannot hold runs down from below the lips. */
export function runFromMouth(c: Creature, ml: number): void {
  const { def, rag } = c;
  if (!S.fx.blood || def.kind !== 'human' || rag.severed[def.CUT_NECK]) return;
  c.addLost(c.wounds.find((w) => w.mouth) ?? mouthWound(c), ml);
  c.marks.dirty = true;
}

function mouthWound(c: Creature) {
  const { HEAD_BONE, MOUTH } = c.def;
  const { frames, x } = c.rag;
  const o = 16 * HEAD_BONE; // its second axis points up, its third forwards
  const at = (k: number) => x[3 * MOUTH + k] - 0.04 * frames[o + 4 + k] - 0.01 * frames[o + 8 + k];
  const [nx, ny, nz] = [frames[o + 8], frames[o + 9], frames[o + 10]];
  return c.addWound(HEAD_BONE, at(0), at(1), at(2), nx, ny, nz, WOUND.MOUTH, 0, { mouth: true });
}

/** Coughed blood stays on the chin and runs on. */
export function coughOnChin(c: Creature): void {
  const { def, rag, marks } = c;
  if (!S.fx.blood || rag.severed[def.CUT_NECK]) return;
  const o = 3 * def.MOUTH;
  marks.stainWorld(def.HEAD_BONE, rag.x[o], rag.x[o + 1] - 0.055, rag.x[o + 2], 0.025, 0.5);
  runFromMouth(c, 2.5);
}
