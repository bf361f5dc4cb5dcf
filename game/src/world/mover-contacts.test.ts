/*
 * Checks how a ragdoll's particles are pushed out of moving boxes and what speed, harm and reports
 * come of it. Each test sets up one box and one body with touch(), changes the mover or the body,
 * and mostly runs a single step() before it reads the places and speeds. A speed is the difference
 * between x and px over H, so both arrays have to be set together.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { limpBody, trialWorld } from '../body/ragdoll/trial';
import type { MoverOptions } from './movers';

const H = 1 / 120;

/** A body of which one particle, the root, touches a 1 m cube at the origin, moving at (vx, vy, vz). */
function touch(o: Partial<MoverOptions> = {}, at = [0.5, 0, 0], v = [0, 0, 0]) {
  const world = trialWorld();
  const { movers } = world;
  const mover = movers.add({ half: [0.5, 0.5, 0.5], ...o });
  const rag = limpBody(world);
  const i = rag.def.ROOT;
  // The other particles wait at 50 m on each axis, out of the mover's reach, so that only the root
  // can be hit.
  rag.x.fill(50);
  rag.x.set(at, i * 3);
  rag.px.set(rag.x);
  // The place one step earlier carries the speed: at 5 m/s it lies 5/120 m behind.
  for (let k = 0; k < 3; k++) rag.px[i * 3 + k] -= v[k] * H;
  const velocity = () => [0, 1, 2].map((k) => (rag.x[i * 3 + k] - rag.px[i * 3 + k]) / H);
  // A correction of the position alone, as the solver's: what the push itself adds to the speed is capped there
  const step = (creature: TrialCreature | null = null) => {
    movers.sync();
    if (!movers.prep(rag)) return;
    const before = rag.x.slice();
    movers.collide(rag);
    // px moves along with x, so the push out of the box adds no speed of its own, and what
    // velocity() reads afterwards comes from the mover's contact alone.
    for (let k = 0; k < before.length; k++) rag.px[k] += rag.x[k] - before[k];
    movers.velocity(rag, H, creature);
  };
  return { world, movers, mover, rag, i, r: rag.def.RADIUS[i], mass: rag.def.MASS[i], velocity, step };
}

// All faces are equally near here, and a tie goes to x, with + for a centre at exactly 0.
test('a particle in the middle of a cube goes out along +x', () => {
  const t = touch({}, [0, 0, 0]);
  t.step();
  expect(t.rag.x[t.i * 3]).toBeCloseTo(0.5 + t.r, 5);
  expect(t.rag.x[t.i * 3 + 1]).toBe(0);
});

// Unturned, the box would reach 5 m along z and the particle would leave along x. Turned, the
// nearest face is 0.05 m away along z.
test('a turned mover pushes along its own face', () => {
  const t = touch({ half: [0.5, 0.5, 5] }, [0, 0, 0.45]);
  t.mover.quat.setFromAxisAngle({ x: 0, y: 1, z: 0 }, Math.PI / 2); // its short side along z
  t.step();
  expect(t.rag.x[t.i * 3 + 2]).toBeCloseTo(0.5 + t.r, 5);
  expect(t.rag.x[t.i * 3]).toBeCloseTo(0, 5);
});

test('a train throws a body at its own speed and tells both sides', () => {
  const hits: number[] = [];
  const t = touch({ onHit: (_c, speed, mass) => hits.push(speed, mass) });
  const marks: number[] = [];
  t.movers.onImpact = (_m, _c, particle) => marks.push(particle);
  t.mover.vel.set(20, 0, 10);
  t.step();
  const [vx, , vz] = t.velocity();
  expect(vx).toBeCloseTo(20, 2);
  // The mover slides past at 10 m/s, of which a particle takes on 0.35 at most. The hard push
  // would allow more friction than that.
  expect(vz).toBeCloseTo(3.5, 2); // part of the sliding speed
  expect(t.rag.hitImpact).toBeCloseTo(20, 2);
  expect(t.rag.hitPart).toBe(t.i);
  expect(hits[0]).toBeCloseTo(20, 2);
  expect(hits[1]).toBeCloseTo(t.mass, 5);
  expect(marks).toEqual([t.i]);
});

test('who leaves faster than the mover follows is not pushed', () => {
  const t = touch({}, [0.5, 0, 0], [5, 0, 0]);
  t.mover.vel.set(2, 0, 0);
  t.step();
  expect(t.velocity()[0]).toBeCloseTo(5, 2);
  expect(t.rag.hitImpact).toBeCloseTo(0);
});

