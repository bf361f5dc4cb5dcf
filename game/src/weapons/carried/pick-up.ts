// pick-up.ts: people fetch weapons that lie on the ground.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import type { Brain } from '../../body/mind/brain';
import { isOverWater } from '../../body/mind/edges';
import { P } from '../../body/skeleton/particles';
import { flat } from '../../core/maths';
import { dropNow } from './drop';
import { canHold } from './grip';
import type { NpcWeapon } from './record';

const FETCHES = 6; // m
const FOE_NEAR = 2.2; // m: it fights without
const REACHES = 0.55; // m
const BENDS = 0.6; // s
const LEVEL = 1; // m over or under the feet

/** The own one. True while it is about that. `foeD`: m to the foe. */
export function retrieve(h: Human, b: Brain, dt: number, foeD: number): boolean {
  const { wpn: W, loco, want } = h;
  if (!W?.dropped || !W.mesh || !canHold(h)) return false;
  const { root } = loco;
  const d = flat(W.dropAt.x - root.x, W.dropAt.z - root.z);
  if (d > FETCHES || foeD < FOE_NEAR || !isWithinReach(h, W)) return false;
  loco.look.copy(W.dropAt);
  loco.lookActive = true;
  if (d > REACHES) {
    b._steer(W.dropAt, 2.6, 0.4);
    return true;
  }
  loco.crouch = 0.55;
  want.set(0, 0, 0);
  W.pickT += dt;
  if (W.pickT > BENDS) inHand(W);
  return true;
}

/** Not at the bottom of a pool, nor on a roof. */
const isWithinReach = ({ world, loco: { root } }: Human, { dropAt: { x, y, z } }: NpcWeapon): boolean =>
  !isOverWater(world, x, y, z) && Math.abs(y - root.y) < LEVEL;

function inHand(W: NpcWeapon): void {
  W.dropped = W.wasDown = false;
  W.pickT = W.aimT = W.nd = 0;
  W.gs = W.gripT = null;
  W.gripCls = -1;
  W.hv.setX(Number.NaN);
}

// ---- by somebody whom the player leads

const AROUND = 2.2; // m
const v = new Vector3();

/** The one that the player points at: along the unit vector `dir` from `eye`. */
export function aimedLoose(h: Human, eye: Vector3, dir: Vector3): { c: Creature; W: NpcWeapon } | null {
  if (h.wpn?.kind === 'thrown' || h.rag.detached[P.HAND_R]) return null;
  const { root } = h.loco;
  let found: { c: Creature; W: NpcWeapon } | null = null;
  let best = 0.14; // off the way, by the distance
  for (const c of h.game.creatures) {
    const W = c.wpn;
    if (!W?.dropped || !W.mesh || flat(W.dropAt.x - root.x, W.dropAt.z - root.z) > AROUND) continue;
    v.subVectors(W.dropAt, eye);
    const t = v.dot(dir);
    if (t < 0.05) continue;
    const off = v.addScaledVector(dir, -t).length() / t;
    if (off >= best) continue;
    best = off;
    found = { c, W };
  }
  return found;
}

/** c's weapon changes hands. What h held lies at its feet from now on, as c's. */
export function takeLoose(h: Human, c: Creature, W: NpcWeapon): void {
  if (c !== h) {
    if (h.wpn?.mesh && !h.wpn.dropped && h.wpn.kind !== 'fists' && h.wpn.kind !== 'thrown') dropNow(h);
    const old = h.wpn;
    if (old && !old.dropped && old.mesh) h.world.scene.remove(old.mesh);
    c.wpn = old?.dropped ? old : null;
    h.wpn = W;
  }
  inHand(W);
}
