/*
 * Plays out falls beside walls and brushes with a car, and checks when hands catch, hold and let
 * go. The ledge tests step the simulated body and update the grips after each frame; the car tests
 * call `grabMover`, `update` and `pre` directly, without stepping physics. The mocked Math.random
 * settles whether a falling person reacts in time. Both setups add their person before `addGrips`,
 * which hooks only creatures already in the game.
 */
import type { Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Car } from '../../cars/car';
import type { Mover } from '../../world/movers';
import type { Human } from '../human/human';
import { addPerson, play, testHub } from '../human/test-hub';
import { H, type TrialBox } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import type { Grips } from './grips';
import { addGrips } from './grips-trial';

const FRAME = 2 * H;

beforeEach(() => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5); // the reflex comes in time
});
afterEach(() => vi.restoreAllMocks());

function run(h: Human, grips: Grips, seconds: number, each?: () => void): void {
  play(h.game, seconds, () => {
    grips.update(FRAME);
    each?.();
  });
}

// ---- ledges

const wall = (top: number): TrialBox => [0, top / 2, 1.6, 8, top, 2.5]; // its face at z = 0.35

/** Drops along a wall that it faces, the feet at the height of its top. */
function dropBeside(...boxes: TrialBox[]): { h: Human; grips: Grips } {
  const game = testHub(boxes);
  // A box's second number is the height of its centre, so twice that is its top: 1.5 gives 3 m for
  // wall(3).
  const h = addPerson(game, { y: 2 * boxes[0][1] });
  return { h, grips: addGrips(game) };
}

test('a falling person catches the top of a wall, hangs, and drops when the grip is spent', () => {
  const { h, grips } = dropBeside(wall(3));
  run(h, grips, 1.1);
  expect(h.grip?.hands.some(({ reach }) => !reach)).toBe(true);
  expect(h.state).toBe('fallen');
  const hanging = h.pelvis.y;
  expect(hanging).toBeGreaterThan(1.5);
  // -1 marks the climb as failed, so the body goes on hanging and its height can be compared.
  if (h.grip) h.grip.climb = -1;
  run(h, grips, 1);
  expect(Math.abs(h.pelvis.y - hanging)).toBeLessThan(0.15);
  // Two hands lose at least 0.045 a second, so 0.1 drops below 0.06, where the fingers open, in
  // under 0.9 s.
  if (h.grip) h.grip.str = 0.1;
  run(h, grips, 2);
  expect(h.grip).toBeNull();
  // Letting go caps stamina at the strength left, which is just under 0.06 here.
  expect(h.brain.stamina).toBeLessThan(0.07);
  expect(h.pelvis.y).toBeLessThan(0.4);
});

test('with strength left it climbs up and lies on the top', () => {
  const { h, grips } = dropBeside(wall(3));
  run(h, grips, 6);
  expect(h.grip).toBeNull();
  // A spent grip ends in null too; only the height tells a climb from a drop.
  expect(h.pelvis.y).toBeGreaterThan(3);
});

test.each([
  { what: 'a reflex too late', boxes: [wall(3)], chance: 0.1 },
  { what: 'a table', boxes: [wall(1)] },
  { what: 'a wall that goes on', boxes: [wall(3), [0, 4.5, 1.6, 8, 3, 2.5] as TrialBox] },
  { what: 'broken arms', boxes: [wall(3)], broken: true },
])('$what: no grip', ({ boxes, chance = 0.5, broken = false }) => {
  vi.spyOn(Math, 'random').mockReturnValue(chance);
  const { h, grips } = dropBeside(...boxes);
  // One sound arm is enough for a grip, so both have to be put out of use.
  if (broken) for (const bone of [0, 3]) h.rag.fracture(bone, 0.5);
  let gripped = false;
  run(h, grips, 1.5, () => {
    // Latched on each frame, since a short grip could be over before the run ends.
    gripped ||= h.grip !== null;
  });
  expect(gripped).toBe(false);
});