test('a light bag gives way: speed split by mass, no harm from the first 1.5 m/s, the rest comes back', () => {
  const t = touch({ mass: 7 });
  t.mover.light = true;
  const back: number[] = [];
  t.mover.react = (_x, _y, _z, jx) => back.push(jx);
  t.mover.vel.set(2, 0, 0);
  t.step();
  // A particle as heavy as the bag would get 1 m/s of the 2. The mover receives the same momentum
  // with the opposite sign.
  const gain = (2 * 7) / (7 + t.mass);
  expect(t.velocity()[0]).toBeCloseTo(gain, 3);
  expect(t.rag.hitImpact).toBeCloseTo(0);
  expect(back[0]).toBeCloseTo(-gain * t.mass, 3);
});

class Walker extends TrialCreature {
  override readonly loco = { heading: 0, mode: 'stand', root: new Vector3() };
}

/**
 * A person counts as being up on a laden vehicle when the feet are above its underside, here at
 * -0.5 m: -0.9 is below that, 0.5 above.
 */
const BESIDE = -0.9; // m, feet under the middle of a vehicle
const ON_TOP = 0.5;

// All four meet at 2 m/s. Below 0.4 m/s the car counts as parked, and a standing person's impact
// is halved to 1, or dropped if they are up on it. At 2 m/s it counts in full.
test.each([
  { what: 'stepping into a parked car hurts half', car: 0, person: -2, speed: 1 },
  { what: 'so does one that carries somebody', car: 0, person: -2, speed: 1, laden: 60 },
  { what: 'up there it hurts nobody', car: 0, person: -2, speed: 0, laden: 60, feet: ON_TOP },
  { what: 'a car driving into a person hurts in full', car: 2, person: 0, speed: 2 },
])('$what', ({ car, person, speed, laden = 0, feet = BESIDE }) => {
  const t = touch({}, [0.5, 0, 0], [person, 0, 0]);
  t.mover.vel.set(car, 0, 0);
  t.mover.laden = laden;
  const walker = new Walker(trialGame(t.world));
  walker.loco.root.y = feet;
  t.step(walker);
  expect(t.rag.hitImpact).toBeCloseTo(speed, 3);
});

test('the underside of a container crushes instead of pushing', () => {
  const t = touch({}, [0, -0.5, 0]);
  const crushed: number[] = [];
  t.mover.noDown = true;
  // The list's new length is above 0, so this returns true. Only false would let the particle be
  // pushed out downwards.
  t.mover.crush = (_rag, particle) => crushed.push(particle) > 0;
  t.step();
  expect(crushed).toEqual([t.i]);
  expect(t.rag.x[t.i * 3 + 1]).toBe(-0.5);
});

test('the vehicle a body rides, or has just left, does not push it', () => {
  const car = {};
  const t = touch({ owner: car });
  t.rag.rideCar = car;
  expect(t.movers.prep(t.rag)).toBe(0);
  t.rag.rideCar = null;
  t.rag.noCar = car;
  t.rag.noCarN = 72;
  let free = 0;
  while (t.movers.prep(t.rag) === 0) free++;
  // prep counts down before it compares, so the 72nd call already finds the mover again.
  expect(free).toBe(71);
});

test('only what moves wakes a sleeper', () => {
  const t = touch();
  expect(t.movers.near(t.rag)).toBe(true);
  t.mover.still = true;
  expect(t.movers.near(t.rag)).toBe(false);
  t.mover.still = false;
  // The distance is now 3.5 m from centre to root, beyond the mover's radius and the body's reach
  // together.
  t.mover.pos.x = -3;
  expect(t.movers.near(t.rag)).toBe(false);
});

test('marks tell more movers apart than 16 bits hold', () => {
  const t = touch();
  t.mover.active = false;
  // A mark is the mover's index plus 1, and velocity() finds the mover by it. Past 32,767 a signed
  // 16-bit mark would wrap and name the wrong one.
  for (let k = 0; k < 33_000; k++) t.movers.add({ half: [0.1, 0.1, 0.1] }).active = false;
  const last = t.movers.add({ half: [0.5, 0.5, 0.5] });
  last.vel.set(3, 0, 0);
  t.step();
  expect(t.velocity()[0]).toBeCloseTo(3, 3);
});

// The particle ends 1 cm past the middle of the door. At 8 m/s it came from z = 0.057, so it goes
// back to +z, although the face at -z is nearer. For the moving leaf, the door's own 10/120 m is
// added to the earlier place, which gives 0.073.
test.each([
  { what: 'a hand at 8 m/s', person: -8, leaf: 0 },
  { what: 'a head at 14 m/s', person: -14, leaf: 0 },
  { what: 'whom a leaf strikes at 10 m/s', person: 0, leaf: 10 },
])('a thin door keeps $what on its own side', ({ person, leaf }) => {
  const t = touch({ half: [0.5, 1, 0.021] }, [0, 0, -0.01], [0, 0, person]);
  // The crossing test takes the step's length from the body, not from an argument.
  t.rag._h = H;
  t.mover.vel.set(0, 0, leaf);
  t.step();
  expect(t.rag.x[t.i * 3 + 2]).toBeCloseTo(0.021 + t.r, 5);
});
