/*
 * Puts whole animals into a small trial world and measures what the body then does, mostly from
 * particle positions in `rag.x`. The callback given to `addAnimal` plays the mind and sets `want`
 * or a state, while `play` runs the frames and lets a test sample each one. Particle i has its x,
 * y and z at 3i, 3i + 1 and 3i + 2, with y up. A test that calls `a.update` itself checks a single
 * frame without `play`.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { play, trialGame } from '../creature/trial';
import { labHub } from '../human/test-hub';
import { trialWorld } from '../ragdoll/trial';
import type { Animal } from './animal';
import { Q } from './quadruped/particles';
import { addAnimal } from './trial';

/**
 * Two decimals, because the strengths are 32-bit floats: a stored 0.35 is not equal to the literal
 * 0.35.
 */
const rounded = ({ caps }: Animal) => [...caps.leg].map((k) => Math.round(100 * k) / 100);

// Strengths stand in the order front left, front right, hind left, hind right. A cut cord at the
// loins takes both hind legs, since only their product contains `cord.l`.
test.each<{ what: string; harm(a: Animal): void; legs: number[] }>([
  { what: 'a broken thigh', harm: (a) => a.rag.fracture(4, 0.5), legs: [1, 1, 0, 1] },
  { what: 'a foreleg cut through', harm: (a) => a.sever(3, null), legs: [1, 0, 1, 1] },
  { what: 'a severed loin', harm: ({ phys }) => Object.assign(phys.cord, { l: 0 }), legs: [1, 1, 0, 0] },
  {
    what: 'nine wounds in one leg',
    // 9 x 0.12 = 1.08 is capped at 0.5, so even a riddled leg keeps half its strength.
    harm: (a) => Object.assign(a.woundCount, { legFL: 9 }),
    legs: [0.5, 1, 1, 1],
  },
  {
    what: 'a dead nerve in each right leg',
    // Index 1 is the right side. Without its radial nerve the foreleg keeps 0.5 + 0.5 x 0 = 0.5,
    // without the sciatic the hind leg keeps 0.35.
    harm: ({ phys }) => {
      phys.nerve.radial[1] = phys.nerve.sciatic[1] = 0;
    },
    legs: [1, 0.5, 1, 0.35],
  },
])('$what takes from its own leg alone', ({ harm, legs }) => {
  const a = addAnimal(trialGame(), 'animal_l');
  harm(a);
  a.phys.pain = 0;
  a._caps();
  expect(rounded(a)).toEqual(legs);
});

// Four wounds leave the foreleg 1 - 0.48 = 0.52, enough to go on stepping; a fractured leg has 0
// and is carried.
test('it nods over a sore foreleg, hobbles on three and drags itself along on two, at the speed that it wants', () => {
  for (const { bones, wounds = 0, state, speed } of [
    { bones: [], wounds: 4, state: 'calm', speed: 1 },
    { bones: [4], state: 'calm', speed: 0.8 },
    { bones: [4, 5], state: 'drag', speed: 0.5 },
  ] as const) {
    const game = trialGame();
    const a = addAnimal(game, 'animal_l', {}, () => {
      // A leg under 0.35 is held up while the animal walks. When it drags itself none is, so
      // `carry` must go back to 0.
      for (let leg = 0; leg < 4; leg++)
        a.loco.carry[leg] = a.caps.leg[leg] < 0.35 && state === 'calm' ? 1 : 0;
      a.want.set(0, 0, speed);
    });
    for (const bone of bones) a.rag.fracture(bone, 0.5);
    a.woundCount.legFL = wounds;
    // It enters the dragging state from the ground, after a second of lying.
    if (state === 'drag') {
      a.setState('fallen');
      play(game, 1);
      a.setState(state);
    }
    // Two seconds to find its gait, so that neither speed nor head height includes the start.
    play(game, 2);
    const from = a.rag.x[3 * Q.LUMBAR + 2];
    const head = [0, 0]; // m, mean height while the right foreleg carries alone, and the left one
    const frames = [0, 0];
    play(game, 2, () => {
      const [left, right] = a.loco.feet;
      // Frames with both forelegs down or both in the air say nothing about which one bears the
      // weight.
      if (left.swing === right.swing) return;
      const on = left.swing ? 0 : 1;
      // A running mean: each sample moves it by its distance from the mean, divided by the samples
      // so far.
      head[on] += (a.rag.x[3 * Q.HEAD + 1] - head[on]) / ++frames[on];
    });
    // The left foreleg is the sore one, so the head must rise while that leg carries alone.
    if (wounds > 0) expect(head[1] - head[0]).toBeGreaterThan(0.02);
    // Metres made in two seconds, within 0.05 m/s of what was wanted.
    expect((a.rag.x[3 * Q.LUMBAR + 2] - from) / 2).toBeCloseTo(speed, 1);
    expect(a.state).toBe(state);
    const rump = a.rag.x[3 * Q.PELVIS + 1];
    expect(rump < 0.45).toBe(state === 'drag');
  }
});

