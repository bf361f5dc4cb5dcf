/*
 * Puts single bodies and heaps through the small-step solver, with no game around them, and holds
 * the outcome against simple physics: lengths, speeds, energy, depth and the time until sleep. A
 * test makes bodies in a trial world, gives them a speed, a grip or a push, and lets run advance
 * them; its callback acts or measures in each step and ends the run by returning true. Speed is
 * not stored but follows from two positions, (x - px) / H, which launch writes and motion reads.
 * Tests change the shared settings freely, because these are put back after each one.
 */
import { Vector3 } from 'three';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { S } from '../../../core/settings';
import { QUAD } from '../../animal/quadruped/definition';
import { HUMAN } from '../../shape/human-def';
import { LONG, P } from '../../skeleton/particles';
import type { Ragdoll } from '../ragdoll';
import { seeded } from '../random-pose';
import { H, limpBody, run, standingBody, type TrialBox, trialWorld } from '../trial';

/**
 * Shared by many tests, so it must stay as it is: those that add cars, boxes or water make a world
 * of their own.
 */
const FLOOR = trialWorld();
/**
 * Copied on loading, before a test can change anything. The copies are shallow, and afterEach
 * writes their fields back into the same objects, which the solver reads.
 */
const drag = { ...S.drag };
const solver = { ...S.body };

beforeEach(() => {
  S.body.ragdollV2 = true;
});

afterEach(() => {
  Object.assign(S.body, solver);
  Object.assign(S.drag, drag);
});

const height = (body: Ragdoll) => body.com({ x: 0, y: 0, z: 0 }).y;

/** Sets it moving at so many m/s, and turning about its centre by `spin` rad/s. */
function launch(body: Ragdoll, velocity: readonly number[], spin: readonly number[] = [0, 0, 0]): void {
  const { x, y, z } = body.com({ x: 0, y: 0, z: 0 });
  for (let o = 0; o < body.x.length; o += 3) {
    const r = [body.x[o] - x, body.x[o + 1] - y, body.x[o + 2] - z];
    for (let k = 0; k < 3; k++) {
      // One component of spin x r, with the indices going round. A spin of [0, 0, 2] at r = [1, 0,
      // 0] gives 2 m/s along y and nothing along x and z.
      const turned = spin[(k + 1) % 3] * r[(k + 2) % 3] - spin[(k + 2) % 3] * r[(k + 1) % 3];
      // Only the past moves, so the pose stays as it was and the next step finds the speed in the
      // difference.
      body.px[o + k] = body.x[o + k] - (velocity[k] + turned) * H;
    }
  }
}

/** How far its thigh is from its own length, as a share. */
function stretch({ x, def }: Ragdoll): number {
  const way = Math.hypot(...[0, 1, 2].map((k) => x[3 * P.KNEE_L + k] - x[3 * P.HIP_L + k]));
  return Math.abs(way / def.LONG_LEN[LONG.FEMUR_L] - 1);
}

/** rad about the hips from the pelvis to the spine; below 0 the one has been folded through the other. */
function pelvisAngle({ x }: Ragdoll): number {
  const at = (i: number) => new Vector3().fromArray(x, 3 * i);
  // The axis about which the angle is measured. Projecting along it takes out any sideways lean,
  // which would otherwise blur the angle.
  const hips = at(P.HIP_L).sub(at(P.HIP_R));
  const middle = at(P.HIP_L).lerp(at(P.HIP_R), 0.5);
  const pelvis = at(P.PELVIS).sub(middle).projectOnPlane(hips);
  const spine = at(P.SPINE).sub(middle).projectOnPlane(hips);
  // cross writes into its own vector, hence the clone: pelvis is needed again for the cosine. The
  // axis must have length 1 here, or sine and cosine would be on different scales.
  return Math.atan2(pelvis.clone().cross(spine).dot(hips.normalize()), pelvis.dot(spine));
}

test('whirled by one hand at 20,000 N, bones keep their lengths', () => {
  S.drag.maxForce = 20_000;
  const body = limpBody(FLOOR, { height: 1 });
  let sum = 0;
  run([body], 4, (t) => {
    sum += stretch(body);
    // The hand is led round a circle of 1 m at 8 rad/s, so its goal moves at 8 m/s.
    body.setGrab(P.HAND_L, Math.sin(8 * t), 2, Math.cos(8 * t));
    return false;
  });
  // One sample per step of H seconds makes this the mean over the 4 s; a single jerk may stretch
  // the thigh further.
  expect((sum * H) / 4).toBeLessThan(0.01); // the default solver: 0.07
});

