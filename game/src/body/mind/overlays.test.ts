/*
 * Puts an injured person into a small world of boxes, lets it run for a moment and reads which
 * hand went where. Weakness or a wound must be set before live, since brace and clutch turn it
 * into arm modes, targets and a bracing side while frames run.
 */
import { describe, expect, test } from 'vitest';
import type { TrialBox } from '../ragdoll/trial';
import { B } from '../skeleton/bones';
import { addMind, live, type Minded, mindHub } from './trial';

/** To the left of who looks toward +z. */
const wall = (height: number, away = 0.5): TrialBox => [away + 0.5, height / 2, 0, 1, height, 6];

function lame({ h }: Minded): void {
  h.phys.nerve.femoral[0] = 0.4;
}

describe('a lame person leans', () => {
  // A wall of 2.5 m takes the palm at min(1.2, 2.5 - 0.12) = 1.2 m with a level normal; 0.9 m is
  // under HIGH, so the palm lies on top, normal up.
  test.each([
    { on: 'a wall', height: 2.5, away: 0.5, palm: 1.2, up: 0 },
    { on: 'a table', height: 0.9, away: 0.25, palm: 0.9, up: 1 },
  ])('on $on', ({ height, away, palm, up }) => {
    const game = mindHub([wall(height, away)]);
    const who = addMind(game);
    lame(who);
    live(game, 0.5);
    const { loco, bracing } = who.h;
    expect(bracing).toBe(0);
    expect(loco.armMode[0]).toBe('brace');
    expect(loco.armTarget[0].y).toBeCloseTo(palm);
    expect(loco.armNormal[0].y).toBe(up);
  });

  test('on the wall beside which it walks', () => {
    const game = mindHub([wall(2.5)]);
    const who = addMind(game, { z: -2.5 });
    lame(who);
    who.b.dest.set(-1, 0, 2.5);
    who.b.hasDest = true;
    let held = 0; // frames of 180
    live(game, 3, () => {
      if (who.h.bracing === 0) held++;
    });
    expect(held).toBeGreaterThan(140);
  });

  test('on nothing out of reach, or with a lame arm', () => {
    // At 1.2 m the wall is still within the 1.3 m that brace searches, so it is the arm's length
    // that refuses.
    const far = mindHub([wall(2.5, 1.2)]);
    const near = mindHub([wall(2.5)]);
    for (const game of [far, near]) lame(addMind(game));
    near.creatures[0].phys.nerve.plexus[0] = 0;
    for (const game of [far, near]) {
      live(game, 0.5);
      expect(game.creatures[0]).toMatchObject({ bracing: -1 });
    }
  });
});

describe('a bleeding wound', () => {
  const wound = ({ h }: Minded, bone: number, side: number) => {
    const o = 16 * bone + 12;
    const [x, y, z] = h.rag.frames.subarray(o, o + 3);
    h.addWound(bone, x + 0.05 * side, y, z + 0.12, 0, 0, 1, 0, 0.004);
  };
  // An arm cannot press a wound on itself, so the right hand takes over; the shin is outside
  // WITHIN_REACH.
  test.each([
    { where: 'in the belly', bone: B.SPINE, arms: ['clutch'] },
    { where: 'in the left upper arm', bone: B.UPARM1_L, arms: ['swing', 'clutch'] },
    { where: 'in the left shin', bone: B.SHIN1_L, arms: ['swing', 'swing'] },
  ])('$where is held by the hand that can', ({ bone, arms }) => {
    const game = mindHub([]);
    const who = addMind(game);
    wound(who, bone, 1);
    live(game, 0.1);
    expect(who.h.loco.armMode.slice(0, arms.length)).toEqual(arms);
  });
});
