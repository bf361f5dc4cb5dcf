/*
 * Runs the spawning code on a small trial game and checks who arrives, where they stand and what
 * is left once they are gone. Each test builds a fresh game with lab(), spawns through the methods
 * that addSpawning hangs on it, then reads game.creatures, the scene or stubs set on brains,
 * avatars and the drag. Free places are drawn, so those tests repeat the spawn and assert what
 * must hold for every draw.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { trialLibrary } from '../body/avatar/trial-library';
import type { Creature } from '../body/creature/creature';
import { rootOf } from '../body/creature/points';
import { trialGame } from '../body/creature/trial';
import { inCar } from '../body/mind/obstacles';
import { parkedCar } from '../body/mind/trial-car';
import { S } from '../core/settings';
import { Factions } from '../factions/factions';
import type { Game, PopPin } from '../game';
import { Player } from '../player/player';
import { World } from '../world/world';
import { brawl } from './debug-aids';
import { addSpawning } from './spawn';

afterEach(() => {
  vi.restoreAllMocks();
  // S outlives a single test, and dressed() passes an outfit through unscaled only at size 1.
  S.debug.npcSize = 1;
});

function lab(): Game {
  const game = trialGame(new World(null));
  game.player = new Player(new PerspectiveCamera(), game.world);
  game.factions = new Factions(game);
  addSpawning(game);
  return game;
}

test('who is not told where to stand finds a free place away from the player', () => {
  const game = lab();
  for (let i = 0; i < 8; i++) {
    const { loco } = game.spawn();
    const { x, z } = loco.root;
    // randomSpot asks for 0.5 of room, so 0.45 holds wherever it found a free place.
    expect(game.world.blocked(x, z, 0.45)).toBe(false);
    expect(Math.hypot(x - game.player.position.x, z - game.player.position.z)).toBeGreaterThan(3);
  }
  expect(game.creatures.map(({ id }) => id)).toEqual([0, 1, 2, 3, 4, 5, 6, 7]);
  for (let i = 0; i < 20; i++) {
    const { x, z } = game.spawnAnimal('animal_s').loco.root;
    expect(Math.hypot(x - game.player.position.x, z - game.player.position.z)).toBeGreaterThan(5);
  }
});

test('nobody new stands in a parked car', () => {
  const game = lab();
  game.camera = new PerspectiveCamera();
  game.camera.position.set(0, 1.6, -9);
  game.camera.lookAt(0, 0, 0);
  const { spec } = parkedCar(0, 0);
  game.cars = [parkedCar(5, 0, 0, { spec: { ...spec, len: 20, wid: 10 } })]; // nearly half the hall
  for (let i = 0; i < 12; i++) game.spawn();
  brawl(game, 4);
  expect(game.creatures).toHaveLength(12 + 4); // one side has no room
  for (const c of game.creatures) {
    const { x, z } = rootOf(c, new Vector3());
    expect(inCar(game, x, z, 0.3)).toBe(false);
  }
});

test('a pin brings the same people back', () => {
  const game = lab();
  const { lib, apply } = trialLibrary(game, 'knight');
  const pickFor = vi.spyOn(lib, 'pickFor').mockReturnValue(lib.list[0]);
  game.vrmLib = lib;
  const pin: PopPin = {};
  for (let round = 0; round < 2; round++) game.spawnPop('cqb', 0, 0, 0, 0, null, pin);
  // Round one draws and fills the pin. Round two finds it done with id 0, so it asks pickFor
  // nothing and takes no new number: both bodies carry id 0.
  expect(pin).toEqual({ done: true, id: 0, vrm: 'knight', female: false });
  expect(game.creatures.map(({ id }) => id)).toEqual([0, 0]);
  expect(pickFor).toHaveBeenCalledTimes(1);
  expect(apply).toHaveBeenCalledTimes(2);
});

test('people of the map take the places that it plans for them', () => {
  const game = lab();
  const wall = { mode: 'sit', x: 11.5, z: 5 } as const;
  const plan = [wall, { ...wall, x: 0, z: 0 }, { ...wall, mode: 'stand' } as const];
  // With the other lists empty, the plan alone decides who comes and in which order. Of the two
  // sitters only the one at x 11.5 slumps.
  Object.assign(game.world.course, { stairs: [], npcs: [], animals: [], plan });
  game.spawnCourse();
  const states = () => game.creatures.map(({ state }) => state);
  expect(states()).toEqual(['slump', 'calm', 'calm']);
});

test('a shot is heard as far as it is loud, a hit is seen from near by', () => {
  const game = lab();
  const heard: number[][] = [];
  const seen: number[] = [];
  for (const x of [0, 13, 29, 31]) {
    const h = game.spawn(x, 0, 0, x); // also high above
    const onHeard = (_at: Vector3, _d: number, _loud: number, by: Creature) => heard.push([x, by.id]);
    Object.assign(h.brain, { onHeard, onWitness: () => seen.push(x) });
  }
  // Half of 60 m is 30 m: 29 hears it, 31 does not. Height is left out, or the one at 29, who is
  // also 29 up, would be some 41 m off.
  game.onGunshot(new Vector3(), 0.5, game.creatures[3]);
  expect(heard).toEqual([0, 13, 29].map((x) => [x, game.creatures[3].id]));
  game.onHumanHit(game.creatures[0]);
  // The one at 0 is the victim and is skipped; 13 is within the 14 m, 29 is not.
  expect(seen).toEqual([13]);
});

test('who is removed leaves nothing behind', () => {
  const game = lab();
  const bare = game.world.scene.children.length;
  const { creatures } = game;
  const held = game.spawn(0, 0);
  game.spawn(2, 0);
  const release = vi.fn();
  Object.assign(game, { drag: { grab: { h: held }, release } });
  game.remove(creatures[1]);
  expect(release).not.toHaveBeenCalled();
  game.remove(held);
  expect(release).toHaveBeenCalledTimes(1);
  game.spawn(0, 0);
  game.clearHumans();
  // The array must be emptied in place, as a reference taken earlier still has to show the truth.
  expect(game.creatures).toBe(creatures);
  expect(creatures).toHaveLength(0);
  expect(game.world.scene.children).toHaveLength(bare);
});
