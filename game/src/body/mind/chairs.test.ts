/*
 * Lets simulated people claim, keep and leave one seat. A fresh world, seat and person are set up
 * before each test; wantsSeat makes the person claim the seat, or sitAt puts it there at once, and
 * live lets time pass. The outcome is read from the state, loco.mode and seat.by, which names the
 * claimant. The last test asks vehicleInDanger directly.
 */
import { Vector3 } from 'three';
import { beforeEach, describe, expect, test } from 'vitest';
import type { Game } from '../../game';
import type { Seat } from '../../world/course';
import type { TrialBox } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { vehicleInDanger } from './chairs';
import { addMind, live, type Minded, mindHub } from './trial';
import { parkedCar } from './trial-car';

const CHAIR: TrialBox[] = [
  [0, 0.225, 2.95, 0.5, 0.45, 0.46],
  [0, 0.7, 3.2, 0.5, 0.5, 0.06],
];

let game: Game;
let seat: Seat;
let who: Minded;
beforeEach(() => {
  game = mindHub(CHAIR);
  // Made anew each time, because tests write to its by, belt, player, x and y. It faces -z, so a
  // person first stops 0.36 m before it, at z = 2.54.
  seat = { x: 0, y: 0.45, z: 2.9, fx: 0, fz: -1, by: null };
  game.world.seats = [seat];
  who = addMind(game);
});

/** Tired people sit down with a chance of 0.85 each time they are asked. */
function wantsSeat({ h, b }: Minded): boolean {
  // Below 0.5 counts as tired; twenty refusals by chance alone are practically impossible, so
  // false means that a rule forbids the seat.
  b.stamina = 0.3;
  for (let n = 0; n < 20; n++) if (b._wantSit(h.loco.root, 4)) return true;
  return false;
}

test('a tired person walks to a chair, sits, and gets up again in its time', () => {
  expect(wantsSeat(who)).toBe(true);
  expect(seat.by).toBe(who.h);
  live(game, 7);
  expect([who.h.state, who.h.loco.mode]).toEqual(['sitchair', 'sit']);
  expect(who.h.pelvis.z).toBeCloseTo(2.9, 0);
  // Skips a wait of 20 to 100 s: the next step adds dt, and seatT must exceed sitFor, not just
  // equal it.
  who.b.seatT = who.b.sitFor;
  live(game, 2); // sooner than it might sit down again
  expect(who.h.loco.mode).toBe('stand');
  expect(seat.by).toBeNull();
});

const DESK: TrialBox[] = [
  [0, 0.43, 2.93, 0.42, 0.04, 0.4],
  ...[-0.18, 0.18].flatMap((x) => [2.75, 3.11].map((z): TrialBox => [x, 0.205, z, 0.02, 0.41, 0.02])),
  [0, 0.715, 1.77, 0.62, 0.03, 0.45],
];

test.each([
  { from: 'before the desk', x: -1.2, z: 0.5 },
  { from: 'beside the desk', x: 0.6, z: 1.5 },
  { from: 'beside the chair', x: 1.2, z: 2.5 },
  { from: 'behind the chair', x: 2, z: 3.6 },
])('who comes from $from sits down without a foot between the legs of the chair', ({ x, z }) => {
  game = mindHub(DESK);
  game.world.seats = [seat];
  who = addMind(game, { x, z, heading: 1 });
  wantsSeat(who);
  const { x: real, T: wanted } = who.h.rag;
  let caught = 0; // frames
  live(game, 7, () => {
    for (const i of [3 * P.ANK_L, 3 * P.ANK_R]) {
      // Horizontal distance between where an ankle is and where the gait wants it; both feet
      // astray in one frame count twice.
      if (Math.hypot(real[i] - wanted[i], real[i + 2] - wanted[i + 2]) > 0.2) caught++;
    }
  });
  expect(who.h.state).toBe('sitchair');
  expect(caught).toBeLessThan(20);
});

describe('a seat is not for', () => {
  test.each<[string, () => void]>([
    ['the wary', () => Object.assign(who.b, { wary: 5 })],
    ['the frightened', () => Object.assign(who.b, { fear: 0.2 })],
    ['anybody while the player sits there', () => Object.assign(seat, { player: true })],
    ['anybody on another floor', () => Object.assign(seat, { y: 3.2 })],
    ['the next one who comes', () => wantsSeat(addMind(game, { x: 1 }))],
  ])('%s', (_, before) => {
    before();
    expect(wantsSeat(who)).toBe(false);
  });

  test('but that of somebody who has gone is free', () => {
    const gone = addMind(game, { x: 1 });
    wantsSeat(gone);
    // The claim in seat.by stays, so it must not count once its holder has left the list of
    // creatures.
    game.creatures.splice(game.creatures.indexOf(gone.h), 1);
    expect(wantsSeat(who)).toBe(true);
  });
});

describe('somebody seated', () => {
  beforeEach(() => who.h.sitAt(seat, 100));

  test('runs from a shot nearby', () => {
    live(game, 0.5);
    who.b.onHeard(new Vector3(0, 1, -2), 4, 2);
    live(game, 3);
    expect(who.h.loco.mode).toBe('stand');
    expect(seat.by).toBeNull();
  });

  test('stays in a belted seat and braces', () => {
    seat.belt = true;
    // Above 0.35 it would flee an ordinary seat; the belt forbids that, and above 0.55 the arms
    // brace.
    who.b.fear = 0.9;
    live(game, 1);
    expect([who.h.state, who.h.loco.armMode[0]]).toEqual(['sitchair', 'brace']);
  });

  test('falls when it is pulled off', () => {
    live(game, 0.5);
    seat.x += 0.6;
    live(game, 0.1);
    expect(who.h.state).toBe('fallen');
  });
});

test('a vehicle is left when it burns or is about to', () => {
  expect(vehicleInDanger(parkedCar(0, 0))).toBe(false);
  expect(vehicleInDanger(parkedCar(0, 0, 0, { burn: { level: 0.2 } }))).toBe(true);
  // A lit fuse is enough, though the battery does not run yet.
  expect(vehicleInDanger(parkedCar(0, 0, 0, { batt: { run: false, fuse: 3 } }))).toBe(true);
});
