/*
 * Throws running animals down and checks that they slide, come to rest and stay whole. Most tests
 * drive the animal through `runner`, whose callback asks for a gallop in each frame until
 * `runs.on` is cleared; only then can a fall last. The test of the broken leg leaves the choice to
 * the real mind.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { play, trialGame } from '../creature/trial';
import { live, standPlayer } from '../mind/trial';
import { type TrialBox, trialWorld } from '../ragdoll/trial';
import type { Animal } from './animal';
import { addWild, wildHub } from './mind/trial';
import { LEGS, Q } from './quadruped/particles';
import { addAnimal } from './trial';

const broken = ({ rag }: Animal) => rag.fractured.filter((is) => is === 1).length;

/** Sine of the trunk's roll: 1 on its left flank, -1 on its right. */
const roll = ({ rag: { x }, size: { w } }: Animal) => (x[3 * Q.SHO_R + 1] - x[3 * Q.SHO_L + 1]) / (1.9 * w);

/** Runs north at full speed until `runs.on` is false. */
function runner(kind: Animal['def']['kind'], boxes: TrialBox[] = [], y = 0, z = 0) {
  const game = trialGame(trialWorld(boxes));
  const runs = { on: true };
  const a = addAnimal(game, kind === 'animal_s' ? 'animal_s' : 'animal_l', { y, z }, () => {
    if (!runs.on) return;
    a.setState('flee');
    // Speed grows with the root of the height: at 0.64 m it would be 5.6 m/s.
    a.want.set(0, 0, 7 * Math.sqrt(a.size.H));
  });
  return { game, a, runs };
}

test.each([
  { kind: 'animal_l', rate: 60 },
  { kind: 'animal_l', rate: 20 },
  { kind: 'animal_s', rate: 60 },
] as const)('$kind falls at a gallop, slides on its flank and lies still, whole, at $rate frames/s', (c) => {
  // Three moments of the gallop, so that the result does not hang on one position of the legs.
  for (const seconds of [1.4, 1.5, 1.6]) {
    const { game, a, runs } = runner(c.kind);
    play(game, seconds, undefined, 1 / c.rate);
    runs.on = false;
    a.setState('fallen');
    const from = a.rag.x[3 * Q.CHEST + 2];
    play(game, 3.5, undefined, 1 / c.rate);
    // In body heights, so that one range fits both sizes.
    const way = (a.rag.x[3 * Q.CHEST + 2] - from) / a.size.H;
    expect(way).toBeGreaterThan(3);
    expect(way).toBeLessThan(7);
    expect(Math.abs(roll(a))).toBeGreaterThan(0.6);
    expect([broken(a), a.wounds.length]).toEqual([0, 0]);
    const lies = a.rag.x.slice();
    play(game, 1, undefined, 1 / c.rate);
    // For a further second no coordinate may stray 5 cm: it neither creeps nor twitches.
    expect(Math.max(...a.rag.x.map((v, o) => Math.abs(v - lies[o])))).toBeLessThan(0.05);
  }
});

test('it gallops off a ledge of 1 m and on, and leaps over a low beam', () => {
  // The ledge ends at z = 8, where the beam also lies; shifted starts bring the paws there at
  // other points of the stride.
  for (const z of [-0.9, -0.6, -0.3, 0])
    for (const [y, box] of [
      [1, [0, 0.5, -2, 8, 1, 20]],
      [0, [0, 0.2, 8, 8, 0.4, 0.2]],
    ] as const) {
      const { game, a, runs } = runner('animal_l', [box], y, z);
      play(game, 2.5, () => {
        // Once fallen it is driven no more, or the next request to flee could hide the fall.
        runs.on &&= a.state !== 'fallen';
      });
      expect([a.state, broken(a)]).toEqual(['flee', 0]);
    }
});

test('a leg that breaks under a gallop throws it; it gets up on three', () => {
  const game = wildHub();
  standPlayer(game, 0, -9, { x: 0, z: 0 });
  const a = addWild(game, 'animal_l');
  a.brain.onHit(game.player.position);
  a.setState('flee');
  live(game, 2);
  a.rag.fracture(0, 0.5);
  // Long enough to be down on a flank, too short to be up again.
  live(game, 0.7);
  expect([a.state, Math.abs(roll(a)) > 0.6]).toEqual(['fallen', true]);
  live(game, 4);
  expect(a.state).toBe('flee');
});

test('broken legs drop at once and then lie still', () => {
  for (const bones of [[0, 1], [4], [0, 1, 4, 5]]) {
    const { game, a, runs } = runner('animal_l');
    runs.on = false;
    for (const bone of bones) a.rag.fracture(bone, 0.5);
    a.setState('fallen');
    play(game, 4);
    const lies = a.rag.x.slice();
    play(game, 10);
    for (const leg of LEGS) {
      // Only sinking counts: a leg that was still held up after four seconds would come down in
      // the next ten.
      for (const i of leg.slice(1)) expect(lies[3 * i + 1] - a.rag.x[3 * i + 1]).toBeLessThan(0.03);
    }
  }
});

test('a rope that drags it at 8 m/s costs it skin', () => {
  const { game, a, runs } = runner('animal_l');
  runs.on = false;
  a.setState('fallen');
  play(game, 2);
  a.grabbed = true;
  const { px, x } = a.rag;
  const chest = 3 * Q.CHEST + 2;
  // Physics reads speed from `x - px`, so this gives the chest 8 m/s in each substep. Fur alone
  // would bear that; being grabbed ends its protection.
  game.onSubstep = (h) => {
    px[chest] = x[chest] - 8 * h;
  };
  play(game, 3);
  expect(a.wounds.length).toBeGreaterThan(0);
});

test('current stops it stiff in a gallop, and drives it nowhere', () => {
  const { game, a, runs } = runner('animal_l');
  play(game, 1.5);
  runs.on = false;
  a.setState('fallen');
  // `comVel` fills `v` before `v.z` is read, so the order of the two arguments matters.
  const speed = () => Math.hypot(a.rag.comVel(v).x, v.z);
  const v = new Vector3();
  const ran = speed();
  a.taze(1 / 60, 1);
  play(game, 0.6, () => {
    a.taze(1 / 60, 1);
    // Current exempts it from the limpness of a fall, so the muscles stay hard.
    expect(a.rag.k[Q.HPAW_L]).toBeGreaterThan(0.7);
    // Stiff muscles must not turn targets that lie ahead into thrust.
    expect(speed()).toBeLessThan(ran + 0.5);
  });
});
