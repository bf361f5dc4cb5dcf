/*
 * Runs the particle pool without a renderer: particles are spawned, update moves them by chosen
 * time steps, and the results are read from the pool's own arrays and geometry attributes. Each
 * test builds a fresh pool of four slots in its own scene. Rotation and spin are random, so the
 * checks keep to heights, velocities, counts and opacity.
 */
import { Scene } from 'three';
import { expect, test } from 'vitest';
import { type SpriteKind, type SpriteOptions, Sprites } from './sprites';

const pool = (kind: SpriteKind = 'smoke', options?: SpriteOptions) =>
  new Sprites(new Scene(), 4, kind, options);

/** One particle that rests at height y. */
const puff = (sprites: Sprites, y = 1, life = 1, vy = 0) => sprites.spawn(0, y, 0, 0, vy, 0, 0.1, 0, life, 1);

// Life 0 ends in the first update, life 0.5 in the second at age 0.6. Removal reorders the slots,
// hence the sort.
test('the last one alive takes the slot of one that ends', () => {
  const sprites = pool();
  for (const [y, life] of [
    [1, 0],
    [2, 0.5],
    [3, 2],
    [4, 2],
  ]) {
    puff(sprites, y, life);
  }
  sprites.update(0.1);
  expect([sprites.n, sprites.geo.instanceCount]).toEqual([3, 3]);
  sprites.update(0.5);
  const heights = Array.from({ length: sprites.n }, (_, i) => sprites.pos[3 * i + 1]);
  expect(heights.sort()).toEqual([3, 4]);
  for (let n = 0; n < 9; n++) puff(sprites);
  expect(sprites.n).toBe(4);
});

test.each([
  { floor: undefined, lowest: 0.02 },
  { floor: Number.NEGATIVE_INFINITY, lowest: -2 },
])('falling onto the floor $floor', ({ floor, lowest }) => {
  const sprites = pool('mist', { floor });
  puff(sprites, 0.1, 9, -30);
  sprites.update(0.1);
  expect(sprites.pos[1]).toBeCloseTo(floor === undefined ? lowest : 0.1 - 3 * Math.exp(-0.11), 4);
  expect(Math.sign(sprites.vel[1])).toBe(floor === undefined ? 1 : -1);
});

test('what burns on water below the floor is not lifted onto it', () => {
  const sprites = pool('flame');
  // Drag leaves 0.5 * exp(-0.22) = 0.40 m/s, so 0.1 s lifts it by 0.04 m.
  puff(sprites, -1.7, 9, 0.5);
  sprites.update(0.1);
  expect(sprites.pos[1]).toBeCloseTo(-1.66, 2);
});

test.each([
  { kind: 'flame', at: 0.125, opacity: 0.69 },
  { kind: 'smoke', at: 0.2, opacity: 0.44 },
  { kind: 'mist', at: 0.1, opacity: 0.49 },
] as const)('$kind is densest early', ({ kind, at, opacity }) => {
  const sprites = pool(kind);
  puff(sprites);
  sprites.update(at);
  expect(sprites.geo.getAttribute('aC').getW(0)).toBeCloseTo(opacity, 2);
});
