/*
 * Plays pushes, hits and limp falls on people in a test world and checks what the body makes of
 * them. The push tests call the handlers directly and read the speeds they leave in the gait's
 * springs, so no physics step comes between. The others let the world run, and look at heights,
 * speeds and distances of particles. Where chance decides, the draw is fixed or the whole range is
 * accepted.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import type { ShotFx } from '../creature/shots';
import { P } from '../skeleton/particles';
import { addPerson, play, testHub } from './test-hub';

afterEach(() => {
  vi.restoreAllMocks();
});

test.each([
  { s: 0.3, pushed: 0 },
  { s: 0.9, pushed: 0.705 },
  { s: 4, pushed: 2.1 },
  { s: 9, pushed: 2.5 },
])('the player runs into somebody at $s m/s', ({ s, pushed }) => {
  const h = addPerson(testHub());
  h.time = 1;
  h.onShove(0, -3, s, 'body');
  // The clock stands still between the calls, so the second falls within the 0.4 s in which pushes
  // don't count again.
  h.onShove(0, -3, s, 'body'); // the same touch
  // 0.3 + 0.45 * s, at most 2.5: 0.9 gives 0.705, while 9 would give 4.35. Below 0.35 nothing
  // happens.
  expect(h.loco.rPushZ.v).toBeCloseTo(-pushed);
});

test('a muzzle walks somebody back, the faster the deeper it presses', () => {
  const h = addPerson(testHub());
  const speeds = [0.075, 0.15, 0.3].map((depth) => {
    h.onShove(1, 0, depth, 'muzzle', new Vector3(0.2, 1.42, 0));
    return h.loco.rPushX.v;
  });
  // Full speed is reached at 0.15 m, so half that depth gives 0.275. Only the missing speed is
  // added, which is why three presses on the same person don't add up.
  expect(speeds).toEqual([0.275, 0.55, 0.55].map((v) => expect.closeTo(v)));
  const { x, px } = h.rag;
  expect(x[3 * P.SHO_L] - px[3 * P.SHO_L]).toBeGreaterThan(0); // the pressed shoulder turns the body
});

test('of two who run into each other the one who stood gets more', () => {
  const game = testHub();
  const runner = addPerson(game);
  const other = addPerson(game, { z: 0.5 });
  // Speed is the way from px to x in one step of 1/120 s: this makes the runner move at 1.5 m/s
  // along z.
  for (let o = 2; o < runner.rag.x.length; o += 3) runner.rag.px[o] -= 1.5 / 120;
  runner.time = other.time = 1;
  other._bump(); // only the lower id deals with the pair
  expect(other.loco.rPushZ.v).toBe(0);
  runner._bump();
  // They close at 1.5 m/s. The one who stood takes 0.6 of it, 0.3 + 0.45 * 0.9 = 0.705; the runner
  // takes 0.4, 0.3 + 0.45 * 0.6 = 0.57, backwards.
  expect(other.loco.rPushZ.v).toBeCloseTo(0.705);
  expect(runner.loco.rPushZ.v).toBeCloseTo(-0.57);
});

const fx = (over: Partial<ShotFx> = {}): ShotFx => ({
  entry: new Vector3(0.1, 0.4, 0.1),
  entryN: new Vector3(0, 0, 1),
  exit: null,
  head: false,
  frag: false,
  ...over,
});
const skin = { t: 0, entry: true, bone: 17, nx: 0, ny: 0, nz: 1 };
const BACK = new Vector3(0, 0, -1);

test('a hit leg gives way: the person sinks to that side and comes up again', () => {
  const game = testHub();
  const h = addPerson(game);
  play(game, 1);
  const { y } = h.pelvis;
  h.onShot(skin, fx(), BACK, 1.8, 'legL');
  const give = h._legGive[0];
  // 0.45 + 0.15 * 1.8 = 0.72, plus a random 0 to 0.2.
  expect(give).toBeGreaterThanOrEqual(0.72);
  expect(give).toBeLessThanOrEqual(0.92);
  let low = y;
  let tilt = 0; // m, left hip under the right one
  play(game, 0.5, () => {
    low = Math.min(low, h.pelvis.y);
    tilt = Math.max(tilt, h.rag.x[3 * P.HIP_R + 1] - h.rag.x[3 * P.HIP_L + 1]);
  });
  expect(tilt).toBeGreaterThan(0.015);
  expect(y - low).toBeGreaterThan(0.06);
  // Even 0.92 at the slowest rate is gone after 1.1 s; the rest is for getting up to the old
  // height.
  play(game, 4);
  expect(h.state).toBe('calm');
  expect(h.pelvis.y).toBeCloseTo(y, 1);
});

// A limb that carries in this stage gives way with a chance of 0.9, hence 0.89. Otherwise the
// impulse decides, 0.6 * (J - 3) / 6: 9 N s give 0.6, just above 0.59, and 3 give none, so that
// even a draw of 0 keeps the person up.
test.each([
  { stage: 'halfKneel', region: 'legL', J: 1, draw: 0.89, falls: true },
  { stage: 'halfKneel', region: 'armL', J: 1, draw: 0.89, falls: false },
  { stage: 'allFours', region: 'armL', J: 1, draw: 0.5, falls: true },
  { stage: 'halfKneel', region: 'torso', J: 9, draw: 0.59, falls: true },
  { stage: 'halfKneel', region: 'torso', J: 3, draw: 0, falls: false },
] as const)('while getting up ($stage), a hit of $J N s in $region', ({ stage, region, J, draw, falls }) => {
  const game = testHub();
  const h = addPerson(game);
  h.setState('fallen');
  play(game, 2);
  h.setState('getup');
  vi.spyOn(h.loco, 'seqStage', 'get').mockReturnValue(stage);
  // Fixed only now, so that the fall and the start of the get-up still draw freely.
  vi.spyOn(Math, 'random').mockReturnValue(draw);
  const ends = () => h.loco.seqTime[h.loco.seqN - 1]; // s
  const before = ends();
  h._getupHit(region, J, false);
  expect(h.state).toBe(falls ? 'fallen' : 'getup');
  expect(h.brain.rush).toBe(falls ? 0 : 1);
  if (!falls) expect(ends()).toBeLessThan(0.8 * before);
});

test('crossed limp legs part, and neither kicks out', () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.1); // falls on the back
  const game = testHub();
  const h = addPerson(game);
  const faint = () => {
    h.phys.conscious = 0;
  };
  faint();
  h.setState('unconscious');
  play(game, 3, faint);
  const { x, px } = h.rag;
  for (const i of [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L]) {
    // Left and right particles lie next to each other, so o + 3 is the same point of the other
    // leg.
    for (let o = 3 * i; o < 3 * i + 3; o++) [x[o], x[o + 3]] = [x[o + 3], x[o]];
  }
  // Without this the swap would count as a huge speed, and the legs would fly apart.
  px.set(x);
  h._spreadOn = true;
  h.rag.wake();
  const foot = new Vector3();
  let fastest = 0; // m/s
  play(game, 1, () => {
    faint();
    for (const i of [P.ANK_L, P.ANK_R]) fastest = Math.max(fastest, h.rag.vel(i, 1 / 120, foot).length());
  });
  expect(fastest).toBeLessThan(2.5);
  expect(h.rag.vel(P.ANK_L, 1 / 120, foot).length()).toBeLessThan(0.3);
});

test('who drags limp legs along does not drag them folded', () => {
  const game = testHub();
  const h = addPerson(game, {}, () => h.want.set(0, 0, 1));
  h.phys.cord.l = 0;
  h.setState('fallen');
  play(game, 2);
  h.setState('crawl');
  play(game, 3);
  const { x, px } = h.rag;
  const hip = new Vector3().fromArray(x, 3 * P.HIP_L);
  // Puts the ankle 0.2 m above the hip and 0.1 m behind it, some 0.22 m away; dragging has to
  // stretch that beyond 0.6 m.
  const heelOnButtock = [P.ANK_L, P.HEEL_L, P.TOE_L].map((i, n) => [i, 0.2 + 0.05 * n, 0.1 * n - 0.1]);
  for (const [i, up, ahead] of heelOnButtock) x.set([hip.x, hip.y + up, hip.z + ahead], 3 * i);
  px.set(x);
  play(game, 3);
  hip.fromArray(x, 3 * P.HIP_L);
  expect(hip.distanceTo(new Vector3().fromArray(x, 3 * P.ANK_L))).toBeGreaterThan(0.6);
});
