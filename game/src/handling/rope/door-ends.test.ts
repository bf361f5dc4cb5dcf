/*
 * Ties ropes to a door on a road and checks how the two act on each other. A world is built with
 * one door in it; then either a car drives off with the rope's other end, or the door's sheet is
 * melted in places and the rope's nail has to hold or come out. Both tests step the simulation
 * first and then read the rope's ends as world positions.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { H } from '../../body/ragdoll/trial';
import { driven, press, roadHub, roll } from '../../cars/trial';
import { type DoorTrial, LEAF, withDoors } from '../../doors/trial';
import { emptyCourse } from '../../world/course';
import { World } from '../../world/world';
import { endAt, moverEnd } from './ends';

const AHEAD = new Vector3(0, 0, 1);

function doorOnRoad(locked = false): DoorTrial {
  const world = new World(null, null, {
    id: 'trial',
    // The door is specified while the world is being built; the course itself stays empty.
    build(w) {
      w.doorSpecs = [{ kind: 'wood', ...LEAF, locked }];
      return emptyCourse();
    },
  });
  return withDoors(roadHub(world));
}

test.each([
  { what: 'a shut door', locked: false },
  { what: 'a locked door', locked: true },
])('a car pulls $what open by a rope, then off its hinges, and drags it along', ({ locked }) => {
  const { game, leaf } = doorOnRoad(locked);
  const car = driven(game, 'sedan', 0.7, 5);
  const [panel] = leaf.movers;
  const hook = new Vector3(0.7, 0.5, car.pos.z - 2.2);
  const rope = game.ropes.add(
    moverEnd(panel, new Vector3(0.7, 1, 0.02), AHEAD),
    moverEnd(car.mover, hook, AHEAD),
    3.2,
  );
  press(car, { throttle: 1 });
  let opened = 0; // s
  let off = 0;
  let stretched = 0; // m
  roll(game, 5, (t) => {
    // The ropes are stepped here by hand, once per callback, and the state is read after that.
    game.ropes.rigid(H);
    // Zero stands for not yet, so each time is noted once, at its first occurrence.
    if (!opened && Math.abs(leaf.th) > 0.8) opened = t;
    if (!off && leaf.free) off = t;
    const [a, b] = [endAt(rope.a, new Vector3()), endAt(rope.b, new Vector3())];
    // Only the worst excess over the rope's length counts; a slack rope gives a negative number
    // and changes nothing.
    stretched = Math.max(stretched, a.distanceTo(b) - rope.L);
  });
  expect(opened).toBeGreaterThan(0.3);
  expect(off).toBeGreaterThan(opened + 0.2);
  expect(off).toBeLessThan(3);
  expect(leaf.free?.pos.z).toBeGreaterThan(15);
  expect(stretched).toBeLessThan(1);
});

test('a nail stays where it is while a door breaks elsewhere, and comes out with the wood around it', () => {
  const { doors, game, leaf, run } = doorOnRoad();
  const nail = new Vector3(0.45, 1.5, 0.02);
  const wall = { k: 'world', p: new Vector3(0.45, 1.5, 1), n: AHEAD } as const;
  const rope = game.ropes.add(moverEnd(leaf.movers[0], nail, AHEAD), wall, 3);
  const breakOut = (u: number, v: number): void => {
    leaf.sheet.melt(u, v, 0.1);
    doors._restructure(leaf.door, null);
    run(0.1);
    game.ropes.post();
  };
  // This hole is about 1.1 m from the nail, far beyond its 0.1 m; the second is melted right at
  // the nail.
  breakOut(0.2, 0.4);
  expect(endAt(rope.a, new Vector3()).distanceTo(nail)).toBeLessThan(0.02);
  breakOut(nail.x, nail.y);
  expect(game.ropes.list).toEqual([]);
});