test('who faints lets go and catches nothing for a while', () => {
  const { h, grips } = dropBeside(wall(3));
  run(h, grips, 1);
  h.phys.conscious = 0.3;
  grips.update(FRAME);
  expect(h.grip).toBeNull();
  h.phys.conscious = 1;
  expect(grips._canGrab(h)).toBe(false);
  // Exactly the pause that `release` set: the test there is a strict "less than", so the moment it
  // ends already counts.
  h.game.simTime += 1.5;
  expect(grips._canGrab(h)).toBe(true);
});

// ---- cars

/** A car's front right before a standing person. */
function besideCar(): { h: Human; grips: Grips; m: Mover; drive(speed: number): void } {
  const game = testHub();
  const h = addPerson(game);
  const car: Car = Object.assign(Object.create(null), {
    speed: 3,
    aboard: [],
    gripPoint: (x: number, _y: number, _z: number, out: Vector3) => out.set(x, 0.2, -2),
  });
  const m = game.world.movers.add({ half: [0.9, 0.5, 2], owner: car });
  // Puts the front at z = 2.3 - 2 = 0.3, where `gripPoint` lies with its local z of -2.
  m.pos.set(0, 0.7, 2.3);
  game.cars.push(car);
  game.world.movers.sync();
  const drive = (speed: number) => Object.assign(car, { speed });
  return { h, grips: addGrips(game), m, drive };
}

test('a person holds on to a slow car, runs along, is dragged and lets go', () => {
  const { h, grips, m, drive } = besideCar();
  expect(grips.grabMover(h, m)).toBe(true);
  expect(grips.grabMover(h, m)).toBe(false);
  grips.update(FRAME);
  expect(h.grip).toMatchObject({ run: true, mover: m });
  expect(h.state).toBe('calm');
  drive(-5);
  grips.update(FRAME);
  expect(h.grip?.run).toBe(false);
  expect(h.state).toBe('fallen');
  drive(17);
  grips.update(FRAME);
  expect(h.grip).toBeNull();
});

test('who lies on its bonnet runs no more', () => {
  const { h, grips, m } = besideCar();
  grips.grabMover(h, m);
  // The speed stays at 3, at which the person ran before, so the tilt alone ends the run.
  vi.spyOn(h, 'torsoTilt').mockReturnValue(1.2);
  grips.update(FRAME);
  expect([h.grip?.run, h.state]).toEqual([false, 'fallen']);
});

test('a car that stands for a second is let go', () => {
  const { h, grips, m, drive } = besideCar();
  grips.grabMover(h, m);
  drive(0.1);
  for (let t = 0; t < 0.95; t += FRAME) grips.update(FRAME);
  expect(h.grip).not.toBeNull();
  for (let t = 0; t < 0.1; t += FRAME) grips.update(FRAME);
  expect(h.grip).toBeNull();
});

test('the hands move with the car, turning too, and share the body between them', () => {
  const { h, grips, m } = besideCar();
  grips.grabMover(h, m);
  m.vel.set(0, 0, 3);
  m.angVel.set(0, 1, 0);
  grips.pre(h, H);
  const { hold, held } = h.rag;
  expect(held).toBe(false); // its legs still carry it
  expect(hold).toHaveLength(2);
  const [{ t, v, f, share }] = hold;
  expect(hold.map(({ i }) => i)).toEqual([P.HAND_L, P.HAND_R]);
  // The velocity is the car's plus its turn about its centre: with the hand 2 m ahead of that, a
  // turn of 1 rad/s adds -2 along x and minus the hand's x along z.
  expect([...Array.from(t), ...Array.from(v)]).toEqual(
    [h.rag.x[3 * P.HAND_L], 0.92, 0.3, -2, 0, 3 - h.rag.x[3 * P.HAND_L]].map((n) => expect.closeTo(n, 4)),
  );
  // 1400 N is 600 + 800 at full strength, and two holding hands take half the body each.
  expect({ f, share }).toEqual({ f: 1400, share: 0.5 });
});
