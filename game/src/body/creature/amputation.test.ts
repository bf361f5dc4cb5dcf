/*
 * Checks how a body comes apart, on a person standing in a trial game. A cut goes in through
 * `sever`, and the tests read what it left: wounds, injuries, cause of death and the particles'
 * speeds. `launchPiece` and `erasePiece` then act on what that cut detached, so they come after
 * it. Cuts, bones and particles are numbered separately, and a detached particle carries its cut's
 * index plus one.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { HUMAN } from '../shape/human-def';
import { B, CUT_NECK, CUT_TORSO } from '../skeleton/bones';
import { P } from '../skeleton/particles';
import { play, TrialCreature, trialGame } from './trial';
import { WOUND } from './wounds';

// An expectation that fails midway would else leave dismemberment off, and `sever` would refuse
// every cut in the tests after it.
afterEach(() => {
  vi.restoreAllMocks();
  S.fx.dismember = true;
});

const [UPPER_ARM, FOREARM, THIGH] = [0, 2, 4];
const person = () => new TrialCreature(trialGame());
const at = (c: TrialCreature, i: number) => new Vector3().fromArray(c.rag.x, 3 * i);
/**
 * `launchPiece` sets speed by moving `px` back one physics step, so the step here must equal that
 * of `S.sim.physicsHz`.
 */
const speed = (c: TrialCreature, i: number) => c.rag.vel(i, 1 / 120, new Vector3());

test('an arm comes off: both faces bleed, the blow throws it, and the rest of the body stands', () => {
  const c = person();
  const spray = vi.spyOn(c.game.blood, 'severSpray');
  // A wound on the hand from before the cut: it must go with the piece, stop draining the body and
  // keep at most 60 ml.
  const old = c.addWound(B.HAND_L, 0.2, 0.8, 0, 0, 0, 1, WOUND.ENTRY, 0.004);
  const bleed = c.phys.addBleed('tissue', 'a.muscle', 1, false, old, 0.1);
  expect(c.sever(UPPER_ARM, new Vector3(1, 0, 0), 3)).toBe(true);

  const [stump, piece] = c.wounds.slice(1);
  expect(spray).toHaveBeenCalledWith(c, stump, piece);
  expect(stump).toMatchObject({ kind: WOUND.STUMP, bone: B.UPARM1_L, arterial: true, detached: false });
  expect(piece).toMatchObject({ kind: WOUND.STUMP, bone: B.UPARM2_L, detached: true, rate: 1.5 });
  expect(c.woundNormal(stump, new Vector3()).y).toBeLessThan(-0.9); // the piece has not moved yet
  expect(c.woundNormal(piece, new Vector3()).y).toBeGreaterThan(0.9);
  expect(old).toMatchObject({ detached: true, budget: 60 });
  expect(bleed.bleed).toBe(0);
  expect(c.phys.injuries.map(({ key }) => key)).toContain('a.cut_humerus_l');
  expect(c.mats.u.uCutMask.value).toBe(1);
  expect(speed(c, P.HAND_L).x).toBeCloseTo(3, 1);
  // The throw adds 1.5 m/s upwards to speed times direction: 3 * 0 + 1.5.
  expect(speed(c, P.HAND_L).y).toBeCloseTo(1.5, 1);

  play(c.game, 0.5);
  expect(at(c, P.HAND_L).distanceTo(at(c, P.SHO_L))).toBeGreaterThan(1);
  expect(at(c, P.HEAD).y).toBeGreaterThan(1.5);
  expect(c.alive).toBe(true);
});

test('no cut is made twice, nor on the invulnerable, nor with dismemberment off', () => {
  const c = person();
  c.invuln = true;
  expect(c.sever(THIGH, null)).toBe(false);
  c.invuln = false;
  S.fx.dismember = false;
  expect(c.sever(THIGH, null)).toBe(false);
  expect(c.wounds).toHaveLength(0);
  S.fx.dismember = true;
  expect(c.sever(THIGH, null)).toBe(true);
  expect(c.sever(THIGH, null)).toBe(false);
  expect(c.wounds).toHaveLength(2);
});

