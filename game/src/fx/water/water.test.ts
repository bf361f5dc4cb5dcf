/*
 * Drives the water effects from outside, through the calls that splash, bleed, bubble or explode,
 * and then looks at counts, wave slots, instance matrices and uniforms. Each test builds its own
 * water in a world made from null and lets time pass in frames of 1/60 s. What starts by chance is
 * checked by counts and limits rather than by exact places. The uniforms in WATER_U belong to the
 * module, so they outlive a single test.
 */
import { Matrix4, PerspectiveCamera } from 'three';
import { expect, test, vi } from 'vitest';
import { HNY, HNZ, WATER_U } from '../../world/water/underwater';
import { World } from '../../world/world';
import { MAXBUB } from './bubbles';
import { MAXCLOUD } from './clouds';
import { MAXDROP } from './drops';
import type { Swarm } from './swarm';
import { Water } from './water';

const camera = new PerspectiveCamera();

function pool(): Water {
  return new Water(new World(null));
}

/**
 * Rounded to whole frames: 0.2 s are 12 updates, and 1/60 s is exactly one.
 */
function run(water: Water, seconds: number): void {
  for (let n = Math.round(60 * seconds); n > 0; n--) water.update(1 / 60, camera);
}

/** Where the i-th of them is seen; nowhere without a size. */
function drawnAt(mesh: Swarm, i: number): number[] | null {
  // Elements 12 to 14 are the translation. A matrix scaled to nothing has determinant 0 and gives
  // null.
  const m = new Matrix4();
  mesh.getMatrixAt(i, m);
  return m.determinant() > 0 ? m.elements.slice(12, 15) : null;
}

test('small rings never take a big wave, and the oldest of a kind makes room', () => {
  const water = pool();
  water.wave(1, 1, 9, 2);
  // One more than the 20 slots of small rings: the last, n = 20, replaces the first in slot 0 and
  // leaves the big wave in slot 20 alone.
  for (let n = 0; n < 21; n++) water.ripple(n, 0, 3);
  const { slots } = water.waves;
  expect(slots[20].toArray()).toEqual([1, 1, 2, 6]); // begins in 2 s
  expect(slots[0].toArray()).toEqual([20, 0, 0, 1.5]);
  // The fourth of these takes over slot 20, where the first big wave stood.
  for (let n = 0; n < 4; n++) water.wave(n, 5, 1);
  expect(slots[20].toArray()).toEqual([3, 5, 0, 1.6]);
});

test('spray falls back and rings the water, a bubble rises and bursts, and nothing moves while time stands', () => {
  const water = pool();
  const ring = vi.spyOn(water, 'ripple');
  water.splash(-5, 9, 40, 4);
  water.bubbles(-5, -1, 9, 5, 0.01);
  run(water, 0.2);
  expect([water.drops.n, water.bubs.n]).toEqual([40, 5]);
  for (const { mesh, pos, n } of [water.drops, water.bubs]) {
    expect(mesh.count).toBe(n);
    // The last slot shows whether the matrices were written after the moves. Both sides are 32-bit
    // floats, so they must match exactly.
    expect(drawnAt(mesh, n - 1)).toEqual([...pos.slice(3 * n - 3, 3 * n)]);
  }
  const before = [...water.drops.pos];
  water.update(0, camera);
  expect([...water.drops.pos]).toEqual(before);
  // Long enough for the slowest bubble: with a radius of 0.004 m it rises at least 0.28 m/s, or
  // 1.68 m in 6 s.
  run(water, 6);
  expect([water.drops.n, water.bubs.n]).toEqual([0, 0]);
  expect(ring.mock.calls.length).toBeGreaterThan(2);
});

test('full pools take no more, and clouds make room for new ones of their kind', () => {
  const water = pool();
  water.spit(-5, 1, 9, 1, 0, 0, 9999, 2);
  water.bubbles(-5, -1, 9, 9999);
  // Spaced so that none feeds another: a new cloud of 1 ml has r = 0.042 and reaches 0.074 m,
  // while the nearest at the same depth, three further on, is 0.09 + 0.06 = 0.15 m away.
  for (let n = 0; n < MAXCLOUD; n++) water.blood(-8 + 0.03 * n, -1 - 0.5 * (n % 3), 7 + 0.02 * n, 1);
  // Strength 1 makes two clouds. There is no silt yet to make room, so the two oldest of blood go.
  water.silt(-4, -2, 9, 1);
  expect([water.drops.n, water.bubs.n, water.clouds.list.length]).toEqual([MAXDROP, MAXBUB, MAXCLOUD]);
  expect(water.clouds.list.filter((c) => c.silt)).toHaveLength(2);
  water.clear();
  expect([water.drops.n, water.bubs.n, water.clouds.list.length]).toEqual([0, 0, 0]);
});

