/*
 * Seats people in cars, steps the world with `live` or `roll`, and checks where their particles
 * are in the car's own frame, so that the car's travel drops out of the numbers. `full` builds the
 * car and fills its seats in order, and `inside` turns world positions into that frame through
 * `car.inv`. The tests that need lively passengers call `beside` in each step, since those far
 * from the camera freeze. The scratch vector `l` is shared, so what it holds lasts only until the
 * next call of `inside`.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { H } from '../../body/ragdoll/trial';
import { P } from '../../body/skeleton/particles';
import type { Car } from '../car';
import { REAR_WINDOW } from '../escape/openings';
import type { CarKind } from '../specs/spec';
import { addCar, press, roadHub, roll } from '../trial';
import { hullHalf } from '../water/hull';

// One test pins `Math.random`; without this the constant would leak into the tests after it.
afterEach(() => vi.restoreAllMocks());

const l = new Vector3();

/** Where a particle is in the car's frame, as numbers of its own. */
const inside = (car: Car, { rag }: Rider, i: number) =>
  l
    .fromArray(rag.x, 3 * i)
    .applyMatrix4(car.inv)
    .toArray();

type Rider = ReturnType<typeof seat>;

/**
 * `n` picks the seat and also the starting place, 20 + n, so that no two start at the same x. A
 * height of 1.95 m gives a scale of about 1.11.
 */
function seat(car: Car, n: number, height = 1.75) {
  const { h } = addMind(car.game, { x: 20 + n, outfit: { scale: height / 1.75 } });
  h.sitInCar(car, car.seats[n]);
  return h;
}

/**
 * The order of the heights is the order of the seats: the first goes to `car.seats[0]`.
 */
function full(kind: CarKind, ...heights: number[]) {
  const car = addCar(roadHub([]), kind);
  car.npcDrive = true;
  return { car, game: car.game, riders: heights.map((height, n) => seat(car, n, height)) };
}

/** The camera rides along: nobody is frozen. */
const beside = ({ game, pos }: Car) => game.camera.position.copy(pos);

describe.each<CarKind>(['sedan', 'ev', 'bus'])('in a %s', (kind) => {
  test('people of all heights sit still under its roof through starts, bends and stops', () => {
    const { car, game, riders } = full(kind, 1.55, 1.75, 1.95);
    // They settle for 0.2 s first, or the drop into the seat would count as a jolt.
    live(game, 0.2, () => beside(car));
    const shown = riders.map((h) => inside(car, h, P.PELVIS));
    const rear = car.spec.windows[REAR_WINDOW];
    let jolt = 0;
    live(game, 6, (t) => {
      beside(car);
      press(car, t < 4 ? { throttle: 1, steer: Math.sin(3 * t) } : { brake: true });
      riders.forEach((h, n) => {
        const now = inside(car, h, P.PELVIS);
        // Compares with the step before, not with the start: slow sliding passes, a twitch does
        // not.
        jolt = Math.max(jolt, Math.hypot(...now.map((v, k) => v - shown[n][k])));
        shown[n] = now;
        const [, head] = inside(car, h, P.HEAD);
        expect(head + h.def.RADIUS[P.HEAD]).toBeLessThan(car.spec.y1 - 0.03);
        // It isn't only the roof that keeps the tall down: they duck
        const wants = l.fromArray(h.rag.T, 3 * P.HEAD).applyMatrix4(car.inv).y + h.def.RADIUS[P.HEAD];
        // `l` still holds the point taken from `rag.T`, and the rear window check below reads it.
        // A call of `inside` in between would overwrite it.
        expect(wants).toBeLessThan(car.spec.y1 - 0.03);
        // Nor does hair stick out through the rear window
        if (car.spec.car) expect(l.sub(rear.o).dot(rear.Z) + h.def.RADIUS[P.HEAD]).toBeLessThan(-0.025);
        expect(inside(car, h, P.HIP_L)[1] - car.seats[n].y).toBeGreaterThan(0.04);
      });
    });
    expect(jolt).toBeLessThan(0.012); // m a frame
    expect(riders.map(({ state }) => state)).toEqual(['sitchair', 'sitchair', 'sitchair']);
  });
});