test('a hand twenty times as firm holds a body still', () => {
  Object.assign(S.drag, { maxForce: 20_000, stiffness: 20_000 });
  const body = limpBody(FLOOR, { height: 0.5 });
  let shaken = 0; // m
  run([body], 4, (t) => {
    body.setGrab(P.HAND_L, 0, 2, 0);
    const o = 3 * P.HAND_L + 1;
    // Only the last second counts, after the first swing. Ups and downs add up instead of
    // cancelling, so 5 cm is the limit for all of them together.
    if (t > 3) shaken += Math.abs(body.x[o] - body.x0[o]);
    return false;
  });
  expect(shaken).toBeLessThan(0.05);
});

/** Its fall, m/s, and the energy of its parts against the whole, J. */
function motion(body: Ragdoll): { fall: number; energy: number } {
  // Serves as the target that comVel fills through set, and then as the mean velocity itself.
  const mean = {
    x: 0,
    y: 0,
    z: 0,
    set: (x: number, y: number, z: number) => Object.assign(mean, { x, y, z }),
  };
  body.comVel(mean);
  let energy = 0;
  for (let i = 0, o = 0; i < HUMAN.NP; i++, o += 3) {
    if (body.attached[i]) continue;
    const v = [0, 1, 2].map((k) => (body.x[o + k] - body.px[o + k]) / H);
    // Measured against the mean velocity, so a fall adds nothing: if all parts move at -10 m/s,
    // the energy is 0. What remains is tumbling and the swing of the limbs.
    energy += 0.5 * HUMAN.MASS[i] * ((v[0] - mean.x) ** 2 + (v[1] - mean.y) ** 2 + (v[2] - mean.z) ** 2);
  }
  return { fall: mean.y, energy };
}

test('a limp body that tumbles falls as fast as a stone, and its limbs never whip it up', () => {
  const random = seeded(3);
  for (let n = 0; n < 6; n++) {
    // In 1.5 s a body falls 0.5 * 9.81 * 1.5^2 = 11 m, so from 20 m it meets no floor that could
    // change its speed or energy.
    const body = limpBody(FLOOR, { height: 20, heading: 6 * random(), tilt: 6 * random() });
    launch(body, [0, 0, 0], [12 * random(), 12 * random(), 12 * random()]);
    const start = motion(body);
    run([body], 1.5);
    const end = motion(body);
    // With 0 digits toBeCloseTo allows a difference of less than 0.5: the gain must lie within 0.5
    // of -14.7 m/s.
    expect(end.fall - start.fall).toBeCloseTo(-9.81 * 1.5, 0);
    expect(end.energy).toBeLessThan(start.energy);
  }
});

test('who was put into the steps of a pool comes out of them, and does not fly off', () => {
  // Six boxes side by side, from x = -1.02 to 1.02, all with their foot at 0 and tops falling from
  // 1.5 to 1.25 m. A body that stands among them at 0 starts deep inside.
  const steps = Array.from(
    { length: 6 },
    (_, n): TrialBox => [0.34 * n - 0.85, 0.75 - 0.025 * n, 0, 0.34, 1.5 - 0.05 * n, 6],
  );
  const world = trialWorld(steps);
  for (const heading of [0, 1, 2, 3]) {
    const body = standingBody(world, 0, 0, heading);
    let highest = 0;
    run([body], 1.5, () => {
      highest = Math.max(highest, height(body));
      return false;
    });
    expect(highest, `turned by ${heading} rad`).toBeLessThan(3);
  }
});

