// map-objects.ts: turns the record that the map left behind into the things that move and work on it.

import { Vector3 } from 'three';
import { glaze } from '../cars/build';
import { Car } from '../cars/car';
import { startBurn, vehExtinguish, vehFlame } from '../cars/fire/ignition';
import { rayVehicles } from '../cars/ray-vehicles';
import { t } from '../core/text';
import { Doors } from '../doors/doors';
import type { Game } from '../game';
import { SitDown } from '../player/seats';
import { attachBodyProps } from '../world/props/computers';
import { flags } from './page';

const SWITCH_RANGE = 2.4; // m

export function buildMapObjects(game: Game): void {
  const { world, player } = game;
  game.sitdown = new SitDown(game);
  game.machines = [game.sitdown];
  const { spawn } = world.course;
  if (spawn) {
    player.placeAt(spawn);
    player.yaw = spawn.yaw;
  }
  const { x, y, z } = player.position;
  game.SPAWN0 = { x, y, z, yaw: player.yaw };
  addLightSwitch(game);
  parkCars(game);
  world.cars = game.cars;
  Object.assign(game, { rayVehicles, startBurn, vehFlame, vehExtinguish });
  game.doors = new Doors(game, world.doorSpecs, world.windowSpecs);
  world.doors = game.doors;
  if (!game.bareCars) game.cars.forEach(glaze);
  addPaneReset(game);
  attachBodyProps(world, game.blood.surf);
  world.movers.onImpact = (m, c, particle, speed) => game.blood.moverImpact(m, c, particle, speed);
}

/** In the map's order, by which scenarios know them. */
function parkCars(game: Game): void {
  if (!flags.test) game.bareCars = [];
  for (const { kind, x, z, heading, color, button, fixed } of game.world.course.cars) {
    if (kind === 'moto') continue; // its bay is empty
    const car = new Car(game, kind, x, z, heading, color, button);
    car.fixedPaint = fixed ?? false;
    game.cars.push(car);
  }
}

/** It says what pressing it will do. */
function addLightSwitch({ world, interact, audio }: Game): void {
  const { dayNight } = world.course;
  if (!dayNight?.btn) return;
  const { x, y, z } = dayNight.btn;
  interact.add({
    pos: new Vector3(x, y, z),
    range: SWITCH_RANGE,
    label: () => t(world.night ? 'int.day' : 'int.night'),
    fn() {
      world.setNight(!world.night);
      audio.breaker(world.night);
    },
  });
}

function addPaneReset(game: Game): void {
  const { paneReset } = game.world;
  if (!paneReset) return;
  game.interact.add({
    pos: new Vector3(paneReset.x, paneReset.y, paneReset.z),
    range: SWITCH_RANGE,
    label: () => t('int.panes.reset'),
    fn: () => game.doors?.resetPanes(),
  });
}
