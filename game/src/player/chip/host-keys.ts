// host-keys.ts: the player's keys and mouse, as a possessed body reads them.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { nearestBody } from '../../body/creature/picking';
import type { Car } from '../../cars/car';
import type { CarSeat } from '../../cars/specs/spec';
import type { Input } from '../../core/input';
import { flat } from '../../core/maths';
import type { Game } from '../../game';
import type { NpcWeapon } from '../../weapons/carried/record';
import type { HostView } from './host-view';

/** The player's keys for a possessed body, each frame. Directions and places are the world's. */
export interface PossessInput {
  mx: number; // unit direction of the movement keys, or zero
  mz: number;
  mag: number; // 1 while one is held
  sprint: boolean;
  crouch: boolean;
  face: number; // rad, heading of the view
  readonly aimPt: Vector3; // under the crosshair
  readonly aimDir: Vector3;
  readonly eye: Vector3;
  fire: boolean; // left button
  fireJust: boolean;
  aim: boolean; // right button
  jumpJust: boolean;
  useJust: boolean;
  reloadJust: boolean;
  pick: { c: Creature; W: NpcWeapon; t: number } | null; // a weapon that it bends down to, for t s
  enter: { car: Car; sl: CarSeat; t: number } | null; // a seat whose door has been opening for t s
}

const FAR = 80; // m

export const newPossessInput = (): PossessInput => ({
  ...{ mx: 0, mz: 0, mag: 0, sprint: false, crouch: false, face: 0 },
  ...{ aimPt: new Vector3(), aimDir: new Vector3(0, 0, 1), eye: new Vector3() },
  ...{ fire: false, fireJust: false, aim: false, jumpJust: false, useJust: false, reloadJust: false },
  pick: null,
  enter: null,
});

/** Nobody holds anything. */
export function restKeys(pin: PossessInput): void {
  pin.mx = pin.mz = pin.mag = 0;
  pin.fire = pin.fireJust = pin.aim = pin.jumpJust = pin.useJust = pin.reloadJust = false;
}

const normal = new Vector3();
const others: Creature[] = [];

export function readKeys(
  pin: PossessInput,
  game: Game,
  host: Creature,
  { yaw, pitch }: HostView,
  input: Input,
): void {
  const [fx, fz] = [-Math.sin(yaw), -Math.cos(yaw)];
  const held = (...codes: readonly string[]) => (codes.some((code) => input.down(code)) ? 1 : 0);
  const ahead = held('KeyW', 'ArrowUp') - held('KeyS', 'ArrowDown');
  const right = held('KeyD', 'ArrowRight') - held('KeyA', 'ArrowLeft');
  const x = ahead * fx - right * fz;
  const z = ahead * fz + right * fx;
  const length = flat(x, z);
  pin.mag = length > 0 ? 1 : 0;
  pin.mx = length > 0 ? x / length : 0;
  pin.mz = length > 0 ? z / length : 0;
  pin.sprint = held('ShiftLeft', 'ShiftRight') > 0;
  pin.crouch = held('KeyC') > 0;
  pin.face = Math.atan2(fx, fz);
  pin.fire = input.mouseDown(0);
  pin.fireJust = input.mouseJustPressed(0);
  pin.aim = input.mouseDown(2);
  pin.jumpJust = input.justPressed('Space');
  pin.useJust = input.justPressed('KeyF');
  pin.reloadJust = input.justPressed('KeyR');

  const { aimDir: d, eye: o, aimPt } = pin;
  d.set(fx * Math.cos(pitch), Math.sin(pitch), fz * Math.cos(pitch));
  o.copy(game.camera.position);
  const wall = Math.min(FAR, game.world.raycast(o.x, o.y, o.z, d.x, d.y, d.z, FAR, normal));
  others.length = 0;
  for (const c of game.creatures) if (c !== host) others.push(c);
  aimPt.copy(o).addScaledVector(d, nearestBody(others, o, d, wall)?.t ?? wall);
}
