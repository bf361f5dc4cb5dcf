/*
 * Knocks a leaf off its hinges, lets it come to rest, then has one person stand on it while two
 * cross it in opposite directions. All three must stay calm.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addMind, live } from '../body/mind/trial';
import { P } from '../body/skeleton/particles';
import { doorHub, LEAF } from './trial';

test.each(['wood', 'steel'] as const)('people stand on a fallen %s door and walk over it', (kind) => {
  const { game, doors, leaf, run } = doorHub([{ kind, ...LEAF }]);
  game.player.placeAt({ x: 20, y: 0, z: 20 });
  // The push comes before the hinges go, since a leaf falls the way it was pushed last.
  doors.impulse(leaf, 0.5, 1, 0, 0, 0, -3);
  for (const hinge of [1, 0]) doors.damage(leaf, hinge, 1000);
  run(6);
  const middle = leaf.com.clone().applyMatrix4(leaf.M);
  const stands = addMind(game, { x: middle.x, z: middle.z + 0.6 }).h;
  stands.script = () => true;
  const walkers = [-0.1, 0.1].map((dx, n) => {
    const side = n === 0 ? 1 : -1;
    // With dx -0.1 one starts at x +2, z -0.8 from the middle; with 0.1 the other starts at x -2,
    // z 0. Their lanes lie 0.8 m apart.
    const { h, b } = addMind(game, { x: middle.x + side * 2, z: middle.z - 0.4 + 4 * dx, heading: 0 });
    const there = new Vector3(middle.x - side * 2, 0, h.loco.root.z);
    h.script = () => {
      b._steer(there, 1.3);
      return true;
    };
    return { h, there };
  });
  let highest = 0; // m, of any head
  live(game, 6, () => {
    for (const { rag } of game.creatures) highest = Math.max(highest, rag.x[3 * P.HEAD + 1]);
  });
  expect(game.creatures.map(({ state }) => state)).toEqual(['calm', 'calm', 'calm']);
  for (const { h, there } of walkers) expect(h.loco.root.distanceTo(there)).toBeLessThan(0.6);
  expect(highest).toBeLessThan(1.9);
});
