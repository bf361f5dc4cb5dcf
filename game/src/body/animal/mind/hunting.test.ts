/*
 * Runs fierce animals in a small trial world and checks whom they go for and what they do on the
 * way. Each test sets hunger, fear, anger or the other's state by hand, then either steps the
 * whole game with `live` or calls `update` for a single frame. The callback given to `live`
 * watches as time passes, so a test can judge the course of a hunt and not just its end.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Game } from '../../../game';
import { addPerson } from '../../human/test-hub';
import { live, standPlayer } from '../../mind/trial';
import { throwBody } from '../../ragdoll/throw';
import { Zombie } from '../../zombie/record';
import { addFierce, addWild, wildHub } from './trial';

test('it stalks, runs, pounces, bites to death, eats its fill, and is content', () => {
  const game = wildHub();
  const a = addFierce(game, 'animal_l');
  const prey = addPerson(game, { z: 20 });
  const seen: string[] = [];
  const speeds = { far: 0, near: 0 };
  let away = 0;
  let pounced = 0; // m
  let meal = 0; // s
  let muzzle = 0; // m from the carcass
  live(game, 40, () => {
    if (a.state !== seen[seen.length - 1]) seen.push(a.state);
    const v = Math.hypot(a.loco.vel.x, a.loco.vel.z);
    if (a.state === 'hunt' && prey.alive) {
      // Only taken while it hunts, so at the first frame of the hold this still has the distance
      // from which it leapt; `||=` below keeps that first value. The prey stands straight ahead,
      // hence z alone.
      away = prey.pelvis.z - a.loco.root.z;
      const range = away > 14 ? 'far' : 'near';
      speeds[range] = Math.max(speeds[range], v);
    }
    if (a.state === 'maul') pounced ||= away;
    // Ends the hold at a set time, so that the meal doesn't depend on how fast the bites kill.
    if (a.state === 'maul' && a.hunt.holdT > 3 && prey.alive) prey.phys.kill('trauma');
    if (a.state !== 'eat' || a.loco.headDown < 1) return;
    meal += 1 / 60;
    const [x, , z] = a.rag.x.subarray(3 * a.def.MOUTH);
    // The first 2 s of the meal don't count, as the muzzle may still be on its way to the carcass.
    if (meal > 2) muzzle = Math.max(muzzle, Math.hypot(x - prey.pelvis.x, z - prey.pelvis.z));
  });
  expect(seen).toEqual(['hunt', 'maul', 'hunt', 'eat', 'calm']);
  // `engage` stalks at 0.45 of full speed, here 4.95 m/s. More than 7 m/s nearby shows that it
  // then broke into a run.
  expect(speeds.far).toBeCloseTo(0.45 * 11, 1);
  expect(speeds.near).toBeGreaterThan(7);
  expect(pounced).toBeGreaterThan(1.2);
  expect(pounced).toBeLessThan(1.7);
  expect(prey.wounds.length).toBeGreaterThan(4);
  expect(muzzle).toBeLessThan(0.45);
  expect(meal).toBeGreaterThan(11.5);
  expect(meal).toBeLessThan(16.5);
  expect(a.brain.hunger).toBeLessThan(0.3);
});

// People count at 0.85 of their distance, and prey must be nearer than 28 m: a person at 30 m
// counts as 25.5 and is hunted, an animal at 30 m is not. Its like means the same kind and fierce,
// so a tame one of the same kind is prey.
test('it hunts people first, others of another size or tame, and never the player, its like or the turned', () => {
  for (const { what, add, hunted } of [
    { what: 'the player', add: () => null, hunted: false },
    { what: 'its like', add: (g: Game) => addFierce(g, 'animal_s', { z: 5 }), hunted: false },
    { what: 'a tame one', add: (g: Game) => addWild(g, 'animal_s', { z: 5 }), hunted: true },
    { what: 'a large one', add: (g: Game) => addFierce(g, 'animal_l', { z: 5 }), hunted: true },
    { what: 'a person 30 m away', add: (g: Game) => addPerson(g, { z: 30 }), hunted: true },
    { what: 'an animal 30 m away', add: (g: Game) => addWild(g, 'animal_l', { z: 30 }), hunted: false },
    {
      what: 'one who has turned',
      add: (g: Game) => Object.assign(addPerson(g, { z: 5 }), { zombie: new Zombie(true) }),
      hunted: false,
    },
  ]) {
    const game = wildHub();
    standPlayer(game, 0, 2, { x: 0, z: 0 });
    const a = addFierce(game, 'animal_s');
    const other = add(game);
    // Just under the 0.75 from which `hunt` looks for prey; 0.8 below is over it.
    a.brain.hunger = 0.74;
    a.update(1 / 60);
    expect([what, a.hunt.target]).toEqual([what, null]);
    a.brain.hunger = 0.8;
    a.update(1 / 60);
    expect([what, a.hunt.target]).toEqual([what, hunted ? other : null]);
  }
});

test('who is thrown at it is not caught, but knocks it over', () => {
  const game = wildHub();
  const a = addFierce(game, 'animal_l');
  const thrown = addPerson(game, { z: 5 });
  thrown.setState('fallen');
  throwBody(thrown.rag, new Vector3(0, 1, -9));
  live(game, 1, () => expect(a.state).not.toBe('maul'));
  // The knock may also cost it its consciousness.
  expect(['fallen', 'unconscious']).toContain(a.state);
});

test('a small one snaps at who lies, and never pounces', () => {
  const game = wildHub();
  const a = addFierce(game, 'animal_s');
  const prey = addPerson(game, { z: 4 });
  prey.setState('fallen');
  // `worry` doesn't pounce on who lies, so the state must stay 'hunt' in each frame while the
  // snaps add wounds.
  live(game, 8, () => expect(a.state).toBe('hunt'));
  expect(prey.wounds.length).toBeGreaterThan(3);
});

test('it goes for who bites it, and a second shot drives it off', () => {
  const game = wildHub();
  standPlayer(game, 0, -12, { x: 0, z: 0 });
  const a = addFierce(game, 'animal_l');
  // Without hunger, only anger at the biter can start this hunt.
  a.brain.hunger = 0;
  const foe = addWild(game, 'animal_s', { z: 8 });
  a.brain.fear = 1;
  a.brain.onHit(foe.loco.root, false, foe);
  expect(a.brain.fear).toBe(0.6);
  a.update(1 / 60);
  expect(a.state).toBe('hunt');
  // Now hunger alone would keep it hunting. Fear must pass 1.2, with anger under 0.8, before
  // `hunt` gives way to flight.
  a.brain.anger = 0;
  a.brain.hunger = 1;
  a.brain.onHit(game.player.position);
  a.update(1 / 60);
  a.brain.onHit(new Vector3().copy(game.player.position));
  a.update(1 / 60);
  expect(a.state).toBe('flee');
});
