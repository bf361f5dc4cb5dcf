// guard-post.ts: somebody who waits at a post until it sees or hears an enemy.

import { Vector3 } from 'three';
import { groundBetween, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import { flat, wrapPi } from '../core/maths';
import { uniform } from '../core/random';
import { lowReady } from '../weapons/carried/holding';
import type { Fighter, Foe, Post } from './fighter';
import { able, foeAt, foeCount } from './foes';
import { bothArms, dropBlows, lookAt, onGuard, stand } from './goals';
import { canSee } from './sight';

/**
 * Scratch: noticed overwrites it, so lookOut must run after the look and the arms have used it.
 */
const at = new Vector3();

export function postTick(h: Human, b: Brain, F: Fighter, post: Post, dt: number): true {
  onGuard(h, b);
  dropBlows(h);
  if (h.time >= F.alertAt) {
    // A shot wakes the guard without giving it a foe; from the next frame fightTick passes the
    // post by and chooses one.
    F.alerted = true;
    return true;
  }
  const { loco, wpn } = h;
  const { root } = loco;
  const away = flat(post.x - root.x, post.z - root.z);
  if (away > 0.45) b._steer(at.set(post.x, 0, post.z), 1.1, 0.3);
  else {
    stand(h);
    h.face = post.face;
    h.faceLock = true;
  }
  // Swings 0.6 rad to either side in about 18 s; the id shifts the phase, so guards don't sweep in
  // step.
  const la = post.face + 0.6 * Math.sin(0.35 * h.time + 1.7 * h.id); // its eyes sweep
  at.set(root.x + 4 * Math.sin(la), root.y + 1.45, root.z + 4 * Math.cos(la));
  lookAt(h, at);
  if (!lowReady(h, at)) {
    const kind = wpn?.dropped ? 'fists' : wpn?.kind;
    bothArms(h, kind === 'bat' ? 'bat' : kind === 'knife' ? 'fight' : 'swing');
    if (kind === 'knife') loco.leadArm = 0;
  }
  if (post.crouch && away < 0.6) loco.crouch = 0.5;
  F.senseT -= dt;
  if (F.senseT <= 0) {
    F.senseT = 0.2;
    lookOut(h, F, la);
  }
  return true;
}

function lookOut(h: Human, F: Fighter, la: number): void {
  const { game } = h;
  for (let i = 0; i < foeCount(game); i++) {
    const o = foeAt(game, i);
    if (o === h || !noticed(h, o, la)) continue;
    F.alerted = true;
    F.foe = o;
    // A vector of its own, because the fighter keeps it.
    F.lastKnown = rootOf(o, new Vector3()).setY(0);
    return;
  }
}

function noticed(h: Human, o: Foe, la: number): boolean {
  // able, not fights: an enemy who is off his feet but could go on is noticed too.
  if (!o.team || o.team === h.team || !able(o)) return false;
  const d = groundBetween(h, o);
  if (d > 30) return false;
  rootOf(o, at).sub(h.loco.root);
  // Within 2.5 m the direction doesn't matter; farther off he must be within 1.1 rad of the
  // sweeping gaze. canSee comes last, so it is asked only about those who pass.
  return (d < 2.5 || Math.abs(wrapPi(Math.atan2(at.x, at.z) - la)) < 1.1) && canSee(h, o);
}

/** A shot, `dist` m away. */
export function fightHeard({ fx, time }: Human, pos: Vector3, dist: number, loud: number): void {
  // Only the first shot counts, or steady fire would keep putting off the alarm. With loud 0.5 it
  // carries 10 m.
  if (!fx?.post || fx.alerted || Number.isFinite(fx.alertAt) || dist > 20 * loud) return;
  fx.alertAt = time + uniform(0.3, 1.1);
  fx.lastKnown = pos.clone().setY(0);
}
