/*
 * Checks sight, fear and stamina by setting a mind's fields by hand and calling its tick methods
 * directly, mostly without running the game. Expected times and levels follow from the rates in
 * senses.ts, so a changed rate there needs new numbers here. Where the game does run first, it
 * lets the person settle before the fields under test are set.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { emptyCourse } from '../../world/course';
import { World } from '../../world/world';
import { addMind, live, mindHub, standPlayer } from './trial';

const WALL = [0, 1.5, 3, 4, 3, 0.2] as const;
const WINDOW = new World(null, null, {
  id: 'trial',
  build(w) {
    w._box(...WALL, 0xffffff, { glass: true });
    return emptyCourse();
  },
});

// The one-eyed rows straddle the 0.5 rad that a lost eye leaves on its side: 5 m aside at 6 m
// ahead is 0.69 rad, so unseen. Two eyes at 0.1 add up to 0.2, below the 0.3 that counts as blind.
test.each([
  { what: 'the player in front of it', sees: true },
  { what: 'nobody behind its back', turned: Math.PI, sees: false },
  { what: 'nobody behind a wall', boxes: [WALL], sees: false },
  { what: 'the player through a window', boxes: WINDOW, sees: true },
  { what: 'nobody with pepper in its eyes', blindT: 5, sees: false },
  { what: 'nobody without eyes', eyes: 0.1, sees: false },
  { what: 'the player on the side of its good eye', leftEye: true, aside: 3, sees: true },
  { what: 'nobody on the side of its lost eye', leftEye: true, aside: -5, sees: false },
])('a person sees $what', ({ turned = 0, boxes = [], blindT = 0, eyes = 1, leftEye, aside = 0, sees }) => {
  const game = mindHub(boxes);
  standPlayer(game, aside, 6, { x: 0, z: 0 });
  const { h, b } = addMind(game, { heading: turned });
  h.script = () => true; // keeps its head still
  b.blindT = blindT;
  h.phys.eyeL = eyes;
  h.phys.eyeR = leftEye ? 0 : eyes;
  live(game, 0.1);
  b._seeT = 0;
  b._tickSight(0.01);
  expect(b.seesPlayer).toBe(sees);
});

// Half-life is the time constant times ln 2: 22 s gives 15.2 while the threat is seen within 15 m,
// 9 s gives 6.2 otherwise.
test.each([
  { what: 'a threat that is seen near by', at: 6, half: 15.2 },
  { what: 'a threat out of sight', at: 6, boxes: [WALL], half: 6.2 },
  { what: 'a threat far away', at: 20, half: 6.2 },
])('fear of $what halves in $half s', ({ at, boxes = [], half }) => {
  const { b } = addMind(mindHub(boxes));
  b.threat.set(0, 0, at);
  b.knowsThreat = true;
  b.fear = 1;
  for (let t = 0; t < half; t += 0.1) b._tickFear(0.1);
  expect(b.fear).toBeCloseTo(0.5, 1);
});

// After 60 s only the floor of fearOfPain is left: 0.8 * (1 - 0.5) = 0.4, while 0.3 of the blood
// would give 0.56 and is capped at 0.55.
test.each([
  { blood: 0.5, floor: 0.4 },
  { blood: 0.3, floor: 0.55 },
])('nobody is calm with $blood of the blood', ({ blood, floor }) => {
  const { h, b } = addMind(mindHub([]));
  h.phys.blood = blood * h.phys.volume;
  b._tickFear(60);
  expect(b.fear).toBeCloseTo(floor, 1);
  expect(b.calmT).toBe(0);
});

test('a fit person sprints longer, and rest brings the breath back', () => {
  const { h, b } = addMind(mindHub([]));
  const sprint = (fitness: number) => {
    b.fitness = fitness;
    b.stamina = 1;
    let t = 0;
    for (h.loco.vel.set(0, 0, 4.5); b.stamina > 0; t += 0.1) b._tickStamina(0.1);
    return t;
  };
  // At 4.5 m/s the drain is 0.055 / fitness a second: 0.8 / 0.055 = 14.5 s and 1.2 / 0.055 = 21.8
  // s.
  expect(sprint(0.8)).toBeCloseTo(14.5, 0);
  expect(sprint(1.2)).toBeCloseTo(21.8, 0);
  expect(b.breath).toBeGreaterThan(0.9);
  h.loco.vel.set(0, 0, 0);
  for (let t = 0; t < 20; t += 0.1) b._tickStamina(0.1);
  expect(b.stamina).toBe(1);
  expect(b.breath).toBeLessThan(0.1);
});

// Aim adds 0.15 a second against the slow fading, so 0.5 climbs to about 0.74 in 2 s; without the
// gun it would sink.
test('who looks down the sights from near by frightens', () => {
  const game = mindHub([]);
  standPlayer(game, 0, 6, { x: 0, z: 0 });
  const { h, b } = addMind(game);
  live(game, 0.5);
  b.threat.copy(new Vector3(0, 0, 6));
  b.knowsThreat = true;
  b.fear = 0.5;
  game.player.aimTarget = h;
  game.player.ads = true;
  for (let t = 0; t < 2; t += 0.1) b._tickFear(0.1);
  expect(b.fear).toBeGreaterThan(0.65);
});
