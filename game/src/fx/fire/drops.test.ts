/*
 * Burning drops are thrown into a small scene, stepped through frames, and traced to where their
 * fuel ends: a body, floor or wall, a pool, or nowhere once it is burnt out. Each test builds its
 * scene before it throws, because a drop meets nothing until burn steps it. Results come from
 * spies or from what the fire still holds.
 */
import { expect, test, vi } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import { P } from '../../body/skeleton/particles';
import type { Game } from '../../game';
import type { Oil } from '../oil/oil';
import { burn, fireHub } from './trial';

/** A thousandth of a second apart, so that a step ends anywhere. */
function throwDrops({ fire }: Game, height: number, count = 20): void {
  for (let n = 0; n < count; n++) fire.fuelDrop(0, height, 0.017 * n, 0, 1, 17, 0.35);
}

// At 20 frames a second a drop covers 17 / 20 = 0.85 m in a step, so looking only at where steps
// end would miss a shin.
test.each([
  { fps: 60, height: 1.2 },
  { fps: 20, height: 1.2 },
  { fps: 20, height: 0.4 }, // a shin, thinner than a step is long
])('all drops that cross somebody light them, at $fps frames a second and $height m', ({ fps, height }) => {
  const game = fireHub();
  const h = addPerson(game, { x: height < 1 ? -0.1 : 0, z: 2 });
  const ignite = vi.spyOn(h, 'ignite');
  throwDrops(game, height);
  burn(game, 0.3, fps);
  expect(ignite).toHaveBeenCalledTimes(20);
  expect(h.fuel.some((fuel, i) => fuel > 0 && h.rag.attached[i])).toBe(false);
});

test.each([
  { who: 'behind a wall', wall: 1, invuln: false },
  { who: 'whom nothing harms', wall: 9, invuln: true },
])('nobody $who is scorched', ({ wall, invuln }) => {
  // The near wall cuts the search for bodies short at z = 0.95; the far one leaves the way open,
  // so that only invuln protects.
  const game = fireHub([[0, 1.5, wall, 3, 3, 0.1]]);
  const h = addPerson(game, { z: 2 });
  h.invuln = invuln;
  throwDrops(game, 1.2);
  game.fire.addPatch(0, 0, 2, 0, 1, 0, 3, { r: invuln ? 0.6 : 0.01 });
  burn(game, 1, 20);
  expect([h.burning, Math.max(...h.fuel), Math.max(...h.marks.heat)]).toEqual([0, 0, 0]);
});

// The wall's face is at z = 2.5. The order counts: 0.7 is spilled at the foot before 0.3 is put on
// the wall.
test('on a wall most fuel runs down to its foot, on the floor all stays', () => {
  const game = fireHub([[0, 1, 3, 4, 2, 1]]);
  const poured = vi.spyOn(game.fire, 'addPatch');
  game.fire.fuelDrop(0, 1.9, 2, 0, 0, 17, 1);
  game.fire.fuelDrop(0, 0.5, -2, 0, -5, 0, 1);
  burn(game, 0.1);
  const landed = poured.mock.calls.map(([, y, z, , ny, , fuel]) => [y > 1, z < 2.5, ny, fuel]);
  expect(landed).toEqual([
    [false, true, 1, 0.7],
    [true, true, 0, 0.3],
    [false, true, 1, 1],
  ]);
});

// From 90 m it cannot land first: 3 s of falling take it about 45 m at most.
test('what flies for 3 s has burnt out', () => {
  const game = fireHub();
  game.fire.fuelDrop(0, 90, 0, 0, 0, 0, 1);
  burn(game, 2.9);
  expect(game.fire.dn).toBe(1);
  burn(game, 0.2);
  expect([game.fire.dn, game.fire.patches.length]).toEqual([0, 0]);
});

test('a pool carries the fuel away, as a burning film or as a blob that rises', () => {
  const game = fireHub();
  game.world.pool = game.world.pools[0] = { x0: -2, x1: 2, z0: -2, z1: 2, lip: 0, water: -0.12, floor: -2 };
  const heard: string[] = [];
  const told = (name: string) => () => Boolean(heard.push(name));
  game.oil = {
    add: told('add'),
    ignite: told('ignite'),
    emit: told('emit'),
    lightPts: [],
  } as unknown as Oil;
  // Starts above the water at -0.12 and crosses it; the next drop starts below, at -1.
  game.fire.fuelDrop(0, 0.1, 0, 0, -9, 0, 1);
  burn(game, 0.1);
  expect(heard).toEqual(['add', 'ignite']);
  game.fire.fuelDrop(0, -1, 0, 0, -9, 0, 1);
  burn(game, 0.1);
  expect(heard.slice(2)).toEqual(['emit']);
  expect([game.fire.dn, game.fire.patches.length]).toEqual([0, 0]);
});

// The wall's foot stands in the pool, so only the 0.3 left on its face makes a patch.
test('no fire burns under water at the foot of a wall', () => {
  const game = fireHub([
    [0, -2.5, 0, 4, 1, 4],
    [0, 1, 2, 4, 2, 1],
  ]);
  game.world.pool = game.world.pools[0] = { x0: -2, x1: 2, z0: -2, z1: 2, lip: 0, water: -0.12, floor: -2 };
  game.fire.fuelDrop(0, 1, 1, 0, 0, 17, 1);
  burn(game, 0.1);
  expect(game.fire.patches).toMatchObject([{ y: expect.closeTo(1, 1) }]);
});

// The upward 0.15 m/s roughly cancels the 4 mm that it falls over the 0.5 m.
test('a hit on the middle of the thigh burns hip or knee', () => {
  const game = fireHub();
  const h = addPerson(game, { z: 2 });
  const o = 3 * P.KNEE_L;
  const hip = 3 * P.HIP_L;
  const at = (k: number) => 0.45 * h.rag.x[o + k] + 0.55 * h.rag.x[hip + k];
  game.fire.fuelDrop(at(0), at(1), at(2) - 0.5, 0, 0.15, 17, 1);
  burn(game, 0.1);
  expect(h.fuel[P.HIP_L] + h.fuel[P.KNEE_L]).toBeGreaterThan(3);
});
