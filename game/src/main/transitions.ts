// transitions.ts: how the player gets from one place or seat to another, and the map back to its beginning.

import { Vector3 } from 'three';
import { takeView } from '../cars/camera';
import type { Car } from '../cars/car';
import { parkApart } from '../cars/driving/homes';
import { t } from '../core/text';
import type { Game } from '../game';
import type { Crane } from '../rigs/crane/crane';
import type { Place, Point } from '../world/course';
import { syncOverlay } from './overlays';
import { openPage } from './page';

/** Where the pause menu can take the player, for maps that bring no list of their own. */
export const PLACES: readonly Place[] = [
  ['lab', 0, 0, -9, Math.PI, 'lab'],
  ['stairs', 33, 0, 0, 0, 'stairs'],
  ['platform', 0, 0.9, 40.8, 0, 'platform'],
  ['windmill', 40, 0, 30, 0, 'windmill'],
  ['carpark', -17.5, 0, 0, Math.PI / 2, 'carpark'],
  ['ball', -32, 0, -19, 0, 'ball'],
];

const CROSS_RANGE = 40; // m
const CROSS_FAR = 25; // m

const ahead = new Vector3();
const normal = new Vector3();

export function addTransitions(game: Game): void {
  game.enterCar = (car) => enterCar(game, car);
  game.exitCar = () => exitCar(game);
  game.enterCrane = (crane) => enterCrane(game, crane);
  game.exitCrane = () => exitCrane(game);
  game.resetCourse = () => resetCourse(game);
  game.placePlayer = (at, yaw) => teleport(game, at, yaw);
  game.openPage = openPage;
  game.quickFreeCam = () => {
    switchFreeCam(game);
    syncOverlay(game);
  };
  game.toggleFreeCam = () => {
    switchFreeCam(game);
    if (game.pauseMenu) game.pauseMenu.resume();
    else syncOverlay(game);
  };
  const doorFirst = () => game.player.vehicle?.doorBlocksSeat() ?? false;
  game.leaveCar = {
    label: () => t(doorFirst() ? 'int.door.open' : 'int.car.exit'),
    fn() {
      const car = game.player.vehicle;
      const door = doorFirst() && car?.driverDoor;
      if (car && door) car.toggleDoor(door);
      else game.exitCar();
    },
  };
  game.leaveCrane = { label: () => t('int.crane.exit'), fn: () => game.exitCrane() };
}

/** On foot and at rest at a point, whatever carried the player before. */
export function teleport(game: Game, at: Point, yaw: number): void {
  const { player, sitdown, freecam, trailer } = game;
  if (freecam.on) game.quickFreeCam(); // or only the body would go there
  trailer?.stop();
  game.chip?.leaveView();
  game.exitCar();
  game.exitCrane();
  sitdown.stand(); // or the seat would take the player back in the next frame
  player.placeAt(at);
  player.yaw = yaw;
  player.pitch = -0.05;
}

/** The point under the crosshair, a little before the wall and never below the floor. */
export function crossPoint({ camera, world }: Game): Vector3 {
  const { x, y, z } = camera.position;
  camera.getWorldDirection(ahead);
  const wall = world.raycast(x, y, z, ahead.x, ahead.y, ahead.z, CROSS_RANGE, normal);
  const point = camera.position.clone().addScaledVector(ahead, Math.min(CROSS_FAR, wall - 0.3));
  point.y = Math.max(0, point.y);
  return point;
}

function switchFreeCam({ freecam, trailer }: Game): void {
  if (freecam.on) {
    freecam.stop();
    return;
  }
  trailer?.stop();
  freecam.start();
}

function enterCar({ player, spawner }: Game, car: Car): void {
  spawner?.deactivate();
  player.vehicle = car;
  car.driver = player;
  takeView(car);
  player.yaw = car.heading + Math.PI;
  player._fpHd = null; // or the view would turn with the last way
  player.pitch = -0.18;
  player._idleLook = 0;
  player.ads = false;
}

function exitCar({ player, audio }: Game): void {
  const car = player.vehicle;
  if (!car) return;
  car.exitPoint(player.position);
  car.driver = null;
  Object.assign(car.ctl, { throttle: 0, steer: 0, brake: false });
  player.vehicle = null;
  player.velocity.set(0, 0, 0);
  player.yaw = car.heading + Math.PI / 2;
  player.pitch = -0.05;
  audio.engine(0, 0);
  audio.carHorn(false, car.pos, 'car');
}

function enterCrane({ player, spawner }: Game, crane: Crane): void {
  if (player.vehicle) return;
  spawner?.deactivate();
  player.crane = crane;
  player._crTh = null;
  player.yaw = crane.theta - Math.PI / 2;
  player.pitch = -0.35;
  player.ads = false;
}

function exitCrane({ player, audio }: Game): void {
  const { crane } = player;
  if (!crane) return;
  Object.assign(crane.ctl, { slew: 0, luff: 0, hoist: 0 });
  player.crane = null;
  const pose = crane.exitPose();
  player.placeAt(pose);
  player.yaw = pose.yaw;
  player.pitch = -0.1;
  audio.engine(0, 0);
}

function resetCourse(game: Game): void {
  game.later.length = 0; // an explosion's last work would strike what has just been mended
  game.exitCar();
  game.crane?.dropAll();
  parkApart(game.itemGun?.pool.cars ?? [], game.cars, game.world);
  for (const car of game.cars) car.respawn(false, true);
  if (game.cars.length > 0) game.audio.click(); // once for all of them
  game.containers?.reset();
  game.train?._park();
}
