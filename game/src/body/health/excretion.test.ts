/*
 * Checks, with a seeded Math.random, when urine starts after death, where it lands and how
 * vomiting looks. The first test steps the excretion alone and sets the person's time by hand. The
 * other two play the whole game, so that the ragdoll, the marks and the puddles take part.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { randomizer } from '../../core/random';
import { S } from '../../core/settings';
import { Excreta } from '../../fx/excreta/excreta';
import { addPerson, play, testHub } from '../human/test-hub';
import { STAIN } from '../skin/marks';
import { DROP, FL } from './fluids';

function somebody(seed: number, x = 0) {
  vi.spyOn(Math, 'random').mockImplementation(randomizer(seed));
  const game = testHub();
  game.excreta = new Excreta(game.world);
  const h = addPerson(game, { x });
  return { game, h };
}

test('four of five bodies let go once, 20 to 120 s after death', () => {
  let wet = 0;
  for (let seed = 1; seed <= 30; seed++) {
    const { h } = somebody(seed);
    const { excr } = h;
    excr.bladder = 200;
    h.phys.kill('hypoxia');
    let from = 0;
    for (let t = 0; t < 200; t += 0.5) {
      h.time = t;
      excr.update(0.5);
      if (excr.ur && !from) from = t;
    }
    if (from) {
      wet++;
      expect(from).toBeGreaterThan(19);
      expect(from).toBeLessThan(121);
      // Of 200 ml a share of 0.6 + 0.2 flows out, which leaves about 40 ml.
      expect(excr.bladder).toBeLessThan(60);
    }
    // The latest start at 120 s and the longest stream of 22 s still end before 200 s.
    expect(excr.ur).toBeNull();
  }
  // A chance of 0.8 gives 24 of 30 on average; the bounds leave room for the draw.
  expect(wet).toBeGreaterThan(18);
  expect(wet).toBeLessThan(30);
});

test('standing, it runs down the legs and reaches the floor later; lying, at once', () => {
  for (const lying of [false, true]) {
    const { game, h } = somebody(3);
    if (lying) {
      h.setState('fallen');
      h.rag.impulse(h.def.CHEST, 0, 0, 60, 1 / S.sim.physicsHz);
      play(game, 2.5);
    }
    h.excr.bladder = 300;
    h.excr._startUrine(1);
    play(game, 1.5);
    // Standing, nothing reaches the floor during the first 3 s; lying, there is no such wait.
    expect(game.excreta.list.some(({ type }) => type === FL.URINE)).toBe(lying);
    play(game, 4);
    expect(game.excreta.list.some(({ type }) => type === FL.URINE)).toBe(true);
    expect(h.marks.splats.some(({ type }) => type === STAIN.URINE)).toBe(true);
  }
});

test.each([true, false])('who is sick bends over and retches; with gore %s it shows blood', (gore) => {
  S.fx.blood = gore;
  const { game, h } = somebody(5);
  const spray = vi.spyOn(game.blood, 'spray');
  h.excr._schedule(0.1, true);
  const upright = h.rag.x[3 * h.def.HEAD + 1];
  let lowest = upright;
  play(game, 1.5, () => {
    lowest = Math.min(lowest, h.rag.x[3 * h.def.HEAD + 1]);
  });
  expect(spray).toHaveBeenCalled();
  // Argument 9 of spray is the kind of drop.
  expect(spray.mock.calls[0][9]).toBe(gore ? DROP.BLOODY_VOMIT : DROP.VOMIT);
  expect(new Vector3().copy(spray.mock.calls[0][1] as Vector3).y).toBeLessThan(-0.5);
  expect(upright - lowest).toBeGreaterThan(0.01);
  // The settings are shared, so gore goes back on for whatever runs next.
  S.fx.blood = true;
});
