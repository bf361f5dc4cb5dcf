/*
 * Tests what passes between bodies and blood: prints, smears, soaking, splashes and drops thrown
 * off. Most tests build a trial game, set the wetness of single body particles by hand through
 * `_body(...).wet`, and move the body by its physics or by writing its particles. They then read
 * the recorded marks, the pools or the drops. `painted` is emptied in place where only later marks
 * count, because the paint hook keeps pushing into that same array.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../../body/creature/trial';
import { WOUND } from '../../body/creature/wounds';
import type { Human } from '../../body/human/human';
import { addPerson, play } from '../../body/human/test-hub';
import { type TrialBox, trialWorld } from '../../body/ragdoll/trial';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { BR, STAMP } from '../paint/brushes';
import { type Painted, watchPaint } from './trial';

function bloodyGame(boxes: readonly TrialBox[] = []): { game: Game; painted: Painted[] } {
  const game = trialGame(trialWorld(boxes));
  return { game, painted: watchPaint(game.blood) };
}

/** `steps` of a 60th of a second in each frame. */
function live(game: Game, seconds: number, each?: () => void, steps = 1): void {
  // `each` runs on every call, but blood is updated only on every `steps`-th one, with the time of
  // all of them. With 3, that is 0.05 s at a time, or 20 updates a second.
  let n = 0;
  play(game, seconds, () => {
    each?.();
    if (++n % steps === 0) game.blood.update(steps / 60, game.creatures);
  });
}

const prints = (painted: readonly Painted[], stamp: number) =>
  painted.filter(({ type, params }) => type === BR.STAMP && params[1] === stamp);

test('who walks out of a pool leaves prints of both feet, each 28 % weaker than the one before', () => {
  const { game, painted } = bloodyGame();
  game.blood._feedPool(0, 0, 0, 800);
  addPerson(game, {}, (h) => h.want.set(0, 0, h.time < 2 ? 0 : 1.3));
  live(game, 8);
  // 800 ml spread to a radius of about 0.32 m, so prints beyond 1 m are well clear of the pool and
  // no new blood reaches the soles.
  const out = prints(painted, STAMP.SHOE).filter(({ p }) => p.z > 1);
  expect(out.length).toBeGreaterThan(5);
  for (const side of [0, 1]) {
    // A shoe print's amount is 0.05 + 0.3 times the blood on the sole. Only without the fixed 0.05
    // do successive prints of one foot have the ratio 0.72.
    const blood = out.filter((_, i) => i % 2 === side).map(({ amount }) => amount - 0.05);
    for (let i = 1; i < blood.length; i++) expect(blood[i] / blood[i - 1]).toBeCloseTo(0.72, 2);
  }
  for (const { d, p } of out) {
    expect(d.z).toBeGreaterThan(0.8); // toes ahead
    expect(p.y).toBeCloseTo(0);
  }
});

test('a dragged body draws strokes whose pieces join, fainter and fainter', () => {
  const { game, painted } = bloodyGame();
  const c = new TrialCreature(game);
  c.phys.kill('debug');
  live(game, 3);
  const { wet } = game.blood._body(c);
  wet[P.PELVIS] = 1;
  painted.length = 0;
  const k = 3 * P.PELVIS;
  live(game, 1.5, () => {
    c.rag.wake();
    // Speed comes from the distance between `px` and `x` over a step of 1/120 s, so this pulls the
    // pelvis along +x at 1.2 m/s. It is set anew each time, or the drag would die away.
    c.rag.px[k] = c.rag.x[k] - 1.2 / 120;
  });
  const strokes = painted.filter(({ type }) => type === BR.SMEAR);
  const seeds = strokes.map(({ seed }) => seed);
  // Pieces of one stroke share a seed. Several parts of the body may smear at once, so the seed
  // that occurs most often picks out a single stroke to follow.
  const main = seeds.toSorted((a, b) => count(seeds, b) - count(seeds, a))[0];
  const smear = strokes.filter(({ seed }) => seed === main);
  expect(smear.length).toBeGreaterThan(5);
  for (let i = 1; i < smear.length; i++) {
    const [a, b] = [smear[i - 1], smear[i]];
    // Here `d` spans the whole piece and `p` is its centre: half of `d` ahead of a is its end,
    // half of `d` behind b is its start. The vectors are cloned so that the records stay as they
    // were.
    const [endA, startB] = [a.d, b.d].map((d, n) => d.clone().multiplyScalar(n ? -0.5 : 0.5));
    expect(endA.add(a.p).distanceTo(startB.add(b.p))).toBeLessThan(1e-3);
    expect(b.params[0]).toBeCloseTo(a.params[0] + a.d.length(), 4); // the streaks go on
    expect(b.amount).toBeLessThan(a.amount);
  }
});

