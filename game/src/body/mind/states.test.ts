/*
 * Puts people with a mind into small worlds made of boxes and checks which state they end in, and
 * how they move and look there. Each test sets the stage, frightens a person through its senses or
 * writes the brain's fields and sets the state by hand, then lets the world live for some seconds.
 * A callback counts frames or metres on the way, at 60 frames a second. Gazes, pauses and peeks
 * are drawn at random, so the checks are mostly bounds and not exact values.
 */
import { expect, test } from 'vitest';
import type { TrialBox } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import type { Brain } from './brain';
import { losBlocked } from './cover';
import { addMind, live, mindHub, standPlayer } from './trial';
import { parkedCar } from './trial-car';

/** The player's eye and the person's head. */
function seen({ h }: Brain): boolean {
  const { eyePos } = h.game.player;
  // Particles lie one after another in a flat array, three numbers each.
  const [x, y, z] = h.rag.x.subarray(3 * P.HEAD, 3 * P.HEAD + 3);
  return !losBlocked(h.game, eyePos.x, eyePos.y, eyePos.z, x, y, z);
}

test('a calm person walks about, rests between, and stays on its feet', () => {
  const game = mindHub([]);
  const { h } = addMind(game);
  let walked = 0;
  let rested = 0;
  live(game, 30, () => {
    if (h.loco.vel.length() > 0.8) walked++;
    else rested++;
    expect(h.state).toBe('calm');
  });
  expect(walked).toBeGreaterThan(300);
  expect(rested).toBeGreaterThan(300);
});

test('an uneasy person backs away from a threat near by, its eyes on it', () => {
  const game = mindHub([]);
  standPlayer(game, 0, 5, { x: 0, z: 0 });
  const { h, b } = addMind(game);
  b.onHeard(game.player.position, 5);
  live(game, 6, (t) => {
    // Heading 0 looks along +z, where the player stands. The feet follow the head only after up to
    // 0.7 s, hence the 1.5 s of grace.
    if (t > 1.5) expect(Math.abs(h.loco.heading)).toBeLessThan(0.6); // never turns its back
  });
  expect(h.state).toBe('alert');
  // It keeps 8 to 10 m off and starts at 5 m, so it would stop somewhere between z = -3 and -5.
  expect(h.loco.root.z).toBeLessThan(-2);
  expect(h.loco.lookActive).toBe(true);
  expect(h.loco.look.z).toBe(5);
});

test.each([
  { what: 'a wall', height: 2.4, crouches: false },
  { what: 'a low wall', height: 1.1, crouches: true },
])('who is shot at runs behind $what and is hidden there', ({ height, crouches }) => {
  const game = mindHub([[3, height / 2, 0, 0.3, height, 3]]);
  standPlayer(game, -5, 0, { x: 0, z: 0 });
  const { h, b } = addMind(game, { heading: -Math.PI / 2 });
  live(game, 0.5);
  b.onNearMiss(game.player.eyePos, 0.2);
  let visible = 0;
  let deepest = 0;
  let upright = 0;
  live(game, 12, (t) => {
    // The first 5 s are for the run; 7 s of hiding are left to count, 420 frames.
    if (t < 5) return;
    if (seen(b)) visible++;
    if (h.loco.crouchS < 0.15) upright++;
    deepest = Math.max(deepest, h.loco.crouchS);
  });
  expect(h.state).toBe('hide');
  expect(visible / (7 * 60)).toBeLessThan(0.4); // it peeks
  expect(deepest > 0.6).toBe(crouches);
  // Behind a tall wall the crouch aimed at is 0.15 + 0.2 * fear, so it does not fall below 0.15.
  // Over a low one the eyes come up to peek, so there nothing is asked.
  if (!crouches) expect(upright).toBe(0);
});

test('some way behind a crate as high as its eyes a person ducks out of sight', () => {
  const game = mindHub([[0, 0.8, 0, 3, 1.6, 1]]);
  standPlayer(game, 0, 4, { x: 0, z: 0 });
  const { h, b } = addMind(game, { z: -4 });
  b.threat.copy(game.player.position);
  // A `coverLevel` of 0 or more means there is something to hide behind, and fear from 1.1 up
  // rules out peeking, which would spoil the check of the sight line.
  Object.assign(b, { knowsThreat: true, fear: 1.5, coverLevel: 0, destCover: true });
  b.dest.copy(h.loco.root);
  h.setState('hide');
  // Longer than the 0.6 s after which cover that hides nobody is given up for flight.
  live(game, 2);
  expect(h.state).toBe('hide');
  expect(seen(b)).toBe(false);
});

test('who takes the last step into cover stays there', () => {
  const game = mindHub([[0, 1.2, 0, 1, 2.4, 1]]);
  standPlayer(game, 0, 4, { x: 0, z: 0 });
  const { h, b } = addMind(game, { x: 1.1, z: -1.2, heading: -Math.PI / 2 });
  b.threat.copy(game.player.position);
  Object.assign(b, { knowsThreat: true, fear: 0.8, coverLevel: 0, destCover: true });
  // Seen from (0, 4), the crate's front corner at (0.5, 0.5) hides what lies below x = 0.5 * 5.2 /
  // 3.5 = 0.74 at this depth. The start at 1.1 is in view, the place at 0.6 is not, and the 0.5 m
  // between are within the 1 m of the last step.
  b.dest.set(0.6, 0, -1.2);
  h.setState('hide');
  live(game, 2);
  expect([h.state, ...h.loco.armMode]).toEqual(['hide', 'tuck', 'tuck']);
});

