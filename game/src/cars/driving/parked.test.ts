/*
 * Checks that a car at rest costs next to nothing and yet answers to whatever happens to it. Cars
 * are set on boxes and rolled until they are still; then their matrix is compared element by
 * element with a copy taken earlier. The first test goes through a table of disturbances, the
 * second through a table of awkward supports, and the last two cover what must show or act at once
 * while a car is parked.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { H, type TrialBox } from '../../body/ragdoll/trial';
import { overpressure } from '../../weapons/blast/overpressure';
import type { Car } from '../car';
import { addCar, driven, press, roadHub, roll } from '../trial';
import { isParked } from './parked';

const STONE = [0, 0.15, 0, 8, 0.3, 12] as const; // what the car stands on

const TOUCHES: Readonly<Record<string, (car: Car) => void>> = {
  'its driver': (car) => press(car, { throttle: 1 }),
  'a push': (car) => car.push(0.2, 0),
  'a rope': (car) => car.ropePull(0.9, 0.5, 2, 400, 0, 0),
  'a grenade beside it': (car) => car.blast(new Vector3(2.5, 0.4, 0), (r) => overpressure(r, 0.6)),
  'another car': (car) => {
    // It comes from 6 m behind at 12 m/s, so the gap between the two takes a moment to close;
    // hence the longer wait below.
    const other = driven(car.game, 'sedan', 0, -6);
    other.setVel(0, 12);
  },
  'a magnet': (car) => {
    const pos = car.pos.clone().setY(1);
    car.hoist = { pos, heading: 0, pitch: 0, roll: 0, vel: new Vector3(), yawRate: 0 };
  },
  'the loss of its ground': ({ game: { world } }) => {
    // Lowers the top of every box to the ground. Nothing about the car itself changes, so it is
    // noticed only when the car next takes a full substep, at most 63 later.
    for (let k = 0; k < 6 * world.boxCount; k += 6) world.boxes[k + 4] = 0;
  },
};

test.each(Object.keys(TOUCHES))('a parked car is left alone until it is moved by %s', (what) => {
  const game = roadHub([STONE]);
  const car = addCar(game, 'sedan');
  roll(game, 2);
  const at = car.mat.clone();
  const springs = vi.spyOn(car, '_suspension');
  roll(game, 2);
  expect(isParked(car)).toBe(true);
  // Not zero, because a parked car still takes a full substep now and then to look whether its
  // ground has changed.
  expect(springs.mock.calls.length).toBeLessThan(8);
  expect(car.mat.equals(at)).toBe(true);

  TOUCHES[what](car);
  const soon = what === 'the loss of its ground' ? 0.7 : what === 'another car' ? 0.3 : 0.1; // s
  roll(game, soon);
  const moved = car.mat.elements.map((v, i) => Math.abs(v - at.elements[i]));
  expect(Math.max(...moved)).toBeGreaterThan(0.002);
});

const LIES_ON: Readonly<Record<string, TrialBox>> = {
  'a post': [0, 0.5, 0, 0.2, 1, 0.2],
  'a crate': [0, 0.4, 0, 0.8, 0.8, 0.8],
  'a low wall': [0, 0.35, 0, 0.3, 0.7, 8],
  "a platform's edge": [5, 0.5, 0, 10, 1, 20],
};

test.each(Object.keys(LIES_ON))('whatever is set down on %s comes to rest there, or slides off', (what) => {
  const box = LIES_ON[what];
  for (const kind of ['sedan', 'ev', 'bus', 'moto'] as const) {
    for (const heading of [0.1, 0.8]) {
      for (const ahead of [-0.2, 0.6]) {
        const game = roadHub([box]);
        // Shifted along its own heading, so that the support is not under the same point of the
        // car each time.
        const car = addCar(game, kind, ahead * Math.sin(heading), ahead * Math.cos(heading), heading);
        // The middle of each box is at half its height, so its height is also its top: over the
        // crate the car starts at 0.8 + 0.3 = 1.1 m.
        car.pos.y = box[4] + 0.3;
        roll(game, 6);
        const at = car.mat.clone();
        let moved = 0;
        roll(game, 1, () => {
          // The largest deviation during the whole second counts, so a car that rocks and returns
          // to its first pose fails too.
          moved = Math.max(moved, ...car.mat.elements.map((v, i) => Math.abs(v - at.elements[i])));
        });
        expect(moved).toBeLessThan(0.005);
      }
    }
  }
});

test('a parked car shows at once that its lamp is shot, and that somebody has opened a door', () => {
  const car = addCar(roadHub([]), 'sedan');
  const { game } = car;
  const frame = () => {
    roll(game, 2 * H);
    car.update(2 * H);
  };
  for (let n = 0; n < 90; n++) frame();
  expect(isParked(car)).toBe(true);
  const lens = car.lightU?.uLB.value[0];
  const { c } = car.lights[0];
  const out = new Vector3(0, 0, 1);
  // The ray starts 1 m in front of the lamp and looks back at it over 2 m. `out` is cloned, as
  // `add` and `negate` change a vector in place.
  const hit = game.rayVehicles?.(game.cars, c.clone().add(out), out.clone().negate(), 2);
  if (!hit) throw new Error('Missed');
  car.shot(hit, hit.hit.p, out.negate());
  car.toggleDoor(car.doorSt[0], true);
  frame();
  expect(car.lightU?.uLB.value[0]).toBeLessThan(lens ?? 0);
  expect(car.doorSt[0].a).toBeGreaterThan(0);
});

test('a parked car that a magnet lifts and lets go falls at once', () => {
  const car = addCar(roadHub([]), 'sedan');
  roll(car.game, 2);
  TOUCHES['a magnet'](car);
  roll(car.game, 0.5);
  car.hoist = null;
  roll(car.game, 0.1);
  // Held at 1 m, it falls about 0.05 m in 0.1 s under ordinary gravity, to 0.95; a car that stayed
  // parked would still be at 1.
  expect(car.pos.y).toBeLessThan(0.97);
});
