/*
 * Pins the constraint list by row index: chosen pairs with their ranges in metres, the row counts,
 * the four rows of a long bone and the ankle rows. A link added or removed shifts the numbers of
 * the rows after it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ANKLE_V2, C_A, C_B, C_GROUP, C_MAX, C_MIN, NC } from './constraints';
import { LONG_BONES, P, restDist } from './particles';

const { PELVIS, HIP_L, SPINE, CHEST, NECK, SHO_L, SHO_R, HEAD, FACE, ELB_L, WRI_L, HAND_L, KNEE_R, ANK_R } =
  P;

afterEach(() => {
  vi.unstubAllGlobals();
  vi.resetModules();
});

test.each([
  [0, PELVIS, HIP_L, 0.129422, 0.129422],
  [8, SHO_L, SHO_R, 0.35, 0.35],
  [11, SPINE, HIP_L, 0.250151, 0.285118],
  [13, SPINE, NECK, 0.30706, 0.313263],
  [16, CHEST, PELVIS, 0.29202, 0.353141],
  [18, SHO_L, HIP_L, 0.427699, 0.539716],
  [20, SHO_L, P.HIP_R, 0.49955, 0.607408],
  [25, HEAD, CHEST, 0.258394, 0.326068],
  [29, FACE, SHO_L, 0.247838, 0.322766],
  [41, KNEE_R, P.TOE_R, 0.456293, 0.515169],
  [43, SHO_L, WRI_L, 0.155033, 0.54738],
  [44, ELB_L, HAND_L, 0.352151, 0.425808],
  [48, P.HIP_R, ANK_R, 0.218021, 0.841739],
])('constraint %i holds %i and %i between %f and %f m', (i, a, b, min, max) => {
  expect([C_A[i], C_B[i]]).toEqual([a, b]);
  expect(C_MIN[i]).toBeCloseTo(min, 5);
  expect(C_MAX[i]).toBeCloseTo(max, 5);
});

test('a standing body satisfies all of them, and a fracture trades one rod for three', () => {
  expect(NC).toBe(81);
  expect(C_GROUP.filter((g) => g >= 0)).toHaveLength(57);
  for (let i = 0; i < NC; i++) {
    // A rod's minimum and maximum both equal its rest distance, rounded to 32 bits, hence the
    // margin.
    const rest = restDist(C_A[i], C_B[i]);
    expect(rest).toBeGreaterThan(C_MIN[i] - 1e-6);
    expect(rest).toBeLessThan(C_MAX[i] + 1e-6);
  }
  LONG_BONES.forEach(({ prox }, i) => {
    // The 49 links come first, then four rows a bone: bone 2 has rows 57 to 60, with groups 3, -3,
    // -3, -3.
    const rows = [49, 50, 51, 52].map((first) => first + 4 * i);
    expect(rows.map((row) => C_GROUP[row])).toEqual([1 + i, -1 - i, -1 - i, -1 - i]);
    expect(C_A[rows[0]]).toBe(prox);
  });
});

test('the older spine shifts the ankle rows along with the list', async () => {
  expect(ANKLE_V2.map(([row]) => row)).toEqual([36, 37, 41, 42]);
  // The query is read once, as the module loads, so a cached copy would ignore the stub. One link
  // in place of three takes 81 rows to 79.
  vi.resetModules();
  vi.stubGlobal('location', { search: '?map=lab&legacySpine=1' });
  const old = await import('./constraints');
  expect(old.NC).toBe(79);
  expect(old.ANKLE_V2.map(([row]) => row)).toEqual([34, 35, 39, 40]);
  expect(old.C_MIN[13]).toBeCloseTo(0.291552, 5);
});
