import { Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import { addMind } from '../../body/mind/trial';
import { P } from '../../body/skeleton/particles';
import { addCar, press } from '../../cars/trial';
import { FuelPuddles } from '../../fx/fuel/fuel-puddles';
import type { Game } from '../../game';
import { Interact } from '../../player/interact';
import type { Mover } from '../../world/movers';
import { bodyEnd, moverEnd, type Towed } from './ends';
import { nail, ropeHub, runRopes } from './trial';

/** A block on wheels that rolls without friction, along x. */
class Car implements Towed {
  readonly mover: Mover;

  constructor(
    game: Game,
    x: number,
    readonly mass: number,
    speed = 0,
  ) {
    // carOf() finds the car through the mover's owner, by its having a `ropePull`. Without the
    // owner, ropes would treat the block as immovable.
    this.mover = game.world.movers.add({ half: [1, 0.5, 0.5], owner: this });
    this.mover.pos.set(x, 0.7, 0);
    this.mover.vel.x = speed;
    game.machines.push({
      step: (h) => {
        this.mover.pos.x += this.mover.vel.x * h;
      },
      update() {},
    });
  }

  /**
   * Only the x part of an impulse counts, so the block stays on its line whatever the rope's
   * slant.
   */
  ropePull(_x: number, _y: number, _z: number, jx: number): void {
    this.mover.vel.x += jx / this.mass;
  }

  /**
   * A rope straight along x meets the full mass, one at right angles to it gets 0, which tow()
   * takes for immovable.
   */
  ropeInv(_x: number, _z: number, nx: number): number {
    return nx ** 2 / this.mass;
  }

  end(side: 1 | -1) {
    const { x } = this.mover.pos;
    return moverEnd(this.mover, new Vector3(x + side, 0.7, 0), new Vector3(side, 0, 0));
  }
}

let game: Game;

beforeEach(() => {
  game = ropeHub();
});

test('a wall stops a car at the length of the rope', () => {
  const car = new Car(game, 2, 1200, 8);
  // The rear face starts at x = 1, so the car rolls 3 m freely before the 4 m rope is taut.
  const rope = game.ropes.add(nail(0, 0.7, 0), car.end(-1), 4);
  let most = 0;
  runRopes(game, 3, () => {
    most = Math.max(most, rope.ex);
  });
  expect(most).toBeLessThan(0.15);
  expect(Math.abs(car.mover.vel.x)).toBeLessThan(0.5);
});

test('a car tows another and shares its momentum', () => {
  const front = new Car(game, 4, 2000, 6);
  const back = new Car(game, 0, 1000);
  // The faces are 2 m apart, which leaves 1 m of slack before the rope jerks.
  game.ropes.add(front.end(-1), back.end(1), 3);
  runRopes(game, 2);
  const [fast, slow] = [front.mover.vel.x, back.mover.vel.x];
  // Both cars get the same impulse with opposite signs, so the sum stays 2000 * 6. Sharing it
  // evenly gives 12,000 / 3000 = 4 m/s, the middle of the range below.
  expect(2000 * fast + 1000 * slow).toBeCloseTo(12_000);
  expect(slow).toBeGreaterThan(3);
  expect(slow).toBeLessThan(5);
});

test('who is towed slows the car down', () => {
  const car = new Car(game, 3, 1200, 5);
  const { h } = addMind(game);
  game.ropes.add(bodyEnd(h, P.CHEST), car.end(-1), 2.5);
  runRopes(game, 3);
  expect(h.rag.x[3 * P.CHEST]).toBeGreaterThan(5);
  expect(car.mover.vel.x).toBeLessThan(4.95);
  expect(car.mover.vel.x).toBeGreaterThan(1.5); // by how he falls: most often 3 to 4.5
});

test('between a wall and what nothing can stop, a rope snaps', () => {
  // It has no owner, so both inverse masses are 0 and tow() can only compare the stretch with
  // SNAPS, 0.5 m.
  const train = game.world.movers.add({ half: [1, 1, 1] });
  train.pos.set(3, 1, 0);
  game.ropes.add(nail(0, 1, 0), moverEnd(train, new Vector3(2, 1, 0), new Vector3(-1, 0, 0)), 2.2);
  // The end is now at x = 2.6, 0.4 m beyond the rope's 2.2 m: it still holds. At 3.8 the stretch
  // is 0.6 m and it snaps.
  train.pos.x = 3.6;
  runRopes(game, 0.1);
  expect(game.ropes.list).toHaveLength(1);
  train.pos.x = 3.8;
  runRopes(game, 0.1);
  expect(game.ropes.list).toHaveLength(0);
});

test.each([
  { by: 'chest', part: P.CHEST, length: 6 },
  { by: 'hand', part: P.HAND_L, length: 2.5 },
])('a rope from the $by to the ground snaps before a car that drives off tears them apart', (end) => {
  const { part, length } = end;
  game = Object.assign(ropeHub(), { interact: new Interact(), fuel: new FuelPuddles(game) });
  const car = addCar(game, 'sedan');
  car.npcDrive = true;
  const { h } = addMind(game, { x: 3 });
  h.sitInCar(car, car.seats[1]);
  game.ropes.add(bodyEnd(h, part), nail(length / 2, 0, 0), length);
  press(car, { throttle: 1 });
  runRopes(game, 3);
  expect(car.pos.z).toBeGreaterThan(10);
  expect(game.ropes.list).toHaveLength(0);
  expect([...h.rag.detached].some(Boolean)).toBe(false);
  expect(h.ride?.car).toBe(car);
});
