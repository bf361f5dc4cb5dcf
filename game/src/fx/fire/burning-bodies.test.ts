/*
 * Checks how fire passes between bodies, climbs from the ground and feeds flames, in a small game
 * made for fire tests. Bodies are read particle by particle: `fuel` and `heat` hold one number for
 * each, `rag.x` three, so particle i has its height at 3 * i + 1. Most limits are loose bounds,
 * not exact values.
 */
import { describe, expect, test, vi } from 'vitest';
import type { Human } from '../../body/human/human';
import { addPerson, play } from '../../body/human/test-hub';
import { S } from '../../core/settings';
import type { Doors } from '../../doors/doors';
import type { Game } from '../../game';
import { burn, fireHub } from './trial';

function ignite(h: Human, seconds: number): void {
  for (let i = 0; i < h.fuel.length; i++) if (!h.rag.attached[i]) h.ignite(i, seconds);
  h.tickBurn(0.001); // counts what burns
}

/** Both stand with that much air between them, on a map with a door. */
function pair(gap: number) {
  const game: Game = fireHub();
  const touchFire = vi.fn(() => false);
  // The list must not be empty for there to be a door, and the spy only records that fire has
  // asked for it; its `false` is the answer each time.
  game.doors = { list: [{}], touchFire } as unknown as Doors;
  const lit = addPerson(game);
  const other = addPerson(game, { x: 0.42 + gap });
  ignite(lit, 5);
  return { game, lit, other, touchFire };
}

describe('fire', () => {
  // The last case differs from the first in `invuln` alone, so distance cannot be what keeps that
  // body from burning. The door is asked in all three, since the first body burns in each.
  test.each([
    { gap: 0, catches: true },
    { gap: 1, catches: false },
    { gap: 0, invuln: true, catches: false },
  ])('passes to somebody $gap m away: $catches', ({ gap, invuln = false, catches }) => {
    const { game, other, touchFire } = pair(gap);
    other.invuln = invuln;
    burn(game, 3);
    expect(other.fuel.some((fuel) => fuel > 0)).toBe(catches);
    expect(Math.max(...other.marks.heat) > 0).toBe(catches);
    expect(touchFire).toHaveBeenCalled();
  });

  test('that is about to go out passes to nobody', () => {
    const { game, lit, other, touchFire } = pair(0);
    // Overwrites the 5 s just given, after `ignite` has counted the burning parts. So the body
    // still counts as alight but has little left.
    lit.fuel.fill(0.25);
    burn(game, 3);
    expect(Math.max(...other.fuel)).toBe(0);
    expect(touchFire).not.toHaveBeenCalled();
  });
});

test('who stands in a fire burns from the feet, and is heated up to the hips', () => {
  const game = fireHub();
  const h = addPerson(game);
  game.fire.addPatch(0, 0, 0, 0, 1, 0, 30);
  burn(game, 3);
  const { x } = h.rag;
  // Keeps the heights of burning particles and drops the rest. Heights are taken after the 3 s,
  // where the body then is.
  const alight = [...h.fuel].flatMap((fuel, i) => (fuel > 0 ? [x[3 * i + 1]] : []));
  const heated = [...h.marks.heat].flatMap((heat, i) => (heat > 0 ? [x[3 * i + 1]] : []));
  expect(alight.length).toBeGreaterThan(3);
  expect(Math.max(...alight)).toBeLessThan(0.35);
  expect(Math.max(...heated)).toBeGreaterThan(0.45);
  expect(Math.max(...heated)).toBeLessThan(0.9);
});

test('the flames go along with who runs', () => {
  const game = fireHub();
  const h = addPerson(game);
  ignite(h, 5);
  // Sets the previous position back by one step's way at 4 m/s, along x only; at 100 steps a
  // second that would be 0.04 m.
  for (let o = 0; o < h.rag.x.length; o += 3) h.rag.px[o] = h.rag.x[o] - 4 / S.sim.physicsHz;
  burn(game, 0.1);
  const { n, vel } = game.fire.flames;
  expect(n).toBeGreaterThan(20);
  for (let i = 0; i < n; i++) expect(vel[3 * i]).toBeGreaterThan(2);
});

test('ten people burn at once, and each is seen to', () => {
  const game = fireHub();
  // They stand 3 m apart, from -15 to 12, and flames are counted within 1 m of each, so none
  // counts for two.
  const people = Array.from({ length: 10 }, (_, n) => addPerson(game, { x: 3 * n - 15 }));
  for (const h of people) ignite(h, 4);
  play(game, 1, () => game.fire.update(1 / 60, game.creatures));
  const { pos, n } = game.fire.flames;
  const near = people.map((h) => {
    let count = 0;
    for (let i = 0; i < n; i++) if (Math.abs(pos[3 * i] - h.rag.x[0]) < 1) count++;
    return count;
  });
  // The least served person decides: ten times more than 60 flames, yet fewer than 1500 in all.
  expect(Math.min(...near)).toBeGreaterThan(60);
  expect(n).toBeLessThan(1500); // there is room for a fire on the ground
  expect(game.fire.smoke.n).toBeGreaterThan(50);
});
