// step-driving.ts: the keys of whoever sits in a vehicle or the crane's cab, or drives a car through a chip.

import { Vector3 } from 'three';
import type { Car } from '../cars/car';
import { hornVoice } from '../cars/horn';
import type { Game } from '../game';
import type { Part } from './frame-parts';
import type { FrameState } from './frame-state';

export const DRIVING: readonly Part[] = [decideDriving, operateCrane, switchView, driveVehicle, driveByChip];

const HONK_EVERY = 0.4; // s
const SONG_AFTER = 3; // s of horn in an electric car
const LOOK_DOWN = -0.18; // rad, from behind the vehicle

const horn = new Vector3();

function decideDriving({ player, freecam }: Game, f: FrameState): void {
  f.driving = player.vehicle !== null;
  f.drivable = f.running && !f.down && !freecam.on;
}

function operateCrane({ player, input }: Game, f: FrameState): void {
  if (!player.crane) return;
  if (f.drivable) player.crane.control(input);
  else Object.assign(player.crane.ctl, { slew: 0, luff: 0, hoist: 0 });
}

/** Between the driver's eyes and a camera behind the vehicle. */
function switchView({ player, input, drone }: Game, f: FrameState): void {
  const { vehicle } = player;
  if (vehicle && f.drivable && !drone?.busy && input.justPressed('KeyV')) {
    vehicle.fp = !vehicle.fp;
    player.pitch = vehicle.fp ? 0 : LOOK_DOWN;
    player.yaw = vehicle.rheading + Math.PI;
  }
  f.fpDrive = vehicle?.fp ?? false;
}

function driveVehicle(game: Game, f: FrameState): void {
  const { player, input } = game;
  const { vehicle } = player;
  if (!vehicle) return;
  const drives = f.drivable && !game.drone?.busy; // the keys are the drone's while it is away
  const on = (key: string) => Number(drives && input.down(key));
  if (drives && !f.craning && input.justPressed('KeyO')) vehicle.toggleAll();
  if (drives && input.justPressed('KeyB')) vehicle.tech?.toggleAeb();
  vehicle.ctl.throttle = on('KeyW') - on('KeyS');
  vehicle.ctl.steer = on('KeyA') - on('KeyD');
  vehicle.ctl.brake = !vehicle.rocket && on('Space') > 0;
  vehicle.rocket?.input(on('Space') > 0);
  soundHorn(game, f, vehicle, on('KeyH') > 0);
}

/** People ahead are startled at once and again while it lasts. */
function soundHorn({ audio }: Game, f: FrameState, vehicle: Car, on: boolean): void {
  const { ev } = vehicle.spec;
  audio.carHorn(on, vehicle.hornPos(horn), hornVoice(vehicle));
  const before = f.hornHold;
  f.hornHold = on ? f.hornHold + f.dt : 0;
  if (ev && before < SONG_AFTER && f.hornHold >= SONG_AFTER) audio.carHornSong();
  f.honkT = on ? f.honkT - f.dt : 0;
  if (!on || f.honkT > 0) return;
  f.honkT = HONK_EVERY;
  vehicle.honk();
}

function driveByChip({ chip, input }: Game, f: FrameState): void {
  chip?.drive(input, f.drivable, f.dt);
}
