// reset.ts: who leaves, an empty scene, and a fresh one.

import type { Creature } from '../body/creature/creature';
import { quench } from '../cars/fire/vehicle';
import { S } from '../core/settings';
import type { Game } from '../game';
import { arrive, endArrivals } from './arrivals';
import { flags } from './page';

export function addResets(game: Game): void {
  game.cleanUp = () => cleanUp(game);
  game.clearScene = () => clearScene(game);
  game.resetScene = () => resetScene(game);
}

// ---- people who leave

/** Everything that keeps something about people. */
function minders(game: Game): readonly ({ forget(c: Creature): void } | undefined)[] {
  const { factions, restraints, ropes, taser, xray, xrayPanel } = game;
  return [factions, restraints, ropes, taser, xray, xrayPanel];
}

export function remove(game: Game, c: Creature): void {
  detach(game, c);
  c.dispose();
}

/** Out of everything but the picture. */
export function detach(game: Game, c: Creature): void {
  const i = game.creatures.indexOf(c);
  if (i >= 0) game.creatures.splice(i, 1);
  leave(game, c);
}

function leave(game: Game, c: Creature): void {
  for (const system of minders(game)) system?.forget(c);
  if (game.drag?.grab?.h === c) game.drag.release();
}

export function clearHumans(game: Game): void {
  const { creatures, factions, drag, restraints, ropes } = game;
  for (const c of creatures) {
    leave(game, c);
    c.dispose();
  }
  creatures.length = 0;
  game.courseBodies = [];
  endArrivals();
  drag?.release(); // of a door, too
  for (const system of [factions, restraints, ropes]) system?.clear();
}

// ---- the scene

function clearScene(game: Game): void {
  game.clearHumans();
  for (const system of traces(game)) system?.clear?.();
  game.resetCourse();
}

/** Everything that may have left something behind. */
function traces(game: Game): readonly ({ clear?(): void } | undefined)[] {
  const { flies, blood, excreta, effects, shards, haze, bullets, fire, grenades, hats, water, oil, fuel } =
    game;
  const { firstAid, ext, drone, restraints, ropes, mop, melee, taser, launcher, ugl, sniper, funfx } = game;
  return [
    ...[flies, blood, excreta, effects, shards, haze, bullets, fire, grenades, hats, water, oil, fuel],
    ...[firstAid, ext, drone, restraints, ropes, mop, melee, taser, launcher, ugl, sniper, funfx?.myTurn],
  ];
}

function cleanUp(game: Game): void {
  const { blood, excreta, effects, bullets, fuel, grenades, ext, hats, taser, launcher, ugl } = game;
  const powder = ext?.powder; // the crews stay
  const traces = [blood, excreta, effects, bullets, fuel, grenades, powder, hats, taser, launcher, ugl];
  for (const system of traces) system?.clear();
  putOutFires(game);
}

/** Also on people, animals and vehicles. */
export function putOutFires({ fire, creatures, cars }: Game): void {
  fire.clear();
  for (const { fuel } of creatures) fuel.fill(0);
  for (const car of cars) quench(car);
}

function resetScene(game: Game): void {
  const { scenario, world } = game;
  game.clearScene();
  game.doors?.reset();
  if (scenario) {
    scenario.begin(); // places its people and the player itself
    return;
  }
  game.sitdown.stand();
  game.plane?.reset();
  game.backrooms?.reset();
  if (!flags.people) return;
  const lab = world.map === 'lab';
  if (lab) populateLab(game);
  if (S.course.npcs || !lab) game.spawnCourse();
}

function populateLab(game: Game): void {
  for (let i = 0; i < S.body.npcCount; i++) game.spawnPop('map');
  arrive(game, animals(game));
}

function* animals(game: Game): Generator<undefined> {
  const { animalsLarge, animalsSmall } = S.body;
  for (let i = 0; i < animalsLarge + animalsSmall; i++) {
    game.spawnAnimal(i < animalsLarge ? 'animal_l' : 'animal_s');
    yield;
  }
}
