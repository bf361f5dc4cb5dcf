/*
 * Checks that a crossfade from another pose follows its curve and ends on time, and that feet
 * which were put down stay there without a step.
 */
import { expect, test } from 'vitest';
import { trialWorld } from '../ragdoll/trial';
import { REST } from '../skeleton/particles';
import { FRAME, Walker } from './trial';

const floor = trialWorld();

test('a body moves over from another pose within the given time, and only its main particles', () => {
  const [still, moving] = [new Walker(floor), new Walker(floor)];
  Object.assign(still.loco.sty, moving.loco.sty);
  still.loco._t = moving.loco._t;
  const lying = REST.map((x) => x + 3);
  moving.loco.blendFrom(lying, 0.5);
  // The twin shows the pose without a crossfade, so this ratio is the eased weight itself: 0.5
  // halfway, 1 at the end.
  const share = () => (moving.loco.out[0] - lying[0]) / (still.loco.out[0] - lying[0]);
  const seen = [0.25, 0.25].map((seconds) => {
    still.run(seconds);
    moving.run(seconds);
    return share();
  });
  expect(seen[0]).toBeCloseTo(0.5, 2);
  expect(seen[1]).toBe(1);
  // Index 72 is where particle 24 begins; neither the standing pose nor the crossfade may write
  // from there on.
  expect([...moving.loco.out.slice(72)].every((x) => x === 0)).toBe(true);
});

test('a body that was put down stands on both feet', () => {
  const { loco } = new Walker(floor, { x: 2, z: 3, heading: 1 });
  for (let n = 0; n < 600; n++) {
    loco.update(FRAME, floor);
    // `update` clears the event at its start, so it has to be looked at after each frame.
    expect(loco.stepEvent).toBe(-1);
  }
  for (const { pos, swing } of loco.feet) {
    expect(swing).toBe(false);
    expect(pos.distanceTo(loco.root)).toBeCloseTo(0.105);
  }
});
