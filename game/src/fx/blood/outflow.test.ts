import { beforeEach, expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../../body/creature/trial';
import { WOUND } from '../../body/creature/wounds';
import { B } from '../../body/skeleton/bones';
import { bleed, runFromMouth } from './outflow';

let c: TrialCreature;

beforeEach(() => {
  c = new TrialCreature(trialGame());
});

const shot = (extra: object) =>
  c.addWound(B.CHEST, 0.05, 1.3, 0.13, 0, 0, 1, WOUND.ENTRY, 0.005, { rate: 2, ...extra });

test('what a wound gives is booked on it, and a severed piece runs dry', () => {
  const open = shot({});
  const piece = shot({ detached: true, budget: 3 });
  for (let s = 0; s < 4; s++) {
    c.time += 1;
    bleed(c, 1);
  }
  expect(open).toMatchObject({ lost: 8, lastBleed: c.time });
  expect(piece).toMatchObject({ lost: 3, rate: 0, budget: 0 });
});

test('the mouth has one wound, however often blood runs from it', () => {
  runFromMouth(c, 2);
  runFromMouth(c, 3);
  expect(c.wounds).toHaveLength(1);
  expect(c.wounds[0]).toMatchObject({ kind: WOUND.MOUTH, lost: 5, mouth: true });
  const [x, y, z] = c.wounds[0].rp;
  expect(Math.hypot(x, y - 1.57, z - 0.08)).toBeLessThan(0.03); // below the lips
});
