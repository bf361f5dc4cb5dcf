/*
 * Puts the player at the wheel in small games without a page, and checks the driver's view, the
 * place to get out, the lamps and what a respawn restores. Tests set the car's state by hand or
 * let substeps run, then read the result. Those about the camera go through `look`, which moves
 * cars and camera on together, and `ahead`, which makes the view an angle to compare with a
 * heading. Cases share no game.
 */
import { type PerspectiveCamera, Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { flat } from '../core/maths';
import type { Game } from '../game';
import type { Car } from './car';
import { addCar, driven, press, roadHub, roll } from './trial';

const FRAME = 1 / 60; // s

/** The driver's view after some frames in which the mouse rests. */
function look({ game }: Car, seconds = 0): PerspectiveCamera {
  const { player, camera } = game;
  for (let t = 0; t < seconds; t += FRAME) {
    roll(game, FRAME);
    for (const car of game.cars) car.update(FRAME);
    player.syncCamera(FRAME);
  }
  // With `seconds` 0 the loop above does not run, and this call alone places the camera, with no
  // time passing.
  player.syncCamera(0);
  camera.updateMatrixWorld();
  return camera;
}

const ahead = (camera: PerspectiveCamera): number => {
  // 0 is along +Z and grows towards +X, as a heading does; the result stays within -pi to pi.
  const { x, z } = camera.getWorldDirection(new Vector3());
  return Math.atan2(x, z);
};

describe('from behind', () => {
  test('the view follows the car, and comes back 1.2 s after the mouse has moved', () => {
    const car = driven(roadHub([]), 'sedan');
    const { player } = car.game;
    // A yaw of pi looks along the car's nose, so this is 2 rad off it. After 1.1 s the view must
    // still be there; 2.5 s later it has swung back to 0.
    player.yaw = Math.PI + 2;
    player._idleLook = 0;
    expect(ahead(look(car, 1.1))).toBeCloseTo(2, 1);
    expect(ahead(look(car, 2.5))).toBeCloseTo(0, 1);
    press(car, { throttle: 1 });
    const camera = look(car, 2);
    expect(car.pos.z - camera.position.z).toBeCloseTo(car.spec.camDist, 0);
    expect(camera.position.y).toBeGreaterThan(2);
  });

  test('a wall behind the car brings the camera before it, however the player looks', () => {
    // The box has its centre at z = -4 and is 0.2 thick, so its near face is at -3.9, the bound
    // below.
    const car = driven(roadHub([[0, 2, -4, 20, 4, 0.2]]), 'sedan');
    car.game.player.yaw = Math.PI;
    const { position } = look(car);
    expect(position.z).toBeGreaterThan(-3.9);
    expect(position.z).toBeLessThan(-2.5);
    const near = position.distanceTo(car.rpos);
    // Now the camera belongs before the nose, where it has room, yet within one frame it may draw
    // away by less than 0.3 m.
    car.game.player.yaw = 0; // and there is none ahead
    expect(look(car, FRAME).position.distanceTo(car.rpos)).toBeLessThan(near + 0.3);
  });
});

test("from the seat the view turns with the car, and the driver's head no further than a neck allows", () => {
  const car = driven(roadHub([]), 'sedan');
  const { player } = car.game;
  car.fp = true;
  player.yaw = Math.PI;
  player.pitch = 0;
  // The car stands at the origin with heading 0, so the eye's place in the car's frame is also its
  // place in the world.
  expect(look(car).position.distanceTo(new Vector3(...car.spec.eye))).toBeLessThan(0.01);
  car.heading = 1;
  car._syncMover();
  car.update(0);
  expect(ahead(look(car))).toBeCloseTo(1);
  player.yaw += 3;
  // The head is asked to turn by 3 rad and stops at 2.6. 1 + 2.6 = 3.6 lies beyond pi, so `ahead`
  // gives it less a full turn, about -2.68.
  expect(ahead(look(car))).toBeCloseTo(1 + 2.6 - 2 * Math.PI);

  car.fp = false;
  look(car);
  // The car turns from 1 to 2 while the view is outside. Back in the seat that turn must not be
  // added again, which would give 3 instead of 2.
  car.heading = 2;
  car._syncMover();
  car.update(0);
  car.fp = true;
  player.yaw = car.rheading + Math.PI;
  expect(ahead(look(car))).toBeCloseTo(2);
});

describe('who gets out', () => {
  const exit = (car: Car) => {
    const p = car.exitPoint(new Vector3());
    return { x: p.x, z: p.z };
  };
  // 0.4 thick and 12 long beside the car: at 1.5 it fills x from 1.3 to 1.7, and with it the usual
  // place at 1.45.
  const wall = (x: number) => [x, 1, 0, 0.4, 2, 12] as const;

  test.each<{ where: string; hub: () => Game; x: number; z: number }>([
    { where: "on the driver's side", hub: () => roadHub([]), x: 1.45, z: 0.3 },
    { where: 'on the other side of a wall', hub: () => roadHub([wall(1.5)]), x: -1.45, z: 0.3 },
    {
      where: 'before the nose between two walls',
      hub: () => roadHub([wall(1.5), wall(-1.5)]),
      x: 0,
      z: 2.73,
    },
  ])('stands $where', ({ hub, x, z }) => {
    expect(exit(driven(hub(), 'sedan'))).toEqual({ x: expect.closeTo(x), z: expect.closeTo(z) });
  });

  // `opens` is what `doorBlocksSeat` should return: a shut door counts as in the way only if it
  // has room to swing, so an obstacle before it makes the answer false.
  test.each([
    { before: 'nothing', post: [9, 1, 0, 0.1, 2, 0.1], opens: true },
    { before: 'a wall', post: wall(1.3), opens: false },
    { before: 'a thin post', post: [1, 1, -0.1, 0.1, 2, 0.1], opens: false },
  ] as const)('opens the door first, with $before before it: $opens', ({ post, opens }) => {
    const car = driven(roadHub([post]), 'sedan');
    car.needDoor = true;
    expect(car.doorBlocksSeat()).toBe(opens);
  });

  test('of a car that floats slips into the water beside it, not down to the bottom', () => {
    const car = driven(roadHub(), 'sedan', 41, -39);
    car.pos.y = -0.6;
    roll(car.game, 2);
    expect(car.exitPoint(new Vector3()).y).toBeCloseTo(car.pos.y);
  });

  test('keeps clear of the car beside', () => {
    const car = driven(roadHub([]), 'sedan');
    // It stands on the driver's side, where one would otherwise get out at x = 1.45, so the exit
    // must move to the right.
    addCar(car.game, 'ev', 2.4);
    expect(exit(car).x).toBeLessThan(-1);
  });
});

test('lamps show what the driver does, and all go out with the driver', () => {
  const car = driven(roadHub([]), 'sedan');
  const lit = () => {
    car.update(0);
    // Tenths of the brightness, rounded: 8 stands for 0.8. The order is that of the lamps below,
    // left before right in each pair.
    return car.lightU?.uL.value.map((v) => Math.round(10 * v));
  };
  const c = new Vector3();
  car.lights = (['head', 'tail', 'ind', 'ind'] as const).flatMap((type) =>
    [0.7, -0.7].map((x) => ({ type, c, x, y: 0, z: 0, sx: 0, sy: 0, sz: 0, seq: false, broken: false })),
  );
  const [on, tail] = [8, 3];
  expect(lit()).toEqual([on, on, tail, tail, 0, 0, 0, 0]);
  press(car, { throttle: 1, steer: 1 });
  roll(car.game, 1.4); // into the third blink
  expect(lit()).toEqual([on, on, tail, tail, 18, 0, 18, 0]);
  // `press` also sets the controls it isn't given back to rest, so the steering ends here and the
  // indicators go out.
  press(car, { brake: true });
  expect(lit()).toEqual([on, on, 8, 8, 0, 0, 0, 0]);
  // Rolling backwards, throttle -1 drives on and leaves the tail lamps dim, while throttle 1 works
  // against the motion and counts as braking.
  car.speed = -3;
  press(car, { throttle: -1 });
  expect(lit()?.[2]).toBe(tail);
  press(car, { throttle: 1 }); // which brakes, too
  expect(lit()?.[2]).toBe(8);
  car.driver = null;
  expect(lit()).toEqual([0, 0, 0, 0, 0, 0, 0, 0]);
});

test('a respawned car stands at home as new, and its driver beside it', () => {
  const { game } = driven(roadHub([]), 'ev', 3, 4, 1);
  const [car] = game.cars;
  // Stands in for the game's own way out and clears both ends of the link that `driven` made.
  game.exitCar = () => {
    game.player.vehicle = car.driver = null;
  };
  car.setVel(10, 3);
  roll(game, 1);
  car.trip(new Vector3(12, 0, 0));
  roll(game, 0.3);
  car.dmg.w[0].flat = 1;
  car.respawn(false, true);
  expect(flat(car.pos.x - 3, car.pos.z - 4)).toBe(0);
  expect(car).toMatchObject({ heading: 1, speed: 0, pitch: 0, tumble: null, driver: null });
  expect(car.dmg.w[0].flat).toBe(0);
  expect(car.rpos).toEqual(car.pos);
});
