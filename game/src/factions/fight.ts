// fight.ts: how somebody on a side fights: finds a foe, goes there, and uses what it has in its hands.

import { Vector3 } from 'three';
import { chestOf, groundBetween, headOf, rootOf } from '../body/creature/points';
import { armed } from '../body/human/armed';
import type { Human } from '../body/human/human';
import { isPlayer } from '../body/human/person';
import type { Brain } from '../body/mind/brain';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import type { Game } from '../game';
import { isGun } from '../weapons/carried/gun-table';
import { lowReady } from '../weapons/carried/holding';
import { retrieve } from '../weapons/carried/pick-up';
import type { ArmKind } from '../weapons/carried/record';
import { tickSwing } from './blades';
import { tickPunches } from './boxing';
import { aidTick } from './buddy-aid';
import { dazzled, flashOver, flashTick } from './dazzled';
import { goesToDoor } from './driver-door';
import { type Fighter, type Foe, newFx } from './fighter';
import { finishTick } from './finishing';
import { helpless, nearestEnemy, pickFoe, stillFoe, turnedFoe } from './foes';
import { bothArms, lookAt, onGuard } from './goals';
import { lies, strikeDown } from './ground-blows';
import { postTick } from './guard-post';
import { gunTick } from './gunfight';
import { breakMorale, isOut, recover, spirit } from './morale';
import { canSee } from './sight';
import { closeIn } from './stance';
import { nearestTrunk } from './targets';
import { throwTick } from './throws';
import { truceTick } from './truce';

/** One frame. True: it drives the body; false: the ordinary mind does. `turned`: only against them. */
export function fightTick(h: Human, b: Brain, dt: number, vmax: number, turned = false): boolean {
  const { fx: F, game } = h;
  if (!F) return false;
  // A truce binds only the sides: the call made for the turned carries on past it, and past
  // `F.out` below it gives the body back instead.
  if (game.factions.truceOn && !turned) return truceTick(h, b, F, dt);
  // chooseFoe may clear F.foe in this frame, so the old one is kept for tickPunches: a punch
  // already on its way still has somebody to go at.
  const before = F.foe;
  if (F.out) return !turned && isOut(h, b, F, dt);
  if (dazzled(b)) return flashTick(h, b, F, dt);
  if (F.flash && flashOver(h, b, F)) return true;
  recover(F, 0.012, dt);
  // Whoever flees is handed to the ordinary mind in this same frame, and fleeThreat tells it what
  // from.
  if (spirit(h, F) < 0 && !F.committed) {
    if (turned) return false;
    breakMorale(h, b, F);
    return F.out !== 'flee';
  }
  if (!turned && F.post && !F.alerted) return postTick(h, b, F, F.post, dt);
  if (!turned && (F.aid || S.combat.buddyAid) && aidTick(h, b, F, dt, vmax)) return true;
  chooseFoe(h, F, dt, turned);
  // This has to come before onGuard, which would force the state to 'alert' on somebody whom the
  // ordinary mind is about to drive.
  if (turned && !F.foe) return false;
  tickPunches(h, F, dt, F.foe ?? before);
  onGuard(h, b);
  const kind = armed(h) && h.wpn ? h.wpn.kind : 'fists';
  if (kind === 'bat') tickSwing(h, dt, F.foe);
  else h.loco.swing = -1;
  if (!F.foe) {
    standDown(h, b, kind);
    return true;
  }
  return engage(h, b, F, F.foe, kind, dt, vmax);
}

/** Somebody with a weapon, whom the turned charge outside of any fight. */
export function zombieFight(h: Human, b: Brain, dt: number, vmax: number): boolean {
  if (!armed(h)) return false;
  h.fx ??= newFx();
  return fightTick(h, b, dt, vmax, true);
}

function chooseFoe(h: Human, F: Fighter, dt: number, turned: boolean): void {
  F.scanT -= dt;
  const { foe } = F;
  const holds = foe && stillFoe(h, foe) && (!turned || turnedFoe(h, foe)) && isHere(h.game, foe);
  // A fit foe is kept until scanT runs out, 0.4 to 0.8 s. One who falls out of the fight is
  // replaced at once, and without any foe the search runs in every frame.
  if (F.scanT > 0 && holds) return;
  F.foe = pickFoe(h, turned);
  F.scanT = uniform(0.4, 0.8);
}

