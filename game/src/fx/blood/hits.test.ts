/*
 * Checks what a single blow throws and paints at once, and what the mop takes away for good. Each
 * test sets up a trial world, mostly with one wall, strikes it and reads the flying drops and the
 * list of painted marks. Whatever needs time, such as landing or running down, happens only in
 * `pass`, so counts read before it are of drops that have not moved yet.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../../body/creature/trial';
import { WOUND } from '../../body/creature/wounds';
import { DROP } from '../../body/health/fluids';
import { B } from '../../body/skeleton/bones';
import { S } from '../../core/settings';
import { BR } from '../paint/brushes';
import { DOWN, UP } from './mark';
import { pass, trialBlood } from './trial';

const WALL = [0, 1.5, 2.3, 6, 3, 0.6] as const; // its face looks to -z at z = 2
const AHEAD = new Vector3(0, 0, 1);
const OUT = new Vector3(0, 0, -1);
const ASIDE = new Vector3(1, 0, 0);

const shot = (head: boolean, frag: boolean, exit = true) => ({
  ...{ entry: new Vector3(0, 1.5, 0.8), entryN: OUT, exit: exit ? new Vector3(0, 1.5, 1) : null },
  ...{ head, frag },
});

// The numbers add up the sprays in bulletWound: 16 + 110 + 30 + 10 = 166 for the head, 9 + 55 + 14
// + 4 = 82 for the chest. A fragment rounds 0.35 of each, 6 + 39 + 11 + 4 = 60, and has no
// backdrop. The backdrop paints 6 + 5 * k spots: 17 at k = 2.2, 11 at k = 1.
test.each([
  { what: 'a bullet through the head', fx: shot(true, false), drops: 166, spots: 17, runs: true },
  { what: 'a bullet through the chest', fx: shot(false, false), drops: 82, spots: 11, runs: true },
  { what: 'a bullet that stays inside', fx: shot(false, false, false), drops: 9, spots: 0, runs: false },
  { what: 'a fragment through the head', fx: shot(true, true), drops: 60, spots: 0, runs: false },
])(
  '$what throws $drops drops and leaves $spots spots on the wall behind',
  ({ fx: hit, drops, spots, runs }) => {
    const { fx, painted } = trialBlood([WALL]);
    fx.bulletWound(hit, AHEAD);
    expect(fx.n).toBe(drops);
    expect(painted.filter(({ type }) => type === BR.DROP)).toHaveLength(spots);
    expect(fx._wallAcc.size > 0).toBe(runs);
    if (!hit.exit) return;
    pass(fx, 6);
    expect(painted.length).toBeGreaterThan(spots + 30);
    expect(fx.runs.length).toBeGreaterThan(0); // heavy gobs run down
  },
);

test('behind a door or a car no cloud of blood appears', () => {
  const { fx, painted } = trialBlood([WALL]);
  // The wall is 1 m from the exit, so the backdrop asks with t = 1 and returns before it paints.
  fx.isScreened = (_o, _d, maxT) => maxT > 0.5;
  fx.bulletWound(shot(true, false), AHEAD);
  expect(painted).toEqual([]);
});

test('a fresh stump sprays wide, its severed piece less, and neither on the body itself', () => {
  const c = new TrialCreature(trialGame());
  const { blood } = c.game;
  const cut = (y: number) => c.addWound(B.UPARM1_L, 0.2, y, 0, 0, y > 1.2 ? -1 : 1, 0, WOUND.STUMP, 0.03);
  blood.severSpray(c, cut(1.25), cut(1.15));
  const { drops } = blood;
  expect(new Set(drops.own.subarray(0, drops.n))).toEqual(new Set([c.id + 1]));
  // Velocities lie as x, y, z, so k % 3 === 1 picks the y parts. The stump points down with 80 +
  // 24 = 104 drops, the piece up with 40.
  const down = [...drops.vel.subarray(0, 3 * drops.n)].filter((v, k) => k % 3 === 1 && v < 0).length;
  expect([down, drops.n - down]).toEqual([104, 40]);
});

test('with blood off only holes and dust are left', () => {
  const { fx, painted } = trialBlood([WALL]);
  S.fx.blood = false;
  fx.bulletWound(shot(true, false), AHEAD);
  fx.bulletImpact(new Vector3(0, 1.5, 2), OUT, AHEAD);
  // The settings are shared, so blood is on again before an expect can throw.
  S.fx.blood = true;
  expect(painted.map(({ type }) => type)).toEqual([BR.HOLE]);
  expect(new Set(fx.drops.kind.subarray(0, fx.n))).toEqual(new Set([DROP.DUST]));
  pass(fx, 0.1);
  expect(fx.n).toBe(9);
});

test('an explosion blackens what is near', () => {
  const { fx, painted } = trialBlood([WALL]);
  fx.scorch(new Vector3(0, 1.5, 2), OUT, 0.5);
  expect(painted.map(({ type }) => type)).toEqual([BR.SOOT, BR.SOOT]);
});

test('fire blackens a wall above it more than below, and a floor to all sides', () => {
  const { fx, painted } = trialBlood([WALL]);
  /** m from the fire to the end of its soot, along `way`. */
  const reach = (way: Vector3) =>
    Math.max(...painted.map(({ p, long }) => p.clone().sub(fire).dot(way) + long));
  const fire = new Vector3(0, 1.5, 2);
  fx.burnMark(fire, OUT, 0.4);
  expect(reach(UP)).toBeGreaterThan(2 * reach(DOWN));
  painted.length = 0;
  fire.set(0, 0, 0);
  fx.burnMark(fire, UP, 0.4);
  // The core alone reaches 1.1 * 0.4 = 0.44 m and the farthest lick at most 0.4 + 0.36 = 0.76 m,
  // so the band from 0.4 to 0.8 holds whatever the random numbers are.
  for (const way of [AHEAD, OUT, ASIDE]) expect(Math.abs(reach(way) - 0.6)).toBeLessThan(0.2);
});

test('what the mop has wiped does not grow back', () => {
  const { fx, painted } = trialBlood([WALL]);
  const small = fx._feedPool(0.2, 0, 0, 70);
  const large = fx._feedPool(0.9, 0, 0, 900);
  fx._wallFeed(new Vector3(0, 1.5, 2), 1, OUT);
  pass(fx, 3);
  const [run] = fx.runs;
  fx._feedPool(0.9, 0, 0, 1); // it has just been bled into
  for (let n = 0; n < 30; n++) {
    fx.wipe(0, 0, 0, 0, 1, 0, 0.6, 0.1, 1, 0, 0, 0.5);
    fx.wipe(0, 1.5, 2, 0, 0, -1, 0.6, 0.1, 1, 0, 0, 0.5);
  }
  expect(fx.pools).toEqual([large]);
  expect(fx.pools).not.toContain(small);
  // A pool that is only partly under the mop loses a share of its volume at each stroke, and
  // volMax is lowered with it, or the pool would swell back.
  expect(large.volMax).toBeLessThan(300);
  const { len } = run;
  painted.length = 0;
  pass(fx, 5);
  expect(run.len).toBe(len);
  expect(painted).toEqual([]);
});
