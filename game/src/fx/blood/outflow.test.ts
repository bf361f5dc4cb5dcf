/*
 * Calls `emit` by hand on a trial body and reads what it leaves behind: ml booked on wounds, drops
 * in the air, pools, and clouds in water. Nothing here moves the drops on, so they are read with
 * the place and speed they left with. Much of this is random, hence the sums, means and bounds.
 * Body and game are new for each test, but the settings in `S` are shared and have to be put back.
 */
import { beforeEach, expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../../body/creature/trial';
import { WOUND, type Wound } from '../../body/creature/wounds';
import { DROP } from '../../body/health/fluids';
import { B } from '../../body/skeleton/bones';
import { G as GRAVITY } from '../../core/gravity';
import { S } from '../../core/settings';
import type { Drops } from './drops';
import { emit } from './outflow';

const FRAME = 1 / 60;

let c: TrialCreature;

beforeEach(() => {
  c = new TrialCreature(trialGame());
});

/**
 * Unless `arterial` is set it drips. At 2 ml/s and 60 frames a second it only oozes: `emit` serves
 * it in one frame of four, with four frames' blood.
 */
const wound = (extra: Partial<Wound>) =>
  c.addWound(B.CHEST, 0.05, 1.3, 0.13, 0, 0, 1, WOUND.ENTRY, 0.005, { rate: 2, ...extra });

function bleedFor(seconds: number): void {
  // The margin keeps rounding in the summed frames from adding one more.
  for (let t = 0; t < seconds - 1e-6; t += FRAME) {
    c.time += FRAME;
    // `emit` finds a body's turn from this number; if it stood still, an oozing wound would bleed
    // in every call or in none.
    c.game.blood.frame++;
    emit(c.game.blood, c, FRAME);
  }
}

/** ml in the air, by kind. */
function flying(kind: number): number {
  const { drops } = c.game.blood;
  return drops.vol.subarray(0, drops.n).reduce((sum, ml, i) => sum + (drops.kind[i] === kind ? ml : 0), 0);
}

test('what a wound gives is booked on it and leaves as drops, and a severed piece runs dry', () => {
  const open = wound({});
  bleedFor(4);
  expect(open.lost).toBeCloseTo(8, 1);
  expect(open.lastBleed).toBe(c.time);
  // Coarser than the booked sum, because what falls short of a whole drop of 0.22 ml still waits.
  expect(flying(DROP.BLOOD)).toBeCloseTo(8, 0);
  open.rate = 0;
  const piece = wound({ detached: true, budget: 3 });
  // A severed piece ignores this scale: at 2 ml/s its 3 ml last 1.5 s, and the last step takes
  // just what is left, so the budget ends at exactly 0.
  S.sim.physiologyScale = 5;
  bleedFor(2);
  S.sim.physiologyScale = 1;
  expect(piece).toMatchObject({ rate: 0, budget: 0 });
  expect(piece.lost).toBeCloseTo(3, 3);
});

test('an open artery sprays in beats, farther than a vein that drips; a dead body does not', () => {
  const { phys, game } = c;
  const fastest = (arterial: boolean, map: number, beat: number) => {
    game.blood.clear();
    Object.assign(phys, { map, beatPulse: beat });
    const w = wound({ arterial, rate: 12 });
    bleedFor(0.5);
    // The wound stays on the body, and would bleed into the next run.
    w.rate = 0;
    const { vel, n } = game.blood.drops;
    expect(n).toBeGreaterThan(3);
    let most = 0;
    for (let k = 0; k < 3 * n; k += 3) most = Math.max(most, Math.hypot(vel[k], vel[k + 1], vel[k + 2]));
    return most;
  };
  // At rest pressure the jet makes (0.4 + 2.6) * 1.08 = 3.24 m/s on the beat and 2.4 between
  // beats; at 20 mmHg about 1.7.
  const beat = fastest(true, 93, 1);
  expect(beat).toBeGreaterThan(3);
  expect(fastest(true, 93, 0)).toBeLessThan(0.85 * beat);
  expect(fastest(true, 20, 1)).toBeLessThan(0.6 * beat);
  expect(fastest(false, 93, 1)).toBeLessThan(0.4);
});

test('each heartbeat begins with one puff of mist, and the stream of a runner does not fall in heaps', () => {
  const { phys, game, rag } = c;
  const { drops } = game.blood;
  const w = wound({ arterial: true, rate: 24 });
  const stream = w.rate / 480; // ml a drop
  // 0.9 gives no second puff, since only a pulse below 0.5 readies the next. A mist drop holds
  // 0.15 of a stream drop's volume, well under the bound of half.
  const puffs = [1, 0.9, 0.4, 0.2, 1].map((beat) => {
    phys.beatPulse = beat;
    game.blood.clear();
    emit(game.blood, c, FRAME);
    return drops.vol.subarray(0, drops.n).some((ml) => ml < 0.5 * stream);
  });
  expect(puffs).toEqual([true, false, false, false, true]);

  // Where the last drop of a frame lands, the first of the frame before must lie
  phys.beatPulse = 0.7;
  // The first drop of a frame has no lead, the last almost a whole frame's. Without that lead, a
  // run of 0.1 m a frame would show as a gap of about 0.1 m.
  const gap = (run: number, turn: number) => {
    const gaps = Array.from({ length: 300 }, (_, i) => {
      const before = landsAt(drops, 0);
      const angle = turn * (i % 10);
      w.ln.set([Math.cos(angle), 0, -Math.sin(angle)]);
      for (let k = 0; k < rag.x.length; k += 3) rag.x[k] += run;
      rag.updateFrames();
      game.blood.time += FRAME;
      game.blood.clear();
      emit(game.blood, c, FRAME);
      return landsAt(drops, drops.n - 1) - before;
    });
    // Every tenth step the jet jumps back to angle 0, which no lead can bridge.
    return mean(gaps.filter((_, i) => i % 10 > 0));
  };
  expect(Math.abs(gap(0.1, 0))).toBeLessThan(0.03); // m
  expect(Math.abs(gap(0, 0.15))).toBeLessThan(0.03);

  w.ln.set([0, 0, 1]);
  // `bleedFor` leaves the blood's clock alone, so each sample sees one fixed sway. The steps are
  // about a quarter of the sideways swing, so they differ whatever the wound's random phase.
  const aside = [0, 0.25, 0.5, 0.75].map((t) => {
    game.blood.time = t;
    game.blood.clear();
    bleedFor(0.1);
    return mean([...drops.vel.subarray(0, 3 * drops.n)].filter((_, k) => k % 3 === 0));
  });
  expect(Math.max(...aside) - Math.min(...aside)).toBeGreaterThan(0.2); // m/s: it sways
});

test.each([60, 20])('a vein drips drop by drop, in no heaps, at %i frames a second', (hz) => {
  const { blood } = c.game;
  wound({ rate: 4 });
  let most = 0;
  for (let n = 0; n < 3 * hz; n++) {
    const before = blood.drops.n;
    blood.frame++;
    emit(blood, c, 1 / hz);
    most = Math.max(most, blood.drops.n - before);
  }
  // At 20 frames a second each brings 0.2 ml; with less than 0.22 left over, that never makes two
  // drops.
  expect(most).toBe(1);
  expect(flying(DROP.BLOOD)).toBeGreaterThan(11); // ml
});

/** m along x where drop i reaches the ground. */
function landsAt({ pos, vel }: Drops, i: number): number {
  // Takes the later root of the fall to y = 0, without drag.
  const [x, y] = pos.subarray(3 * i);
  const [vx, vy] = vel.subarray(3 * i);
  return x + (vx * (vy + Math.sqrt(vy * vy + 2 * GRAVITY * y))) / GRAVITY;
}

const mean = (list: readonly number[]) => list.reduce((sum, value) => sum + value, 0) / list.length;

test('a wound drips from where its blood has run to', () => {
  const { drops } = c.game.blood;
  const heights = [0, 0.3].map((runL) => {
    c.game.blood.clear();
    wound({ runL }).rate = 2;
    bleedFor(2);
    c.wounds.length = 0;
    return mean([...drops.pos.subarray(0, 3 * drops.n)].filter((_, k) => k % 3 === 1));
  });
  // The blood runs down 0.45 to 1 times `runL`, on average about 0.22 m here.
  expect(heights[0] - heights[1]).toBeGreaterThan(0.1);
  expect(heights[0] - heights[1]).toBeLessThan(0.3);
});

test.each([
  { where: 'near the floor', drop: 1.1, pool: 0.7 },
  { where: 'high up', drop: 0, pool: 0 },
])('a wound $where gives the share $pool of its blood to a pool under the body', ({ drop, pool }) => {
  const { blood } = c.game;
  const w = wound({});
  for (let k = 1; k < c.rag.x.length; k += 3) c.rag.x[k] -= drop;
  c.rag.updateFrames();
  bleedFor(5);
  // Of 10 ml, the last portion of up to 0.4 ml may still be on its way down.
  const seeped = blood.pools.reduce((sum, { vol }) => sum + vol, 0);
  expect(seeped / w.lost).toBeCloseTo(pool, 1);
});

test('under water a wound clouds it; with blood off it bleeds unseen', () => {
  const { blood, world } = c.game;
  const cloud = { ml: 0 };
  blood.water = {
    ripple() {},
    blood(_x, _y, _z, ml) {
      cloud.ml += ml;
    },
  };
  world.waterDepth = () => 1;
  const w = wound({});
  bleedFor(2);
  // Once found under water, a wound hands over its blood at every turn without waiting for a full
  // drop, so nothing is left behind.
  expect(cloud.ml).toBeCloseTo(w.lost);
  S.fx.blood = false;
  bleedFor(2);
  S.fx.blood = true;
  expect(w.lost).toBeCloseTo(8, 1);
  expect(cloud.ml).toBeCloseTo(4, 1);
  expect(blood.n).toBe(0);
});

test('the mouth has one wound, however often blood runs from it, and animals cough by themselves', () => {
  const { blood } = c.game;
  blood.mouthRun(c, 2);
  blood.coughBlood(c);
  expect(c.wounds).toHaveLength(1);
  // 2 ml from the first call and 2.5 from the cough, which finds the same wound again.
  expect(c.wounds[0]).toMatchObject({ kind: WOUND.MOUTH, lost: 4.5, mouth: true });
  const [x, y, z] = c.wounds[0].rp;
  expect(Math.hypot(x, y - 1.57, z - 0.08)).toBeLessThan(0.03); // below the lips
  expect(blood.n).toBe(16);
  blood.clear();
  c.phys.airBleed = 0.2;
  // The first wait is 1 to 4 s, so a cough falls within these five.
  bleedFor(5);
  expect(blood.n).toBeGreaterThan(0);
});
