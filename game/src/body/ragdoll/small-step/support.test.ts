/*
 * Checks that muscles move a body as a whole only through what supports it. The tests put a
 * standing body on one shared floor, change its strengths, targets or settings, step it for a
 * while and compare positions. Coordinates lie three to a particle, so 3 * i + 1 is a height.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { S } from '../../../core/settings';
import { P } from '../../skeleton/particles';
import type { Ragdoll } from '../ragdoll';
import { run, standingBody, trialWorld } from '../trial';

const FLOOR = trialWorld();

beforeEach(() => {
  S.body.ragdollV2 = true;
});

// Settings are shared between tests, so those changed here go back after each one.
afterEach(() => {
  S.body.ragdollV2 = false;
  S.body.supportGate = true;
  S.body.gravityK = 1;
});

const pelvis = ({ x }: Ragdoll) => x[1];

test('sound legs carry a person and bring them back after a push', () => {
  const body = standingBody(FLOOR);
  body.impulse(P.CHEST, 60, 0, 0, 1 / 120);
  let leaned = 0;
  run([body], 3, () => {
    leaned = Math.max(leaned, body.x[3 * P.CHEST]);
    return false;
  });
  expect(leaned).toBeGreaterThan(0.02);
  expect(body.x[3 * P.CHEST]).toBeCloseTo(0, 2);
  expect(body.x[3 * P.HEAD + 1]).toBeCloseTo(1.635, 2);
});

test.each([
  { gate: true, from: 0, to: 0.5 },
  { gate: false, from: 0.9, to: 1.1 },
])(
  'legs without strength: with the gate $gate the pelvis ends between $from and $to m',
  ({ gate, from, to }) => {
    S.body.supportGate = gate;
    const body = standingBody(FLOOR);
    // Chains hand the weakest strength outwards from the root: a knee at 0 leaves 0 for what lies
    // beyond it, and the gated body finds no support there.
    for (const i of [P.KNEE_L, P.KNEE_R]) body.k[i] = body.gc[i] = 0;
    run([body], 1.2);
    expect(pelvis(body)).toBeGreaterThan(from);
    expect(pelvis(body)).toBeLessThan(to);
  },
);

test('in the air muscles change the pose, and neither lift nor turn the body', () => {
  S.body.gravityK = 0;
  const body = standingBody(FLOOR);
  for (let o = 1; o < body.x.length; o += 3) {
    body.x[o] += 3;
    // px moves along with x, or the three metres would count as speed.
    body.px[o] += 3;
  }
  const raised = 3 * P.HAND_L;
  body.T.set(body.x);
  body.T[raised + 2] += 0.5;
  for (let i = 0; i < body.def.NP; i++) body.T[3 * i + 1] += 1; // all of it upwards
  const before = body.com({ x: 0, y: 0, z: 0 });
  const hand = body.x[raised + 2];
  run([body], 0.5);
  const after = body.com({ x: 0, y: 0, z: 0 });
  // Without the gate, targets that lie 1 m higher would lift the centre far more than 2 cm.
  expect(Math.hypot(after.x - before.x, after.y - before.y, after.z - before.z)).toBeLessThan(0.02);
  expect(body.x[raised + 2] - hand).toBeGreaterThan(0.1);
});
