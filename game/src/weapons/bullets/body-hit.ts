// body-hit.ts: a bullet meets somebody: armour, flesh, the fall, and what is left of it on the far side.

import { armorCheck } from '../../body/armor/protection';
import type { Creature } from '../../body/creature/creature';
import { type ShotTrace, traceShot } from '../../body/health/ballistics';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import type { Weapon } from '../weapon';
import { passOrEnd, type ShotState, stop } from './shot-state';
import { isLessLethal, lessHit, setAlight } from './special-rounds';

const SHOTGUN_PUSH = 2.4; // x
const AP_ROUND = 3; // x, against armour

/** `res`: its way through the body, whose skin lies within this step. `tWorld`: m to the wall behind. */
export function strikeBody(w: Weapon, st: ShotState, c: Creature, res: ShotTrace, tWorld: number): void {
  const { game } = w;
  const { o, dir } = st;
  if (!st.npc) c.playerHitT = c.time;
  if (isLessLethal(st.round) && !c.invuln) {
    stop(st, res.t0);
    lessHit(w, st, c, st.round);
    return;
  }
  if (S.debug.ironNpc && game.funfx?.ironHit(c, res, o, dir, st.speed, st.W.bulletMass, st.by)) {
    stop(st, res.t0);
    return;
  }
  const way = throughArmour(st, c, res, tWorld);
  if (way) wound(w, st, c, way);
  else {
    stop(st, res.t0);
    game.audio.impact('metal', o);
  }
}

/** Null where it stops the bullet, as whoever cannot be hurt always does. */
function throughArmour(st: ShotState, c: Creature, res: ShotTrace, tWorld: number): ShotTrace | null {
  const { o, dir, speed, W } = st;
  const against = W.apK || (st.round === 'ap' ? AP_ROUND : 1);
  const armour = armorCheck(c, res, o, dir, speed, W.bulletMass, false, against, st.by);
  if (armour?.stopped || c.invuln) return null;
  if (!armour) return res;
  st.budget *= (armour.speed / speed) ** 2;
  st.speed = armour.speed;
  return traceShot(c, o.x, o.y, o.z, dir.x, dir.y, dir.z, tWorld, st.budget, W.boneCostCm) ?? res;
}

function wound(w: Weapon, st: ShotState, c: Creature, res: ShotTrace): void {
  const { game } = w;
  const { o, dir, speed, W } = st;
  const src = sourceOf(w);
  const { fx, vOut } = c.applyShot(res, o, dir, speed, {
    mass: W.bulletMass,
    budget0: W.penetrationCm,
    group: st.group,
    by: st.by,
    push: ((W.pellets ?? 1) > 1 ? SHOTGUN_PUSH : 1) * (W.pushK ?? 1),
    src,
    ammo: game.mods?.sel.get(src)?.ammo || st.round || 'fmj',
    holeK: W.holeK,
    bleedK: W.bleedK,
    sevK: W.sevK,
  });
  if (!fx.piece) knockDown(st, c, speed, res.exited);
  game.blood.bulletWound(fx, dir);
  if (st.round === 'dragon') setAlight(st, c, res.t0);
  game.onHumanHit(c, fx);
  st.skip.add(c);
  if (!res.exited || (S.debug.bulletFx !== 'none' && !st.npc)) {
    stop(st, res.t0);
    return;
  }
  st.budget = res.budgetLeft;
  st.speed = vOut;
  passOrEnd(st, res.t1 + 0.01, 1);
}

/** A bullet that stays in the body gives it all its momentum. */
function knockDown({ W }: ShotState, c: Creature, speed: number, exited: boolean): void {
  const share = exited ? (W.blast ? 0.6 : 0) : 1;
  if (!W.knockK || share === 0 || c.phys.dead || c.state === 'fallen') return;
  const fast = Math.min(1, speed / W.muzzleVelocity + 0.3);
  if (chance(((share * W.knockK) / (W.pellets || 1)) * fast)) c.setState('fallen');
}

/** Under which name the wound shows the gun: that of the hub's list, where others' guns are pistols. */
function sourceOf(w: Weapon): string {
  if (w._key) return w._key;
  w._key = 'pistol';
  for (const [key, gun] of w.game.guns) if (gun === w) w._key = key;
  return w._key;
}