test('a head off kills; a trunk parts at the belly or at the lungs', () => {
  const beheaded = person();
  beheaded.sever(CUT_NECK, null);
  expect(beheaded.phys.deathCause).toBe('decapitation');
  // `y` decides which organs go: below `BELLY` the gut, from there up both lungs. An organ without
  // an entry counts as whole.
  const parted = (y: number) => {
    const c = person();
    c.sever(CUT_TORSO, null, 0, new Vector3(0, y, 0.1));
    const { deathCause, organ, lungL } = c.phys;
    return { deathCause, gut: organ.intestine ?? 1, lungL };
  };
  expect(parted(1.2)).toEqual({ deathCause: 'transection', gut: 0, lungL: 1 });
  expect(parted(1.3)).toEqual({ deathCause: 'transection', gut: 1, lungL: 0 });
});

test.each([
  { what: 'neck', ci: CUT_NECK },
  { what: 'trunk', ci: CUT_TORSO },
])(
  'a cut $what bleeds upwards from the body and downwards from the piece, also of somebody who bends',
  ({ ci }) => {
    const c = person();
    // Leans the upper body 0.1 m forward. The frames must follow, as the normals of the faces come
    // from the bones' axes there.
    for (const i of [P.CHEST, P.NECK, P.HEAD, P.FACE, P.SHO_L, P.SHO_R]) c.rag.x[3 * i + 2] += 0.1;
    c.rag.updateFrames();
    c.sever(ci, null);
    const [stump, piece] = c.wounds;
    expect(c.woundNormal(stump, new Vector3()).y).toBeGreaterThan(0.8);
    expect(c.woundNormal(piece, new Vector3()).y).toBeLessThan(-0.8);
  },
);

describe('a launched piece', () => {
  test('flies as one without spin, and tumbles about its middle with it', () => {
    const c = person();
    c.sever(THIGH, null);
    c.launchPiece(THIGH, 1, 2, 3, 0);
    for (const i of HUMAN.CUTS[THIGH].piece)
      expect(speed(c, i).distanceTo(new Vector3(1, 2, 3))).toBeLessThan(0.001);
    c.launchPiece(THIGH, 0, 0, 0, 10);
    // The centre's motion cancels out between two points of one piece. The random axis is square
    // to the piece's length, so relative speed over distance gives the spin.
    const turning = speed(c, P.TOE_L).sub(speed(c, P.KNEE_L)).length();
    expect(turning / at(c, P.TOE_L).distanceTo(at(c, P.KNEE_L))).toBeCloseTo(10, 0);
  });

  test('leaves alone what had come off it before', () => {
    const c = person();
    // The forearm goes first, so its particles keep mark 3 while the upper arm's get 1, and the
    // launch picks those with 1.
    c.sever(FOREARM, null);
    c.sever(UPPER_ARM, null);
    c.launchPiece(UPPER_ARM, 5, 0, 0, 0);
    expect(speed(c, P.ELB_L).x).toBeCloseTo(5);
    expect(speed(c, P.HAND_L).x).toBeCloseTo(0);
  });
});

test('an erased piece is drawn as a point at the stump; erased whole, nothing is left', () => {
  const c = person();
  c.sever(UPPER_ARM, null);
  // Takes the cut's index plus one, or -1 for the whole body. False means that something is left,
  // null that there was nothing to take.
  expect(c.erasePiece(UPPER_ARM + 1, 0, -50, 0)).toBe(false);
  expect(c.erasePiece(UPPER_ARM + 1, 0, -50, 0)).toBeNull();
  expect([...c.sharkBones!.keys()].sort((a, b) => a - b)).toEqual(
    [B.UPARM2_L, B.FORE1_L, B.FORE2_L, B.HAND_L].sort((a, b) => a - b),
  );
  expect(new Set(c.sharkBones!.values())).toEqual(new Set([B.UPARM1_L]));
  expect(c.wounds.find((w) => w.detached)!.budget).toBe(0);
  expect(at(c, P.HAND_L).y).toBeLessThan(-49);
  expect(at(c, P.HAND_R).y).toBeGreaterThan(0.5);
  expect(c.erasePiece(-1, 0, -50, 0)).toBe(true);
});
