/*
 * Walks a simulated body over a flat floor, a staircase and the edge of a pit, and checks its
 * footfalls against limits in metres and seconds. A test sets the wanted speed and direction on a
 * Walker or disturbs its locomotion directly, then lets time run; a callback reads the planted
 * feet, the landing event and the positions of body particles frame by frame. Sums, peaks and
 * unbroken spells gathered there are compared once the run is over, while limits that must hold
 * throughout are asserted inside the callback.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { wrapPi } from '../../core/maths';
import { type TrialBox, trialWorld } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { FRAME, Walker } from './trial';

const floor = trialWorld();
/**
 * Scratch vectors shared by the tests and by drift(): a value lasts only until the next write, so
 * whatever must survive a frame needs a vector of its own or a deliberate copy.
 */
const ankle = new Vector3();
const other = new Vector3();
const SOLES = [P.HEEL_L, P.HEEL_R, P.TOE_L, P.TOE_R];

/** Mean and largest distance in m between the planted feet and what the legs reach. */
function drift(walker: Walker, seconds: number): { mean: number; most: number } {
  let sum = 0;
  let most = 0;
  let n = 0;
  walker.run(seconds, () => {
    for (const [i, foot] of walker.loco.feet.entries()) {
      // A foot in the air has no place to keep, so only stance counts. Had no foot ever stood, n
      // would be 0 and the mean NaN, which fails the comparison instead of passing it.
      if (foot.swing) continue;
      const gap = walker.at(P.ANK_L + i, ankle).distanceTo(foot.cur);
      sum += gap;
      most = Math.max(most, gap);
      n++;
    }
  });
  return { mean: sum / n, most };
}

/** Touchdowns within the time: 0 left, 1 right. */
function steps(walker: Walker, seconds: number, dt = FRAME): number[] {
  const landed: number[] = [];
  // stepEvent holds the index of a foot that has just landed and is negative otherwise. It has
  // room for one foot, so a frame adds at most one landing.
  walker.run(seconds, () => walker.loco.stepEvent >= 0 && landed.push(walker.loco.stepEvent), dt);
  return landed;
}

