import { expect, test } from 'vitest';
import { addPerson, play, testHub } from '../human/test-hub';
import { FINGER_RANGES } from './human-mesh';

/** m from the tips of a hand's fingers to its wrist, as the skin is made. */
function length({ mesh }: ReturnType<typeof addPerson>, side: 0 | 1 = 0): number {
  const { position } = mesh.geometry.attributes;
  const [first, end] = FINGER_RANGES[side];
  let low = 1;
  for (let v = first; v < end; v++) low = Math.min(low, position.getY(v));
  return 0.885 - low;
}

test.each([false, true])('boxers make fists and open them again; skin that was cut: %s', (cut) => {
  const game = testHub();
  let mode: 'fight' | 'swing' = 'swing';
  const people = [0, 2].map((x) =>
    addPerson(game, { x }, ({ loco }) => {
      loco.armMode[0] = loco.armMode[1] = mode;
    }),
  );
  if (cut) for (const h of people) h.sever(3, null); // the right forearm
  const [a, b] = people;
  play(game, 0.1);
  const open = length(a);
  mode = 'fight';
  play(game, 0.1);
  expect(length(a)).toBeLessThan(open - 0.03);
  if (cut) expect(length(a, 1)).toBeCloseTo(open, 2); // it lies on the ground
  expect(a.mesh.geometry.attributes.position === b.mesh.geometry.attributes.position).toBe(!cut);
  Object.assign(game, { xray: { enabled: true } }); // the bones in them stay straight
  play(game, 0.1);
  expect(length(a)).toBeCloseTo(open, 4);
  game.xray.enabled = false;
  play(game, 0.1);
  expect(length(a)).toBeLessThan(open - 0.03);
  mode = 'swing';
  play(game, 0.1);
  expect(length(a)).toBeCloseTo(open, 4);
});
