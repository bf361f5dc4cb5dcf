// people.ts: who rides along on the highway, and what becomes of those who get out: they stand about, walk off along the
// road, and are gone once nobody sees them.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { groundTo, rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import type { Brain } from '../../body/mind/brain';
import { bodyFirst } from '../../body/mind/scripted';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { SHOULDER } from './driver';
import type { Highway } from './highway';
import type { HighwaySlot } from './slot';

/** Of one person of the traffic. */
export interface Traveller {
  out: number; // s of world time, when it was first seen out of its vehicle; NaN: not yet
  wait: number; // s that it stands about
  leave: Vector3 | null; // where it walks off to
  pace: number; // m/s
}

export const newTraveller = (): Traveller => ({ out: Number.NaN, wait: 0, leave: null, pace: 0 });

const SCARED = 0.35; // of fear

// ---- in a vehicle

/** Nobody jumps out of one that moves. */
export function riderScript(T: HighwaySlot, { h, fear }: Brain, dt: number): boolean {
  const { car, st } = T;
  if (!h.ride || (st !== 'drive' && st !== 'loose')) return false;
  if (st === 'loose' && Math.abs(car.speed) < 1.5 && flat(car.slide.x, car.slide.y) < 1) return false;
  h.brain._tickFear(dt); // or one shot would frighten them to the end of the road
  const ducks = h !== T.drv && (T.panicT > 0 || fear > SCARED);
  const { loco, game } = h;
  loco.armMode[0] = loco.armMode[1] = ducks ? 'duck' : 'swing';
  loco.lookActive = ducks;
  if (ducks) loco.look.copy(game.player.position).setY(1.5);
  return true;
}

// ---- out of it

const STANDS = { least: 20, most: 45 }; // s
const FAR = { leaving: 30, else: 50 }; // m, where nobody misses them
const RAIL_IN = 15.2; // m, |x|: inside it they walk along the hard shoulder
/** m, |z|: in full fog, and still where people can walk. */
const GOAL = 149;
const CORPSES = 12;

const view = new Vector3();
const at = new Vector3();

/** Once a second. */
export function sweep(hw: Highway): void {
  const { game } = hw;
  const { creatures } = game;
  const corpses: Creature[] = [];
  for (let i = creatures.length - 1; i >= 0; i--) {
    const c = creatures[i];
    const who = hw.travellers.get(c);
    if (!who || !isPerson(c) || c.rag.rideCar) continue;
    if (Number.isNaN(who.out)) who.out = game.simTime;
    if (isHeld(game, c)) continue;
    if (c.phys.dead) {
      if (c.rag.sleeping) corpses.push(c);
    } else if (stays(game, c, who)) walkOff(game, c, who);
    else game.remove(c);
  }
  clearAway(game, corpses);
}

const isHeld = ({ drag }: Game, c: Human): boolean => drag.grab?.h === c || !!c.cuffed || !!c._tether;

/** Further than `far` m from the player and from the camera, which may fly elsewhere, and not before it. */
export function unseen({ player, camera }: Game, x: number, z: number, far: number): boolean {
  camera.getWorldDirection(view);
  return isBehind(player.position, x, z, far) && isBehind(camera.position, x, z, far);
}

function isBehind(eye: Vector3, x: number, z: number, far: number): boolean {
  const dx = x - eye.x;
  const dz = z - eye.z;
  const d = flat(dx, dz);
  return d > far && (dx * view.x + dz * view.z) / d < 0.2;
}

function isUnseen(game: Game, c: Creature, far: number): boolean {
  const { x, z } = rootOf(c, at);
  return unseen(game, x, z, far);
}

function stays(game: Game, c: Human, who: Traveller): boolean {
  return game.simTime - who.out <= STANDS.least || !isUnseen(game, c, who.leave ? FAR.leaving : FAR.else);
}

function walkOff(game: Game, c: Human, who: Traveller): void {
  if (who.leave || c.state !== 'calm' || c.brain.fear >= 0.3) return;
  who.wait ||= uniform(STANDS.least, STANDS.most);
  if (game.simTime - who.out <= who.wait) return;
  const { x, z } = rootOf(c, at);
  const along = Math.abs(x) < RAIL_IN ? (x < 0 ? -SHOULDER : SHOULDER) : x;
  who.leave = new Vector3(along, 0, z >= game.player.position.z ? GOAL : -GOAL);
  who.pace = S.body.walkSpeed * uniform(0.85, 1.15);
  c.script = (b, dt) => leaveScript(who, b, dt);
}

/** Somebody frightened on the way follows their own mind, and walks on when calm again. */
function leaveScript({ leave, pace }: Traveller, b: Brain, dt: number): boolean {
  const { h } = b;
  if (!leave || h.state !== 'calm' || b.fear > SCARED) return false;
  if (bodyFirst(b, dt)) return true;
  b._steer(leave, pace, 1);
  h.loco.lookActive = false;
  h.loco.armMode[0] = h.loco.armMode[1] = 'swing';
  return true;
}

/** Of many corpses the farthest go first, and none that is seen. */
function clearAway(game: Game, corpses: Creature[]): void {
  const { x, z } = game.player.position;
  const gone = corpses
    .filter((c) => isUnseen(game, c, FAR.else))
    .sort((a, b) => groundTo(b, x, z) - groundTo(a, x, z));
  for (const c of gone.slice(0, Math.max(0, corpses.length - CORPSES))) game.remove(c);
}

/** Who has walked into the fog. */
export function removeGone({ game, cfg, travellers }: Highway): void {
  const { creatures } = game;
  for (let i = creatures.length - 1; i >= 0; i--) {
    const c = creatures[i];
    const { x } = c.rag;
    const isGone = Math.abs(x[3 * c.def.ROOT + 2]) > cfg.full + 2;
    if (isGone && c.alive && !c.rag.rideCar && travellers.has(c)) game.remove(c);
  }
}
