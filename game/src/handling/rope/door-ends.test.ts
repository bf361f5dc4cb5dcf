import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { H } from '../../body/ragdoll/trial';
import { driven, press, roadHub, roll } from '../../cars/trial';
import { withDoors } from '../../doors/trial';
import { emptyCourse } from '../../world/course';
import { World } from '../../world/world';
import { endAt, moverEnd } from './ends';

const AHEAD = new Vector3(0, 0, 1);

test.each([
  { what: 'a shut door', locked: false },
  { what: 'a locked door', locked: true },
])('a car pulls $what open by a rope, then off its hinges, and drags it along', ({ locked }) => {
  const world = new World(null, null, {
    id: 'trial',
    build(w) {
      w.doorSpecs = [{ kind: 'wood', x: 0, z: 0, a0: 0, w: 0.9, h: 2, locked }];
      return emptyCourse();
    },
  });
  const { game, leaf } = withDoors(roadHub(world));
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
    game.ropes.rigid(H);
    if (!opened && Math.abs(leaf.th) > 0.8) opened = t;
    if (!off && leaf.free) off = t;
    const [a, b] = [endAt(rope.a, new Vector3()), endAt(rope.b, new Vector3())];
    stretched = Math.max(stretched, a.distanceTo(b) - rope.L);
  });
  expect(opened).toBeGreaterThan(0.3);
  expect(off).toBeGreaterThan(opened + 0.2);
  expect(off).toBeLessThan(3);
  expect(leaf.free?.pos.z).toBeGreaterThan(15);
  expect(stretched).toBeLessThan(1);
});
