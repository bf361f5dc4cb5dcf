// map-objects.ts: turns the record that the map left behind into the things that move and work on it.

import { Airbus } from '../airliner/airliner';
import { BackroomsRun } from '../backrooms/run';
import { dressNow } from '../cars/build';
import { startBurn, vehExtinguish, vehFlame } from '../cars/fire/ignition';
import { makeVehicle } from '../cars/make';
import { rayVehicles } from '../cars/ray-vehicles';
import { t } from '../core/text';
import { Doors } from '../doors/doors';
import type { Game } from '../game';
import { SitDown } from '../player/seats';
import { BombSite } from '../rigs/bomb-site';
import { Containers } from '../rigs/containers/containers';
import { Crane } from '../rigs/crane/crane';
import { Skeet } from '../rigs/skeet/skeet';
import { Train } from '../rigs/train';
import { WaterCooler } from '../rigs/water-cooler';
import { Windmill } from '../rigs/windmill';
import { WreckingBall } from '../rigs/wrecking-ball';
import { Sharks } from '../sharks/sharks';
import { CarMods } from '../ui/car-mods/car-mods';
import { attachBodyProps } from '../world/props/computers';
import { syncOverlay } from './overlays';
import { flags } from './page';

/**
 * Parts other than the doors and the seats appear only if the map's record has an entry for them.
 * The order counts: the player is placed before the starting point is noted, machines come before
 * cars, cars are fitted out before the world gets them, and the list of machines is drawn up after
 * those in it have been built.
 */
export function buildMapObjects(game: Game): void {
  const { world, player } = game;
  game.sitdown = new SitDown(game);
  const { spawn } = world.course;
  if (spawn) {
    player.placeAt(spawn);
    player.yaw = spawn.yaw;
  }
  // Plain numbers are copied out, so walking away later doesn't move the starting point. Without a
  // spawn in the record it is wherever the player already stood. startPlay in menus.ts teleports
  // back to it.
  const { x, y, z } = player.position;
  game.SPAWN0 = { x, y, z, yaw: player.yaw };
  addLightSwitch(game);
  buildMachines(game);
  parkCars(game);
  fitOut(game);
  // The same array, not a copy: a car pushed to one later is in the other, too, as long as neither
  // is replaced.
  world.cars = game.cars;
  if (world.course.skeet) game.skeet = new Skeet(game, world.course.skeet);
  if (world.course.airbus) game.plane = new Airbus(game, world.course.airbus, flags.pax);
  if (world.course.backrooms) {
    game.backrooms = new BackroomsRun(game, world.course.backrooms, flags.test !== '');
  }
  const { windmill, pendulum, train, skeet, plane, backrooms, sitdown } = game;
  const machines = [windmill, pendulum, train, skeet, plane, backrooms, sitdown];
  // The order above is kept. The test is strict: null drops out, undefined would stay. With a
  // train as the only machine and the other fields null, the list is train, then sitdown.
  game.machines = machines.filter((machine) => machine !== null);
  const { cooler, bombSite, containers, boxReset, shark, crane } = world.course;
  if (containers) game.containers = new Containers(game, containers, boxReset);
  if (shark) game.shark = new Sharks(game, shark);
  if (cooler) game.cooler = new WaterCooler(game, cooler);
  if (bombSite) game.bombSite = new BombSite(game, bombSite);
  if (crane) game.crane = new Crane(game, crane);
  Object.assign(game, { rayVehicles, startBurn, vehFlame, vehExtinguish });
  game.doors = new Doors(game, world.doorSpecs, world.windowSpecs);
  world.doors = game.doors;
  if (flags.test) dressAll(game);
  addPaneReset(game);
  attachBodyProps(world, game.blood.surf);
  // `game.blood` is looked up at each impact, not bound here.
  world.movers.onImpact = (m, c, particle, speed) => game.blood.moverImpact(m, c, particle, speed);
}

/** Before the cars, which they strike. */
function buildMachines(game: Game): void {
  const { windmill, pendulum, track, trainButton } = game.world.course;
  if (windmill) game.windmill = new Windmill(game, windmill);
  if (pendulum) game.pendulum = new WreckingBall(game, pendulum);
  if (track) game.train = new Train(game, track, trainButton);
}

/** In the map's order, by which scenarios know them. */
function parkCars(game: Game): void {
  // The list must exist before dressAll walks it. dressAll sets it to null afterwards, which is
  // why it reads it with `?.`.
  game.bareCars = [];
  for (const { kind, x, z, heading, color, button, fixed } of game.world.course.cars) {
    const car = makeVehicle(game, kind, x, z, heading, color, button);
    // A record that doesn't mention it counts as false. The flag is set before fitOut applies the
    // mods.
    car.fixedPaint = fixed ?? false;
    game.cars.push(car);
  }
}

/** As the player has chosen for all of their kind, before their bodies and shaders are made. */
function fitOut(game: Game): void {
  const mods = new CarMods(game);
  mods.onPickClose = () => syncOverlay(game);
  mods.applyAll(game.cars);
  game.carMods = mods;
}

/** Programs that play find them complete; for everybody else their bodies follow the first picture. */
function dressAll(game: Game): void {
  game.bareCars?.forEach(dressNow);
  game.bareCars = null;
}

/** It says what pressing it will do. */
function addLightSwitch({ world, interact, audio }: Game): void {
  const { dayNight } = world.course;
  if (!dayNight?.btn) return;
  interact.addButton(
    dayNight.btn,
    () => t(world.night ? 'int.day' : 'int.night'),
    () => {
      // `world.night` is read again for the sound, after the switch: from day to night, setNight
      // is given true and the breaker hears of the new state.
      world.setNight(!world.night);
      audio.breaker(world.night);
    },
  );
}

/**
 * Doors are looked up when the button is pressed, so the handler follows whatever `game.doors`
 * holds then. A map without this button gets none.
 */
function addPaneReset(game: Game): void {
  const { paneReset } = game.world;
  if (!paneReset) return;
  game.interact.addButton(
    paneReset,
    () => t('int.panes.reset'),
    () => game.doors?.resetPanes(),
  );
}
