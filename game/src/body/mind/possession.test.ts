/*
 * Leads eight sprinting people from a landing down twelve steps and demands that they stay calm in
 * every frame.
 */
import { expect, test } from 'vitest';
import { newPossessInput } from '../../player/chip/host-keys';
import type { TrialBox } from '../ragdoll/trial';
import { addMind, live, mindHub } from './trial';

test('who is led down a stair at a run keeps his feet', () => {
  const steps = Array.from({ length: 12 }, (_, n): TrialBox => {
    const top = 0.18 * (n + 1);
    return [0, top / 2, -0.3 * n, 20, top, 0.3];
  });
  // Its top is 1.17 + 2.34 / 2 = 2.34 m, one 0.18 m rise above the last step, whose back edge it
  // meets at z = -3.45.
  const landing: TrialBox = [0, 1.17, -8, 20, 2.34, 9.1];
  const game = mindHub([...steps, landing]);
  const crowd = Array.from({ length: 8 }, (_, n) => {
    const { h } = addMind(game, { x: 2 * n - 7, y: 2.34, z: -6 - 0.1 * n });
    h.possessed = { ...newPossessInput(), mz: 1, mag: 1, sprint: true };
    return h;
  });
  live(game, 4.5, () => {
    for (const { state } of crowd) expect(state).toBe('calm');
  });
  for (const { pelvis } of crowd) expect(pelvis.z).toBeGreaterThan(1);
});