describe('who is thrown', () => {
  test.each([8, 60, 90])('at a board of 3 cm at %d m/s ends before it, and feels it', (speed) => {
    // The board's middle is at z = 10. At 90 m/s its 3 cm are crossed in a third of a millisecond,
    // so looking only at where a step ends would miss it.
    const world = trialWorld([[0, 3, 10, 12, 6, 0.03]]);
    for (let n = 0; n < 6; n++) {
      // Other distances and poses let the blow fall at other moments of a step.
      const body = limpBody(world, { height: 1.5, z: 8.6 + 0.05 * n, heading: n, tilt: 2 * n });
      launch(body, [0, 0, speed]);
      run([body], 1);
      for (let i = 0; i < HUMAN.NP; i++) expect(body.x[3 * i + 2]).toBeLessThan(10);
      // The impact is told as a speed: at 60 m/s it must be between 42 and 72.
      expect(body.wallImpact / speed).toBeGreaterThan(0.7);
      expect(body.wallImpact / speed).toBeLessThan(1.2);
    }
  });

  test('hard onto the ground gets up with the pelvis the right way round', () => {
    const random = seeded(9);
    const folded = Array.from({ length: 20 }, () => {
      const body = limpBody(FLOOR, {
        height: 2,
        heading: 6 * random(),
        tilt: 6 * random(),
        roll: 6 * random(),
      });
      launch(body, [0, -12, 0]);
      run([body], 4, () => body.sleeping);
      return pelvisAngle(body) < 0;
    });
    // A fall this hard may fold a few: up to 4 of the 20 pass.
    expect(folded.filter(Boolean).length).toBeLessThan(5);
  });

  test('flat onto the ground is told how hard, and bounces little', () => {
    const body = limpBody(FLOOR, { height: 2, tilt: Math.PI / 2 });
    let up = 0;
    run([body], 2, () => {
      // Upward speed counts only once an impact has been told; it is that of particle 0.
      if (body.fallImpact > 0) up = Math.max(up, (body.x[1] - body.px[1]) / H);
      return false;
    });
    expect(body.fallImpact).toBeGreaterThan(5); // m/s
    // A free fall of 2 m ends at sqrt(2 * 9.81 * 2) = 6.3 m/s, so more than 6.5 would be invented.
    expect(body.fallImpact).toBeLessThan(6.5);
    expect(up).toBeLessThan(1.5);
  });
});

test.each([6, 15, 30])('a car at %d m/s strikes just as hard, and nobody flies off much faster', (speed) => {
  const world = trialWorld();
  for (let n = 0; n < 4; n++) {
    const body = standingBody(world, 0, 0, n);
    const car = world.movers.add({ half: [0.9, 0.5, 2] });
    // Half the length is 2, so the front starts at z = -0.6 and a little farther back in each
    // round.
    car.pos.set(0, 0.7, -2.6 - 0.02 * n);
    car.vel.set(0, 0, speed);
    let fastest = 0;
    run([body], 1, () => {
      // The test moves the car itself, by the same speed that vel states; sync comes after, so
      // that the body meets it at its new place.
      car.pos.z += speed * H;
      world.movers.sync();
      fastest = Math.max(fastest, (body.x[2] - body.px[2]) / H);
      return false;
    });
    // The world serves all four rounds, and this car must not strike the next body.
    car.active = false;
    expect(body.hitImpact / speed).toBeGreaterThan(0.9);
    expect(body.hitImpact / speed).toBeLessThan(1.2);
    expect(fastest / speed).toBeLessThan(1.2);
  }
});

describe('on the ground', () => {
  const STAIRS = Array.from({ length: 8 }, (_, n): TrialBox => {
    const top = (8 - n) * 0.18;
    return [0, top / 2, n * 0.3 - 1, 2.4, top, 0.3];
  });

  test.each([
    { on: 'the floor', boxes: [], rests: 8 },
    { on: 'stairs', boxes: STAIRS, rests: 20 },
  ])('limp bodies that fall on $on come to rest in one piece', ({ boxes, rests }) => {
    const world = trialWorld(boxes);
    const random = seeded(3);
    // Only the depth is wanted, so the normal is thrown away.
    const normal = { set: () => {} };
    for (let n = 0; n < 8; n++) {
      const body = limpBody(world, { height: 3, heading: 6 * random(), tilt: 6 * random() });
      let sunk = 0;
      run([body], rests, () => {
        for (let i = 0, o = 0; i < HUMAN.NP; i++, o += 3) {
          // A view, not a copy; taking it apart reads just the first three numbers.
          const [x, y, z] = body.x.subarray(o);
          sunk = Math.max(sunk, world.sphere(x, y, z, HUMAN.RADIUS[i], normal));
        }
        return body.sleeping;
      });
      expect(body.sleeping).toBe(true);
      expect(sunk).toBeLessThan(0.03);
      expect(stretch(body)).toBeLessThan(0.02);
    }
  });

  test('heaps of six lie still after a while: no leg that hangs from them swings for ever', () => {
    let longest = 0; // s
    let all = 0;
    for (let heap = 1; heap <= 4; heap++) {
      const random = seeded(heap);
      const bodies = Array.from({ length: 6 }, (_, n) =>
        limpBody(FLOOR, { height: 0.5 + 0.9 * n, heading: 6 * random(), tilt: Math.PI / 2 }),
      );
      // A heap that never comes to rest keeps this 20 and so fails the check on the longest time.
      let still = 20;
      run(bodies, 20, (t) => {
        if (bodies.every(({ sleeping }) => sleeping)) still = Math.min(still, t);
        return still < 20;
      });
      longest = Math.max(longest, still);
      all += still;
      for (const body of bodies) expect(height(body)).toBeGreaterThan(0.08);
    }
    expect(longest).toBeLessThan(20);
    expect(all / 4).toBeLessThan(10);
  });

  test('who lies across two others does not slide off them', () => {
    let high = 0; // m
    for (let n = 0; n < 6; n++) {
      const under = [-0.25, 0.25].map((x) => limpBody(FLOOR, { tilt: Math.PI / 2, x }));
      const heading = Math.PI / 2;
      const upper = limpBody(FLOOR, {
        height: 0.3,
        tilt: Math.PI / 2,
        heading,
        x: 0.02 * n - 0.05,
        z: 0.05 * n,
      });
      run([...under, upper], 3);
      // Adds up to the mean of the six rounds, so one that slides off does not decide alone.
      high += height(upper) / 6;
    }
    expect(high).toBeGreaterThan(0.25);
  });

  test('whom something pushes on and on stays awake', () => {
    const body = limpBody(FLOOR, { tilt: Math.PI / 2 });
    run([body], 6, () => {
      // Set anew in each step, because the solver clears ext at its end. Even 1 N sets the
      // counters for sleep back to 0.
      body.ext[1] = -1; // N
      return false;
    });
    expect(body.sleeping).toBe(false);
  });

  test('a cat, too, comes to rest', () => {
    const cat = limpBody(FLOOR, { height: 1, roll: 1 }, QUAD.animal_s);
    run([cat], 10, () => cat.sleeping);
    expect(cat.sleeping).toBe(true);
  });
});