/**
 * A creature taken out of the game may still look fit by its own fields, so it must also be in the
 * list. The player is exempt, as `extra` holds fighters who are in no such list.
 */
const isHere = ({ creatures }: Game, foe: Foe): boolean => isPlayer(foe) || creatures.includes(foe);

/**
 * Scratch vectors shared by the functions below. approach reads the `goal` that engage has filled,
 * so nothing in between may overwrite it.
 */
const head = new Vector3();
const goal = new Vector3();
const u = new Vector3();

function engage(h: Human, b: Brain, F: Fighter, foe: Foe, kind: ArmKind, dt: number, vmax: number): boolean {
  const { root } = h.loco;
  const beaten = helpless(foe);
  if (beaten) chestOf(foe, goal);
  else nearestTrunk(foe, root, goal);
  u.set(goal.x - root.x, 0, goal.z - root.z);
  const d = u.length();
  // Standing exactly on the goal gives d = 0; dividing by 1 then leaves u at zero instead of NaN.
  u.divideScalar(d || 1);
  lookAt(h, headOf(foe, head));
  const shoots = isGun(kind);
  F.losT -= dt;
  // Gunmen are included once the foe is beaten, because finishTick relies on F.los.
  if (F.losT <= 0 && (beaten || !shoots)) {
    F.losT = 0.3; // who shoots keeps a foe in sight from the gun
    F.los = canSee(h, foe);
  }
  if (retrieve(h, b, dt, d)) {
    bothArms(h, 'fight');
    return true;
  }
  if (shoots) return beaten ? finishTick(h, b, F, foe, d, dt, vmax) : gunTick(h, b, F, foe, d, dt, vmax);
  if (kind === 'thrown' && throwTick(h, b, F, foe, d, dt, vmax)) return true;
  if (isPlayer(foe) && goesToDoor(h, b, F, kind, vmax)) return true;
  const bat = kind === 'bat';
  // Bare hands close in from 2.4 m and a bat from 3 m: at 2.7 m the bat goes to closeIn while
  // fists still approach.
  if (d < 2.4 && F.los && !isPlayer(foe) && lies(foe, root.y)) strikeDown(h, b, F, foe, kind, dt, vmax);
  else if (d > (bat ? 3 : 2.4) || !F.los) approach(h, b, F, d, kind, vmax);
  else closeIn(h, b, F, foe, u, d, kind, dt, vmax);
  return true;
}

function approach(h: Human, b: Brain, F: Fighter, d: number, kind: ArmKind, vmax: number): void {
  const { loco, want } = h;
  F.act = 'circle';
  bothArms(h, kind === 'bat' ? 'bat' : kind === 'knife' || d < 4.5 ? 'fight' : 'swing');
  if (kind === 'knife') loco.leadArm = 0;
  loco.guard = 0.3;
  const hurry = d > 8 || !F.los ? 0.8 : 0;
  // With aggr 0.5 and a foe 10 m off this gives 1.8 + 1 + 0.8 = 3.6, if vmax allows it.
  const speed = F.urgent ? vmax : Math.min(vmax, 1.8 + 2 * F.aggr + hurry);
  b._steer(goal.setY(0), speed, F.los ? 1.2 : 0.4);
  // Out of sight of the foe it looks where it walks, which replaces the look at the foe's head
  // that engage has set.
  if (!F.los)
    lookAt(
      h,
      head
        .copy(loco.root)
        .addScaledVector(want, 2)
        .setY(loco.root.y + 1.5),
    );
}

/** Nobody is left to fight: over to the beaten, and stay there. */
function standDown(h: Human, b: Brain, kind: ArmKind): void {
  bothArms(h, kind === 'bat' ? 'bat' : 'swing');
  lowReady(h);
  // nearestEnemy has no limit of distance, while pickFoe stops at 40 m. Sides placed farther apart
  // therefore walk towards each other here until one comes into range.
  const enemy = nearestEnemy(h, true);
  if (!enemy) return;
  lookAt(h, headOf(enemy, head));
  if (groundBetween(h, enemy) > 3) b._steer(rootOf(enemy, goal).setY(0), 1, 2.5);
}