test('a wound that bleeds on the spot fills one cloud for 0.6 s, a swimmer leaves a trail', () => {
  const [still, swimmer] = [pool(), pool()];
  // One second of bleeding: the first cloud takes about 36 ml in its 0.6 s, the second the rest.
  // The swimmer moves 0.05 m a frame and soon leaves each cloud's reach.
  for (let n = 0; n < 60; n++) {
    still.blood(-5, -1, 9, 1);
    swimmer.blood(-7 + 0.05 * n, -1, 9, 1);
    run(still, 1 / 60);
    run(swimmer, 1 / 60);
  }
  expect(still.clouds.list).toHaveLength(2);
  expect(still.clouds.list[0].vol).toBeGreaterThan(30);
  expect(still.clouds.mesh.geometry.getAttribute('aLook').getX(0)).toBeGreaterThan(0.2); // dense enough to see
  expect(swimmer.clouds.list.length).toBeGreaterThan(10);
});

// An undefined entry isn't checked, and a column of -1 means that none rises. Wave strengths need
// only agree to within 0.5.
test.each([
  { what: '0.25 kg 1 m deep', y: -1.12, drops: 239 + 164, column: 3.9, waves: [3.5, 2.4, 1.7] },
  { what: 'the same too deep for a column', y: -3, drops: undefined, column: -1, waves: undefined },
  { what: 'close above the water', y: 0.3, drops: undefined, column: -1, waves: [2.4, 1.7] },
  { what: 'too high above it', y: 1.1, drops: 0, column: -1, waves: [] },
])('an explosion: $what', ({ y, drops, column, waves }) => {
  const water = pool();
  const wave = vi.spyOn(water, 'wave');
  water.blast(-5, y, 9.5, 0.25);
  const { blasts } = water;
  if (drops !== undefined) expect(water.drops.n).toBe(drops);
  if (waves) expect(wave.mock.calls.map(([, , s]) => s)).toEqual(waves.map((s) => expect.closeTo(s, 0)));
  expect(blasts.colT < 0 ? -1 : blasts.colH).toBeCloseTo(column, 1);
  run(water, 13);
  expect([blasts.domeT, blasts.colT, blasts.foamT, water.drops.n, blasts.mist.n]).toEqual([-1, -1, -1, 0, 0]);
});

test('two flooding vehicles are shown with a water level of their own', () => {
  const water = pool();
  // The level also marks the hull's table, filled with ten times its value, so the bytes tell
  // whose table was copied.
  const flooded = (level: number, cabAir = true) => ({
    hull: { data: new Uint8Array(HNZ * HNY).fill(level * 10), z0: -2, z1: 2, y0: 0, y1: 1.4 },
    inv: new Matrix4().makeTranslation(level, 0, 0),
    cabAir,
    cabWY: level,
    cabWet: true,
    aboard: [],
    cabinWaterY: () => null,
    floorAt: (_x: number, _z: number, _y: number, g: number) => g,
  });
  // The second has no cabAir and is passed over; the fourth finds both slots taken. That leaves
  // levels 1 and 3.
  water.world.cars = [flooded(1), flooded(2, false), flooded(3), flooded(4)];
  run(water, 1 / 60);
  const { uCabA, uCabZ, uCabT } = WATER_U;
  expect(uCabA.value.map((a) => a.x)).toEqual([1, 3]);
  expect([uCabT.value.image.data?.[0], uCabT.value.image.data?.[HNZ * HNY]]).toEqual([10, 30]);
  // Without vehicles only z in uCabZ is cleared, which is what switches a slot off.
  water.world.cars = null;
  run(water, 1 / 60);
  expect(uCabZ.value.map((z) => z.z)).toEqual([0, 0]);
});
