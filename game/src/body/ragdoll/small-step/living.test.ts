/*
 * Plays whole scenes with people and animals under the small-step solver and judges what a player
 * would see: climbs, swims, rides, runs and deaths. Each test builds a small world, adds the one
 * it watches, lets some seconds pass through play or live, and reads states or heights at the end
 * or in a callback while time runs. Positions come from the body's flat array, three numbers per
 * particle, so 3 * i + 1 is a height. The solver switch and Math.random are shared by everything,
 * so both are set before each test and put back after it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { addCar, roadHub } from '../../../cars/trial';
import { randomizer } from '../../../core/random';
import { S } from '../../../core/settings';
import { addWild } from '../../animal/mind/trial';
import { Q } from '../../animal/quadruped/particles';
import { addAnimal } from '../../animal/trial';
import { addPerson, play, testHub } from '../../human/test-hub';
import { addMind, live, mindHub, standPlayer } from '../../mind/trial';
import { addGrips } from '../../motion/grips-trial';
import { quayWorld } from '../../motion/swimming/trial';
import { P } from '../../skeleton/particles';
import type { TrialBox } from '../trial';

// People and animals whose bodies move by small steps: what they do elsewhere, they do here.

beforeEach(() => {
  S.body.ragdollV2 = true;
  vi.spyOn(Math, 'random').mockImplementation(randomizer(5));
});

afterEach(() => {
  S.body.ragdollV2 = false;
  vi.restoreAllMocks();
});

test('who drops past the top of a wall catches it and climbs up', () => {
  // This constant takes the place of the seeded numbers from beforeEach, for this test alone.
  vi.spyOn(Math, 'random').mockReturnValue(0.5); // the reflex comes in time
  for (const top of [2.4, 3, 4]) {
    // A box is its centre, then its full sizes: for a top of 3 the centre lies at 1.5, so the wall
    // reaches from 0 to 3.
    const wall: TrialBox = [0, top / 2, 1.6, 8, top, 2.5]; // its face at z = 0.35
    const game = testHub([wall]);
    const h = addPerson(game, { y: top });
    const grips = addGrips(game);
    play(game, 6, () => grips.update(1 / 60));
    // Whoever merely hangs by the hands has the pelvis below the top.
    expect(h.pelvis.y).toBeGreaterThan(top);
  }
});

test('a swimmer climbs the ladder of a quay up to its top', () => {
  const game = mindHub(quayWorld());
  standPlayer(game, 0, 30, { x: 0, z: 40 });
  const { h, b } = addMind(game, { x: 0.5, z: 0.8, y: -3.3, heading: 1 });
  b.skill = h.phys.skill = 0.8;
  let chest = -9; // m over the quay
  live(game, 24, () => {
    chest = Math.max(chest, h.rag.x[3 * P.CHEST + 1]);
  });
  expect(chest).toBeGreaterThan(0.9);
});

test('a large animal swims to the edge of a pool and climbs out at the first try', () => {
  const game = mindHub();
  const { x0, x1, z0, z1, water, lip } = game.world.pool;
  const a = addWild(game, 'animal_l', { x: (x0 + x1) / 2, z: (z0 + z1) / 2, y: water });
  let tries = 0;
  let climbs = false;
  let back = 0; // m over the edge: it runs off, up and down
  live(game, 16, () => {
    // Counts beginnings, not steps: swimming, climbing, climbing, swimming, climbing makes two
    // tries.
    if (a.state === 'aclimb' && !climbs) tries++;
    climbs = a.state === 'aclimb';
    back = Math.max(back, a.rag.x[3 * Q.LUMBAR + 1] - lip);
  });
  expect(tries).toBe(1);
  expect(a.rag.wet).toBe(0);
  expect(back).toBeGreaterThan(0.7 * a.size.H);
});

test('a passenger does not sink into the seat', () => {
  const car = addCar(roadHub([]), 'sedan');
  const { h } = addMind(car.game, { x: 20 });
  h.sitInCar(car, car.seats[1]);
  live(car.game, 2);
  expect(h.state).toBe('sitchair');
  expect(h.rag.T[3 * P.HEAD + 1] - h.rag.x[3 * P.HEAD + 1]).toBeLessThan(0.015);
});

test('a runner lands on the feet, and they hold', () => {
  const game = testHub();
  const h = addPerson(game, {}, () => h.want.set(0, 0, 4.6));
  const { x } = h.rag;
  // A copy, since x itself changes with each step.
  const last = x.slice();
  let slid = 0; // m, both feet
  let steps = 0;
  play(game, 6, (t) => {
    if (t > 2) {
      if (h.loco.stepEvent >= 0) steps++;
      for (const [heel, toe] of [
        [3 * P.HEEL_L, 3 * P.TOE_L],
        [3 * P.HEEL_R, 3 * P.TOE_R],
      ]) {
        if (Math.min(x[heel + 1], x[toe + 1]) > 0.045) continue;
        // A foot that rolls moves one end while the other holds, so the lesser way counts: heel
        // 0.03 and toe 0.002 add 0.002.
        slid += Math.min(Math.abs(x[heel + 2] - last[heel + 2]), Math.abs(x[toe + 2] - last[toe + 2]));
      }
    }
    // Also during the run-up, or the first difference would span two seconds.
    last.set(x);
  });
  expect(h.state).toBe('calm');
  expect(slid / steps).toBeLessThan(0.14);
});

describe('who dies on the feet', () => {
  test('lies down, and does not stay on the knees', () => {
    let kneel = 0;
    for (let n = 0; n < 16; n++) {
      const game = testHub();
      const h = addPerson(game, { heading: n });
      play(game, 1 + 0.07 * n);
      h.phys.kill('trauma');
      play(game, 5);
      const { x } = h.rag;
      const way = (i: number) => Math.hypot(...[0, 1, 2].map((k) => x[3 * P.HEAD + k] - x[3 * i + k]));
      // Either sign is enough: a pelvis held up, or both ankles drawn in close to the head.
      if (h.pelvis.y > 0.22 || Math.max(way(P.ANK_L), way(P.ANK_R)) < 1.1) kneel++;
    }
    expect(kneel).toBeLessThan(2);
  });

  test.each(['animal_l', 'animal_s'] as const)('%s falls on its side', (kind) => {
    let upright = 0;
    for (let n = 0; n < 8; n++) {
      const game = testHub();
      const a = addAnimal(game, kind);
      play(game, 0.3 + 0.1 * n);
      a.phys.kill('trauma');
      play(game, 5);
      // Upright, both hips are about equally high; on either side, one lies above the other by
      // about the body's width.
      const roll = a.rag.x[3 * Q.HIP_L + 1] - a.rag.x[3 * Q.HIP_R + 1];
      if (Math.abs(roll) < a.size.w) upright++;
    }
    expect(upright).toBeLessThan(3);
  });
});
