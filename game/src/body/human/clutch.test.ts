/*
 * Checks which hands can reach a wound, which of them press it while sitting, and that a hand
 * really ends up there once the body has fallen. The first two tests call the clutch methods
 * directly on a standing body; the others let the whole simulation run and measure distances.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { B } from '../skeleton/bones';
import { P } from '../skeleton/particles';
import { addPerson, play, testHub } from './test-hub';

const AHEAD = [0, 0, 1];
const BEHIND = [0, 0, -1];
const LEFT = [1, 0, 0];

// On the back a hand needs the wound at least 0.02 m toward its own side: at x = 0.06 only the
// left one passes, at x = 0 neither.
test.each([
  { wound: 'on the breast', at: [0, 1.3, 0.15], n: AHEAD, hands: [true, true] },
  { wound: 'between the shoulder blades', at: [0.05, 1.35, -0.12], n: BEHIND, hands: [false, false] },
  { wound: 'in the left flank', at: [0.17, 1.15, 0], n: LEFT, hands: [true, false] },
  { wound: 'in the small of the back, left', at: [0.06, 1.05, -0.12], n: BEHIND, hands: [true, false] },
  { wound: 'on the spine', at: [0, 1.05, -0.12], n: BEHIND, hands: [false, false] },
])('hands that reach a wound $wound', ({ at, n, hands }) => {
  const h = addPerson(testHub());
  const reach = [0, 1].map((s) => h.clutchReach(s, new Vector3(...at), new Vector3(...n)));
  expect(reach).toEqual(hands);
});

test('a seated person uses both hands on a wound that bleeds hard, and no hand on its own arm', () => {
  const h = addPerson(testHub());
  const pressing = (rate: number) => {
    w.rate = rate;
    // With all targets cleared, a wrist height above 0 shows that this hand was sent to the wound.
    h.rag.T.fill(0);
    h._clutchSitting();
    return [P.WRI_L, P.WRI_R].map((i) => h.rag.T[3 * i + 1] > 0);
  };
  let w = h.addWound(B.SPINE, 0, 1.15, 0.12, 0, 0, 1, 0, 0.004);
  expect(pressing(1)).toEqual([true, true]);
  // Below 0.8 ml/s the loop stops after the first hand that can hold, which is the left.
  expect(pressing(0.5)).toEqual([true, false]);
  w.detached = true;
  expect(pressing(1)).toEqual([false, false]);
  w = h.addWound(B.UPARM1_L, 0.2, 1.3, 0.03, 0, 0, 1, 0, 0.004);
  expect(pressing(1)).toEqual([false, true]);
});

test('somebody who has fallen brings a hand to the wound and keeps it there quietly', () => {
  const game = testHub();
  const h = addPerson(game);
  const w = h.addWound(B.SPINE, 0, 1.15, 0.13, 0, 0, 1, 0, 0.004);
  h.setState('fallen');
  play(game, 5);
  const palms = [0, 1].map((s) => {
    const wrist = new Vector3().fromArray(h.rag.x, 3 * (P.WRI_L + s));
    const tip = new Vector3().fromArray(h.rag.x, 3 * (P.HAND_L + s));
    return wrist.add(tip).multiplyScalar(0.5).distanceTo(h.woundWorld(w, tip));
  });
  expect(Math.min(...palms)).toBeLessThan(0.2);
});

test('who lies shot through the belly draws up the knees and presses the hole in front, not the one underneath', () => {
  const game = testHub();
  const h = addPerson(game);
  const front = h.addWound(B.SPINE, 0.05, 1.12, 0.12, 0, 0, 1, 0, 0.004);
  // It bleeds harder and would score highest, but is passed over while the body lies on it.
  h.addWound(B.SPINE, 0.05, 1.12, -0.12, 0, 0, -1, 0, 0.004, { exit: true, rate: 2 });
  vi.spyOn(h.organs, 'curlK', 'get').mockReturnValue(1);
  const { x, px } = h.rag;
  // At 120 steps a second this is 2 m/s backwards per metre of height, so the head outruns the
  // feet and the body tips over.
  for (let o = 0; o < x.length; o += 3) px[o + 2] += (2 * x[o + 1]) / 120; // onto the back
  h.setState('fallen');
  play(game, 7);
  const particle = (i: number) => new Vector3().fromArray(x, 3 * i);
  expect(particle(P.HIP_L).distanceTo(particle(P.ANK_L))).toBeLessThan(0.7); // 0.84 stretched
  const at = h.woundWorld(front, new Vector3());
  const hands = [P.HAND_L, P.HAND_R].map((i) => at.distanceTo(particle(i)));
  expect(Math.min(...hands)).toBeLessThan(0.2);
});
