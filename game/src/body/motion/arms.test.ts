/*
 * Steps a Walker through arm modes and reads the joints back from its body, so that the poses, the
 * limb solver and the blend between modes are tested together. The tests set the mode and targets
 * on `loco`, let frames pass, then measure. The vectors `a` and `b` are shared scratch,
 * overwritten by each reading, so a value must be used before its vector is filled again.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { trialWorld } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { MODES } from './arm-modes';
import { LIMB_LEN } from './limb-ik';
import type { ArmMode } from './locomotion';
import { Walker } from './trial';

const floor = trialWorld();
const a = new Vector3();
const b = new Vector3();
/**
 * Taken from the table itself, so a new mode is tested as soon as it is added.
 */
const modes = Object.keys(MODES) as ArmMode[];

test.each(modes)('%s: the hands glide there and the arms stay whole', (mode) => {
  const walker = new Walker(floor);
  const { loco } = walker;
  for (const target of loco.armTarget) target.set(0.1, 1.2, 0.4);
  loco.aimPt.set(0, 1.3, 5);
  walker.run(0.5);
  loco.armMode.fill(mode);
  for (let i = 0; i < 2; i++) {
    const was = walker.at(P.WRI_L + i, new Vector3()).clone();
    walker.run(1, () => {
      expect(walker.at(P.WRI_L + i, a).distanceTo(was)).toBeLessThan(0.1); // 6 m/s
      was.copy(a);
    });
    // `a` still holds the wrist of the last frame, and the next line overwrites it with the
    // shoulder while `b` keeps the elbow, so these two can't swap. The 0.3 s blend is over by now;
    // midway through it, mixed joints may lie closer together than the bones are long.
    const fore = a.distanceTo(walker.at(P.ELB_L + i, b));
    const upper = b.distanceTo(walker.at(P.SHO_L + i, a));
    expect(fore).toBeCloseTo(LIMB_LEN.fore, 3);
    expect(upper).toBeCloseTo(LIMB_LEN.upper, 3);
  }
});

test('an arm that changed its mode while the body was carried off does not fly after it', () => {
  const walker = new Walker(floor);
  walker.run(0.5);
  walker.loco.mode = 'hold';
  walker.loco.place(20, 0, 0, 0);
  walker.loco.mode = 'stand';
  walker.loco.armMode[0] = 'clutch';
  walker.loco.armTarget[0].set(20.1, 1.2, 0.2);
  walker.step();
  // The blend starts from the old wrist's offset to `_shoPrev`, added to the present shoulder. If
  // those two came from different moments, the hand would land some 20 m off.
  expect(walker.at(P.WRI_L, a).distanceTo(walker.at(P.SHO_L, b))).toBeLessThan(0.6);
});

describe('a hand on a wall', () => {
  const along = () => {
    const walker = new Walker(floor);
    const { loco } = walker;
    loco.armMode[0] = 'brace';
    loco.armNormal[0].set(-1, 0, 0);
    loco.braceTan[0].set(0, 0, 1);
    const prints: number[] = [];
    const run = (seconds: number, ahead = 0.2) =>
      walker.run(seconds, () => {
        loco.armTarget[0].set(0.5, 1.15, loco.root.z + ahead);
        if (loco.braceEvent >= 0) prints.push(loco.braceEvent);
      });
    loco.armTarget[0].set(0.5, 1.15, 0.2);
    return { walker, loco, prints, run };
  };

  test('is pressed on once and stays there', () => {
    const { loco, prints, run } = along();
    run(0.25);
    // The move to the wall takes 0.3 s, so after 0.25 s the hand is still in the air.
    expect(loco.bracePlanted[0]).toBe(false);
    run(2);
    expect(loco.bracePlanted[0]).toBe(true);
    // The 0 is the left hand's index, not a count: one print, by hand 0.
    expect(prints).toEqual([0]);
    expect(loco.braceAnc[0].toArray()).toEqual([0.5, 1.15, 0.2]);
  });

  test('slides along with a walker, 6 cm behind', () => {
    const { walker, loco, prints, run } = along();
    run(1);
    walker.speed = 0.6;
    run(3);
    expect(prints).toEqual([0]);
    // Sliding leaves a lag of 0.06 m, then the target moves on by one frame's walk, 0.6 / 60 =
    // 0.01 m.
    expect(loco.armTarget[0].z - loco.braceAnc[0].z).toBeCloseTo(0.07, 2);
  });

  test('is lifted to a new surface, and let go with the mode', () => {
    const { loco, prints, run } = along();
    run(1);
    // At right angles to the old normal, the dot product is 0, below the 0.8 that lets a hand
    // stay.
    loco.armNormal[0].set(0, 0, -1);
    run(1);
    expect(prints).toEqual([0, 0]);
    loco.armMode[0] = 'swing';
    run(0.1);
    expect(loco.bracePlanted[0]).toBe(false);
  });
});

describe('a gun', () => {
  /** Where the right hand points, rad to the left of the heading and up. */
  const aimAt = (x: number, y: number, z: number) => {
    const walker = new Walker(floor);
    walker.loco.armMode.fill('aim');
    walker.loco.aimPt.set(x, y, z);
    walker.run(1);
    walker.at(P.HAND_R, a).sub(walker.at(P.WRI_R, b));
    return { yaw: Math.atan2(a.x, a.z), up: Math.atan2(a.y, Math.hypot(a.x, a.z)) };
  };

  test('points where its owner aims, as far as the shoulders turn', () => {
    expect(aimAt(1, 1.4, 5).yaw).toBeCloseTo(Math.atan2(1, 5), 1);
    // Straight left would be 1.57 rad; the turn stops at 1.15.
    expect(aimAt(5, 1.4, 0).yaw).toBeCloseTo(1.15, 2);
    const behind = aimAt(-1, 1.4, -5);
    expect(behind.yaw).toBeCloseTo(-1.15, 2);
    expect(behind.up).toBeLessThan(-0.5);
  });

  test('that is long is carried in both hands unless aimed, at low ready only when running', () => {
    const walker = new Walker(floor);
    const { loco } = walker;
    loco.rifleHeld = true;
    walker.run(0.1);
    expect(loco.carrying).toBe(true);
    loco.armMode.fill('aim');
    for (const [speed, carrying] of [
      [0, false],
      [3, true],
    ] as const) {
      walker.speed = speed;
      walker.run(1);
      // Set just before a single step, because arms() reads the flag and clears it in the same
      // frame.
      loco.lowReady = true;
      walker.step();
      expect(loco.carrying).toBe(carrying);
      expect(loco.lowReady).toBe(false);
    }
  });
});
