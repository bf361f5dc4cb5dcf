/*
 * Checks what a body does by reflex when it lands, falls, finds something to hold or lies in pain.
 * Landings are staged by writing velocities into the particles and calling the tracker by hand, so
 * no physics runs between the frames; most other cases let the whole simulation play and watch
 * contacts, heights and strengths. The reflex state hangs on the person as h.eu, with the
 * resulting limpness and muscle strengths beside it. The switch for reflexes is global and has to
 * be put back after each test.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test } from 'vitest';
import { S } from '../../core/settings';
import type { Human } from '../human/human';
import { addPerson, play, testHub } from '../human/test-hub';
import { H, type TrialBox } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { euFallen, euTrack } from './fall-reflexes';
import { isHeld } from './handholds';

const FRAME = 2 * H;

// The settings object is shared, so a test that fails halfway must not leave the reflexes off for
// the next one.
afterEach(() => {
  S.body.euphoria = true;
});

/**
 * Velocity is not stored: it is the way from px to x during one step of H. Only px is written, so
 * the body gets a new speed without moving, and whatever speed it had is replaced.
 */
function moveAt({ rag }: Human, vx: number, vy: number, vz = 0): void {
  for (let o = 0; o < rag.x.length; o += 3) {
    rag.px[o] = rag.x[o] - vx * H;
    rag.px[o + 1] = rag.x[o + 1] - vy * H;
    rag.px[o + 2] = rag.x[o + 2] - vz * H;
  }
}

/** Tipped over, the feet staying where they are. Speed of the hips in m/s. */
function knockOver(h: Human, vx: number, vz: number): void {
  // Adds to the present motion in proportion to height, as if the body turned about the ground:
  // with vx = 3 a particle at 1 m gains 3 m/s, one at 0.1 m only 0.3 m/s.
  const { x, px } = h.rag;
  for (let o = 0; o < x.length; o += 3) {
    px[o] -= vx * x[o + 1] * H;
    px[o + 2] -= vz * x[o + 1] * H;
  }
  h.setState('fallen');
}

// ---- landing

test.each([
  { what: 'off a kerb', vy: -2.5, stun: 0 },
  { what: 'from 3 m', vy: -7.67, stun: 1.85 },
  { what: 'thrown from 3 m', vy: -7.67, vx: 8, stun: 2.15 },
  { what: 'from 10 m', vy: -14, stun: 3 },
  { what: 'out of a car door', vy: -7.67, quiet: 1, stun: 0 },
  { what: 'unconscious', vy: -7.67, conscious: 0.2, stun: 0 },
])('landing $what takes the strength away for $stun s', ({ vy, vx = 0, quiet = 0, conscious = 1, stun }) => {
  // Speeds match free falls: 3 m gives sqrt(2 * 9.81 * 3) = 7.67 m/s, 10 m gives 14 m/s. Sideways
  // speed is kept through the landing, so only the vertical part is stopped.
  const h = addPerson(testHub());
  h.euQuietT = quiet;
  h.phys.conscious = conscious;
  moveAt(h, vx, vy);
  euTrack(h, FRAME);
  moveAt(h, vx, 0.6 * vy); // the ground takes several frames
  euTrack(h, FRAME);
  moveAt(h, vx, 0);
  euTrack(h, FRAME);
  expect(h.eu?.stun0).toBeCloseTo(stun, 1);
  expect(h._euLimp).toBeCloseTo(stun > 0 ? 0.85 : 0);
  // After 0.7 of the stun 0.48 of the limpness is left, where a straight fade would leave 0.3. The
  // second loop brings the total to 1.1 of the stun, past its end. Without a stun neither loop
  // runs.
  for (let t = 0; t < 0.7 * stun; t += FRAME) euTrack(h, FRAME);
  expect(h._euLimp / 0.85).toBeCloseTo(stun > 0 ? 0.48 : 0, 1);
  for (let t = 0; t < 0.4 * stun; t += FRAME) euTrack(h, FRAME);
  expect(h._euLimp).toBe(0);
});

test('a hard landing throws down who was getting up, but weakens one who stands', () => {
  for (const [state, after] of [['crawl', 'fallen'] as const, ['calm', 'calm'] as const]) {
    const h = addPerson(testHub());
    // Assigned directly, so that nothing setState does besides can influence the outcome.
    h.state = state;
    moveAt(h, 0, -6);
    euTrack(h, FRAME);
    moveAt(h, 0, 0);
    euTrack(h, FRAME);
    expect(h.state).toBe(after);
    expect(h._euLimp).toBeGreaterThan(0.8);
  }
});

test('who lies at rest is stunned, too, when something slams him into the ground', () => {
  const h = addPerson(testHub());
  h.setState('fallen');
  // Long enough for the body to come to rest, so the stun can't stem from the first fall.
  play(h.game, 4);
  moveAt(h, 0, -6);
  euTrack(h, FRAME);
  moveAt(h, 0, 0);
  euTrack(h, FRAME);
  expect(h.eu?.stun).toBeGreaterThan(1);
});

// ---- falling

