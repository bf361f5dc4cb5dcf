// vehicle-sound.ts: what is heard of cars that pass by, and of the vehicle, crane or drone that the player works.

import type { Car } from '../cars/car';
import type { Game } from '../game';
import type { FrameState } from './frame-state';

const AUDIBLE = 0.3; // m/s of a car
const FULL_REVS = 22; // m/s
const THROTTLE = 0.12; // share of the revs that the pedal adds
const FULL_SLEW = 0.22; // rad/s

/** One last call with speed 0 lets the sound of a car fade that has stopped. */
export function soundOnRoad({ player, audio }: Game, f: FrameState, car: Car): void {
  const heard = car !== player.vehicle && car.group.visible && f.simDt > 0;
  const speed = heard ? Math.abs(car.speed) : 0;
  if (speed > AUDIBLE || car._sounds) audio.carLoop(car, car.pos, speed, car.spec.ev ?? false);
  car._sounds = speed > AUDIBLE;
}

export function soundOwnVehicle(game: Game, f: FrameState): void {
  const { crane } = game.player;
  if (f.driving || f.engineOn) soundEngine(game, f);
  f.engineOn = f.driving;
  if (!crane) return;
  const { luff, hoist } = crane.ctl;
  const load = (0.5 * Math.abs(crane.om)) / FULL_SLEW + (luff ? 0.25 : 0) + (hoist ? 0.35 : 0);
  game.audio.engine(Math.min(1, load), f.simDt > 0 ? 0.7 : 0, true);
}

/** Its propellers, as its pilot hears them. */
export function soundDrone({ drone, audio }: Game, { running }: FrameState): void {
  audio.droneMotor(running ? drone.motorHz : 0);
}

/** The player may have left the vehicle in this frame: then its engine is silenced twice and left alone. */
function soundEngine({ player, audio }: Game, f: FrameState): void {
  const { vehicle } = player;
  const live = vehicle !== null && vehicle.power > 0;
  const revs = live ? Math.abs(vehicle.speed) / FULL_REVS + (vehicle.ctl.throttle ? THROTTLE : 0) : 0;
  audio.engine(Math.min(1, revs), live && f.simDt > 0 ? 1 : 0, vehicle?.spec.ev ?? false);
}
