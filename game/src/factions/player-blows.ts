// player-blows.ts: when fist, knife and bat reach the player, who is a capsule and no body.

import { Vector3 } from 'three';
import { groundBetween } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { PlayerTarget } from '../scenarios/player-target';

const AT_DOOR = 1.2; // m: so near, they reach the player's seat
const BAT = 10; // m/s

const dir = new Vector3();

/** True when the weapon at `p` is within `reach` m, or within `inside` m of a player in a vehicle whose shell is between. */
function touches(h: Human, target: PlayerTarget, p: Vector3, reach: number, inside: number): boolean {
  const seated = h.game.player.vehicle && groundBetween(h, target) < AT_DOOR;
  return target.distTo(p) < (seated ? inside : reach);
}

/** On the ground; the next call overwrites it. */
const toPlayer = ({ loco }: Human, { loco: { root } }: PlayerTarget): Vector3 =>
  dir.subVectors(root, loco.root).setY(0).normalize();

/** The fist comes with v m/s. */
export function punchesPlayer(h: Human, target: PlayerTarget, fist: Vector3, v: number): boolean {
  if (!touches(h, target, fist, 0.06, 0.45)) return false;
  h.game.playerHit?.({ kind: 'blunt', p: fist, dir: toPlayer(h, target), v });
  h.game.audio.punch(fist, 0.7);
  return true;
}

export function stabsPlayer(h: Human, target: PlayerTarget, tip: Vector3): boolean {
  if (!touches(h, target, tip, 0.08, 0.5)) return false;
  h.game.playerHit?.({ kind: 'stab', p: tip, dir: toPlayer(h, target) });
  h.game.audio.flesh(true, false, tip);
  return true;
}

/** `sweet`: the bat's point that strikes hardest, and `vel`, how it moves. */
export function clubsPlayer({ game }: Human, target: PlayerTarget, sweet: Vector3, vel: Vector3): boolean {
  if (target.distTo(sweet) >= 0.12) return false;
  game.playerHit?.({ kind: 'blunt', p: sweet, dir: dir.copy(vel).normalize(), v: BAT });
  game.audio.bat(sweet, true, false);
  return true;
}