test('who hide in the same place come to rest beside each other', () => {
  const game = mindHub([[0, 1.2, 0, 3, 2.4, 1]]);
  standPlayer(game, 0, 4, { x: 0, z: 0 });
  const who = [-0.6, 0, 0.6].map((x) => addMind(game, { x, z: -1.3 }));
  for (const { h, b } of who) {
    b.threat.copy(game.player.position);
    Object.assign(b, { knowsThreat: true, fear: 0.8, coverLevel: 0, destCover: true });
    // One place for three: whoever finds it taken must stop trying after 1.5 s, which the first 2
    // s cover.
    b.dest.set(0, 0, -1.2);
    h.setState('hide');
  }
  live(game, 2, () => {
    for (const { h } of who) expect(Math.abs(h.loco.heading)).toBeLessThan(1.6); // shuffles, and never turns its back
  });
  let moved = 0; // m, by all
  live(game, 6, () => {
    for (const { h } of who) moved += h.loco.vel.length() / 60;
  });
  expect(moved).toBeLessThan(0.5);
});

test('who hides in the open and is spotted runs on', () => {
  const game = mindHub([]);
  standPlayer(game, 0, 6, { x: 0, z: 0 });
  const { h, b } = addMind(game);
  b.threat.copy(game.player.position);
  // Without cover, being seen within 18 m is enough after 0.4 s; with cover it would take 8 m and
  // 1.2 s.
  Object.assign(b, { knowsThreat: true, fear: 0.42, destCover: false }); // too little to run from the sight alone
  h.setState('hide');
  live(game, 2);
  expect(h.state).toBe('flee');
});

test('in a long room without cover people run to its end once, and cower there', () => {
  const walls: TrialBox[] = [-1, 1].flatMap((s) => [
    [0, 1.2, 1.6 * s, 22.4, 2.4, 0.2],
    [11.1 * s, 1.2, 0, 0.2, 2.4, 3.4],
  ]);
  const game = mindHub(walls);
  standPlayer(game, -9, 0, { x: 0, z: 0 });
  const who = [-2, 0, 2].map((x) => addMind(game, { x, z: 0.3 * x }));
  for (const { h, b } of who) {
    b.onNearMiss(game.player.eyePos, 0.2);
    b.fear = 1.3;
    h.setState('flee');
  }
  const ran = who.map(() => 0); // s
  live(game, 20, () => {
    for (const [n, { h }] of who.entries()) if (h.loco.vel.length() > 1) ran[n] += 1 / 60;
  });
  // Nearly 13 m lie between the hindmost and the far end. Running back towards the player and out
  // again would take longer than this.
  expect(Math.max(...ran)).toBeLessThan(7);
  expect(Math.min(...who.map(({ h }) => h.loco.root.x))).toBeGreaterThan(5);
});

test('who comes no farther in an alley cowers, and does not run on the spot', () => {
  const game = mindHub([-1.5, 1.5].map((x): TrialBox => [x, 1.2, 4, 0.4, 2.4, 14]));
  game.cars.push(parkedCar(0, 3));
  standPlayer(game, 0, -8, { x: 0, z: 0 });
  const { h, b } = addMind(game);
  h.setState('flee');
  let runs = 0; // s
  live(game, 12, () => {
    // Written anew in every frame, so that neither calming down nor a new look for cover ends the
    // run; only the lack of progress can.
    Object.assign(b, { knowsThreat: true, fear: 1, hasDest: true, destCover: true, repath: 9 });
    b.dest.set(0, 0, 9);
    if (h.state === 'flee') runs += 1 / 60;
  });
  // A cower lasts 2 s or more, so a single whole one in the 12 s is enough.
  expect(runs).toBeLessThan(10);
  // The near end of the car, which leaves 0.3 m on either side.
  expect(h.loco.root.z).toBeLessThan(1);
});

test('cover that the threat walks round is left and not taken again', () => {
  const game = mindHub([[3, 1.2, 0, 0.3, 2.4, 3]]);
  standPlayer(game, -5, 0, { x: 0, z: 0 });
  const { h, b } = addMind(game);
  b.onNearMiss(game.player.eyePos, 0.2);
  live(game, 5);
  expect(h.state).toBe('hide');
  // The player walks round the end of the wall.
  live(game, 6, (t) => {
    // Half a circle of 8 m about the wall in 3 s: from (-5, 0) over (3, 8) to (11, 0), then it
    // stands still.
    const a = Math.min(t, 3) * (Math.PI / 3);
    standPlayer(game, 3 - 8 * Math.cos(a), 8 * Math.sin(a), { x: 3, z: 0 });
  });
  expect(b._badCv.length).toBeGreaterThan(0);
  live(game, 3);
  expect(Math.hypot(b.dest.x - b._badCv[0].x, b.dest.z - b._badCv[0].z)).toBeGreaterThan(1.5);
});

test('who cannot run cowers, glances at the threat, and looks up when it is over', () => {
  const game = mindHub([]);
  standPlayer(game, 0, 4, { x: 0, z: 0 });
  const { h, b } = addMind(game);
  h.noFlee = true;
  b.onNearMiss(game.player.eyePos, 0.2);
  let glances = 0;
  live(game, 8, () => {
    // Only a look at the threat has exactly the player's z; looks aside go to the ground or far
    // off.
    if (h.state === 'cower' && h.loco.look.z === 4) glances++;
  });
  expect(h.state).toBe('cower');
  // The crouch is 0.55 with a shiver of at most 0.025, and more when startled.
  expect(h.loco.crouch).toBeGreaterThan(0.5);
  expect(glances).toBeGreaterThan(10);
  // Below 0.4 the end of cowering leads to watching and not to flight, and from there to calm.
  b.fear = 0.1;
  live(game, 9);
  expect(h.state).toBe('calm');
});
