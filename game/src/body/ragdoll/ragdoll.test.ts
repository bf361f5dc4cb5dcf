/*
 * Checks how a ragdoll is set up, placed, drawn between steps and weighed, without advancing the
 * solver by a step here. Derived tables come from `prepare`, called directly or through a
 * constructor. The other tests move particles by `reset` or by writing `x`, then compare positions
 * or read-outs.
 */
import { describe, expect, test } from 'vitest';
import { HUMAN } from '../shape/human-def';
import { P } from '../skeleton/particles';
import { prepare } from './prepare';
import { Ragdoll } from './ragdoll';
import { limpBody, trialWorld } from './trial';

const world = trialWorld();
const point = (x: Float32Array, i: number) => [x[i * 3], x[i * 3 + 1], x[i * 3 + 2]];

describe('derived tables', () => {
  test('are shared by the bodies of a definition, and a copy of it gets its own', () => {
    // `toBe` compares identity: both bodies must hold the very same tables, not equal ones.
    expect(new Ragdoll(world, HUMAN).prep).toBe(new Ragdoll(world, HUMAN).prep);
    const heavy = { ...HUMAN, MASS: HUMAN.MASS.map((m) => m * 2) };
    expect(prepare(heavy).VOL[0]).toBeCloseTo(prepare(HUMAN).VOL[0] * 2);
  });

  test('lung air and density have their defaults', () => {
    const { LUNG: _, ...plain } = HUMAN;
    expect(prepare(plain).LUNGW[P.CHEST]).toBe(1);
    expect(prepare(HUMAN).LUNGW.reduce((a, b) => a + b)).toBeCloseTo(1);
    expect(prepare(HUMAN).VOL[P.CHEST]).toBeCloseTo(9 / 1060);
    expect(prepare({ ...HUMAN, density: 1010 }).VOL[P.CHEST]).toBeCloseTo(9 / 1010);
  });

  test('rest angles of hips and shoulders', () => {
    const degrees = prepare(HUMAN).coneRest.map(({ pitch0 }) => (pitch0 * 180) / Math.PI);
    expect(degrees[0]).toBeCloseTo(-34.9, 1);
    expect(degrees[2]).toBeCloseTo(-2.1, 1);
    expect(prepare(HUMAN).coneRest[0].par).toEqual([P.HIP_R, P.PELVIS]);
    expect(prepare(HUMAN).coneRest[2].par).toEqual([P.SHO_R, P.NECK, P.SPINE]);
  });
});

describe('placing a body', () => {
  test('feet on the ground, facing its heading, with the left side to its left', () => {
    const body = new Ragdoll(world, HUMAN);
    body.reset(5, 2, -3, Math.PI / 2);
    expect(body.x[P.FACE * 3]).toBeGreaterThan(body.x[P.HEAD * 3]);
    // At a heading of a quarter turn, `reset` adds rest z to x and subtracts rest x from z, so
    // forward becomes +X and left becomes -Z.
    expect(body.x[P.SHO_L * 3 + 2]).toBeLessThan(body.x[P.SHO_R * 3 + 2]);
    expect(body.x[P.TOE_L * 3 + 1]).toBeCloseTo(2.03);
    // `reset` copies the rest pose without `_syncAttached`, so the rest table itself must put the
    // mid particle halfway.
    const [a, b, middle] = [P.HIP_L, P.KNEE_L, P.FEM_L].map((i) => point(body.x, i));
    middle.forEach((v, k) => {
      expect(v).toBeCloseTo((a[k] + b[k]) / 2, 5);
    });
    expect(body.cActive.reduce((n, on) => n + on)).toBe(57);
  });

  test('mends nothing', () => {
    const body = new Ragdoll(world, HUMAN);
    body.fracture(0, 0.5);
    body.reset(0, 0, 0, 0);
    expect(body.fractured[0]).toBe(1);
  });
});

test('a body is drawn between two steps, but never halfway through a teleport', () => {
  const body = limpBody(world);
  const root = P.PELVIS * 3;
  const [x0, z0] = [body.x0[root], body.x0[root + 2]];
  // `x0` stays put, so half of 0.45 m is drawn.
  body.x[root] = x0 + 0.45;
  expect(body.renderPose(0.5)[root]).toBeCloseTo(x0 + 0.225);
  expect(body.renderPose(1)).toBe(body.x);
  body.x[root] = x0 + 0.3;
  // The straight way is now about 0.42 m, shorter than the 0.45 m blended above, yet it counts as
  // a teleport: length alone doesn't decide.
  body.x[root + 2] = z0 + 0.3;
  expect(body.renderPose(0.5)).toBe(body.x);
});

test('the centre of mass is that of the main body', () => {
  const body = limpBody(world);
  const before = body.com({ x: 0, y: 0, z: 0 }).y;
  body.sever(4); // a thigh: what is left is higher
  // `com` skips detached particles, so the cut leg's low mass no longer counts.
  expect(body.com({ x: 0, y: 0, z: 0 }).y).toBeGreaterThan(before + 0.03);
});
