/*
 * Checks what injuries leave of each limb's abilities, and how a person reacts to a light in the
 * eyes. A table row gives an injury, the abilities to read and the values expected; the injury is
 * applied to a new person between two runs of _caps. The lamp test calls _glare directly and runs
 * no frames.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Human } from './human';
import { addPerson, testHub } from './test-hub';

/** Of somebody to whom it has just happened: until then he was able to do all. */
function caps(what: (h: Human) => void): Human['caps'] {
  const h = addPerson(testHub());
  h._caps();
  what(h);
  // With no entry among the injuries the body could still count as unhurt, and the second _caps
  // would return early, since the first has set _able to 7.
  h.phys.addPlain('blunt', 'a.impact', 0);
  h._caps();
  return h.caps;
}

// Wounds weaken a limb only down to a floor: eight in a leg give 0.14 * 8 = 1.12, capped at 0.45,
// which leaves 0.55.
test.each<[string, (h: Human) => void, (c: Human['caps']) => number[], number[]]>([
  ['a sound body', () => {}, (c) => [c.legSup[0], c.arm[1], c.hand[0], c.trunk], [1, 1, 1, 1]],
  [
    'a broken thigh',
    (h) => h.rag.fracture(4, 0.5),
    (c) => [c.legSup[0], c.legMot[0], c.legSup[1]],
    [0, 1, 1],
  ],
  ['a broken shin', (h) => h.rag.fracture(7, 0.5), (c) => [c.legSup[1]], [0.06]],
  ['a thigh cut off', (h) => h.rag.sever(5), (c) => [c.legSup[1], c.foot[1], c.legMot[1]], [0, 0, 0.4]],
  ['a shin cut off', (h) => h.rag.sever(6), (c) => [c.legSup[0], c.legMot[0]], [0, 0.7]],
  ['a forearm cut off', (h) => h.rag.sever(2), (c) => [c.arm[0], c.hand[0]], [0.35, 0]],
  ['eight wounds in a leg', (h) => Object.assign(h.woundCount, { legL: 8 }), (c) => [c.legMot[0]], [0.55]],
  ['four wounds in an arm', (h) => Object.assign(h.woundCount, { armR: 4 }), (c) => [c.arm[1]], [0.5]],
  [
    'a cut lumbar cord',
    (h) => Object.assign(h.phys.cord, { l: 0 }),
    (c) => [c.legMot[0], c.legMot[1], c.arm[0]],
    [0, 0, 1],
  ],
  [
    'a faint',
    (h) => Object.assign(h.phys, { conscious: 0.25 }),
    (c) => [c.trunk, ...c.arm, ...c.hand, ...c.legMot, ...c.foot, ...c.legSup],
    Array(11).fill(0),
  ],
])('%s', (_name, what, read, left) => {
  for (const [i, value] of read(caps(what)).entries()) expect(value).toBeCloseTo(left[i]);
});

test('a lamp in the face: an empty hand goes to the eyes, an armed person only turns away', () => {
  const h = addPerson(testHub());
  h.glareT = 0.45;
  h.glareFrom.set(0, 1.6, 1);
  h.glareSide = 1;
  h._glare(0.01);
  expect(h.loco.armMode).toEqual(['eyes', 'swing']);
  const turned = () => h.loco.look.clone().sub(new Vector3(0, h.loco.look.y, 0));
  expect(turned().angleTo(new Vector3(0, 0, 1))).toBeCloseTo(0.45, 1);

  // 'aim' is not among the FREE modes, so the arms count as busy even without a weapon.
  h.loco.armMode = ['aim', 'aim'];
  h._glare(0.01);
  expect(h.loco.armMode).toEqual(['aim', 'aim']);
  expect(turned().angleTo(new Vector3(0, 0, 1))).toBeCloseTo(1.15, 1);
});
