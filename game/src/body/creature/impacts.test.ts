/*
 * Checks at which speeds blows, walls and falls begin to injure a body, mostly just beside or
 * between the limits in the impact code. Each case strikes a fresh trial creature, then reads its
 * injuries, damage log, state or bones. Where an injury depends on chance, `worst` first fixes the
 * dice at zero, which also settles which of two sides or organs is hit.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { equipArmor } from '../armor/wear';
import { P } from '../skeleton/particles';
import { TrialCreature, trialGame } from './trial';
import { WOUND } from './wounds';

// Without this, the fixed dice of one test would carry over into the next.
afterEach(() => vi.restoreAllMocks());

const person = () => new TrialCreature(trialGame());
/** All dice fall so that what may happen does. */
const worst = () => vi.spyOn(Math, 'random').mockReturnValue(0);
/**
 * The slice cuts the "a." off the key: type blunt with key a.impact reads "blunt impact".
 */
const injuries = (c: TrialCreature) => c.phys.injuries.map(({ type, key }) => `${type} ${key.slice(2)}`);

describe('a blow', () => {
  test('below 2.5 m/s is nothing, and takes its zone with it', () => {
    const c = person();
    // The weak blow uses up this zone before it returns, so the next one logs null instead of
    // bumper.
    c._impactZone = 'bumper';
    c._applyImpact(2.49, P.CHEST);
    expect(injuries(c)).toEqual([]);
    c._applyImpact(2.5, P.CHEST);
    expect(injuries(c)).toEqual(['blunt impact']);
    expect(c.dmgLog).toEqual([{ t: 0, v: 2.5, part: P.CHEST, zone: null, bump: false }]);
  });

  // The limits are strict, 4.5 m/s for the trunk and 7 for hands and feet, so exactly 4.5 leaves
  // it standing. No dice are involved.
  test.each([
    { what: 'chest', part: P.CHEST, v: 5, falls: true },
    { what: 'chest', part: P.CHEST, v: 4.5, falls: false },
    { what: 'hand', part: P.HAND_L, v: 5, falls: false },
    { what: 'hand', part: P.HAND_L, v: 7.5, falls: true },
  ])('of $v m/s on the $what: falls $falls', ({ part, v, falls }) => {
    const c = person();
    c._applyImpact(v, part);
    expect(c.state === 'fallen').toBe(falls);
  });

  // A joint counts to the bone below it, hence the forearm for an elbow. At 8 m/s severity is 5.5
  // / 16 = 0.34, under the 0.5 from which a long bone's break is logged as comminuted.
  test.each([
    { what: 'an elbow', part: P.ELB_L, v: 8, breaks: 'forearm_l' },
    { what: 'a knee', part: P.KNEE_R, v: 8, breaks: 'tibia_r' },
    { what: 'the fingertips', part: P.HAND_L, v: 6, breaks: 'forearm_l' },
    { what: 'the toes', part: P.TOE_R, v: 8, breaks: 'tibia_r' },
    { what: 'the chest', part: P.CHEST, v: 6, breaks: 'ribs_l' },
  ])('on $what may break $breaks', ({ part, v, breaks }) => {
    worst();
    const c = person();
    c._applyImpact(v, part);
    expect(injuries(c)).toContain(`fracture ${breaks}`);
  });

  // A limb comes off above 18 m/s and the aorta tears above 16; the pelvis gives way only when
  // struck itself.
  test('at the speed of a car tears limbs off and the aorta', () => {
    worst();
    const c = person();
    c._applyImpact(20, P.FEM_L);
    expect(c.rag.severed[4]).toBe(1);
    c._applyImpact(20, P.PELVIS);
    expect(injuries(c)).toContain('artery aorta');
    expect(c.phys.pelvisIntact).toBe(false);
  });

  test('cracks a skull, or only shakes it in a motorcycle helmet; at the worst it splits it and kills', () => {
    worst();
    // Bare, 14 m/s is over the 9 that cracks a skull; the helmet has to let less than 9 / 14 of it
    // through.
    const cracks = ['none', 'moto'].map((helmet) => {
      const hit = person();
      equipArmor(hit, helmet);
      hit._applyImpact(14, P.HEAD);
      expect(hit.phys.concuss).toBeGreaterThan(0.5);
      return injuries(hit).includes('fracture skull');
    });
    expect(cracks).toEqual([true, false]);
    const c = person();
    // Brain damage grows by (20 - 9) / 11 = 1, which is death at once.
    c._applyImpact(20, P.HEAD);
    expect(c.phys).toMatchObject({ dead: true, deathCause: 'trauma' });
    expect(c.wounds.some(({ kind }) => kind === WOUND.HEAD_DEFECT)).toBe(true);
  });
});

// A conscious body with its root high and the struck part low ignores the wall. Otherwise light
// parts take three quarters of the speed: 0.75 * 6 = 4.5. Floor contact skips the stair check.
test('who stands may kick a stair; who is out cold is hurt by it', () => {
  const hurt = (conscious: number, part: number, floor = false) => {
    const c = person();
    c.phys.conscious = conscious;
    c.rag.wallFloor = floor;
    c._wallHit(6, part);
    return c.dmgLog.map(({ v, zone }) => `${v} ${zone}`).join();
  };
  expect(hurt(1, P.TOE_L)).toBe('');
  expect(hurt(0.2, P.TOE_L)).toBe('4.5 wall');
  expect(hurt(1, P.CHEST)).toBe('6 wall');
  expect(hurt(1, P.TOE_L, true)).toBe('4.5 ground');
});

// Severity is (v - 6) / 9: 0.44 at 10 m/s passes the 0.35 for a leg but not the 0.6 for the
// pelvis; 15 gives 1.
test('a fall: nothing up to 6 m/s, a broken leg at 10, the pelvis and a torn organ at 15', () => {
  worst();
  const landing = (v: number) => {
    const c = person();
    c._applyFallDamage(v);
    // Entries are 0 or 1, so the sum counts broken bones; a landing breaks one leg bone at most.
    return {
      broken: c.rag.fractured.reduce((n, b) => n + b, 0),
      pelvis: c.phys.pelvisIntact,
      list: injuries(c),
    };
  };
  expect(landing(6).list).toEqual([]);
  expect(landing(10)).toMatchObject({ broken: 1, pelvis: true });
  const hard = landing(15);
  expect(hard).toMatchObject({ broken: 1, pelvis: false });
  expect(hard.list).toContain('rupture liver');
});
