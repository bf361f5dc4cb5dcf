/*
 * Checks how an electric current acts on a body: how long a touch lasts, how long the body then
 * lies still, where the current enters and who feels it. Each test feeds current with `taze` and
 * lets time pass with `_tazeTick`, then reads `tazed` and the state in `tz`.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { P } from '../skeleton/particles';
import { TrialCreature, trialGame } from './trial';

const DT = 1 / 60;

function shock(c: TrialCreature, seconds: number, ...strengths: number[]): void {
  // Half a step off the bound absorbs rounding, so 2 s gives 120 steps. All strengths arrive
  // before the tick, as from several sources in one frame.
  for (let t = 0; t < seconds - DT / 2; t += DT) {
    for (const k of strengths) c.taze(DT, k, new Vector3(0, 1.33, 0.1));
    c._tazeTick(DT);
  }
}

const person = () => new TrialCreature(trialGame());

test('one touch lasts an eighth of a second and leaves nothing behind', () => {
  const c = person();
  c.taze(DT, 1);
  let ticks = 0;
  // The first tick isn't counted. One decimal of precision accepts 5 to 10 ticks.
  for (c._tazeTick(DT); c.tazed === 1; c._tazeTick(DT)) ticks++;
  expect(ticks * DT).toBeCloseTo(0.12, 1);
  expect(c.tz).toMatchObject({ hold: 0, started: false });
});

test.each([
  { k: 0.8, from: 3.3, to: 5.8 },
  { k: 0.3, from: 0, to: 0 }, // pain alone
])('2 s of strength $k: lies still for $from to $to s', ({ k, from, to }) => {
  const c = person();
  shock(c, 2, k);
  // These 0.14 s outlast the touch, so the current has ended and `hold` can be read.
  for (let n = 0; n < 7; n++) c._tazeTick(0.02);
  expect(c.tazed).toBe(0);
  expect(c.tz!.hold).toBeGreaterThanOrEqual(from);
  expect(c.tz!.hold).toBeLessThanOrEqual(to);
});

test('the strongest of two currents counts, at the particle that it touches', () => {
  const c = person();
  shock(c, DT, 0.2, 0.9);
  expect(c.tazed).toBe(0.9);
  expect(c.tz!.atP).toBe(P.CHEST);
  expect(c.phys.pain).toBeGreaterThan(0);
});

test('it enters the body, not a severed forearm that lies nearer', () => {
  const c = person();
  const hand = new Vector3().fromArray(c.rag.x, 3 * P.HAND_L);
  c.taze(DT, 1, hand);
  expect(c.tz!.atP).toBe(P.HAND_L);
  // The point stays at the hand, which no longer belongs to the body.
  c.sever(2, null);
  c.taze(DT, 1, hand);
  expect(c.rag.detached[c.tz!.atP]).toBe(0);
});

test('a corpse that lies at rest twitches without pain; the invulnerable feel nothing', () => {
  const c = person();
  c.phys.dead = c.rag.sleeping = true;
  const scare = vi.spyOn(c.phys, 'scare');
  shock(c, 0.5, 1);
  expect([c.tazed, c.rag.sleeping]).toEqual([1, false]);
  // Thirty steps of current scare only once.
  expect(scare).toHaveBeenCalledTimes(1);
  expect(c.phys.pain).toBe(0);
  const safe = person();
  safe.invuln = true;
  safe.taze(DT, 1);
  expect(safe.tz).toBeNull();
});
