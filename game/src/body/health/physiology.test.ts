/*
 * Injures bodies, lets simulated time pass and compares the numbers they end up with, from pain
 * and clotting to death and revival. A scenario builds its own Physiology, sets it up through the
 * public methods or by writing fields directly, and mostly advances it through `run`. What the
 * scenarios share is the settings object `S` and `Math.random`, so both are put back after each
 * test; a god mode left on would keep later bodies from dying.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { type DeathCause, Physiology } from './physiology';

afterEach(() => {
  vi.restoreAllMocks();
  S.sim.physiologyScale = 1;
  S.debug.godMode = false;
});

/**
 * Steps the body 30 times per second of world time. `each` is called before the update, so it sees
 * what the previous step left behind.
 */
function run(p: Physiology, seconds: number, each?: () => void): Physiology {
  for (let i = 0; i < seconds * 30; i++) {
    each?.();
    p.update(1 / 30);
  }
  return p;
}

test('compressions and a rope count once, and not while time stands still', () => {
  const p = new Physiology();
  p.cpr = 1;
  p.neckPress = 1;
  // A step of zero returns from `update` before the inputs are consumed, so compressions given
  // during a pause still count in the next real step.
  p.update(0);
  expect([p.cpr, p.neckPress]).toEqual([1, 1]);
  p.update(1 / 60);
  expect([p.cpr, p.neckPress]).toEqual([0, 0]);
});

test('time of the body runs faster than the heart is seen to beat', () => {
  S.sim.physiologyScale = 10;
  const p = new Physiology();
  p.addBleed('artery', 'a.femoral_l', 16, false, null, 0);
  let beats = 0;
  run(p, 12, () => {
    if (p.beatPulse === 1) beats++;
  });
  expect(p.vf).toBeLessThan(0.7);
  // 12 s at scale 10 are 120 s for the body. Beats counted in body time would come to about 144
  // even at 72 a minute; the limit of 40 holds only if the pulse follows world time.
  expect(beats).toBeLessThan(40);
});

test('the same injury reported again only hurts; a bleeding one stands apart', () => {
  const p = new Physiology();
  const cracks = vi.fn();
  p.onFracture = cracks;
  const first = p.addPlain('fracture', 'a.skull', 1);
  expect(p.addPlain('fracture', 'a.skull', 1)).toBe(first);
  p.addBleed('fracture', 'a.skull', 2, false, null, 0);
  expect(p.injuries).toHaveLength(2);
  // The first report adds 1 and the repeat 0.3 of that, while the bleeding one brings no pain. The
  // base takes 0.45 from the first report alone.
  expect(p.pain).toBeCloseTo(1.3);
  expect(p.painBase).toBeCloseTo(0.45);
  expect(cracks).toHaveBeenCalledTimes(1);
});

test('no further wound eases the pain of burns', () => {
  const p = new Physiology();
  p.setBurns(0.6, 0, 0);
  p.addPlain('blunt', 'a.impact', 0.1);
  // Burns of 0.6 would give 4 * 0.6 = 2.4, capped at 2.2. Wounds cap the base at 2, so without the
  // outer `Math.max` in `hurt` the blow would lower it to 2.
  expect(p.painBase).toBe(2.2);
});

test('a dressing gives the brain the blood of a cut carotid back', () => {
  const p = new Physiology();
  const cut = p.addBleed('artery', 'a.carotid_r', 22, false, null, 0);
  run(p, 20);
  expect(p.conscious).toBeLessThan(0.3);
  cut.dress = 1;
  run(p, 30);
  expect(p.conscious).toBeGreaterThan(0.8);
});

test('tranexamic acid closes veins further than arteries, and a second dose opens nothing', () => {
  const p = new Physiology();
  const artery = p.addBleed('artery', 'a.tibial', 0.1, false, null, 0);
  const vein = p.addBleed('vein', 'a.saphenous', 0.1, false, null, 0);
  p.giveTXA();
  run(p, 600);
  expect(artery.clot).toBeCloseTo(0.97);
  expect(vein.clot).toBeGreaterThan(0.975);
  const before = vein.clot;
  p.giveTXA();
  // No update runs between the two doses, so a difference could come only from the second dose
  // itself.
  expect(vein.clot).toBe(before);
});

test('a wound bleeds as much and closes as fast at every frame rate', () => {
  const after = (rate: number) => {
    const p = new Physiology();
    const vein = p.addBleed('vein', 'a.saphenous', 3, false, null, 0);
    for (let n = 0; n < 60 * rate; n++) p.update(1 / rate);
    return [vein.clot, p.volume - p.blood];
  };
  const [clot, lost] = after(20);
  // Without some real clotting, the comparison between frame rates would pass on wounds that do
  // nothing.
  expect(clot).toBeGreaterThan(0.1);
  for (const rate of [60, 144])
    expect(after(rate)).toEqual([expect.closeTo(clot, 2), expect.closeTo(lost, 0)]);
});

test('the heart bears a short loss of pressure; after it stops, only open wounds go on to ooze', () => {
  const p = new Physiology();
  const outer = p.addBleed('tissue', 'a.muscle', 10, false, null, 0);
  const inner = p.addBleed('organ', 'a.liver', 10, true, null, 0);
  p.blood = 0.3 * p.volume;
  run(p, 7);
  expect(p.cardiacArrest).toBe(false);
  run(p, 10);
  expect([p.cardiacArrest, p.dead, p.deathCause]).toEqual([true, true, 'arrest']);
  expect(outer.rate).toBeGreaterThan(0.2);
  expect(inner.rate).toBeLessThan(0.01);
});

