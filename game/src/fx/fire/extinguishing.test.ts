/*
 * Powder is let loose on patches, bodies and a car, one kind to a test, and what it reached is
 * read from the fuel left or from mocked calls. No frame is stepped, so nothing burns down by
 * itself and each loss is the powder's.
 */
import { Matrix4, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import { P } from '../../body/skeleton/particles';
import type { Car } from '../../cars/car';
import { fireHub } from './trial';

test('powder takes most from the middle of its cloud, half as much at the edge', () => {
  const { fire } = fireHub();
  const [middle, edge, outside] = [0, 0.99, 1.1].map((x) =>
    fire.addPatch(x, 0, 0, 0, 1, 0, 4, { solo: true, r: 0.5 }),
  );
  // Both radii add up to a reach of 1 m. Here 5 * 0.2 = 1 is lost in the middle and 1 - 0.495 =
  // 0.505 at 0.99 m; the second cloud takes 5, more than the 3 left.
  fire.extinguish(new Vector3(), 0.5, 0.2);
  expect([middle.fuel, edge.fuel, outside.fuel]).toEqual([3, expect.closeTo(3.5, 1), 4]);
  fire.extinguish(new Vector3(), 0.5, 1);
  expect(fire.patches).toEqual([edge, outside]);
});

test('it puts out bodies, and makes the living cough', () => {
  const game = fireHub();
  const [living, dead, far] = [0, 0.3, 3].map((x) => addPerson(game, { x }));
  const coughs = game.creatures.map((c) => {
    const irritate = vi.fn();
    Object.assign(c.brain ?? {}, { irritate });
    c.ignite(P.HEAD, 5);
    c.burning = 1;
    return irritate;
  });
  // Death stops only the cough: the fuel is still taken, 40 * 0.2 = 8 against 5.
  dead.phys.dead = true;
  game.fire.extinguish(new Vector3().fromArray(living.rag.x, 3 * living.def.MOUTH), 0.6, 0.2);
  expect(coughs.map((cough) => cough.mock.calls.length)).toEqual([1, 0, 0]);
  expect([living, dead, far].map((h) => h.fuel[P.HEAD] > 0)).toEqual([false, false, true]);
});

test.each([
  { at: [0, 0.3, 0], reached: true },
  { at: [1.5, 0.3, 0], reached: true },
  { at: [2, 0.3, 0], reached: false },
  { at: [0, 2.9, 0], reached: false },
])('a burning car is reached from $at: $reached', ({ at: [x, y, z], reached }) => {
  // With inv as identity, world and car space agree. The limit is 0.4 + 0.4 = 0.8 m: x = 1.5 is
  // 0.6 beside the body, x = 2 is 1.1.
  const game = fireHub();
  const spec = { wid: 1.8, len: 4.4, y1: 1.4 };
  game.cars = [{ spec, inv: new Matrix4(), burn: { level: 1 } } as unknown as Car];
  game.vehExtinguish = vi.fn();
  game.fire.extinguish(new Vector3(x, y, z), 0.4, 0.1);
  expect(game.vehExtinguish).toHaveBeenCalledTimes(reached ? 1 : 0);
});