test('who slides at 10 m/s leaves a smear, also far from the player and at 20 frames a second', () => {
  const { game, painted } = bloodyGame();
  const c = new TrialCreature(game);
  c.phys.kill('debug');
  live(game, 3);
  c.distant = true;
  game.blood._body(c).wet.fill(1);
  painted.length = 0;
  const slide = () => {
    c.rag.wake();
    for (let k = 0; k < c.rag.x.length; k += 3) c.rag.px[k] = c.rag.x[k] - 10 / 120;
  };
  // At 10 m/s and 20 updates a second the body moves up to 0.5 m between two updates, and the
  // smear must still bridge that.
  live(game, 0.6, slide, 3);
  const smeared = painted.filter(({ type }) => type === BR.SMEAR).map(({ p }) => p.x);
  expect(Math.max(...smeared) - Math.min(...smeared)).toBeGreaterThan(2); // m
});

const count = (list: readonly number[], value: number) => list.filter((v) => v === value).length;

test('blood runs down the clothes, and a wet body that lies still lets it out', () => {
  const { game } = bloodyGame();
  const c = new TrialCreature(game);
  const { wet } = game.blood._body(c);
  const w = c.addWound(B.CHEST, 0.1, 1.3, 0.13, 0, 0, 1, WOUND.ENTRY, 0.005);
  // Only blood is updated here and the body is not stepped, so what reaches the pelvis has run
  // down from the chest wound.
  for (let n = 0; n < 120; n++) {
    w.rate = 3;
    game.blood.update(1 / 60, game.creatures);
  }
  expect(wet[P.PELVIS]).toBeGreaterThan(0.2);
  expect(wet[P.HEAD]).toBe(0);

  // With no wounds left, the pools counted at the end can only come from what the body itself was
  // wet with.
  c.wounds.length = 0;
  c.phys.kill('debug');
  live(game, 3);
  game.blood.clear();
  game.blood._body(c).wet.fill(1);
  live(game, 3, () => c.rag.wake());
  expect(game.blood.pools.reduce((ml, { vol }) => ml + vol, 0)).toBeGreaterThan(1);
});

test('a hand that crawls prints on the floor under it', () => {
  const { game, painted } = bloodyGame([[0, 0.2, 0, 6, 0.4, 6]]);
  const h = addPerson(game, { y: 0.4 });
  live(game, 0.2);
  for (const i of h.def.HANDS[1]) game.blood._body(h).wet[i] = 1;
  // The event is set by hand and followed by a single blood update, so exactly one print is due.
  // Its direction strays at most 0.35 rad from the heading, which keeps `d.z` above 0.9.
  h.loco.handPlant = 1;
  game.blood.update(1 / 60, game.creatures);
  const [hand, ...others] = prints(painted, STAMP.HAND);
  expect(others).toEqual([]);
  expect(hand.p.y).toBeCloseTo(0.4);
  expect(hand.params[2]).toBe(1); // the right one
  expect(hand.d.z).toBeGreaterThan(0.8);
});