test('nothing leads back from death; who is lifted, held or tased carries no weight', () => {
  const game = trialGame();
  const a = addAnimal(game, 'animal_s');
  play(game, 0.3);
  expect(a.support).toBe(1);
  a.grabbed = true;
  a.update(1 / 60);
  expect(a.support).toBe(0);
  a.grabbed = false;
  a.taze(1 / 60, 0.5);
  a.update(1 / 60);
  expect([a.support, Math.min(...a.kT)]).toEqual([0, expect.closeTo(0.47, 5)]); // locked, also the bones' middles
  play(game, 0.3);
  expect(a.support).toBeGreaterThan(0.8);
  // Lifts each particle by 0.2 m. No physics runs before the next update, so support must vanish
  // in that very frame.
  for (let o = 1; o < a.rag.x.length; o += 3) a.rag.x[o] += 0.2;
  a.update(1 / 60);
  expect(a.support).toBe(0);
  a.phys.kill('brainstem');
  a.phys.brainHit = true;
  a.update(1 / 60);
  expect([a.state, Math.max(...a.rag.k)]).toEqual(['dead', 0]);
  // Death is final: the request is ignored, and `state` has to be read to learn that.
  a.setState('calm');
  expect(a.state).toBe('dead');
});

test('it falls off a ledge as fast as things fall, and a deep one throws it down', () => {
  for (const { height, state } of [
    { height: 0.9, state: 'calm' },
    { height: 2.5, state: 'fallen' },
  ]) {
    // The box is centred on half its height, so its top lies at `height`. It ends at z = 2, which
    // a walk from 0.5 at 1.5 m/s reaches in about a second.
    const game = trialGame(trialWorld([[0, height / 2, 0, 4, height, 4]]));
    const a = addAnimal(game, 'animal_l', { z: 0.5, y: height }, () => {
      if (a.state === 'calm') a.want.set(0, 0, 1.5);
    });
    const seen = new Set<string>();
    let fastest = 0;
    let before = a.loco.root.y;
    play(game, 3, () => {
      seen.add(a.state);
      // Drop of the walking root in one frame, x 60 for m/s. A root that snapped down 0.9 m at
      // once would show 54.
      fastest = Math.max(fastest, (before - a.loco.root.y) * 60);
      before = a.loco.root.y;
    });
    expect(seen.has('fallen')).toBe(state === 'fallen');
    // Speed of a free fall from the ledge: 4.2 m/s from 0.9 m and 7 from 2.5 m, with 0.5 to spare.
    expect(fastest).toBeLessThan(Math.sqrt(2 * 9.8 * height) + 0.5);
    expect(a.rag.x[3 * Q.LUMBAR + 1]).toBeLessThan(1);
  }
});

test('it stops at a wall, its muzzle before it, the neck not pressed together, and its forelegs up on the step', () => {
  // Its near face is at z = 2.9; the step before it reaches from 1.7 to 3 and is 0.3 m high.
  const wall = [0, 1, 3, 6, 2, 0.2] as const;
  const step = [0, 0.15, 2.35, 6, 0.3, 1.3] as const;
  const game = trialGame(trialWorld([wall, step]));
  const a = addAnimal(game, 'animal_l', {}, () => a.want.set(0, 0, 1));
  play(game, 4);
  const muzzle = a.rag.x[3 * Q.SNOUT + 2] + a.def.RADIUS[Q.SNOUT];
  expect(muzzle).toBeGreaterThan(2.5);
  expect(muzzle).toBeLessThan(2.95);
  expect(a.rag.x[3 * Q.HEAD + 2] - a.rag.x[3 * Q.NECK + 2]).toBeGreaterThan(0.25);
  // The shoulders stand over the hips as at rest, plus the step's 0.3 m, because only the forelegs
  // are on it.
  const higher = a.def.REST[3 * Q.SHO_L + 1] - a.def.REST[3 * Q.HIP_L + 1] + 0.3;
  expect(a.rag.x[3 * Q.SHO_L + 1] - a.rag.x[3 * Q.HIP_L + 1]).toBeCloseTo(higher, 1);
});