test('a wall at 12 m/s throws them forward once; dazed they slump, and are still in their seats', () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.4);
  const { car, game, riders } = full('sedan', 1.75, 1.7, 1.8, 1.65);
  live(game, 0.5, () => beside(car));
  const before = riders.map((h) => inside(car, h, P.CHEST)[2]);
  // The car stands, so it has lost all of these 12 m/s. `ejectRiders` passes on 0.8 of that: 12 *
  // 0.8 = 9.6 m/s forwards, as expected below.
  car._vPre.set(0, 0, 12);
  // All four calls fall in the same `simTime`, so `_thrownT` lets only the first one through.
  // Thrown each time, the chest would reach 4 * 9.6 = 38.4 m/s.
  for (let i = 0; i < 4; i++) car._ejectRiders(12); // a hard landing is four crashes
  const [{ rag }] = riders;
  expect(rag.hitImpact).toBeLessThan(12);
  const o = 3 * P.CHEST + 2;
  // Speed is the difference between `x` and `px` over one substep; `o` is the chest's z.
  expect((rag.x[o] - rag.px[o]) / H).toBeCloseTo(9.6, 0);
  const most = before.map(() => 0);
  live(game, 1.2, () => {
    beside(car);
    riders.forEach((h, n) => {
      most[n] = Math.max(most[n], inside(car, h, P.CHEST)[2] - before[n]);
    });
  });
  for (const way of most) expect(way).toBeGreaterThan(0.12);
  for (const h of riders) {
    expect(h.ride?.car).toBe(car);
    expect(h.state).toMatch(/fallen|unconscious/);
  }
});

test('the dead in a car come to rest, and ride along as one piece until it is struck', () => {
  const { car, game, riders } = full('sedan', 1.75);
  const [h] = riders;
  h.phys.kill('hypoxia');
  live(game, 15, () => beside(car));
  expect(h.rag.sleeping).toBe(true);
  for (const i of [P.HIP_L, P.HIP_R, P.KNEE_L, P.KNEE_R]) {
    expect(inside(car, h, i)[1] - car.seats[0].y).toBeGreaterThan(-0.01); // on the cushion, not in it
  }
  const before = inside(car, h, P.HAND_L);
  // Pressed once, after the body fell asleep: the drive alone must not wake it, and the hand may
  // shift by less than 1 mm in the car's frame.
  press(car, { throttle: 1, steer: 1 });
  live(game, 2, () => beside(car));
  expect(h.rag.sleeping).toBe(true);
  const after = inside(car, h, P.HAND_L);
  expect(Math.hypot(...after.map((v, k) => v - before[k]))).toBeLessThan(0.001);
  // Only the time of the crash is set, with no push, so it is this mark that wakes the body within
  // two substeps.
  car.crashT = game.simTime;
  live(game, 2 * H);
  expect(h.rag.sleeping).toBe(false);
});

test.each<CarKind>(['sedan', 'ev'])(
  'in a %s that lies on its side the dead lie on its windows, not beyond them',
  (kind) => {
    const { car, game, riders } = full(kind, 1.75, 1.75, 1.75);
    live(game, 0.2, () => beside(car));
    const fall = car._tumbleInit();
    // A quarter turn about z takes the car's +x side down to the road, so `C` has to be half a
    // width up.
    fall.Q.setFromAxisAngle(new Vector3(0, 0, 1), -Math.PI / 2);
    fall.C.y = car.spec.wid / 2 + 0.05;
    for (const h of riders) h.phys.kill('hypoxia');
    live(game, 3, () => beside(car));
    for (const h of riders) {
      const [x, y, z] = inside(car, h, P.HEAD);
      // The hull's half width at the head's own height and length, as windows lean inwards.
      // Without a hull the wall would be 0 and leave the head just 2 cm.
      const wall = car.hull ? hullHalf(car.hull, z, y) : 0;
      expect(Math.abs(x) + h.def.RADIUS[P.HEAD]).toBeLessThan(wall + 0.02);
    }
  },
);

