import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { type MoverOptions, Movers } from './movers';

/** The player, 0.3 m wide and 1.8 m tall, at `feet` beside a box at the origin that moves at `speed` along x. */
function meet(feet: [number, number, number], speed = 0, o: Partial<MoverOptions> = {}, skip?: object) {
  const movers = new Movers();
  const mover = movers.add({ half: [3, 1, 1], ...o });
  mover.vel.x = speed;
  movers.sync();
  const p = new Vector3(...feet);
  const v = new Vector3();
  movers.pushPlayer(p, v, 0.3, 1.8, 1 / 60, skip);
  return { p, v, movers, mover };
}

test('a slow mover carries the player along', () => {
  const { p, v } = meet([3.1, -1, 0], 2);
  expect(p.toArray()).toEqual([3.3, -1, 0]);
  expect(v.toArray()).toEqual([2, 0, 0]);
});

test('a train flings the player to its side, never in front of it', () => {
  const { p, v, movers } = meet([3, -1, 0.2], 20);
  expect(p.x).toBe(3);
  expect(p.z).toBeCloseTo(1.3);
  expect(v.toArray()).toEqual([5, 2.5, 8]);
  expect(movers.playerHit).toBe(20);
});

const car = {};
test.each([
  { what: 'who stands on its roof', feet: [0, 0.8, 0], o: {} },
  { what: 'who is below it', feet: [0, -3, 0], o: {} },
  { what: 'when it lets players through', feet: [0, 0, 0], o: { noPlayer: true } },
  { what: 'when it only catches blood', feet: [0, 0, 0], o: { ghost: true } },
  { what: 'who sits in it', feet: [0, 0, 0], o: { owner: car } },
])('a mover does not push the player $what', ({ feet: [x, y, z], o }) => {
  expect(meet([x, y, z], 0, o, car).p.toArray()).toEqual([x, y, z]);
});

test('a trolley gives way to the player who walks into it', () => {
  const { movers, mover } = meet([9, 0, 0], 0, { mass: 40 });
  const push: number[] = [];
  mover.pushK = 0.5;
  mover.react = (x, _y, _z, jx) => push.push(x, jx);
  const v = new Vector3(-1.5, 0, 0);
  movers.pushPlayer(new Vector3(3.2, 0, 0), v, 0.3, 1.8, 1 / 60);
  expect(push).toEqual([3, -30]);
  expect(v.x).toBe(0);
});
