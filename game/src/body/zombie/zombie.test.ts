/*
 * Plays short scenes in a simulated world to check how infection turns people and animals, and how
 * what rises hunts, bites and is stopped. Most tests build a game with hub, add bodies, infect one
 * and let live advance the time, since the change needs simulated seconds before the state can be
 * read. The last two skip the infection and call biteAt or frontOf directly on two placed people.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Game } from '../../game';
import { Animal } from '../animal/animal';
import { LEG_LONG } from '../animal/quadruped/particles';
import { biteAt } from '../biting/bites';
import { frontOf } from '../biting/front';
import type { Human } from '../human/human';
import { isLiveZombie } from '../human/states';
import { addMind, live, mindHub, standPlayer } from '../mind/trial';
import type { TrialBox } from '../ragdoll/trial';
import { LONG } from '../skeleton/particles';
import { infect } from './infection';
import { ZATK } from './prey';

/**
 * Takes the first bone of the third and of the fourth entry, so it depends on the order of the
 * legs in LEG_LONG.
 */
const [, , [LONG_HIND_L], [LONG_HIND_R]] = LEG_LONG;

function hub(boxes: readonly TrialBox[] = []): Game {
  const game = mindHub(boxes);
  standPlayer(game, 0, 30, { x: 0, z: 0 });
  game.onHumanHit = () => {};
  return game;
}

/** Has already risen, and stands. */
function risen(game: Game, x = 0): Human {
  const { h } = addMind(game, { x });
  infect(h, true);
  // Long enough for the whole change: the first test finds the body still unconscious after 3 s
  // and walking after 3 + 11 = 14.
  live(game, 14);
  expect(h.state).toBe('zwalk');
  return h;
}

test('the serum fells, and what rises hunts, bites and passes it on', () => {
  const game = hub();
  const { h } = addMind(game);
  // The second call is refused because the first has already infected the same body.
  expect([infect(h, true), infect(h, true)]).toEqual([true, false]);
  live(game, 3);
  expect([h.state, isLiveZombie(h)]).toEqual(['unconscious', false]);
  live(game, 11);
  expect([h.state, isLiveZombie(h)]).toEqual(['zwalk', true]);
  const { h: victim } = addMind(game, { x: 4 });
  victim.stayPut = true;
  // Steps of 1 s, 40 at most, that end early once the victim is infected.
  for (let t = 0; t < 40 && !victim.zInf; t++) live(game, 1);
  expect(victim.wounds.length).toBeGreaterThan(0);
  // Were it never infected, this would read undefined, not false, so running out of time fails
  // here too.
  expect(victim.zInf?.injected).toBe(false);
});

test.each(['animal_l', 'animal_s'] as const)(
  '%s that rises hunts and passes it on, too; with two legs it drags itself',
  (kind) => {
    const game = hub();
    const a = new Animal(game, game._id++, kind, 0, 0, 0);
    game.creatures.push(a);
    infect(a, true);
    live(game, 10);
    expect([a.state, isLiveZombie(a)]).toEqual(['zwalk', true]);
    const { h: victim } = addMind(game, { x: 4 });
    victim.stayPut = true;
    for (let t = 0; t < 40 && !victim.zInf; t++) live(game, 1);
    expect(victim.zInf?.injected).toBe(false);
    for (const bone of [LONG_HIND_L, LONG_HIND_R]) a.rag.fracture(bone, 0.5);
    let walks = 0; // frames; in one it may let go of its prey
    const goes = () => {
      if (a.state === 'zwalk') walks++;
    };
    // The state is looked at only after each whole second, while the callback counts walking
    // frames within it.
    for (let t = 0; t < 40 && a.state !== 'drag'; t++) live(game, 1, goes);
    expect(a.state).toBe('drag');
    expect(walks).toBeLessThan(2);
  },
);

test('only the loss of its brain stops it', () => {
  const game = hub();
  const h = risen(game);
  h.phys.blood = 100;
  h.phys.cardiacArrest = true;
  live(game, 5);
  expect([isLiveZombie(h), h.state]).toEqual([true, 'zwalk']);
  h.phys.brainHit = true;
  live(game, 0.1);
  expect([isLiveZombie(h), h.state]).toEqual([false, 'dead']);
  expect(infect(h, true)).toBe(false);
});

test('with two broken thighs it crawls', () => {
  const game = hub();
  const h = risen(game);
  for (const bone of [LONG.FEMUR_L, LONG.FEMUR_R]) h.rag.fracture(bone, 0.5);
  addMind(game, { x: 9 }).h.stayPut = true;
  live(game, 8);
  expect(h.state).toBe('crawl');
});

test('nobody is bitten through a wall', () => {
  const game = hub([[0.6, 1.5, 0, 0.1, 3, 90]]);
  const h = risen(game);
  const { h: safe } = addMind(game, { x: 1.1 });
  safe.stayPut = true;
  live(game, 6);
  // Without a zombie record the left side is undefined, which is not null, so the test can't pass
  // on a body that never rose.
  expect(h.zombie?.victim === null).toBe(true);
  expect(safe.zInf).toBeUndefined();
});

test('bites are seen on the skin, also where a part lies under or beyond it', () => {
  const game = hub();
  const { h: bites } = addMind(game);
  const { h: bitten } = addMind(game, { z: 0.6 });
  live(game, 0.1);
  const { BODY, CHEST, CORE, HANDS, HEAD } = bitten.def;
  for (const part of [CHEST, CORE, HANDS[0][1]]) {
    // Coordinates lie in threes, x, y, z for each particle; only the head's height is changed.
    bites.rag.x[3 * HEAD + 1] = bitten.rag.x[3 * part + 1]; // bent down to it
    biteAt(bites, bitten, part, null, ZATK);
  }
  const offSkin = bitten.wounds.map(({ rp: [x, y, z] }) => {
    let nearest = Number.POSITIVE_INFINITY; // m, to a corner of the mesh
    for (let o = 0; o < BODY.pos.length; o += 3) {
      const [a, b, c] = BODY.pos.subarray(o, o + 3);
      // The distance to a corner is never less than that to the surface, so a small one proves
      // that the bite is on the skin.
      nearest = Math.min(nearest, Math.hypot(a - x, b - y, c - z));
    }
    return nearest;
  });
  // Must hold as well: Math.max of an empty list is -Infinity, which would pass the next check.
  expect(offSkin).toHaveLength(3);
  expect(Math.max(...offSkin)).toBeLessThan(0.02);
});

test('a bite in the neck opens a vein, and nobody is struck on the floor above', () => {
  const game = hub();
  const { h: bites } = addMind(game);
  const { h: bitten } = addMind(game, { x: 0.6 });
  live(game, 0.1);
  for (let n = 0; n < 4; n++) biteAt(bites, bitten, bitten.def.NECK, null, ZATK);
  expect(bitten.phys.injuries.some(({ type }) => type === 'vein')).toBe(true);
  const ahead = new Vector3(1, 0, 0);
  expect(frontOf(bites, ahead, 2, 0.8)).toBe(bitten);
  // Lifts all particles by 2.5 m and leaves x and z alone, so height alone explains why the person
  // just found is no longer hit.
  for (let o = 1; o < bitten.rag.x.length; o += 3) bitten.rag.x[o] += 2.5;
  expect(frontOf(bites, ahead, 2, 0.8)).toBeNull();
});