describe('feet', () => {
  test.each([
    { speed: 0.6, most: 0.005 },
    { speed: 1.2, most: 0.02 },
    { speed: 1.5, most: 0.02 },
    { speed: 2.2, most: 0.07 },
    { speed: 4, most: 0.005 },
  ])('stay where they are planted at $speed m/s', ({ speed, most }) => {
    const walker = new Walker(floor);
    walker.speed = speed;
    walker.run(3);
    const gap = drift(walker, 4);
    // The tight mean rules out a steady drag, while the looser peak lets a foot part briefly from
    // its leg.
    expect(gap.mean).toBeLessThan(0.002);
    expect(gap.most).toBeLessThan(most);
  });

  test.each([1 / 144, 1 / 60, 1 / 20, 0.3])('land by turns in frames of %f s', (dt) => {
    const walker = new Walker(floor);
    walker.speed = 1.3;
    const landed = steps(walker, 12, dt);
    // At 0.3 s a frame, 12 s are only 40 frames, so 19 landings mean one in nearly every second
    // frame.
    expect(landed.length).toBeGreaterThan(18);
    expect(landed.every((foot, n) => n === 0 || foot !== landed[n - 1])).toBe(true);
  });

  test.each([1.6, 2.4, 3.1])('carry the body all the time while it sets off %f rad aside', (way) => {
    const walker = new Walker(floor);
    walker.run(0.5);
    walker.speed = 1.3;
    walker.way = way;
    let hangs = 0; // s
    let longest = 0;
    walker.run(2, () => {
      const lowest = Math.min(...SOLES.map((i) => walker.at(i, ankle).y));
      // Counts only an unbroken spell with both heels and both toes over 5 cm; one low particle
      // starts it again from 0.
      hangs = lowest > 0.05 ? hangs + FRAME : 0;
      longest = Math.max(longest, hangs);
    });
    expect(longest).toBeLessThan(0.1);
  });

  test.each([1.6, 2.4, 3.1])('turn with a body that faces about by %f rad, and do not slide', (way) => {
    const walker = new Walker(floor);
    walker.run(0.5);
    walker.face = way;
    // Each toe needs its own vector, because these are last frame's places and the scratch vector
    // is overwritten for each foot.
    const toes = [P.TOE_L, P.TOE_R].map((i) => walker.at(i, new Vector3()));
    const stood = [true, true];
    walker.run(2, (t) => {
      if (t > 0.9) walker.speed = 1.3;
      walker.way = way;
      for (const [i, foot] of walker.loco.feet.entries()) {
        walker.at(P.TOE_L + i, ankle);
        const slid = Math.hypot(ankle.x - toes[i].x, ankle.z - toes[i].z);
        toes[i].copy(ankle);
        // With a negative pitch the foot rests on its heel and the toe still moves as it comes
        // down flat, so the toe is held to its place only from 0 on.
        const stands = !foot.swing && foot.pitch >= 0;
        if (stands) expect(Math.abs(wrapPi(foot.yaw - walker.loco.heading))).toBeLessThan(1);
        // The foot must have stood in the frame before as well, or the end of its swing would
        // count as sliding.
        if (stands && stood[i]) expect(slid).toBeLessThan(0.01);
        stood[i] = stands;
      }
    });
  });

  test('never land in front of each other in a sharp turn', () => {
    const walker = new Walker(floor);
    walker.speed = 1.3;
    walker.turn = 2;
    walker.run(6, () => {
      const { feet, stepEvent: i, vel } = walker.loco;
      if (i < 0) return;
      other.subVectors(feet[i].cur, feet[1 - i].cur);
      // Distance across the line of travel, positive while the foot is on its own side. Going
      // along +z, a left foot 0.15 m further along +x gives 0.15 * 1 = 0.15; crossed feet give a
      // negative number. Walking feet are placed 0.15 m apart, which leaves 1 cm of tolerance.
      const apart = ((other.x * vel.z - other.z * vel.x) / vel.length()) * feet[i].side;
      expect(apart).toBeGreaterThan(0.14);
    });
  });

  test.each([
    { way: 'backward', x: 0, z: -0.9 },
    { way: 'to the left', x: 0.9, z: 0 },
    { way: 'backward to the right', x: -0.6, z: -0.6 },
  ])('never cross when the body steps $way', ({ x, z }) => {
    const { loco } = new Walker(floor);
    loco.vel.set(x, 0, z);
    for (let n = 0; n < 300; n++) {
      // The root is moved by hand here, so velocity and facing stay independent and x remains the
      // body's sideways axis.
      loco.root.addScaledVector(loco.vel, FRAME);
      loco.update(FRAME, floor);
      expect(loco.feet[0].cur.x - loco.feet[1].cur.x).toBeGreaterThan(0.08);
    }
  });

  test('find the steps of a staircase and the edge of a pit', () => {
    const stairs = Array.from({ length: 15 }, (_, n): TrialBox => {
      // Rises from 0.17 m at n = 0 to 1.36 m at n = 7 and falls to 0.17 m at n = 14. The last box
      // ends at z = 5.35 m, and 7 s at 0.9 m/s go about 6.3 m, so the walk ends on the floor.
      const height = 0.17 * (8 - Math.abs(n - 7)); // up and down again
      return [0, height / 2, 1 + 0.3 * n, 2, height, 0.3];
    });
    const world = trialWorld(stairs);
    const walker = new Walker(world);
    walker.speed = 0.9;
    let highest = 0;
    walker.run(7, () => {
      const { feet, root, stepEvent } = walker.loco;
      highest = Math.max(highest, root.y);
      if (stepEvent < 0) return;
      const { x, y, z } = feet[stepEvent].pos;
      const middle = z + 0.06; // of the sole
      expect(y).toBeCloseTo(world.groundAt(x, middle, y + 0.1));
      expect(world.groundAt(x, z + 0.19, y + 0.4)).toBeLessThan(y + 0.01); // no step where the toes are
    });
    expect(highest).toBeGreaterThan(1.3);
    expect(walker.loco.root.y).toBe(0);

    const pit = trialWorld();
    pit.groundAt = (x) => (x > 0.05 ? -1000 : 0);
    const edge = new Walker(pit);
    edge.face = 0.9;
    edge.run(2);
    // A landing is never set deeper than 0.45 m below the root: with the root at 0, the ground at
    // -1000 becomes -0.45.
    expect(edge.loco.feet[0].pos.y).toBeGreaterThan(-0.5); // hangs, but not into the abyss
  });
});

test.each([0, 1])('who gets up and runs off brings the foot behind (%i) forward first', (behind) => {
  const walker = new Walker(floor);
  walker.run(1);
  const x = walker.loco.out.slice();
  // Puts one ankle half a metre back in a copy of the pose, which adoptFeet() then takes as the
  // feet's starting place.
  x[3 * (P.ANK_L + behind) + 2] -= 0.5;
  walker.loco.vel.z = 1.4;
  walker.loco.adoptFeet(x);
  walker.speed = 4.4;
  const landed: number[] = [];
  let flight = 0; // s
  walker.run(1, () => {
    const { feet, stepEvent } = walker.loco;
    if (stepEvent >= 0) landed.push(stepEvent);
    flight = feet[0].swing && feet[1].swing ? flight + FRAME : 0;
    expect(flight).toBeLessThan(0.2);
  });
  expect(landed[0]).toBe(behind);
});