test('a severed arm bounces as the setting says', () => {
  // A severed piece gets 2.5 times the restitution: 0.4 becomes 1, which returns the whole speed
  // of the impact, while 0 returns none.
  const [dead, springy] = [0, 0.4].map((restitution) => {
    Object.assign(S.body, { restitution });
    const body = limpBody(FLOOR, { height: 2, tilt: Math.PI / 2 });
    body.sever(LONG.HUMERUS_L);
    let up = 0; // m/s
    run([body], 1, () => {
      up = Math.max(up, (body.x[3 * P.HAND_L + 1] - body.px[3 * P.HAND_L + 1]) / H);
      return false;
    });
    return up;
  });
  expect(springy).toBeGreaterThan(dead + 1.5);
});

test('air in the lungs keeps a limp body up for longer', () => {
  const world = trialWorld();
  world.waterY = () => 2;
  const [full, empty] = [3, 0.5].map((air) => {
    const body = limpBody(world, { height: 1.4, tilt: Math.PI / 2 });
    body.air = air;
    run([body], 2.5);
    return height(body);
  });
  expect(full).toBeGreaterThan(1);
  expect(full - empty).toBeGreaterThan(0.3);
});

test('joints brake a limb that swings', () => {
  S.body.gravityK = 0;
  // At 4 per second a joint would lose 1 - exp(-4 * 0.5) = 86% of its relative speed in half a
  // second; at 0 the damping is skipped. No gravity adds energy meanwhile.
  const [free, damped] = [0, 4].map((rate) => {
    Object.assign(S.body, { jointDamp: rate, jointTone: 0 });
    const body = limpBody(FLOOR, { height: 3 });
    body.impulse(P.HAND_L, 0, 0, 3, H);
    run([body], 0.5);
    return motion(body).energy;
  });
  expect(damped).toBeLessThan(0.9 * free);
});

test.each([
  { force: 250, lifts: false },
  { force: 450, lifts: true },
])('two hands of $force N at one wrist lift a limp person: $lifts', ({ force, lifts }) => {
  const body = limpBody(FLOOR, { height: 0.2 });
  run([body], 3, () => {
    for (let n = 0; n < 2; n++) {
      // Both hold the same wrist, so their forces add up: 500 N could bear 51 kg, 900 N about 92
      // kg.
      body.hold.push({ i: P.WRI_L, t: [0, 3, 0], v: [0, 0, 0], f: force, share: 0.5 });
    }
    return false;
  });
  expect(height(body) > 1.2).toBe(lifts);
});

test('back under the default solver, ankles have their own range again', () => {
  const body = standingBody(FLOOR);
  body.step(H);
  // Without this the last check would prove nothing, as it would also pass if the ankles had never
  // been widened.
  expect(body.cMax).not.toEqual(HUMAN.C_MAX);
  S.body.ragdollV2 = false;
  body.step(H);
  expect([body.cMin, body.cMax]).toEqual([HUMAN.C_MIN, HUMAN.C_MAX]);
});
