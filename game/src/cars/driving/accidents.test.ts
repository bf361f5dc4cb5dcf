/*
 * Puts cars into small worlds made of boxes, lets them meet each other, walls, hills or a walker,
 * and checks where and how they end. A test places its cars, gives them speed through setVel,
 * begin or trip, and lets roll run the game for some seconds. The callback of roll looks at the
 * cars while it runs and keeps the largest move in a substep. That peak tells cars that part
 * smoothly from cars that are put elsewhere at one blow, which their last position wouldn't show.
 */
import { Quaternion, Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { H, type TrialBox } from '../../body/ragdoll/trial';
import type { Game } from '../../game';
import { Hills } from '../../world/hills';
import type { Car } from '../car';
import { addCar, driven, press, roadHub, roll } from '../trial';
import { begin } from './rollover-start';

// A Math.random that stays mocked would take the chance out of the tests that come after.
afterEach(() => vi.restoreAllMocks());

/** A hill that rises by a quarter along Z, from z = 0 to 40. */
function hillHub(): Game {
  // Each slab is 0.4 m deep and 0.1 m higher than the one before: the first is 0.1 m high at z =
  // 0, the last 10 m at z = 39.6. A box is given by its centre, so half its height as y puts its
  // foot at 0.
  const slope = Array.from({ length: 100 }, (_, i): TrialBox => {
    const high = 0.1 * (i + 1);
    return [0, high / 2, 0.4 * i, 30, high, 0.4];
  });
  const game = roadHub(slope);
  // Made from the boxes that the world already holds, so the slope has to be in it first. With
  // hills set, slipOff no longer slides a car down on dry land.
  game.world.hills = Hills.under(game.world.boxes, game.world.half);
  return game;
}

/**
 * In m/s, whichever way it slides; tripByChance measures it in the same way.
 */
const across = (car: Car): number => Math.hypot(car.slide.x, car.slide.y);

describe('two cars', () => {
  test('that collide share their momentum, and both take the blow', () => {
    const game = roadHub([]);
    const moving = driven(game, 'sedan', 0, -4.45);
    const resting = addCar(game, 'sedan');
    const blows = [vi.spyOn(moving, 'crash'), vi.spyOn(resting, 'crash')];
    moving.setVel(0, 10);
    // Two substeps are enough to touch and share the momentum; a longer run would let the tyres
    // change the speeds compared below.
    roll(game, 2 * H);
    // Both have the same mass m, so the impulse is 1.12 * 10 / (2 / m) = 5.6 m: one keeps 10 - 5.6
    // = 4.4 m/s, the other gets 5.6.
    expect(moving.speed).toBeCloseTo(4.4, 1);
    expect(resting.speed).toBeCloseTo(5.6, 1);
    // After the impulse they move apart, so collide returns before it dents them again.
    for (const blow of blows) expect(blow).toHaveBeenCalledTimes(1);
  });

  test('that touch off-centre turn, the lighter one more, and slide on as they went', () => {
    const game = roadHub([]);
    const bus = driven(game, 'bus', 0, -8.3);
    // 1.6 m to the left of the bus, so the contact lies to the right of its middle: -(wx - pos.x)
    // * nz * J in turn is then positive, and so is spinV.
    const sedan = addCar(game, 'sedan', 1.6);
    bus.setVel(0, 8);
    roll(game, 0.2);
    expect(sedan.spinV).toBeGreaterThan(10 * Math.abs(bus.spinV)); // pushed on its right: to the left
    expect(sedan.speed).toBeGreaterThan(bus.speed);
    expect(across(sedan)).toBeGreaterThan(0.5);
  });

  test.each([
    { kind: 'bus', on: 'sedan' },
    { kind: 'sedan', on: 'bus' },
    { kind: 'moto', on: 'ev' },
  ] as const)(
    'of which the $kind falls on the $on: it presses its roof in, slides off and stands beside it',
    (fall) => {
      const game = roadHub([]);
      const low = addCar(game, fall.on);
      const high = addCar(game, fall.kind, 0.3, 1, 1);
      high.pos.y = low.spec.y1 + 5;
      let most = 0; // m in a substep
      roll(game, 6, () => {
        const { pos, prevPos } = high;
        // The fall itself is left out: only a push to the side would show that it was put
        // elsewhere.
        most = Math.max(most, Math.hypot(pos.x - prevPos.x, pos.z - prevPos.z));
      });
      expect(most).toBeLessThan(0.05);
      // No digits means within 0.5 m of the ground, so it can't still lie on the roof.
      expect(high.pos.y).toBeCloseTo(0, 0);
      expect(Math.hypot(low.pos.x, low.pos.z)).toBeLessThan(0.1);
      expect(low.roofCrush).toBeGreaterThan(0);
    },
  );

  // The crane lowers at so many m/s; 0 leaves the car to fall from 3 m.
  test.each([
    { kind: 'sedan', comes: 'falls', lowers: 0 },
    { kind: 'bus', comes: 'falls', lowers: 0 },
    { kind: 'sedan', comes: 'is set down by the crane', lowers: 1.8 },
  ] as const)(
    'of which the $kind $comes on a motorbike: that falls over, and slides out from below',
    ({ kind, lowers }) => {
      const game = roadHub([]);
      const bike = addCar(game, 'moto');
      const high = addCar(game, kind, 0.3, 1, 1);
      high.pos.y = 3;
      // In each step hang copies this pose to the car, so it starts where the car is, with the
      // same heading of 1, or the car would jump there.
      const hoist = { pos: high.pos.clone(), heading: 1, pitch: 0, roll: 0, vel: new Vector3(), yawRate: 0 };
      hoist.vel.y = -lowers;
      if (lowers > 0) high.hoist = hoist;
      let most = 0; // m in a substep
      roll(game, 3, () => {
        // Nothing else moves the hoist here. Its vel.y names the same speed, since hang hands that
        // to the car as vy. For a car that falls this changes nothing.
        hoist.pos.y = Math.max(0, hoist.pos.y - lowers * H);
        const { pos, prevPos } = bike;
        most = Math.max(most, Math.hypot(pos.x - prevPos.x, pos.z - prevPos.z));
      });
      // What collide adds to part them is at most 0.05 m a substep for a motorbike; the rest
      // leaves room for its own speed.
      expect(most).toBeLessThan(0.11);
      expect(bike).toMatchObject({ down: true });
      expect(bike.pos.distanceTo(high.pos)).toBeGreaterThan(high.spec.wid / 2);
    },
  );

  test.each([
    { what: 'slides from the bonnet up the windscreen', z: 3.9, y: 1.1, speed: -3, rolls: 0 },
    { what: 'rolls over on the roof', z: 0, y: 2, speed: 3, rolls: 4 },
  ])('that go on smoothly as one $what', ({ z, y, speed, rolls }) => {
    const game = roadHub([]);
    addCar(game, 'ev');
    const high = addCar(game, 'ev', 0.3, z);
    high.pos.y = y;
    // With 0 it stays out of a tumble, and slides at -3 m/s from z = 3.9 towards the one at z = 0.
    if (rolls) begin(high).w.set(1, 0.5, rolls);
    high.setVel(0, speed);
    const before = game.cars.map(({ pos }) => pos.clone());
    let most = 0; // m in a substep
    roll(game, 4, () => {
      game.cars.forEach(({ pos }, i) => {
        // Height counts here too, and both cars do: neither may be lifted out of the other at one
        // blow.
        most = Math.max(most, pos.distanceTo(before[i]));
        before[i].copy(pos);
      });
    });
    expect(most).toBeLessThan(0.15);
  });

  test('that cannot get apart between two walls rest on each other', () => {
    // The walls are 1 m thick, so from -1.7 to 1.7 there are 3.4 m between them.
    const game = roadHub([-2.2, 2.2].map((x) => [x, 2, 0, 1, 4, 12] as const));
    addCar(game, 'sedan');
    const high = addCar(game, 'ev', 0.1);
    high.pos.y = 2.5;
    roll(game, 6);
    const { x, y } = high.pos;
    expect(y).toBeGreaterThan(1);
    // Two digits allow 0.005 m: in no substep of this second may they still push each other to and
    // fro.
    roll(game, 1, () => expect(high.pos.x).toBeCloseTo(x, 2));
  });

  test('that meet on a hill collide, where one stands far above the other', () => {
    const game = hillHub();
    // 14 m further up a slope of one in four, the bus stands about 3.5 m above the sedan. Heights
    // compared without the slope would take it for a car overhead.
    const bus = addCar(game, 'bus', 0, 24);
    const sedan = addCar(game, 'sedan', 0, 10);
    for (const car of game.cars) {
      // Looked for from y = 20 downwards, well above the top of the hill at 10 m.
      car.pos.y = game.world.groundAt(0, car.pos.z, 20);
      car.npcDrive = true;
      press(car, { brake: car === bus });
    }
    sedan.speed = 14;
    press(sedan, { throttle: 1 });
    const blow = vi.spyOn(sedan, 'crash');
    roll(game, 2);
    expect(blow).toHaveBeenCalled();
    expect(bus.pos.z - sedan.pos.z).toBeGreaterThan(7); // half of both
  });
});

describe('a wall', () => {
  const DEG = Math.PI / 180;
  const WALL = [-3, 2, 0, 6, 4, 110] as const; // its face lies at x = 0

  test.each([
    { degrees: 10, throttle: 1 },
    { degrees: 30, throttle: 1 },
    { degrees: -20, throttle: -1 },
  ])('turns a sedan that meets it at $degrees degrees, no further than along it', ({ degrees, throttle }) => {
    // Both ways lead to the wall: at 10 degrees the heading is -10 and 12 m/s bring it 2.1 m/s
    // nearer. The last row starts at z = 25 with a heading of +20 and backs at -12 m/s, which also
    // takes it towards smaller x.
    const car = driven(roadHub([WALL]), 'sedan', 2.6, -25 * throttle, -degrees * DEG);
    car.speed = 12 * throttle;
    press(car, { throttle });
    roll(car.game, 2.2);
    expect(Math.abs(car.heading / DEG)).toBeLessThan(4);
    expect(car.speed * throttle).toBeGreaterThan(5);
  });

  test.each([0, 1.5])('does not turn a sedan that meets its end head-on, %d m beside the middle', (aside) => {
    // The wall ends at z = 6 and is 2 m wide; moved by 1.5 m it reaches from x = 0.5 to 2.5, so
    // that only one side of the nose meets it.
    const car = driven(roadHub([[aside, 2, 8, 2, 4, 4]]), 'sedan');
    car.speed = 12;
    press(car, { throttle: 1 });
    roll(car.game, 2);
    expect(Math.abs(car.heading / DEG)).toBeLessThan(10);
  });
});

test('a rolling bus that comes down on a podium is thrown off it, not put elsewhere', () => {
  // From z = 14.5 to 17.5 and 0.9 m high: at 20 m/s the bus needs some 0.7 s to get there.
  const game = roadHub([[0, 0.45, 16, 28, 0.9, 3]]);
  const bus = addCar(game, 'bus');
  bus.pos.y = 2.5;
  begin(bus).w.set(0.5, 0.4, 0.3);
  bus.setVel(0, 20);
  let most = 0; // m in a substep
  roll(game, 3, () => {
    const { pos, prevPos } = bus;
    most = Math.max(most, Math.hypot(pos.x - prevPos.x, pos.z - prevPos.z));
  });
  expect(most).toBeLessThan(0.3);
});

test('a car that rolls over on a hill is thrown about by its ground alone', () => {
  const game = hillHub();
  const car = addCar(game, 'ev', 0, 20);
  car.pos.y = game.world.groundAt(0, 20, 20);
  car.setVel(9, 0);
  car.trip(new Vector3(9, 0, 0));
  let most = 0; // m in a substep
  roll(game, 2, () => {
    const { pos, prevPos } = car;
    most = Math.max(most, Math.hypot(pos.x - prevPos.x, pos.z - prevPos.z));
  });
  expect(most).toBeLessThan(0.15);
});

describe('a sedan that trips sideways', () => {
  // 1 on its wheels, 0 on its side, -1 on its roof.
  const up = (car: Car) => new Vector3(0, 1, 0).transformDirection(car.mat).y;

  function tripped(v: number): Car {
    const game = roadHub([]);
    const car = addCar(game, 'sedan');
    trip(car, v);
    return car;
  }

  function trip(car: Car, v: number): void {
    car.setVel(v, 0);
    car.trip(new Vector3(v, 0, 0));
  }

  test.each([
    { v: 12, lies: 'on its side', from: -0.5, to: 0.5 },
    { v: 16, lies: 'on its roof', from: -1, to: -0.7 },
  ])('at $v m/s mostly ends $lies, and lies still within 5 s', ({ v, from, to }) => {
    const car = tripped(v);
    let so = 0;
    // Chance decides how a tumble ends, so more than half of 60 have to end as named, but each has
    // to lie still after its 5 s.
    for (let n = 0; n < 60; n++) {
      roll(car.game, 5);
      expect(across(car) + Math.abs(car.speed)).toBeLessThan(0.01);
      if (up(car) >= from && up(car) <= to) so++;
      // Back on its wheels before it trips again; the trip after the last look isn't checked.
      car.respawn(false, true);
      trip(car, v);
    }
    expect(so).toBeGreaterThan(30);
  });

  test('is drawn turning evenly, however its angles jump, also on a rope and down into a pool', () => {
    vi.spyOn(Math, 'random').mockReturnValue(0.5); // how far it gets is left to chance
    const car = addCar(roadHub(), 'sedan', -0.5, 9.5);
    trip(car, -16);
    car.push(-5, 0);
    car.ropePull(-1, 0.5, 11.5, -300, 0, 0);
    const [before, now] = [new Quaternion(), new Quaternion()];
    // Drawn once before it is measured, or the first step would count from no rotation at all.
    car.update(0);
    car.body.updateWorldMatrix(true, false);
    car.body.getWorldQuaternion(before);
    let most = 0;
    roll(car.game, 3, () => {
      // Four frames for each substep. Angles may jump while the car turns evenly, so whole
      // rotations are compared: angleTo gives the one angle between them.
      for (const alpha of [0.25, 0.5, 0.75, 1]) {
        car.update(H / 4, alpha);
        car.body.updateWorldMatrix(true, false);
        most = Math.max(most, before.angleTo(car.body.getWorldQuaternion(now)));
        before.copy(now);
      }
    });
    expect(most).toBeLessThan(0.04);
    expect(car.pos.y).toBeLessThan(-0.5);
  });

  test('since its flat tyres dig in while it slides rolls on along its way', () => {
    const car = addCar(roadHub([]), 'sedan');
    // Its left wheels: at heading 0 left is +x, the way it slides.
    car.dmg.w[0].flat = car.dmg.w[2].flat = 1;
    let from = 0;
    // When it trips is left to chance, so its slide is renewed every 0.1 s, for 10 s at most. The
    // last x before the tumble is where the way it rolls begins.
    for (let n = 0; n < 100 && !car.tumble; n++) {
      car.setVel(13, 0);
      roll(car.game, 0.1, () => {
        if (!car.tumble) from = car.pos.x;
      });
    }
    roll(car.game, 5);
    expect(car.pos.x - from).toBeGreaterThan(3);
  });

  test('wakes when it is pushed', () => {
    const car = tripped(12);
    roll(car.game, 6);
    // Unless it sleeps by now, the push shows nothing about waking.
    expect(car.tumble?.sleep).toBe(true);
    const { x } = car.pos;
    car.push(4, 0);
    roll(car.game, 1);
    expect(car.pos.x).toBeGreaterThan(x + 0.2);
  });
});

test.each([0.9, 1.1, 1.3])('a bus that trips, askew by %d rad, rolls over and is not thrown up', (askew) => {
  const bus = addCar(roadHub([]), 'bus');
  bus.heading = askew;
  bus.setVel(0, 20);
  bus.trip(new Vector3(0, 0, 20));
  roll(bus.game, 2, () => expect(bus.tumble?.C.y ?? 0).toBeLessThan(3.6));
});

test.each([0, 0.6, 1.2])(
  'a bus that rolls, askew by %d rad, into a passage too narrow for it never comes out behind its wall',
  (askew) => {
    // A wall 5.5 m high with its face at z = -2.95, and a step 1 m high from z = 1.7 on: 4.65 m
    // lie between them.
    const game = roadHub([
      [0, 2.75, -3.2, 400, 5.5, 0.5],
      [0, 0.5, 5.6, 400, 1, 7.8],
    ]);
    const bus = addCar(game, 'bus');
    bus.heading = Math.PI / 2 + askew;
    const { V, w } = begin(bus);
    V.set(18, 0, 0);
    w.set(0.3, 0.9, 0.3);
    // -3.2 is the middle of the wall. Looking in every substep also catches a bus that goes
    // through and comes back.
    roll(game, 4, () => expect(bus.pos.z).toBeGreaterThan(-3.2));
  },
);

test('whoever is struck is hurt, lands on the bonnet, and ends far from there', () => {
  const game = roadHub([]);
  const { h } = addMind(game, { heading: Math.PI / 2 });
  const car = driven(game, 'sedan', 0, -8);
  car.setVel(0, 14);
  let carried = false;
  live(game, 4, (t) => {
    // 8 m at 14 m/s take less than 0.6 s, so it strikes before it brakes.
    car.ctl.brake = t > 1;
    // Kept once it was so, since whoever is carried comes down again later.
    carried ||= h.pelvis.y > 0.95 && h.state === 'fallen';
  });
  expect(carried).toBe(true);
  expect(h.phys.pain).toBeGreaterThan(0.3);
  expect(h.pelvis.z).toBeGreaterThan(8);
});
