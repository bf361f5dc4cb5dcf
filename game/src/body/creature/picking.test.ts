/*
 * Checks where rays meet bodies: the capsule arithmetic alone, picks on a whole person and on one
 * with a severed forearm, and the quick question asked before a trace through skin. Picks start at
 * z = 3 and look along -z, so x and y alone choose the target.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addAnimal } from '../animal/trial';
import { newBallisticsFrame, traceSkin } from '../health/ballistics';
import { bendAtRandom, seeded } from '../ragdoll/random-pose';
import { P } from '../skeleton/particles';
import { mayMeet, rayCapsule } from './picking';
import { rootOf } from './points';
import { TrialCreature, trialGame } from './trial';

const BACK = new Vector3(0, 0, -1);
const person = () => new TrialCreature(trialGame());
const look = (c: TrialCreature, x: number, y: number, maxT = 10) => c.pick(new Vector3(x, y, 3), BACK, maxT);

test('a ray enters capsules from outside, sits in them from inside, and misses them', () => {
  const x = new Float32Array([0, 0, 0, 0, 1, 0]);
  const from = (px: number, py: number, pz: number) =>
    rayCapsule(new Vector3(px, py, pz), BACK, x, [0, 1, 0.1]);
  expect(from(0, 0.5, 2)).toBeCloseTo(1.9);
  // 0.05 m above the end of the axis the ray meets the round cap, sqrt(0.01 - 0.0025) = 0.087 m in
  // front of the axis.
  expect(from(0, 1.05, 2)).toBeCloseTo(2 - Math.sqrt(0.01 - 0.0025));
  expect(from(0, 0.5, 0.05)).toBe(0);
  expect(from(0, 0.5, -0.05)).toBe(0);
  expect(from(0, 0.5, -0.11)).toBeNull(); // it lies behind
  expect(from(0.11, 0.5, 2)).toBeNull();
  expect(rayCapsule(new Vector3(0, 0, 2), BACK, x, [0, 0, 0.1])).toBeCloseTo(1.9); // a sphere
});

// A pick names the end of the capsule nearer to the point hit, hence the ankle for a low spot on
// the shin.
test.each([
  { what: 'the head', x: 0, y: 1.65, particle: P.HEAD },
  { what: 'a shin', x: 0.1, y: 0.15, particle: P.ANK_L },
  { what: 'a hand', x: -0.215, y: 0.72, particle: P.HAND_R },
])('picks $what', ({ x, y, particle }) => {
  expect(look(person(), x, y)?.particle).toBe(particle);
});

test('picks nothing beside the body or beyond reach', () => {
  // This ray passes close enough to the root that the capsules themselves must miss; the next is
  // turned down before them, and the last ends at z = 1.
  expect(look(person(), 0.6, 1.3)).toBeNull();
  expect(look(person(), 3, 1.3)).toBeNull();
  expect(look(person(), 0, 1.3, 2)).toBeNull();
});

test('a piece far off is found, and one that lies on the body wins over it', () => {
  const c = person();
  c.sever(2, null); // forearm
  const put = (x: number, y: number, z: number) => {
    for (const i of [P.WRI_L, P.HAND_L]) c.rag.x.set([x, y + (i === P.HAND_L ? 0.15 : 0), z], 3 * i);
  };
  // Too far from the root for the quick check in pick, which is skipped once anything is cut.
  put(5, 1, 0);
  expect(look(c, 5, 1.15)?.particle).toBe(P.HAND_L);
  // Capsules of a piece are thickened and count as 0.15 m nearer, so the wrist beats the trunk.
  put(0, 1.2, 0.12);
  expect(look(c, 0, 1.2)?.particle).toBe(P.WRI_L);
});

test('whatever skin a ray meets, the cheap question before it has said so', () => {
  const random = seeded(5);
  const game = trialGame();
  const bodies = [new TrialCreature(game), addAnimal(game, 'animal_l'), addAnimal(game, 'animal_s')];
  const from = new Vector3();
  const way = new Vector3();
  const root = new Vector3();
  const count = { met: 0, spared: 0, missed: 0 };
  for (let n = 0; n < 600; n++) {
    const c = bodies[n % 3];
    if (c instanceof TrialCreature) bendAtRandom(c.rag, random, 0.8);
    newBallisticsFrame();
    c.rag.updateFrames();
    from.set(random() - 0.5, random() - 0.5, random() - 0.5).setLength(4);
    way.set(random() - 0.5, random() - 0.5, random() - 0.5).multiplyScalar(2);
    way.sub(from).normalize();
    // Start and target were both drawn about the origin, so the direction is taken before the
    // start moves to the root.
    from.add(rootOf(c, root));
    const skin = traceSkin(c, from.x, from.y, from.z, way.x, way.y, way.z, 8).length > 0;
    const may = mayMeet(c, from, way, 8);
    // A yes without skin goes uncounted: it costs a needless trace, while a wrong no would lose a
    // hit.
    if (skin) count[may ? 'met' : 'missed']++;
    else if (!may) count.spared++;
  }
  expect(count.missed).toBe(0);
  expect(count.met).toBeGreaterThan(50);
  expect(count.spared).toBeGreaterThan(100);
});
