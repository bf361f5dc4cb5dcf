/*
 * Checks what a stab, a slash or an axe blow does to a body: the wound it leaves, the bleeding,
 * the push, and when a belly opens or an arm comes off. The trace is built by hand: `ray` aims at
 * a point of the rest pose and lists the structures to be met, while `cut` holds the options that
 * a test may override. Both go to applyBlade on a fresh creature, and the tests read the returned
 * wound along with what is left in its physiology and ragdoll.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { STRUCTS } from '../anatomy/human-structures';
import type { ShotTrace } from '../health/ballistics';
import { B } from '../skeleton/bones';
import { restToWorld } from './bone-space';
import { TrialCreature, trialGame } from './trial';
import { WOUND } from './wounds';

afterEach(() => vi.restoreAllMocks());

const INTO = new Vector3(0, 0, -1);
const UP = new Vector3(0, 1, 0);

/** A blade from the front at a point of the rest pose, which meets the structures named. */
function ray(c: TrialCreature, bone: number, rest: [number, number, number], hits: string[] = []) {
  const o = new Vector3().fromArray(restToWorld(c, bone, ...rest, new Float32Array(3)));
  // Backing off 1 m against INTO makes t = 1 fall exactly on the chosen point, wherever the body
  // stands.
  o.z += 1;
  const res: ShotTrace = {
    skin: [{ t: 1, entry: true, bone, nx: 0, ny: 0, nz: 1 }],
    hits: hits.map((id) => ({
      s: STRUCTS.find((s) => s.id === id)!,
      t: 1.01,
      close: 1,
      u: 0.5,
      chord: 0.05,
    })),
    stopT: 1.1,
    exited: false,
    budgetLeft: 0,
    t0: 1,
    t1: 1.1,
  };
  return { res, o, d: INTO };
}

const FOREARM: [number, number, number] = [0.21, 1, 0.02];
const BELLY: [number, number, number] = [0, 1.05, 0.1];
const cut = { axis: UP, halfLen: 0.05, gape: 0.008, J: 4, dir: INTO };

test('a slash leaves a slit along the blade, bleeds, and pushes with all of its momentum', () => {
  const c = new TrialCreature(trialGame(), 3, 2, 1.2);
  const push = vi.spyOn(c.rag, 'impulse');
  const { w, fx } = c.applyBlade([ray(c, B.FORE2_L, FOREARM)], cut);
  expect(w).toMatchObject({ kind: WOUND.SLIT, slitL: 0.05, size: 0.05, hole: 0.008, bone: B.FORE2_L });
  expect(Math.hypot(...w.axis!)).toBeCloseTo(1);
  expect(Math.abs(w.axis![1])).toBeGreaterThan(0.95);
  expect(fx).toMatchObject({ blade: true, frag: false, exit: null });
  expect(c.phys.injuries[0]).toMatchObject({ key: 'a.muscle', wound: w });
  // A slash bleeds 0.25 + 14 * 0.05; a stab would give a flat 0.7.
  expect(c.phys.injuries[0].bleed).toBeCloseTo(0.95);
  expect(push.mock.calls.reduce((sum, [, , , jz]) => sum + jz, 0)).toBeCloseTo(-4);
  expect(c.flinchRegion).toBe('armL');
  expect(c.game.lastTouched).toBe(c);
});

test('a vessel that two rays of one sweep cross is cut once', () => {
  const c = new TrialCreature(trialGame());
  const { id } = STRUCTS.find((s) => s.id.startsWith('radial') && s.bleed)!;
  // Both rays must go into one call, since each call starts its own set of vessels already seen.
  c.applyBlade([ray(c, B.FORE2_L, FOREARM, [id]), ray(c, B.FORE2_L, FOREARM, [id])], cut);
  expect(c.phys.injuries.filter(({ key }) => key === `a.${id}`)).toHaveLength(1);
});

test('a long slash opens the belly, a stab or a short one never does', () => {
  // A roll of 0 lets the 0.75 chance come true, so the blade alone decides: 0.05 m is over the
  // 0.035 m limit, 0.03 m is not.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const spills = (opts: object) => {
    const c = new TrialCreature(trialGame());
    const spill = vi.spyOn(c, 'eviscerate');
    const { w } = c.applyBlade([ray(c, B.PELVIS, BELLY)], { ...cut, ...opts });
    expect(c.flinchRegion).toBe('abdomen');
    return spill.mock.calls.some(([wound]) => wound === w);
  };
  expect([spills({}), spills({ halfLen: 0.03 }), spills({ stab: true })]).toEqual([true, false, false]);
});

test('an axe needs several blows on one spot: the cut opens, then the arm is off', () => {
  const c = new TrialCreature(trialGame());
  const kinds: number[] = [];
  // The cap of 20 ends the loop even if the arm holds; the last check then fails.
  while (!c.rag.severed[2] && kinds.length < 20) {
    kinds.push(c.applyBlade([ray(c, B.FORE2_L, FOREARM)], { ...cut, chop: 300 }).w.kind);
  }
  // Each blow makes a new slit, and hack widens it only once _limbHit returns more than 0.2.
  expect(kinds[0]).toBe(WOUND.SLIT);
  expect(kinds).toContain(WOUND.DEFECT);
  expect(kinds.length).toBeGreaterThanOrEqual(5); // 1650 J
  expect(c.rag.severed[2]).toBe(1);
});
