// reset.ts: an empty scene, and a fresh one.

import { S } from '../core/settings';
import type { Game } from '../game';
import { flags } from './page';
import { arrive } from './spawn';

export function addResets(game: Game): void {
  game.clearScene = () => clearScene(game);
  game.resetScene = () => resetScene(game);
}

function clearScene(game: Game): void {
  game.clearHumans();
  for (const system of traces(game)) system?.clear?.();
  game.resetCourse();
}

/** Everything that may have left something behind. */
function traces(game: Game): readonly ({ clear?(): void } | undefined)[] {
  const { flies, blood, excreta, effects, shards, haze, bullets, fire, grenades, hats, water, oil, fuel } =
    game;
  const { firstAid, ext, drone, restraints, ropes, mop, taser, launcher, ugl, sniper } = game;
  return [
    ...[flies, blood, excreta, effects, shards, haze, bullets, fire, grenades, hats, water, oil, fuel],
    ...[firstAid, ext, drone, restraints, ropes, mop, taser, launcher, ugl, sniper],
  ];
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
