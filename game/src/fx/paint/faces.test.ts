/*
 * Checks how the world's faces are found and how they share the page table, on small worlds built
 * for each case. No renderer is passed, so the constructor stops after cutting the faces, and
 * painting a mark can still be tried without drawing. What the world holds has to be in place
 * before the surface is made, since its faces are laid out then.
 */
import { expect, test, vi } from 'vitest';
import { type TrialBox, trialWorld } from '../../body/ragdoll/trial';
import { emptyCourse, type Pool } from '../../world/course';
import { World } from '../../world/world';
import { BloodSurface } from './blood-surface';
import { BR } from './brushes';

const CRATE: TrialBox = [4, 0.5, 0, 1, 1, 1]; // its top at y = 1, its sides at x = 3.5 and 4.5, z = ±0.5
/**
 * Face 0 is the floor; the crate's six follow as +y -y +z -z +x -x, so +z is 1 + 2 = 3 and -x is 1
 * + 5 = 6.
 */
const [FLOOR, TOP, FRONT, LEFT] = [0, 1, 3, 6];

// The pairs close in on the limits: 3 cm off the face still counts and 5 cm does not, 1 cm past an
// edge counts and 2 cm does not. Equal parts of a normal settle ties: y wins over x, z over x.
test.each([
  { what: 'a foot on the floor', p: [0, 0.03, 0], n: [0, 1, 0], face: FLOOR },
  { what: 'a foot above it', p: [0, 0.05, 0], n: [0, 1, 0], face: -1 },
  { what: 'the floor from below', p: [0, 0, 0], n: [0, -1, 0], face: -1 },
  { what: 'the hole of the pool', p: [-4, 0, 0], n: [0, 1, 0], face: -1 },
  { what: 'the top of the crate', p: [4, 1.01, 0], n: [0.6, 0.6, 0], face: TOP },
  { what: 'a touch beyond its edge', p: [4.51, 1, 0], n: [0, 1, 0], face: TOP },
  { what: 'well beyond its edge', p: [4.52, 1, 0], n: [0, 1, 0], face: -1 },
  { what: 'its front', p: [4, 0.5, 0.5], n: [0.7, 0, 0.7], face: FRONT },
  { what: 'its left side', p: [3.5, 0.5, 0], n: [-1, 0, 0], face: LEFT },
])('$what: face $face', ({ p: [x, y, z], n: [nx, ny, nz], face }) => {
  const world = trialWorld([CRATE]);
  world.pools.push({ x0: -5, x1: -3, z0: -1, z1: 1, lip: 0, water: -0.1, floor: -2 });
  expect(new BloodSurface(null, world).faceAt(x, y, z, nx, ny, nz)).toBe(face);
});

test('a quay has no tiles where the sea is', () => {
  const sea = (z1: number): Pool => ({ x0: 10, x1: 60, z0: -20, z1, lip: 0, water: -1, floor: -9 });
  const tilesWith = (pool: Pool) => {
    const build = (W: World) => {
      W.floorRect = { x0: -20, x1: 60, z0: -20, z1: 20 };
      W.pools = [pool];
      return emptyCourse();
    };
    return new BloodSurface(null, new World(null, null, { id: 'quay', build })).faces[0].nu;
  };
  // Tiles are 0.5 m. A sea over the full depth leaves x from -20 to 10, 30 m or 60 tiles; one that
  // ends at z = 5 leaves a strip along all 80 m, so 160.
  expect([tilesWith(sea(20)), tilesWith(sea(5))]).toEqual([60, 160]);
});

test('towers that fill the page table leave room for what is low, and one line tells of the rest', () => {
  const told = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const build = (W: World) => {
    // Each side is 100 m by 1900 m, thus 200 by 3800 tiles, nearly all of the table's 3840 rows.
    W._box(0, 950, 0, 100, 1900, 100, 0, { hidden: true });
    W._box(55, 0.5, 0, 1, 1, 1, 0);
    return emptyCourse();
  };
  const surf = new BloodSurface(null, new World(null, null, { id: 'towers', build }));
  expect(told.mock.calls).toEqual([
    ['[blood] 4 faces do not fit the page table (3840 rows): no blood on them'],
  ]);
  const drop = (x: number, y: number) => surf.paint(x, y, 0, 0, 1, 0, BR.DROP, 0.01, 0.01, 1, 0, 0, 1, 0.5);
  expect(drop(55, 1)).toBe(true);
  expect(drop(58, 0)).toBe(false); // the floor is too large
  told.mockRestore();
});

test('the sides between the columns of a baked slope take no room from those that are seen', () => {
  // 80 * 80 = 6400 columns, above the 4000 boxes from which buried sides are looked for.
  const steps = 80; // on each side
  const build = (W: World) => {
    for (let i = 0; i < steps * steps; i++) {
      const [x, z] = [i % steps, Math.floor(i / steps)];
      // A step of 0.05 m stays under the 0.06 m that may show, so neighbours cover each other. The
      // pillar rises to 4 m among columns of about 3 m, which leaves its sides open.
      const top = 1 + 0.05 * x + (x === 40 && z === 40 ? 1 : 0); // one of them is a pillar
      W._box(x / 4 - 10, top / 2, z / 4 - 10, 0.25, top, 0.25, 0, { hidden: true });
    }
    return emptyCourse();
  };
  const surf = new BloodSurface(null, new World(null, null, { id: 'slope', build }));
  const sides = (x: number, z: number) => surf.faces.slice(1 + 6 * (z * steps + x), 7 + 6 * (z * steps + x));
  const seen = (x: number, z: number) => sides(x, z).map(({ np }) => !np);
  expect(seen(20, 20)).toEqual([true, false, false, false, false, false]);
  expect(seen(40, 40)).toEqual([true, false, true, true, true, true]);
  // The first column in x has no neighbour towards -x, so that side, the last of the six, keeps
  // its tiles.
  expect(seen(0, 20)).toEqual([true, false, false, false, false, true]);
});