test.each([
  { way: 'forward', vx: 0, vz: 1 },
  { way: 'backward', vx: 0, vz: -1 },
  { way: 'to the left', vx: 1, vz: 0 },
])('a fall $way goes down at once, hands before the head, and ends at rest', ({ vx, vz }) => {
  for (const speed of [1, 3]) {
    const h = addPerson(testHub());
    play(h.game, 0.3);
    const { rag } = h;
    const middle = new Vector3();
    const start = rag.com(middle).y;
    knockOver(h, speed * vx, speed * vz);
    let highest = 0;
    // 9 stands for "not yet" and lies beyond the 2.5 s played. A head that never touches passes,
    // but hands that never touch fail, as 9 is not less than 9.
    let hands = 9;
    let head = 9;
    let down = 9;
    play(h.game, 2.5, (t) => {
      highest = Math.max(highest, rag.com(middle).y);
      if (rag.contact[P.HAND_L] || rag.contact[P.HAND_R]) hands = Math.min(hands, t);
      if (rag.contact[P.HEAD]) head = Math.min(head, t);
      if (rag.x[1] < 0.3) down = Math.min(down, t);
    });
    // The reflexes may brace the body but not push it up: its centre of mass may rise 3 cm at
    // most.
    expect(highest).toBeLessThan(start + 0.03);
    expect(down).toBeLessThan(1);
    expect(hands).toBeLessThan(head);
    expect(h.eu?.settled).toBe(true);
    expect(rag.comVel(middle).length()).toBeLessThan(0.2);
  }
});

test('in the air arms and legs keep moving, whichever way the body turns', () => {
  const h = addPerson(testHub(), { y: 8 });
  h.setState('fallen');
  const { rag } = h;
  let least = 9;
  let most = -9;
  // Falling for 0.9 s takes about 4 m, so from 8 m the body is still in the air at the end. The
  // first 0.4 s are left out of the measurement.
  play(h.game, 0.9, (t) => {
    if (t < 0.4) return;
    const lift = rag.x[3 * P.WRI_L + 1] - rag.x[3 * P.SHO_L + 1];
    least = Math.min(least, lift);
    most = Math.max(most, lift);
  });
  expect(most - least).toBeGreaterThan(0.25);
  // These are the strengths that flail asks for; catchFall would ask for a leg strength of 0.16.
  expect(h._euK).toMatchObject({ arm: 0.5, leg: 0.32 });
});

// ---- holds

const box = (top: number): TrialBox => [0, top / 2, 0.9, 4, top, 1]; // its face at z = 0.4
const shoulder = 1.425; // m

// `at` is height and z of the hold. An edge is gripped 2 cm above the top and 5 cm behind the face
// at 0.4; a wall is touched at shoulder height, 3 cm before the face. nz = -1 points back at the
// person.
test.each([
  { what: 'a table edge', top: shoulder - 0.1, at: [shoulder - 0.08, 0.45] },
  { what: 'a wall to lean on', top: shoulder + 0.3, at: [shoulder, 0.37] },
  { what: 'too high a wall', top: shoulder + 0.45, at: null },
  { what: 'a kerb', top: 0.3, at: null },
])('a falling hand finds $what', ({ top, at }) => {
  const h = addPerson(testHub([box(top)]));
  h.setState('fallen');
  euFallen(h, FRAME);
  const grab = h.eu?.grab[0];
  if (at) expect(grab).toMatchObject({ y: expect.closeTo(at[0]), z: expect.closeTo(at[1]), nz: -1 });
  else expect(grab).toBeNull();
});

test('a hand holds on for a moment, and not at all with a broken forearm', () => {
  const h = addPerson(testHub([box(1)]));
  h.rag.fracture(3, 0.5);
  h.setState('fallen');
  let held = 0;
  play(h.game, 3, () => {
    // Sums up all holds during the 3 s, so the limits below apply to the total, not to a single
    // grip.
    if (isHeld(h.eu?.grab[0] ?? null)) held += FRAME;
    expect(h.eu?.grab[1]).toBeNull();
  });
  expect(held).toBeGreaterThan(0.2);
  expect(held).toBeLessThan(1.3);
});

// ---- pain

test.each([
  { what: 'pain', pain: 1.6, moves: true },
  { what: 'a scratch', pain: 0.3, moves: false },
  { what: 'pain under sedation', pain: 1.6, sedation: 1, moves: false },
  { what: 'pain without reflexes', pain: 1.6, on: false, moves: false },
])('lying in $what', ({ pain, sedation = 0, on = true, moves }) => {
  const h = addPerson(testHub());
  knockOver(h, 0, -1);
  play(h.game, 3);
  // Switched only after the fall, so that all cases lie there in the same way before they differ.
  S.body.euphoria = on;
  const before = h.eu?.wr;
  h.phys.sedation = sedation;
  play(h.game, 0.5, () => {
    // Written again each frame, so the level stays put whatever the simulation does to it.
    h.phys.pain = pain;
  });
  // wr is the phase that writhing runs on; if it stands still, no writhing took place. The
  // strengths must be null as well, or the muscles would still be working.
  expect(h.eu?.wr !== before).toBe(moves);
  expect(h._euK !== null).toBe(moves);
});
