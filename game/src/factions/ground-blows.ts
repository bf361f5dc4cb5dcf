// ground-blows.ts: blows at who lies on the ground: from beside him, bent down until hand or weapon reaches him.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { chestOf, headOf, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { offFeet } from '../body/human/states';
import { wayRound } from '../body/mind/beside-body';
import type { Brain } from '../body/mind/brain';
import { flat } from '../core/maths';
import { uniform } from '../core/random';
import type { ArmKind } from '../weapons/carried/record';
import { isPunching } from './boxing';
import type { Fighter, Foe } from './fighter';
import { bothArms, stand, turnTo } from './goals';
import { keepApart, strike } from './stance';
import { isLow, nearestTrunk } from './targets';

const LOW = 0.75; // m of the chest over the ground, above which he sits or kneels
const IN_PLACE = 0.2; // m off the spot, where he bends down,
const GONE = 0.5; // and where he gets up again to follow

interface Bend {
  readonly from: number; // m beside the chest
  readonly crouch: number;
  readonly lean: number; // rad
  readonly pause: readonly [least: number, most: number]; // s between two blows
}

export const BARE: Bend = { from: 0.5, crouch: 1, lean: 0.3, pause: [0.25, 0.7] };
export const BAT: Bend = { from: 0.8, crouch: 0.5, lean: 0.25, pause: [0.3, 0.9] };

const chest = new Vector3();
const mark = new Vector3(); // where the blows go
const spine = new Vector3();
const spot = new Vector3();
const way = new Vector3();

export function lies(foe: Foe, ground: number): boolean {
  return isLow(foe) && chestOf(foe, chest).y - ground < LOW;
}

/** True once the hands are down there. */
export function bendDown({ loco, time }: Human, F: Fighter, { crouch, lean }: Bend): boolean {
  F.lowAt = time; // so that it doesn't count as falling
  loco.crouch = Math.max(crouch, loco.crouch);
  loco.leanF += lean;
  return loco.crouchS >= 0.8 * crouch;
}

export function strikeDown(
  h: Human,
  b: Brain,
  F: Fighter,
  foe: Creature,
  kind: ArmKind,
  dt: number,
  vmax: number,
): void {
  const { loco, want, wpn } = h;
  const { root } = loco;
  const bat = kind === 'bat';
  const bend = bat ? BAT : BARE;
  bothArms(h, bat ? 'bat' : 'fight');
  loco.leadArm = kind === 'knife' ? 0 : F.lead;
  loco.guard = 0.35;
  F.cd -= dt;
  findSpot(foe, root, bend.from);
  turnTo(h, mark);
  const away = flat(spot.x - root.x, spot.z - root.z);
  const near = !offFeet(foe) && flat(mark.x - root.x, mark.z - root.z) < bend.from; // it comes to him
  if (!near && away > (F.act === 'in' ? GONE : IN_PLACE)) {
    F.act = 'circle';
    want.subVectors(wayRound(foe, root, spot, way), root).setY(0);
    want.multiplyScalar(3).clampLength(0, Math.min(vmax, 1.8));
    keepApart(h, foe, 0);
    return;
  }
  F.act = 'in';
  stand(h);
  if (near && away > IN_PLACE) want.subVectors(spot, root).setY(0).setLength(STEPS_BACK);
  const isDown = bendDown(h, F, bend);
  const busy = isPunching(F) || (bat && (wpn?.swing ?? -1) >= 0);
  if (busy || F.cd > 0 || !isDown || b.stamina <= 0.12) return;
  F.combo = 1;
  strike(h, F, foe, kind);
  F.cd = uniform(...bend.pause) + (bat ? 0.5 : 0);
}

const STEPS_BACK = 0.8; // m/s

/** Beside who lies there, on the side where the fighter is: nobody stands on his foe. Before who is on its feet. */
function findSpot(foe: Creature, root: Vector3, from: number): void {
  if (offFeet(foe)) chestOf(foe, mark);
  else nearestTrunk(foe, root, mark);
  spine.subVectors(headOf(foe, spine), rootOf(foe, spot)).setY(0);
  if (spine.lengthSq() < 0.04 || !offFeet(foe)) spot.subVectors(root, mark).setY(0);
  else {
    spot.set(-spine.z, 0, spine.x);
    if (spot.x * (root.x - mark.x) + spot.z * (root.z - mark.z) < 0) spot.negate();
  }
  spot.setLength(from).add(mark);
}
