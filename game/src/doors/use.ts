// use.ts: F at a door: a short press turns the handle, a long one kicks.

import { type Camera, Vector3 } from 'three';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import type { Doors } from './doors';
import type { DoorPiece, DoorRecord } from './records';

const OPEN = 0.15; // rad: from here on F shuts it
const WIDE = 0.92; // of the way it can open
const BLOCKED = 0.2; // rad: a side with less room is no way to open it

const LEG = 2.2; // m from the eye
const HIP = 0.6; // m below the eye of a player of the usual size: no foot comes higher
const KICK = { steel: { J: 40, E: 60, harm: 4 }, other: { J: 75, E: 500, harm: 24 } }; // N s, J, hit points

/** What waits to be heard. */
export interface Kick {
  e: DoorPiece;
  at: Vector3;
  shut: boolean; // until then
}

const way = new Vector3();
const at = new Vector3();

export function toggle(D: Doors, e: DoorPiece | null): void {
  const hinge = e?.door.hinge;
  if (!e || !hinge || e.free || e.fixed) return;
  if (D._lockedShut(e)) {
    D.game.audio.door('rattle', e.handle, e.kind, 1);
    return;
  }
  if (Math.abs(e.th) > OPEN) {
    e.target = 0;
    return;
  }
  const { lo, hi, a0 } = e.door;
  const a = a0 + e.th;
  const { x, z } = D.game.player.position;
  const infront = (x - hinge.x) * Math.sin(a) + (z - hinge.z) * Math.cos(a) > 0;
  const away = infront ? hi : lo;
  e.target = WIDE * (Math.abs(away) >= BLOCKED ? away : infront ? lo : hi);
  if (e.latched) D.game.audio.door('open', e.handle, e.kind, 1);
  D._unlatch(e, true);
}

export function kick(D: Doors, door: DoorRecord, camera: Camera): void {
  const { player, audio } = D.game;
  camera.getWorldDirection(way);
  const hit = D.raycast(camera.position, way, LEG, door.ents);
  const e = hit && !hit.door.window ? hit.door : D._handleEnt(door);
  if (!e) return;
  const shut = Math.abs(e.th) < OPEN && !e.free;
  const zone = hit ? D._zone(e, hit.lp) : 2;
  if (hit) at.copy(camera.position).addScaledVector(way, hit.t);
  else at.copy(e.handle);
  at.y = Math.min(at.y, camera.position.y - HIP * S.debug.playerSize);
  way.setY(0).normalize();

  const foot = e.kind === 'steel' ? KICK.steel : KICK.other;
  const J = foot.J * uniform(0.85, 1.15);
  D.impulse(e, at.x, at.y, at.z, J * way.x, 0, J * way.z);
  if (hit) D.bash(hit, at, way, foot.E); // before the harm, which may regroup the door
  D.damage(e, zone < 0 ? 2 : zone, foot.harm + uniform(0, 10));
  D.kicked = { e, at: at.clone(), shut };
  audio.swing('heavy');
  player.addRecoil(0.6, 0, 0);
  player.addShake(0.2);
}

/** Only the next substep tells whether the latch holds. */
export function hearKick(D: Doors): void {
  const { kicked } = D;
  if (!kicked) return;
  D.kicked = null;
  const { e, at, shut } = kicked;
  D.game.audio.door(shut && !e.latched && !e.free ? 'kickOpen' : 'kick', at, e.kind, 1);
}