test('a badly damaged brain is unconscious, never less than that', () => {
  const p = new Physiology();
  p.brainDamage = 0.9;
  run(p, 5);
  expect(p.dead).toBe(false);
  expect(p.conscious).toBeGreaterThanOrEqual(0);
  // `perceivedPain` multiplies by `conscious`, so a value below zero would turn pain negative.
  expect(p.conscious).toBeLessThan(0.01);
});

test.each([
  { kPa: 40, lung: 1, concuss: 0, bleeds: false },
  { kPa: 100, lung: 0.993, concuss: 0.08, bleeds: false },
  { kPa: 300, lung: 0.68, concuss: 0.89, bleeds: true },
])('a blast of $kPa kPa', ({ kPa, lung, concuss, bleeds }) => {
  // A fixed draw of 0.5 makes the random factor on lung damage 1. At 300 kPa the smoothstep gives
  // about 0.40, times 0.8 is 0.32, which leaves 0.68 of the lung and passes the 0.15 from which it
  // bleeds.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const p = new Physiology();
  p.blast(kPa);
  expect(p.lungL).toBeCloseTo(lung, 2);
  expect(p.concuss).toBeCloseTo(concuss, 2);
  expect(p.injuries.length > 0).toBe(bleeds);
  expect(p.adrenaline).toBe(1);
});

describe('while nobody can die', () => {
  test('the shot wake up again, and the dead stay dead', () => {
    const corpse = new Physiology();
    corpse.kill('crush');
    const shot = new Physiology();
    S.debug.godMode = true;
    // Both bodies are updated under god mode before the shot, so one enters it dead and the other
    // alive.
    run(corpse, 0.1);
    run(shot, 0.1);
    shot.kill('brainstem');
    expect(shot.killed).toBe(false);
    shot.brainHit = true;
    shot.brainDamage = 1;
    shot.addBleed('artery', 'a.aorta', 60, true, null, 1);
    run(shot, 120);
    expect([shot.dead, shot.conscious, shot.brainDamage, shot.blood]).toEqual([false, 1, 0, shot.volume]);
    expect(corpse.dead).toBe(true);
  });

  // A death held back by god mode is either still owed afterwards or dropped, depending on its
  // cause; an empty `after` means dropped.
  test.each<{ cause: DeathCause; after: DeathCause }>([
    { cause: 'decapitation', after: 'decapitation' },
    { cause: 'transection', after: 'transection' },
    { cause: 'brainstem', after: '' },
  ])('$cause, when people can die again: $after', ({ cause, after }) => {
    const p = new Physiology();
    S.debug.godMode = true;
    run(p, 0.1);
    p.kill(cause);
    run(p, 0.1);
    expect(p.dead).toBe(false);
    S.debug.godMode = false;
    run(p, 0.1);
    expect([p.dead, p.deathCause]).toEqual([after !== '', after]);
  });

  test('whoever dies between two such times stays dead in the second', () => {
    const p = new Physiology();
    S.debug.godMode = true;
    run(p, 0.1);
    S.debug.godMode = false;
    run(p, 0.1);
    // This death falls while god mode is off, so it takes effect at once, and the next period must
    // not treat the body as one it had kept alive.
    p.kill('crush');
    S.debug.godMode = true;
    run(p, 0.1);
    expect(p.dead).toBe(true);
  });
});

describe('defibrillator', () => {
  // The chance is read off by drawing a number just below and just above it.
  test.each([
    { arrestT: 0, cpr: 0, epi: 0, chance: 0.385 },
    { arrestT: 60, cpr: 30, epi: 0, chance: 0.604 },
    { arrestT: 300, cpr: 0, epi: 0, chance: 0.152 },
    { arrestT: 300, cpr: 30, epi: 1, chance: 0.366 },
  ])('after $arrestT s of arrest with $cpr s of compressions', ({ arrestT, cpr, epi, chance }) => {
    const draw = vi.spyOn(Math, 'random');
    const revives = (number: number) => {
      // A successful shock changes the body, so every draw needs a new one in the same state.
      const p = new Physiology();
      Object.assign(p, {
        cardiacArrest: true,
        dead: true,
        deathCause: 'arrhythmia',
        arrestT,
        epi,
        _cprAcc: cpr,
      });
      draw.mockReturnValue(number);
      return p.shock() && !p.dead && p.deathCause === '' && p.roscN === 1;
    };
    // For a chance of 0.385, a draw of 0.375 must revive and one of 0.395 must not.
    expect([revives(chance - 0.01), revives(chance + 0.01)]).toEqual([true, false]);
  });

  test.each([
    { why: 'a beating heart', state: { cardiacArrest: false } },
    { why: 'suffocation', state: { deathCause: 'hypoxia' } },
    { why: 'too late', state: { arrestT: 421 } },
    { why: 'a destroyed heart', state: { heart: 0.2 } },
    { why: 'no blood left', state: { blood: 2000 } },
    { why: 'a destroyed body', state: { killed: true } },
  ])('does nothing for $why', ({ state }) => {
    // A draw of 0 would succeed at any chance above zero, so a refusal has to come from the state
    // and not from bad luck.
    vi.spyOn(Math, 'random').mockReturnValue(0);
    const p = new Physiology();
    // `state` is spread last so that the first row can override the arrest.
    Object.assign(p, { cardiacArrest: true, ...state });
    expect(p.shock()).toBe(false);
    expect(p.roscN).toBe(0);
  });
});