test('who breaks into a run is not in the air for longer than a runner', () => {
  for (const way of [0, 1, 2, 3]) {
    const walker = new Walker(floor);
    walker.run(1);
    walker.way = way;
    walker.speed = 4.4;
    let flight = 0; // s
    walker.run(1, () => {
      const { feet } = walker.loco;
      flight = feet[0].swing && feet[1].swing ? flight + FRAME : 0;
      expect(flight).toBeLessThan(0.22);
    });
  }
});

describe('a body at rest', () => {
  test('finishes its step, then stands on two flat feet under it, the knees nearly straight', () => {
    const walker = new Walker(floor);
    walker.speed = 1.4;
    walker.run(2.13);
    walker.speed = 0;
    walker.run(2);
    // phase is a number and keeps its value from before the next 3 s, while feet and root are live
    // objects that show the state after them.
    const { phase, feet, root } = walker.loco;
    expect(steps(walker, 3)).toEqual([]);
    expect(walker.loco.phase).toBe(phase);
    for (const { swing, pitch, pos } of feet) {
      expect(swing).toBe(false);
      expect(Math.abs(pitch)).toBeLessThan(0.01);
      expect(pos.distanceTo(root)).toBeLessThan(0.3);
    }
    const legs = [0, 1].map((i) => walker.at(P.HIP_L + i, ankle).distanceTo(walker.at(P.ANK_L + i, other)));
    expect(Math.max(...legs)).toBeGreaterThan(0.837); // m: bent by 12 degrees
    expect(Math.min(...legs)).toBeGreaterThan(0.828); // 20
  });

  test.each([
    { what: 'turned', disturb: ({ loco }: Walker) => (loco.heading += 1), count: 2 },
    { what: 'turned a little', disturb: ({ loco }: Walker) => (loco.heading += 0.5), count: 0 },
    { what: 'pushed', disturb: ({ loco }: Walker) => (loco.root.x += 0.3), count: 2 },
  ])('$what, it takes $count steps', ({ disturb, count }) => {
    const walker = new Walker(floor);
    walker.run(1);
    disturb(walker);
    // The set counts different feet, not landings: 2 means that both have stepped. A standing foot
    // lets the body twist by 0.8 rad, which a turn of 1 exceeds and one of 0.5 does not.
    expect(new Set(steps(walker, 3)).size).toBe(count);
  });
});

test('who can bear no weight on a leg hops on the other, and walks on when it is sound again', () => {
  const walker = new Walker(floor);
  walker.speed = 0.7;
  walker.loco.hop = 1;
  expect(new Set(steps(walker, 4))).toEqual(new Set([0]));
  // This also leaves the right ankle's place in the scratch vector, from which the loop below
  // measures its first jump.
  expect(walker.at(P.ANK_R, ankle).y).toBeGreaterThan(0.2);
  walker.loco.hop = -1;
  let jump = 0;
  walker.run(2, () => {
    jump = Math.max(jump, walker.at(P.ANK_R, other).distanceTo(ankle));
    ankle.copy(other);
  });
  expect(jump).toBeLessThan(0.35);
});

test('a painful leg carries for a shorter time, and the body dips and leans over it', () => {
  const walker = new Walker(floor);
  walker.speed = 0.8;
  walker.loco.limp[0] = 1;
  walker.run(2);
  const stance = [0, 0];
  const low = [9, 9];
  walker.run(6, () => {
    const { feet, pelvisH } = walker.loco;
    const alone = feet[0].swing ? 1 : feet[1].swing ? 0 : -1;
    // Counts frames of equal length, so the ratio of the two counts is that of the stance times.
    for (let i = 0; i < 2; i++) if (!feet[i].swing) stance[i]++;
    if (alone >= 0) low[alone] = Math.min(low[alone], pelvisH);
  });
  expect(stance[0]).toBeLessThan(0.75 * stance[1]);
  expect(low[0]).toBeLessThan(low[1] - 0.04);
});

test.each([
  { crouch: 0, head: 1.6 },
  { crouch: 0.62, head: 1.3 },
  { crouch: 1, head: 0.95 },
])('crouched by $crouch the head is about $head m up', ({ crouch, head }) => {
  const walker = new Walker(floor);
  walker.loco.crouch = crouch;
  walker.run(2);
  // With 0.12 m either way the three ranges don't overlap: 1.48 to 1.72, 1.18 to 1.42 and 0.83 to
  // 1.07 m.
  expect(Math.abs(walker.at(P.HEAD, other).y - head)).toBeLessThan(0.12);
});