test('who is dragged off a seat and let go lies on the seats, not in them', () => {
  const { car, game, riders } = full('ev', 1.75);
  const [h] = riders;
  h.phys.kill('hypoxia');
  live(game, 0.5, () => beside(car));
  // Shifts the whole body 35 cm along x. Moving `x` and `px` alike adds no speed; moving `x` alone
  // would fling it away.
  for (const points of [h.rag.x, h.rag.px]) for (let o = 0; o < points.length; o += 3) points[o] -= 0.35;
  car._unseat(0);
  live(game, 8, () => beside(car));
  expect(h.inCab).toBe(car);
  expect(h.rag.sleeping).toBe(true);
  expect(inside(car, h, P.PELVIS)[1] - car.seats[0].y).toBeGreaterThan(0);
});

test('far from the camera calm passengers are frozen, until somebody strikes them or the car', () => {
  const { car, game, riders } = full('sedan', 1.75);
  const [h] = riders;
  live(game, 3);
  // Puts the camera `far` m to the side and runs one substep, in which the freezing is decided
  // anew.
  const frozen = (far: number) => {
    game.camera.position.copy(car.pos).setX(car.pos.x + far);
    roll(game, H);
    return h.rag.frozen;
  };
  expect([frozen(34.9), frozen(35.1)]).toEqual([false, true]);
  h.lastHitT = h.time;
  expect(frozen(40)).toBe(false);
  // Takes the first reason away again, so that only the crash can keep the passenger awake in the
  // last check.
  h.lastHitT = -10;
  car.crashT = game.simTime;
  expect(frozen(40)).toBe(false);
});

test.each([
  { lowered: 0.5, stays: false },
  { lowered: 0.7, stays: true },
])('a hand out of a window that is lowered by $lowered stays out: $stays', ({ lowered, stays }) => {
  const { car, riders } = full('sedan', 1.75);
  const [{ rag }] = riders;
  const [window] = car.doorSt[0].d.win;
  const { o, X, Y, Z, u0, u1, v0, v1 } = car.spec.windows[window];
  car.winDrop[window] = lowered;
  // The middle of the pane, then 10 cm out along its normal.
  l.copy(o)
    .addScaledVector(X, (u0 + u1) / 2)
    .addScaledVector(Y, (v0 + v1) / 2)
    .addScaledVector(Z, 0.1);
  // Kept before `applyMatrix4` turns `l` into a point of the world.
  const { x } = l;
  l.applyMatrix4(car.mat).toArray(rag.x, 3 * P.HAND_L);
  // Puts the body at rest, or the hand's jump would count as speed.
  rag.px.set(rag.x);
  roll(car.game, H);
  expect(inside(car, riders[0], P.HAND_L)[0] > x - 0.01).toBe(stays);
});

test('who gets up while the bus drives off is not torn to its rear wall', () => {
  const { car, game, riders } = full('bus', 1.75);
  const [h] = riders;
  live(game, 0.5, () => beside(car));
  h.setState('calm');
  expect(h.onBus).toBe(car);
  const [, , from] = inside(car, h, P.PELVIS);
  // At 8 m/s the bus would cover some 10 m in the 1.3 s below, so somebody who isn't carried along
  // would soon be more than 0.8 m off.
  car.setVel(0, 8);
  live(game, 1.3, () => {
    beside(car);
    expect(Math.abs(inside(car, h, P.PELVIS)[2] - from)).toBeLessThan(0.8); // it makes for a door
    expect(inside(car, h, P.HEAD)[1]).toBeGreaterThan(1.3);
  });
  expect(h.loco.mode).toBe('stand');
});

test('somebody blown out of a driving car flies on with its speed', () => {
  const { car, game, riders } = full('sedan', 1.75);
  const [{ rag }] = riders;
  car.setVel(0, 15);
  // Two substeps in which the rider takes on the car's speed, before the body is moved out
  // sideways.
  roll(game, 2 * H);
  for (const points of [rag.x, rag.px]) for (let o = 0; o < points.length; o += 3) points[o] += 1.6;
  roll(game, H);
  expect(riders[0].ride).toBeNull();
  // The sideways shift left z alone, so nearly all of the 15 m/s must still be there.
  expect((rag.x[2] - rag.px[2]) / H).toBeGreaterThan(13);
});
