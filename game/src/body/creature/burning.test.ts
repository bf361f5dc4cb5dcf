/*
 * Checks how long flames last on a body, how they spread, and what burns do to its physiology.
 * Most tests set fuel, heat or burn-through directly and call tickBurn or _burnPhysio without
 * physics, so that particles stay where they were put. The test of burn degrees plays the whole
 * game instead.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { P } from '../skeleton/particles';
import { play, TrialCreature, trialGame } from './trial';

afterEach(() => vi.restoreAllMocks());

const person = () => new TrialCreature(trialGame());

/** Burns without physics; returns how long particle i was alight, s. */
function burnOut(c: TrialCreature, i: number): number {
  let t = 0;
  // Gives up at 100 s, so a flame that is fed without end cannot hang the test.
  for (; c.fuel[i] > 0 && t < 100; t += 0.01) c.tickBurn(0.01);
  return t;
}

describe('a flame', () => {
  test.each([
    { what: 'in the air', y: 1, speed: 0, lasts: 0.35 },
    { what: 'lying still', y: 0.04, speed: 0, lasts: 0.35 / 1.6 },
    { what: 'rolling', y: 0.04, speed: 1, lasts: 0.35 / 6 },
  ])('$what lasts $lasts s on the clothes alone', ({ y, speed, lasts }) => {
    const c = person();
    const o = 3 * P.HAND_L;
    c.rag.x[o + 1] = y;
    // burnRate takes speed from the shift since the last substep; at 120 substeps a second this
    // reads as 1 m/s, over the 0.25 that counts as rolling.
    c.rag.px[o] = c.rag.x[o] - speed / 120;
    c.ignite(P.HAND_L);
    expect(burnOut(c, P.HAND_L)).toBeCloseTo(lasts, 1);
  });

  test('that has burnt out does not light itself again', () => {
    const c = person();
    vi.spyOn(Math, 'random').mockReturnValue(0); // whatever can catch fire does
    // tickBurn goes up by index. After the last attached particle no neighbour has its turn in
    // this pass, so only the flame itself could light it again.
    const last = c.rag.attached.lastIndexOf(0);
    c.fuel[last] = 0.005;
    c.tickBurn(0.01);
    expect(c.fuel[last]).toBe(0);
  });

  test('finds at most 30 s of fuel, and nothing on the invulnerable', () => {
    const c = person();
    c.ignite(P.CHEST, 100);
    expect(c.fuel[P.CHEST]).toBe(30);
    c.invuln = true;
    c.ignite(P.HEAD);
    expect(c.fuel[P.HEAD]).toBe(0);
  });

  test('climbs more readily than it sinks, and spares what is charred', () => {
    const caught = (from: number, to: number, heat: number) => {
      const c = person();
      c.marks.heat[to] = heat;
      c.ignite(from, 20);
      // Upward the chance is 0.9 / 60 = 0.015, downward 0.25 / 60 = 0.0042, both shrinking with
      // distance; 0.004 passes the second only within about 6 cm.
      vi.spyOn(Math, 'random').mockReturnValue(0.004); // of 0.9 or 0.25 a second, in 1/60 s
      c.tickBurn(1 / 60);
      return c.fuel[to] > 0;
    };
    expect(caught(P.SPINE, P.CHEST, 0)).toBe(true);
    expect(caught(P.CHEST, P.SPINE, 0)).toBe(false);
    expect(caught(P.SPINE, P.CHEST, 0.95)).toBe(false);
  });
});

test('skin burns by degrees, and the physiology hears of it', () => {
  const c = person();
  c.ignite(P.CHEST, 30);
  play(c.game, 3);
  expect(c.marks.heat[P.CHEST]).toBeCloseTo(0.33, 1);
  expect(c.phys.burn2).toBeGreaterThan(0);
  expect(c.phys.burn3).toBe(0);
  expect(c.phys.injuries.filter(({ type }) => type === 'burn')).toHaveLength(1);
  // Heat rises by 0.11 a second: 0.33 after 3 s is past second degree at 0.3, and about 0.77 after
  // 7 s is past third at 0.6.
  play(c.game, 4);
  expect(c.phys.burn3).toBeGreaterThan(0);
});

test('a corpse with open skin burns on its own fat, a living body does not', () => {
  const lasts = (dead: boolean) => {
    const c = person();
    // Above 0.55 the fat lies open, and feedOnFat keeps the flame at 1.2 s or more until fat or
    // flesh is used up.
    c.marks.heat[P.CHEST] = 0.6;
    c.phys.dead = dead;
    c.ignite(P.CHEST);
    return burnOut(c, P.CHEST);
  };
  expect(lasts(false)).toBeLessThan(1);
  expect(lasts(true)).toBeGreaterThan(45);
});

test.each([
  { what: 'a head', part: P.HEAD, cons: 0.61, dead: true },
  { what: 'a chest', part: P.CHEST, cons: 0.56, dead: false },
])('$what burnt through stops the heart', ({ part, cons, dead }) => {
  const c = person();
  c.marks.cons[part] = cons;
  // The first call counts all burn-through as new, hence the blood loss. A head above 0.6 also
  // kills at once; a chest above 0.55 only stops the heart.
  c._burnPhysio();
  expect(c.phys).toMatchObject({ cardiacArrest: true, deathCause: 'burns', dead });
  expect(c.phys.blood).toBeLessThan(c.phys.volume);
});
