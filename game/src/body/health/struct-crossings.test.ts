/*
 * Checks `traceStructs` on a body in the rest pose that holds a single capsule or sphere. Entry
 * and chord are compared with samples taken every 0.5 mm along the ray, and closeness with
 * distances worked out by hand.
 */
import { expect, test } from 'vitest';
import { buildStructs, KIND } from '../anatomy/structures';
import { seeded } from '../ragdoll/random-pose';
import { HUMAN } from '../shape/human-def';
import { B } from '../skeleton/bones';
import type { TracedBody } from './posed-skin';
import { traceStructs } from './struct-crossings';

/**
 * Has to equal the constant of this name in struct-crossings.ts, or the sampled stretch and the
 * traced one differ.
 */
const HARM = 0.004;
const STEP = 0.0005; // m

type Vec = [x: number, y: number, z: number];

/** A body with nothing in it but one structure, from a to b. */
function bodyWith(a: Vec, b: Vec | null, r: number): TracedBody {
  const { REST_INV, REST_FRAMES } = HUMAN;
  const STRUCTS = buildStructs([{ id: 'one', kind: KIND.ORGAN, bone: B.CHEST, a, b, r }], REST_INV);
  return { def: { ...HUMAN, STRUCTS }, rag: { frames: REST_FRAMES }, cutMask: 0 };
}

/** How far p lies from the line between a and b. */
function distance(p: Vec, a: Vec, b: Vec): number {
  const ab = b.map((v, k) => v - a[k]);
  // For a sphere a and b are the same; the zero length then becomes 1, and the nearest point is a.
  const along =
    ab.reduce((sum, v, k) => sum + v * (p[k] - a[k]), 0) / (ab.reduce((s, v) => s + v * v, 0) || 1);
  const t = Math.min(1, Math.max(0, along));
  return Math.hypot(...p.map((v, k) => v - a[k] - t * ab[k]));
}

test('a path is inside a structure where it lies within its radius and 4 mm', () => {
  const random = seeded(9);
  const near = (size: number) => size * (2 * random() - 1);
  let met = 0;
  for (let n = 0; n < 300; n++) {
    const a: Vec = [near(0.1), 1.2 + near(0.1), near(0.1)];
    const b = n % 4 === 0 ? null : (a.map((v) => v + near(0.15)) as Vec);
    const r = 0.002 + 0.05 * random();
    // Every third ray runs nearly along the axis.
    const way = n % 3 === 0 && b ? b.map((v, k) => v - a[k] + near(0.01)) : [near(1), near(1), near(1)];
    const len = Math.hypot(...way);
    const d = way.map((v) => v / len) as Vec;
    // Starts half a metre before a point near a, so the meeting falls well within the 1 m sampled.
    const o = a.map((v, k) => v + near(r) - 0.5 * d[k]) as Vec;

    const inside: number[] = [];
    for (let t = 0; t < 1; t += STEP) {
      if (distance(o.map((v, k) => v + t * d[k]) as Vec, a, b ?? a) < r + HARM) inside.push(t);
    }
    const [hit] = traceStructs(bodyWith(a, b, r), ...o, ...d, 0, 1);
    // Under 8 samples, or 4 mm, nothing is compared: `hit` may be undefined there, and chords
    // below 2 mm are lengthened.
    if (inside.length * STEP < 0.004) continue;
    met++;
    expect(Math.abs(hit.t - inside[0])).toBeLessThan(0.002);
    expect(Math.abs(hit.t + hit.chord - inside.at(-1)!)).toBeLessThan(0.002);
  }
  expect(met).toBeGreaterThan(150);
});

test('a path counts as close by its distance from the middle', () => {
  // The reach is 0.046 + 0.004 = 0.05 m, so 0.025 off the middle gives 1 - 0.025 / 0.05 = 0.5, and
  // 0.051 gives no hit.
  const c = bodyWith([0, 1.2, 0], null, 0.046);
  const close = (x: number) => traceStructs(c, x, 1.2, 1, 0, 0, -1, 0, 2)[0]?.close;
  expect(close(0)).toBeCloseTo(1);
  expect(close(0.025)).toBeCloseTo(0.5);
  expect(close(0.049)).toBeCloseTo(0.02);
  expect(close(0.051)).toBeUndefined();
});
