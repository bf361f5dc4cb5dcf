/*
 * Steps a trial game by hand and follows fuel on the water: poured or risen from below, spread,
 * lit, burnt out. The oil's totals and lights are worked out in its `update`, so a test pours
 * first, runs some seconds and then reads them. Cell counts look at the first pool, where the
 * poured fuel is expected.
 */
import { expect, test } from 'vitest';
import { addMind, mindHub } from '../../body/mind/trial';
import type { Game } from '../../game';
import type { Oil } from './oil';

/**
 * Whole steps of 1/60 s, oil before fire: 0.1 s makes 6 of them.
 */
function run({ oil, fire, creatures }: Game, seconds: number): void {
  for (let n = Math.round(60 * seconds); n > 0; n--) {
    oil.update(1 / 60, creatures);
    fire.update(1 / 60, []);
  }
}

const cells = ({ list }: Oil, pick: 'a' | 'b', over: number): number =>
  list[0][pick].filter((v) => v > over).length;

/** Cells that are drawn: with some fuel, and not faded yet. */
function seen({ list }: Oil): number {
  const { data } = list[0].texture.image;
  let n = 0;
  // Four numbers a cell. Without picture data the count stays 0.
  for (let o = 0; data && o < data.length; o += 4) if (data[o] > 10 && data[o + 3] > 10) n++;
  return n;
}

test('cells of 12 cm, at most 96 a side', () => {
  expect(mindHub().oil.list.map(({ nx, nz }) => [nx, nz])).toEqual([
    [50, 42],
    [96, 50],
  ]);
  expect(mindHub([]).oil.list.map(({ nx, nz }) => [nx, nz])).toEqual([[9, 9]]);
});

test('a film spreads, fades after 25 s and is gone after a minute; less than a drop is never seen', () => {
  const game = mindHub();
  const { oil } = game;
  oil.add(-5, 9.5, 0.001);
  run(game, 0.1);
  expect([oil.total, oil.list[0].film.visible, oil.ignite(-5, 9.5)]).toEqual([0, false, false]);
  oil.add(-5, 9.5, 0.3);
  run(game, 0.1);
  // Taken after 6 steps, as the measure that the spread film must double.
  const small = cells(oil, 'a', 1e-4);
  run(game, 20);
  expect(cells(oil, 'a', 1e-4)).toBeGreaterThan(2 * small);
  expect(seen(oil)).toBeGreaterThan(small);
  expect(oil.total).toBeGreaterThan(0.2);
  run(game, 15);
  expect(oil.total).toBeLessThan(0.05);
  expect(seen(oil)).toBeLessThan(5);
  run(game, 25);
  expect([oil.total, oil.list[0].film.visible]).toEqual([0, false]);
});

test('what is let go under water rises along the walls and joins the film', () => {
  const game = mindHub();
  for (let n = 0; n < 20; n++) game.oil.emit(-8.3, -1.5, 9, -3, 0, 0, 0.01);
  run(game, 0.5);
  const { blobs } = game.oil.list[0];
  expect(blobs.n).toBe(20);
  // `pos` holds x, y, z of each blob, so 20 blobs fill 60 entries and every third is an x. They
  // start at -8.3 heading for lower x, yet none may end up beyond -7.98.
  expect(Math.min(...blobs.pos.subarray(0, 60).filter((_, o) => o % 3 === 0))).toBeCloseTo(-7.98);
  run(game, 8);
  expect(blobs.n).toBe(0);
  // 20 blobs of 0.01 l make 0.2 l; one digit allows 0.05 l of loss.
  expect(game.oil.total).toBeCloseTo(0.2, 1);
});

test('fire runs through the fuel, burns it away, and lights who floats in it', () => {
  const game = mindHub();
  const { oil, fire } = game;
  const { h } = addMind(game, { x: -5, z: 9.5, y: -1.5 });
  oil.add(-5, 9.5, 1.5, 0.7);
  expect(oil.ignite(-4.5, 9.5, 0.1)).toBe(true);
  run(game, 0.1);
  const lit = cells(oil, 'b', 0);
  run(game, 2.5);
  expect(cells(oil, 'b', 0)).toBeGreaterThan(3 * lit);
  expect(oil.lightPts).toHaveLength(1);
  expect(fire.flames.n).toBeGreaterThan(5);
  expect(h.fuel.some((f) => f > 0)).toBe(true);
  run(game, 40);
  expect([oil.burnTotal, oil.lightPts.length]).toEqual([0, 0]);
});
