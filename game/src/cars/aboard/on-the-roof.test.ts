import { expect, test } from 'vitest';
import { STAND_STATES } from '../../body/human/states';
import { addMind, live, standPlayer } from '../../body/mind/trial';
import { limpBody } from '../../body/ragdoll/trial';
import { addCar, roadHub } from '../trial';

test.each([
  { kind: 'bus', stays: true },
  { kind: 'sedan', stays: false },
] as const)('who has landed on a parked $kind gets up there unhurt', ({ kind, stays }) => {
  const game = roadHub([]);
  standPlayer(game, 0, 30, { x: 0, z: 0 });
  const car = addCar(game, kind);
  const { h, b } = addMind(game);
  h.rag.x.set(limpBody(game.world, { height: car.spec.y1 + 0.05, z: -0.7, tilt: Math.PI / 2 }).x);
  h.rag.px.set(h.rag.x);
  h.setState('fallen');
  let stood = 0; // m, over the ground
  live(game, 9, () => {
    if (STAND_STATES.has(h.state)) stood = Math.max(stood, h.pelvis.y);
  });
  expect(stood).toBeGreaterThan(car.spec.y1 + 0.9);
  expect(h.dmgLog).toEqual([]);
  b.idle = 0; // and goes for a walk
  live(game, 7);
  expect(h.pelvis.y > car.spec.y1).toBe(stays);
});