test('the player walks a small one off and hardly moves a large one; both flinch where a bullet comes from', () => {
  const game = trialGame();
  const pushed = (['animal_s', 'animal_l'] as const).map((kind) => {
    const a = addAnimal(game, kind);
    for (let n = 0; n < 20; n++) a.onShove(1, 0, 1, 'body');
    a.onShove(0, 5, 3, 'muzzle');
    return a;
  });
  expect(pushed.map(({ loco }) => loco.vel.x)).toEqual([expect.closeTo(0.9, 2), expect.closeTo(0.504, 2)]);
  const [a, by] = pushed;
  const felt = vi.spyOn(a.brain, 'onHit');
  const fx = { entry: new Vector3(), entryN: new Vector3(), exit: null, head: false, frag: false, by };
  a.onShot({ t: 0, bone: 0, nx: 0, ny: 0, nz: 0, entry: true }, fx, new Vector3(0, 0, 1), 20);
  const [x, , z] = by.rag.x.subarray(3 * Q.LUMBAR);
  // The mind is told of a point 1.5 m up over the shooter's loins, not of the wound, which here
  // lies at the origin.
  expect(felt.mock.calls[0][0].distanceTo(new Vector3(x, 1.5, z))).toBeLessThan(1e-3);
  expect(a.loco.hitV).toBeCloseTo(0.08 * 0.56, 5);
});

test.each(['animal_l', 'animal_s'] as const)(
  '%s keeps its muzzle over the water and climbs out of a pool',
  (kind) => {
    const game = labHub();
    const { x0, x1, z0, z1, water, lip } = game.world.pool;
    const a = addAnimal(game, kind, { x: (x0 + x1) / 2, z: (z0 + z1) / 2, y: water }, () => swimEast(a, x1));
    let drowned = 0; // s
    let deep = 0; // m of water over its back
    play(game, 14, () => {
      if (a.state === 'paddle' && a.rag.x[3 * Q.SNOUT + 1] < water) drowned += 1 / 60;
      const back = a.rag.x[3 * Q.LUMBAR + 1] + 0.1 * a.size.H;
      // The first two seconds of paddling do not count, as it may still bob from being dropped in.
      if (a.state === 'paddle' && a.stateT > 2) deep = Math.max(deep, water - back);
    });
    expect(deep).toBeLessThan(0.15);
    expect(drowned).toBeLessThan(1);
    expect(a.state).toBe('calm');
    expect(a.rag.x[3 * Q.LUMBAR + 1] - lip).toBeGreaterThan(0.7 * a.size.H);
  },
);

/**
 * Takes the mind's part: paddle to the edge, climb, lie down on the bank, get up.
 */
function swimEast(a: Animal, edge: number): void {
  const { inWater, rag, state, stateT, swimmer } = a;
  if (state === 'aclimb') {
    if (rag.x[3 * Q.LUMBAR] > edge + 0.2) a.setState('fallen');
    return;
  }
  if (!inWater) {
    if (state === 'paddle') a.setState('fallen');
    else if (state === 'fallen' && stateT > 1) a.setState('getup');
    return;
  }
  // Asked again in each frame in the water, until the chest is near enough to climb.
  a.setState('paddle');
  swimmer.ability = 0.9;
  swimmer.hasGoal = true;
  swimmer.goal.set(edge + 0.3, 0, rag.x[3 * Q.LUMBAR + 2]);
  // Heading 0 looks along z, so a quarter turn looks along x, to the edge.
  swimmer.heading = Math.PI / 2;
  // Keeps swimming until the chest's surface is within 0.15 m of the edge.
  if (edge - rag.x[3 * Q.CHEST] > a.def.RADIUS[Q.CHEST] + 0.15) return;
  swimmer.climbDir.set(1, 0, 0);
  swimmer.climbT = 0;
  a.setState('aclimb');
}

test('who dies on its legs comes to lie on its side, at rest', () => {
  for (const kind of ['animal_l', 'animal_s'] as const) {
    const game = trialGame();
    const a = addAnimal(game, kind);
    play(game, 0.3);
    a.phys.kill('trauma');
    play(game, 5);
    const [l, r] = [3 * Q.HIP_L, 3 * Q.HIP_R];
    const { x, px } = a.rag;
    // Height between the hips over the trunk's width: near 0 on its legs or belly, near 1 on a
    // flank.
    expect(Math.abs(x[l + 1] - x[r + 1]) / (2 * a.size.w)).toBeGreaterThan(0.5);
    // `px` holds the positions one substep back, so the difference x 120 substeps is m/s.
    expect(Math.max(...x.map((v, o) => Math.abs(v - px[o]) * 120))).toBeLessThan(0.1);
  }
});

test('who stands there in peace thinks in every second frame, and at once when something frightens it', () => {
  const game = trialGame();
  const a = addAnimal(game, 'animal_s');
  play(game, 2);
  const thinks = vi.spyOn(a.brain, 'update');
  play(game, 1);
  // One second has 60 frames, and half of them are left out.
  expect(thinks).toHaveBeenCalledTimes(30);
  for (let n = 0; n < 2; n++) {
    // 0.5 is over the fear that still counts as ease, so both frames think: 32, where peace would
    // give 31.
    a.brain.fear = 0.5;
    play(game, 1 / 60);
  }
  expect(thinks).toHaveBeenCalledTimes(32);
});
