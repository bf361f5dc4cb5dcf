// grip.ts: whether a hand still holds its weapon: hurt, fallen, shaken, unconscious or dead.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { offFeet } from '../../body/human/states';
import { P } from '../../body/skeleton/particles';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { GUN, isGun } from './gun-table';
import type { NpcWeapon } from './record';

export const hasFallen = (h: Human): boolean => h.phys.dead || (offFeet(h) && !leavesChair(h));

const leavesChair = ({ state, loco }: Human): boolean => state === 'getup' && loco.seqKind === 'chairup';

/** Why the weapon falls in this frame, '' while it is held. */
export function slips(h: Human, W: NpcWeapon, dt: number, down: boolean): string {
  const jerk = joltOf(h, W, dt);
  const why = down ? slipsLying(h, W, dt, jerk) : slipsStanding(h, W);
  W.wasDown = down;
  return why;
}

const WEAK = { hand: 0.2, arm: 0.15 };

/** Whether the right hand could hold a weapon at all. */
export const canHold = ({ caps, rag }: Human): boolean =>
  rag.detached[P.HAND_R] === 0 && caps.hand[1] >= WEAK.hand && caps.arm[1] >= WEAK.arm;

function slipsStanding({ caps }: Human, W: NpcWeapon): string {
  W.gs = W.gripT = null;
  W.gripCls = -1;
  const hand = caps.hand[1];
  const arm = caps.arm[1];
  if (hand < WEAK.hand) return `hand ${hand.toFixed(2)}`;
  return arm < WEAK.arm ? `hand ${hand.toFixed(2)}/arm ${arm.toFixed(2)}` : '';
}

function slipsLying(h: Human, W: NpcWeapon, dt: number, jerk: number): string {
  const { phys, caps, state } = h;
  const cls = phys.dead ? 2 : state === 'unconscious' || phys.conscious < 0.3 ? 1 : 0;
  if (cls !== W.gripCls) {
    W.gripCls = cls;
    startGrip(h, W, cls);
  }
  if (!W.wasDown && !phys.dead && isGun(W.kind) && chance(0.12)) {
    W.nd = Math.max(1, W.nd);
    W.ndT = uniform(0.1, 0.35); // the finger closes on the way down
  }
  if (cls > 0) {
    W.gripT = (W.gripT ?? 0) - dt - jerk / 160;
    return W.gripT <= 0 ? `relax${cls}` : '';
  }
  const left = (W.gs ?? 1) - (dt * loss(h, W) + jerk / 320) * (h.possessed ? LED : 1);
  W.gs = Math.min(left, 0.15 + caps.hand[1] * caps.arm[1]);
  return W.gs < 0.15 ? `grip(${state})` : '';
}

const LED = 0.12; // x what it loses while the player leads it

/** Going from one to the next never gives a longer hold. */
function startGrip({ game, team, possessed }: Human, W: NpcWeapon, cls: 0 | 1 | 2): void {
  if (cls === 0 && possessed) W.gs ??= 1;
  else if (cls === 0) {
    const fighting = team && game.factions.fighting;
    W.gs = Math.min(W.gs ?? 1, fighting ? uniform(0.6, 0.95) : uniform(0.4, 0.75));
  } else {
    const spasm = cls === 2 && chance(0.06);
    const holds = spasm ? uniform(2, 7) : cls === 2 ? uniform(0.1, 0.7) : uniform(0.15, 1.05);
    W.gripT = Math.min(W.gripT ?? Number.POSITIVE_INFINITY, holds);
  }
}

/** Of a conscious person on the ground, 1/s. */
function loss({ phys, caps, state }: Human, { kind }: NpcWeapon): number {
  const moves = state === 'crawl' ? 0.3 : state === 'roll' ? 0.6 : 0;
  const blood = 0.6 * Math.max(0, 0.9 - phys.vf);
  const hurt = 1.2 * (1 - caps.hand[1]) + 0.5 * (1 - caps.arm[1]);
  return 0.08 + 0.12 * phys.perceivedPain + blood + hurt + moves + (isLong(kind) ? 0.03 : 0);
}

export const isLong = (kind: string): boolean => isGun(kind) && GUN[kind].rifle === true;

const SHAKEN = 45; // m/s2 of the hand, from which a grip suffers

const at = new Vector3();
const v = new Vector3();

/** m/s2 of the hand beyond what a grip bears. In slow motion most frames have no physics, and the hand rests. */
function joltOf(h: Human, W: NpcWeapon, dt: number): number {
  if (dt <= 0) return 0;
  W.hvT += dt;
  at.fromArray(h.rag.x, 3 * P.HAND_R);
  if (at.equals(W.hp)) return 0;
  handVelocity(h, v);
  const change = v.distanceTo(W.hv) / W.hvT;
  const known = Number.isFinite(W.hv.x);
  W.hp.copy(at);
  W.hv.copy(v);
  W.hvT = 0;
  if (!known || change <= SHAKEN) return 0;
  const heavy = isLong(W.kind) || W.kind === 'bat' ? 1.4 : 1;
  return heavy * (change - SHAKEN);
}

export function handVelocity({ rag }: Human, out: Vector3): Vector3 {
  const { x, px } = rag;
  const o = 3 * P.HAND_R;
  out.set(x[o] - px[o], x[o + 1] - px[o + 1], x[o + 2] - px[o + 2]).multiplyScalar(S.sim.physicsHz);
  return Number.isFinite(out.lengthSq()) ? out : out.set(0, 0, 0);
}
