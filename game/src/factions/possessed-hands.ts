// possessed-hands.ts: what the hands of somebody whom the player leads do: strike, swing, fire, throw, and fetch weapons.

import { Vector3 } from 'three';
import { frontOf } from '../body/biting/front';
import type { Creature } from '../body/creature/creature';
import { armed } from '../body/human/armed';
import type { Human } from '../body/human/human';
import { isPlayer } from '../body/human/person';
import { P } from '../body/skeleton/particles';
import { flat } from '../core/maths';
import type { PossessInput } from '../player/chip/host-keys';
import { isGun } from '../weapons/carried/gun-table';
import { aimedLoose, takeLoose } from '../weapons/carried/pick-up';
import { startSwing, tickSwing } from './blades';
import { isPunching, throwPunch, tickPunches } from './boxing';
import { type Fighter, type Foe, newFx } from './fighter';
import { bothArms, lookAt, stand } from './goals';
import { BARE, BAT, bendDown, lies } from './ground-blows';
import { possessGun, possessThrow } from './possessed';
import { isLow, nearestTrunk, partOf } from './targets';

const BENDS = 0.45; // s
const LOST = 2.6; // m
/**
 * Each press of fire sets F.cd to this, even when no arm was free to strike.
 */
const STANCE = 2.5; // s that the fists stay up after a blow

/** True while it bends down to a weapon in the crosshair. */
export function possessPick(h: Human, dt: number, input: PossessInput): boolean {
  if (!input.pick && input.useJust) {
    const found = aimedLoose(h, input.eye, input.aimDir);
    input.pick = found && { ...found, t: 0 };
  }
  const { pick } = input;
  if (!pick) return false;
  const { c, W } = pick;
  const { root } = h.loco;
  pick.t += dt;
  // Checked anew in each frame, since the weapon may be taken by somebody else or its owner may
  // change weapons meanwhile; beyond 2.6 m it's out of reach.
  if (!W.dropped || c.wpn !== W || flat(W.dropAt.x - root.x, W.dropAt.z - root.z) > LOST) {
    input.pick = null;
    return false;
  }
  stand(h);
  h.loco.crouch = 0.55;
  h.face = input.face;
  h.faceLock = true;
  lookAt(h, W.dropAt);
  // The weapon changes hands only after 0.45 s of bending.
  if (pick.t < BENDS) return true;
  takeLoose(h, c, W);
  input.pick = null;
  return true;
}

export function possessArms(h: Human, dt: number, input: PossessInput): void {
  // Somebody who can't use the weapon counts as bare-handed, whatever is still held.
  const kind = armed(h) && h.wpn ? h.wpn.kind : 'fists';
  if (isGun(kind)) {
    possessGun(h, dt, input.aimPt, {
      aiming: input.aim,
      trigger: input.fire,
      triggerJust: input.fireJust,
      reload: input.reloadJust,
    });
    return;
  }
  if (kind === 'thrown') {
    possessThrow(h, dt, input.aimPt, input.fireJust);
    return;
  }
  if (!h.fx) {
    // Blows need a fighter's record for their timers and sides. _chipFx marks one that was made
    // here and not by a faction.
    h.fx = newFx();
    h._chipFx = true;
  }
  const F = h.fx;
  F.air ??= new Vector3();
  // A point 0.72 m from the right shoulder along the line of aim, renewed in every frame so that
  // it follows the crosshair.
  F.air.fromArray(h.rag.x, 3 * P.SHO_R).addScaledVector(input.aimDir, 0.72);
  // The foe is kept between frames, so one that has left the game must be dropped before anything
  // reads its body.
  if (F.foe && (isPlayer(F.foe) || !h.game.creatures.includes(F.foe))) F.foe = null;
  if (kind === 'bat') swing(h, F, dt, input);
  else box(h, F, kind === 'knife', dt, input);
}

function swing(h: Human, F: Fighter, dt: number, input: PossessInput): void {
  bothArms(h, 'bat');
  // Below 0 means that no swing is running. Without a weapon the fallback of 0 prevents a start.
  if (input.fireJust && (h.wpn?.swing ?? 0) < 0) {
    F.foe = frontOf(h, input.aimDir, 1.7, HALF);
    startSwing(h, F.foe !== null && isLow(F.foe));
  }
  if (tickSwing(h, dt, F.foe) && F.foe && lies(F.foe, h.loco.root.y)) bendDown(h, F, BAT);
}

function box(h: Human, F: Fighter, knife: boolean, dt: number, input: PossessInput): void {
  const { loco } = h;
  loco.swing = -1;
  F.cd -= dt; // s that the fists stay up
  if (input.fireJust) {
    // A knife stabs with arm 1 each time; fists alternate through nextSide.
    const next = knife ? 1 : F.nextSide;
    // A negative time means that this arm is free. A press during its blow starts nothing, but
    // still keeps the fists up.
    if (F.pt[next] < 0) {
      F.foe = frontOf(h, input.aimDir, 1.25, HALF);
      const kind = knife ? 'stab' : next === F.lead ? 'jab' : 'cross';
      // Without a foe the blow goes out all the same, with -1 for no body part.
      throwPunch(h, F, next, F.foe, kind, F.foe ? aimPart(F.foe, input.aimPt) : -1);
      F.nextSide = next === 0 ? 1 : 0;
    }
    F.cd = STANCE;
  }
  if (input.aim || isPunching(F) || knife || F.cd > 0) {
    bothArms(h, 'fight');
    loco.leadArm = knife ? 0 : F.lead;
    loco.guard = input.aim ? 1 : 0.35;
    F.guardT = input.aim ? 0.2 : 0;
  }
  // Helps with the last step only while the player gives no movement of their own.
  if (F.foe && isPunching(F) && input.mag === 0) {
    stepIn(h, F.foe);
    // Returning before tickPunches stops the blow's clock until the body is low enough to reach
    // somebody on the ground.
    if (lies(F.foe, loco.root.y) && !bendDown(h, F, BARE)) return; // the blow waits
  }
  tickPunches(h, F, dt, F.foe);
}

const ARM = 0.6; // m from body to body at which a blow lands for certain

/** Nobody punches from where the arm is too short. */
function stepIn({ loco, want }: Human, foe: Foe): void {
  nearestTrunk(foe, loco.root, at).sub(loco.root).setY(0);
  const far = at.length() - ARM;
  // Slows as it closes in: 0.1 m too far gives 0.8 m/s, and from 0.275 m on it is the full 2.2
  // m/s. Once near enough, `want` is left alone.
  if (far > 0) want.copy(at).setLength(Math.min(2.2, 8 * far));
}

const at = new Vector3();
const HALF = 0.9; // rad

const AIM_PARTS = [P.HEAD, P.NECK, P.CHEST, P.SPINE, P.PELVIS];

/**
 * Measures from the aimed point to five parts of the foe's body and takes the nearest that is
 * still attached; -1 when none is.
 */
function aimPart(foe: Creature, p: Vector3): number {
  let nearest = -1;
  let best = Number.POSITIVE_INFINITY;
  for (const part of AIM_PARTS) {
    const i = partOf(foe, part);
    const d = at.fromArray(foe.rag.x, 3 * i).distanceTo(p);
    if (foe.rag.detached[i] || d >= best) continue;
    best = d;
    nearest = i;
  }
  return nearest;
}
