/*
 * Checks people whom injury, fire or handcuffs steer instead of plain fear. Most cases run whole
 * seconds of the game and look at the state and place a person ends in; two ask a single function
 * directly, for the way to water and for one blind step. Where chance would decide, `Math.random`
 * is fixed at 0.5 and restored before the checks.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import type { Game } from '../../game';
import type { TrialBox } from '../ragdoll/trial';
import { waterTarget } from './seek-water';
import { addMind, live, type Minded, mindHub } from './trial';

const WALL: TrialBox = [0, 1.25, 3, 5, 2.5, 0.3];

describe('on fire', () => {
  const pool = { x0: -3, x1: 3, z0: 6, z1: 12, lip: 0.04, water: -0.12, floor: -2.35 };
  const burn =
    ({ h }: Minded) =>
    () => {
      h.burning = 3;
    };

  test('a person runs about, drops and rolls', () => {
    const game = mindHub([]);
    const who = addMind(game);
    const states = new Set<string>();
    live(game, 7, () => {
      burn(who)();
      states.add(who.h.state);
    });
    // A set keeps the order in which states first appeared; whatever follows the roll doesn't
    // matter.
    expect([...states].slice(0, 4)).toEqual(['calm', 'burning', 'fallen', 'roll']);
  });

  test('it runs to water that is near and jumps in', () => {
    const game = mindHub([]);
    game.world.pool = pool;
    game.world.pools = [pool];
    const who = addMind(game);
    let out = false; // fell on dry land
    live(game, 4, () => {
      burn(who)();
      // The way in is at z 5.55 and a dive starts within 0.9 m of it, from 4.65 on. Whoever is
      // down before 4.5 has therefore dropped on the way.
      if (who.h.state === 'fallen' && who.h.loco.root.z < 4.5) out = true;
    });
    expect(out).toBe(false);
    expect(who.h.pelvis.z).toBeGreaterThan(6);
  });

  test('water behind a wall is known only from near', () => {
    const reached = (z: number, ...boxes: TrialBox[]) => {
      const game = mindHub(boxes);
      game.world.pools = [pool];
      return waterTarget(addMind(game, { z }).h, new Vector3(0, 0, z));
    };
    // The edge is at z 6, so 12 m is near enough in the open but not behind the wall, where 8 m
    // is. From 26 m water isn't found even in the open.
    expect(reached(-6)).toMatchObject({ d: 12, ez: 5.55, iz: 6.9 });
    expect(reached(-6, WALL)).toBeNull();
    expect(reached(-2, WALL)).not.toBeNull();
    expect(reached(-20)).toBeNull();
    expect(reached(8)).toBeNull(); // over it already
  });
});

describe('without eyes', () => {
  const blinded = (game: Game, z: number): Minded => {
    const who = addMind(game, { z });
    who.h.phys.eyeL = who.h.phys.eyeR = 0;
    return who;
  };

  test('a calm person finds the wall beside it and sits down there', () => {
    const game = mindHub([WALL]);
    const { h } = blinded(game, 0.5);
    vi.spyOn(Math, 'random').mockReturnValue(0.5); // doesn't trip on its way
    live(game, 22);
    vi.restoreAllMocks();
    expect(h.state).toBe('sitwall');
    // With 0 digits this allows half a metre either way.
    expect(h.pelvis.z).toBeCloseTo(2.6, 0);
  });

  test('a frightened one stops at what its hand meets', () => {
    const game = mindHub([WALL]);
    const { h, b } = blinded(game, 0);
    b.threat.set(0, 0, -5);
    b.knowsThreat = true;
    let nearest = 3;
    const at = new Vector3();
    live(game, 12, () => {
      // Keeps it scared, at 0.5 + 0.6 * 0.6 = 0.86 m/s at most. A hand that meets a wall trips
      // only somebody faster than 1 m/s, so it stops instead.
      b.fear = 0.9;
      const { x, z } = h.loco.root;
      nearest = Math.min(nearest, game.world.nearestWall(x, 1, z, 3, 1, at, at));
    });
    expect(nearest).toBeGreaterThan(0.15);
  });

  test('it trips over a body that lies in its way', () => {
    const game = mindHub([]);
    const { h, b } = blinded(game, 0);
    const fallen = addMind(game, { z: 0.4 }).h;
    fallen.loco.mode = 'hold';
    h.loco.vel.z = 0.7;
    b.fear = 0.9;
    b.threat.set(0, 0, -5);
    vi.spyOn(Math, 'random').mockReturnValue(0.5);
    // The body is 0.4 m ahead, within the 0.5 m that the shins feel, and not in mode `stand`, so
    // the hand misses it. At 0.7 m/s, over the limit of 0.45, the chance to trip is 0.65, and the
    // fixed 0.5 falls under it.
    b._blind(0.01, h.loco.root, 4);
    vi.restoreAllMocks();
    expect(b.fallAcc).toBe(1);
  });
});

test('a weak person sits down against the wall', () => {
  const game = mindHub([WALL]);
  const { h } = addMind(game);
  h.phys.blood *= 0.66;
  vi.spyOn(Math, 'random').mockReturnValue(0.5); // doesn't trip on its way
  live(game, 7);
  vi.restoreAllMocks();
  expect([h.state, h.loco.mode]).toEqual(['sitwall', 'sit']);
  expect(Math.cos(h.loco.heading)).toBeLessThan(-0.9); // its back to it
});

// `slump` accepts walls from 0.8 m, while a person who looks for a seat unprompted wants 1 m and
// would pass this one by.
test('a person whom the map seats at a wall of 0.9 m sits down there', () => {
  const game = mindHub([[0, 0.45, 1.2, 4, 0.9, 0.3]]);
  const { h } = addMind(game);
  h.setState('slump');
  live(game, 5);
  expect(h.state).toBe('sitwall');
});

test('in handcuffs people kneel, and keep lying when they lie; freed, they get up without a fall', () => {
  const game = mindHub([]);
  const [stands, lies] = [addMind(game), addMind(game, { x: 3 })];
  lies.h.setState('fallen');
  stands.h.cuffing = new Vector3(0, 0, 1);
  live(game, 1.5);
  expect(stands.h.state).toBe('calm');
  expect(Math.cos(stands.h.loco.heading)).toBeLessThan(-0.9); // its back to who cuffs it
  // Only who is still up is made to kneel; `fallen` is among the states that `cuffed` leaves
  // alone.
  stands.h.cuffed = lies.h.cuffed = true;
  live(game, 2);
  expect([stands.h.state, lies.h.state]).toEqual(['cuffkneel', 'fallen']);
  stands.h.cuffed = stands.h.cuffing = undefined;
  live(game, 6, () => expect(stands.h.state).not.toBe('fallen'));
  expect(stands.h.state).toBe('calm');
});