test('a bloody hand marks the wall it leans on, with the fingers up', () => {
  const { game, painted } = bloodyGame([[0.6, 1.25, 3, 0.2, 2.5, 8]]);
  const h = addPerson(game, {}, leanOnWall);
  const { wet } = game.blood._body(h);
  for (const i of h.def.HANDS[0]) wet[i] = 1;
  live(game, 0.1);
  expect(h.marks.splats.length).toBeGreaterThan(0); // it is red itself
  live(game, 3.9);
  const hands = prints(painted, STAMP.HAND);
  expect(hands.length).toBeGreaterThan(0);
  expect(hands[0].p.x).toBeCloseTo(0.5, 1);
  expect(hands[0].d.y).toBeGreaterThan(0.8);
  // A fully wet hand gives the wall 0.4 + 0.4 = 0.8 ml, enough for a run to start from one print.
  expect(game.blood.runs.length).toBeGreaterThan(0);
});

function leanOnWall(h: Human): void {
  const { loco } = h;
  h.want.set(0, 0, 0.6);
  loco.armMode[0] = 'brace';
  // The target moves along with the body, 0.3 m ahead on the wall's face at x = 0.5, so the hand
  // stays within reach while the person walks.
  loco.armTarget[0].set(0.5, 1.15, loco.root.z + 0.3);
  loco.armNormal[0].set(-1, 0, 0);
  loco.braceTan[0].set(0, 0, 1);
}

test('a body that falls into a deep pool splashes and soaks; with smears off nothing is carried', () => {
  const fall = (ml: number, steps = 1) => {
    const { game } = bloodyGame();
    const pool = game.blood._feedPool(0, 0, 0, ml);
    live(game, 3);
    const c = new TrialCreature(game, 0, 0, 0, 1);
    c.phys.kill('debug');
    let most = 0;
    const look = () => {
      most = Math.max(most, game.blood.n);
    };
    live(game, 2, look, steps);
    return {
      most,
      soaked: Math.max(...game.blood._body(c).wet),
      left: pool.vol,
      stains: c.marks.splats.length,
    };
  };
  const deep = fall(900);
  expect(deep.most).toBeGreaterThan(10);
  expect(deep.soaked).toBeGreaterThan(0.9);
  expect(deep.stains).toBeGreaterThan(0);
  expect(fall(15).most).toBe(0);
  expect(fall(900, 3).most).toBeGreaterThan(10); // also at 20 frames a second
  S.fx.bloodSmears = false;
  const off = fall(900);
  // The setting is shared by all tests in this file, so it is switched back before the assertion,
  // which could otherwise fail and leave it off.
  S.fx.bloodSmears = true;
  expect(off).toEqual({ most: 0, soaked: 0, left: 900, stains: 0 });
});

test('a very wet arm that is swung throws off drops, away from the body; a runner throws none', () => {
  const { game } = bloodyGame();
  const c = new TrialCreature(game);
  const [, hand] = c.def.HANDS[0];
  const { drops } = game.blood;
  const move = (particles: readonly number[]) => {
    drops.n = 0;
    for (let n = 0; n < 60; n++) {
      game.blood._body(c).wet[hand] = 1;
      // Takes all speed from the body; the next line then gives only the listed particles 6 m/s
      // along +z. The game is not played, so positions stay put and nothing but these speeds can
      // throw drops.
      c.rag.px.set(c.rag.x);
      for (const i of particles) c.rag.px[3 * i + 2] -= 6 / 120;
      game.blood.update(1 / 60, game.creatures);
    }
  };
  move([hand]);
  expect(drops.n).toBeGreaterThan(3);
  expect(new Vector3().fromArray(drops.vel).z).toBeGreaterThan(2);
  // All particles now move alike, so the hand is as fast as before but has no speed relative to
  // the body.
  move(Array.from({ length: c.def.NP }, (_, i) => i));
  expect(drops.n).toBe(0);
});
