/*
 * Runs whole bodies through the simulation and checks the outcome: that they stay out of solid
 * things, keep their bones together, come to rest, wake, land and use their muscles. Bodies come
 * from `limpBody` or `standingBody`, get speeds, strengths or forces written straight into them,
 * and are advanced by `run` or `step`. Speed is the gap between x and px over one step H, so
 * writing just one of the two changes it. The floor world and the settings are shared between
 * tests, so changes to them have to be undone.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';
import { seeded } from './random-pose';
import { H, limpBody, run, standingBody, type TrialBox, trialWorld } from './trial';

const FLOOR = trialWorld();
/**
 * The speed of the fastest particle, m/s: a single whipping foot counts, even when the body as a
 * whole is at rest.
 */
const speed = (r: Ragdoll) => {
  let most = 0;
  for (let o = 0; o < r.x.length; o += 3) {
    const d = Math.hypot(r.x[o] - r.px[o], r.x[o + 1] - r.px[o + 1], r.x[o + 2] - r.px[o + 2]);
    most = Math.max(most, d / H);
  }
  return most;
};
/**
 * Height of the centre of mass, so it hardly depends on which limb lies on top.
 */
const height = (r: Ragdoll) => r.com({ x: 0, y: 0, z: 0 }).y;

afterEach(() => {
  S.body.gravityK = 1;
  S.debug.gravity = 1;
});

describe('a limp body dropped from 3 m', () => {
  const STAIRS = Array.from({ length: 8 }, (_, n): TrialBox => {
    // Each box is given by its centre and its full size. With the centre at top / 2 it stands on
    // the ground: the first step is 1.44 m high, the last 0.18 m, and depths of 0.3 m join without
    // gaps.
    const top = (8 - n) * 0.18;
    return [0, top / 2, n * 0.3 - 1, 2.4, top, 0.3];
  });
  test.each<{ on: string; boxes: TrialBox[]; rests: number }>([
    { on: 'the floor', boxes: [], rests: 4 },
    { on: 'stairs', boxes: STAIRS, rests: 10 },
    { on: 'the edge of a box', boxes: [[0, 0.5, 0, 1.2, 1, 0.5]], rests: 10 },
    { on: 'a thin wall', boxes: [[0, 0.6, 0, 2.4, 1.2, 0.12]], rests: 10 },
  ])('on $on: passes through nothing, keeps its bones and falls asleep', ({ boxes, rests }) => {
    const world = trialWorld(boxes);
    // A fixed seed gives the same eight poses on each run, so a failure can be repeated.
    const random = seeded(3);
    // `sphere` wants somewhere to write the normal, but only the depth it returns matters here.
    const normal = { set: () => {} };
    for (let n = 0; n < 8; n++) {
      const turns = [random(), random(), random()].map((v) => v * 2 * Math.PI);
      const body = limpBody(world, { height: 3, heading: turns[0], tilt: turns[1], roll: turns[2] });
      const { RADIUS, NC, C_A, C_B, C_MAX } = body.def;
      let sunk = 0;
      let fastest = 0;
      run([body], rests, () => {
        const { x } = body;
        for (let i = 0; i < body.def.NP; i++) {
          const depth = world.sphere(x[i * 3], x[i * 3 + 1], x[i * 3 + 2], RADIUS[i], normal);
          // The deepest point of the whole run is kept, since a body that passes through something
          // may look fine at the end.
          sunk = Math.max(sunk, depth);
        }
        fastest = Math.max(fastest, speed(body));
        return body.sleeping;
      });
      expect(sunk).toBeLessThan(0.03);
      expect(fastest).toBeLessThan(20); // it arrives with 7.7 m/s; a foot may whip
      // Sleep is not strictly demanded: a body that is still awake passes when its fastest
      // particle stays under 0.3 m/s.
      expect(body.sleeping || speed(body) < 0.3).toBe(true);
      for (let c = 0; c < NC; c++) {
        // Constraints that are not active hold nothing together, so their length says nothing.
        if (!body.cActive[c]) continue;
        const [a, b] = [C_A[c] * 3, C_B[c] * 3];
        const d = Math.hypot(...[0, 1, 2].map((k) => body.x[a + k] - body.x[b + k]));
        // Only stretching is judged, with 1 cm to spare; a bone that came out too short would
        // pass.
        expect(d).toBeLessThan(C_MAX[c] + 0.01);
      }
    }
  });

  test('on stairs: once it lies, it does not creep down', () => {
    const world = trialWorld(STAIRS);
    const random = seeded(3);
    const crept = Array.from({ length: 8 }, () => {
      const body = limpBody(world, { height: 1.6, heading: random() * 6.28, tilt: random() * 6.28 });
      run([body], 12, () => body.sleeping);
      const lay = height(body);
      run([body], 2, () => {
        // Sleep would hold the body in place and hide any creeping, so it is taken away again
        // throughout these two seconds.
        body.sleeping = false;
        return false;
      });
      // Metres that the centre has sunk, negative if it rose. The mean of all eight is judged: one
      // body that slips 24 mm while the others stay put gives 3 mm, and still passes.
      return lay - height(body);
    });
    // One limb may still slip off an edge
    expect(crept.reduce((sum, way) => sum + way) / crept.length).toBeLessThan(0.004); // m
  });

  test('a heap of ten comes to rest and sleeps', () => {
    const random = seeded(2);
    // Stacked 0.9 m apart, from 0.5 m up to 8.6 m, with small sideways offsets, so that they land
    // on each other one after another.
    const bodies = Array.from({ length: 10 }, (_, n) =>
      limpBody(FLOOR, {
        height: 0.5 + n * 0.9,
        heading: random() * 6,
        tilt: random() * 6,
        x: random() * 0.3,
      }),
    );
    // Ends early only when all ten sleep at the same moment: one that is woken by a neighbour
    // keeps the run going.
    run(bodies, 25, () => bodies.every((body) => body.sleeping));
    expect(bodies.filter((body) => !body.sleeping)).toHaveLength(0);
    for (const body of bodies) expect(height(body)).toBeGreaterThan(0.08); // none has sunk into the floor
  }, 30_000); // ms: 25 s of ten bodies
});

describe('a limp body that lay on the ground', () => {
  /** Launched level by level in all directions of the compass, so that it also hits its own limbs from every side. */
  function* launched(speed: number, climb: number, poses: number) {
    const random = seeded(4);
    for (let n = 0; n < 24; n++) {
      if (n % (24 / poses) === 0) random();
      // Consecutive directions share a pose: with 2 poses, launches 0 to 11 use pose 0 and 12 to
      // 23 use pose 1. With 24, each launch has its own.
      const pose = Math.floor((n * poses) / 24);
      const body = limpBody(FLOOR, { height: 0.5, heading: pose, tilt: pose + 1, roll: pose * 2 });
      run([body], 6, () => body.sleeping);
      // A sleeping body keeps its place, so it has to be awake for the throw.
      body.wake();
      const way = (n / 24) * 2 * Math.PI;
      // A unit vector, whatever the climb, so `speed` is the full speed of the throw. The 24
      // headings lie 15 degrees apart.
      const v = [Math.cos(way) * Math.cos(climb), Math.sin(climb), Math.sin(way) * Math.cos(climb)];
      // Sets the previous position back by one step's way. All particles get the same velocity, so
      // the throw itself adds no spin.
      for (let o = 0; o < body.x.length; o++) body.px[o] = body.x[o] - speed * v[o % 3] * H;
      yield body;
    }
  }
  const flight = (body: Ragdoll) => {
    // The object is its own target: `set` writes into the fields that the caller reads afterwards.
    const v = { x: 0, y: 0, z: 0, set: (x: number, y: number, z: number) => Object.assign(v, { x, y, z }) };
    body.comVel(v);
    return v;
  };

  test('keeps its speed when it is thrown', () => {
    const time = 0.25; // s
    for (const body of launched(12, 0.7, 24)) {
      run([body], time);
      const { x, y, z } = flight(body);
      // Gravity's share is added back before comparing. Of 12 m/s at a climb of 0.7, 7.7 point
      // upwards; after 0.25 s gravity has taken 2.5 of them. At most a tenth of the speed may be
      // lost otherwise.
      expect(Math.hypot(x, y + 9.81 * time, z)).toBeGreaterThan(0.9 * 12);
    }
  });

  test('slides as far in one direction as in another', () => {
    const ways: number[] = [];
    for (const body of launched(10, 0, 2)) {
      const from = body.com({ x: 0, y: 0, z: 0 });
      run([body], 6, () => body.sleeping);
      const to = body.com({ x: 0, y: 0, z: 0 });
      ways.push(Math.hypot(to.x - from.x, to.z - from.z));
    }
    // Both poses are judged together: if the longest slide is 10 m, the shortest must be more than
    // 6 m.
    expect(Math.min(...ways)).toBeGreaterThan(0.6 * Math.max(...ways));
  });
});

test('who gets up with a limp arm takes it along', () => {
  const body = standingBody(FLOOR);
  for (const i of [P.ELB_L, P.WRI_L, P.HAND_L]) {
    body.k[i] = 0;
    body.gc[i] = 0;
  }
  // A copy, since `squat` overwrites T. Each call starts from the upright pose, so depths do not
  // add up.
  const upright = body.T.slice();
  const squat = (depth: number) => {
    for (let i = 0; i < body.def.NP; i++) {
      const knee = i === P.KNEE_L || i === P.KNEE_R;
      if (upright[i * 3 + 1] < 0.2) continue; // feet
      // Knees sink less than the trunk and move forwards instead: at a depth of 0.3 m they go down
      // 0.12 m and forwards 0.37 m.
      body.T[i * 3 + 1] = upright[i * 3 + 1] - (knee ? 0.4 * depth : depth);
      if (knee) body.T[i * 3 + 2] = upright[i * 3 + 2] + Math.sqrt(0.45 * depth);
    }
  };
  squat(0.3);
  run([body], 1.5);
  let dragged = 0;
  run([body], 0.4, (time) => {
    // The targets rise at 1 m/s and are upright after 0.3 s; the last 0.1 s shows what still lags
    // behind.
    squat(Math.max(0, 0.3 - time));
    // Positive when the left shoulder, on the side of the limp arm, hangs below the right one.
    dragged = Math.max(dragged, body.x[3 * P.SHO_R + 1] - body.x[3 * P.SHO_L + 1]);
    return false;
  });
  expect(dragged).toBeLessThan(0.04); // m
});

test('who comes to after a faint can move again', () => {
  const body = limpBody(FLOOR, { height: 0.5, tilt: Math.PI / 2 });
  run([body], 10, () => body.sleeping);
  expect(body.sleeping).toBe(true);
  // The pose it lies in becomes the target, so that only the raised hand asks for movement.
  body.T.set(body.x);
  body.T[3 * P.HAND_L + 1] += 0.4;
  // Nobody calls `wake` here: strength in the muscles has to be enough to end the sleep.
  body.k.fill(0.5);
  run([body], 0.5);
  expect(body.x[3 * P.HAND_L + 1]).toBeGreaterThan(0.1);
});

describe('a landing', () => {
  /** Falls flat without turning: all particles meet the floor at once. */
  const flat = (fall: number) => limpBody(FLOOR, { height: fall, tilt: Math.PI / 2 });

  test('reports the speed of the fall, also when it ends within one step', () => {
    const body = flat(2);
    run([body], 2);
    expect(body.fallImpact).toBeGreaterThan(5);
    // Free fall over 2 m gives 6.3 m/s, so more than 6.5 would be speed that the fall never had.
    expect(body.fallImpact).toBeLessThan(6.5);

    const abrupt = flat(3);
    // After 0.6 s it has fallen about 1.8 of its 3 m, at 5.9 m/s, and is still clear of the floor.
    // The report must therefore come from the lost speed, not from a contact.
    run([abrupt], 0.6);
    abrupt.px.set(abrupt.x); // stopped dead by something
    run([abrupt], 2 * H);
    expect(abrupt.fallImpact).toBeGreaterThan(5);
  });

  test('a short drop, a fall into water and a teleport report nothing', () => {
    // Half a metre gives only 3.1 m/s.
    const short = flat(0.5);
    run([short], 2);
    const world = trialWorld();
    // The swimmer falls 1.5 m to the surface and meets it at 5.4 m/s, a speed that would be
    // reported on the floor.
    world.waterY = () => 2.5;
    const swimmer = limpBody(world, { height: 4, tilt: Math.PI / 2 });
    run([swimmer], 3);
    const teleported = flat(4);
    run([teleported], 0.7);
    // At this point it falls at almost 7 m/s. `reset` ends that as abruptly as the stop in the
    // test above, yet it is no landing.
    teleported.reset(0, 0, 0, 0);
    run([teleported], 0.1);
    for (const { fallImpact } of [short, swimmer, teleported]) expect(fallImpact).toBeCloseTo(0);
  });
});

describe('sleep', () => {
  let body: Ragdoll;
  beforeEach(() => {
    // A new body for each test, already asleep when the test starts, since the tests wake or
    // change it.
    body = limpBody(FLOOR, { tilt: Math.PI / 2 });
    run([body], 6, () => body.sleeping);
  });

  test('comes after half a second of stillness and costs nothing', () => {
    expect(body.sleeping).toBe(true);
    // A copy, because x changes in place. The comparison below is exact: sleep may not move
    // anything even by a rounding error.
    const x = body.x.slice();
    run([body], 1);
    expect(body.x).toEqual(x);
    expect(speed(body)).toBe(0);
  });

  test('ends with a push, a grab or a moving car nearby, not with a parked one', () => {
    const car = FLOOR.movers.add({ half: [1, 0.7, 2] });
    car.pos.set(3, 1, 0);
    car.still = true;
    body.step(H);
    expect(body.sleeping).toBe(true);
    // Same car, same place: only this flag differs between the step that lets the body sleep and
    // the one that wakes it.
    car.still = false;
    body.step(H);
    expect(body.sleeping).toBe(false);
    // The car stays in the shared floor world, so it is switched off for whatever runs there next.
    car.active = false;

    for (const disturb of [
      () => body.impulse(P.CHEST, 0, 5, 0, H),
      () => body.force(P.FEM_L, 0, 5, 0),
      () => body.setGrab(P.HAND_L, 0, 1, 0),
    ]) {
      // The disturbance before has woken the body. No step follows, so each call has to end the
      // sleep by itself.
      body.sleeping = true;
      disturb();
      expect(body.sleeping).toBe(false);
    }
  });

  test('never comes in water', () => {
    const world = trialWorld();
    world.waterY = () => 1.5;
    const floating = limpBody(world, { height: 1, tilt: Math.PI / 2 });
    // Far longer than the half second of stillness that brings sleep on land.
    run([floating], 12);
    expect(floating.sleeping).toBe(false);
    expect(height(floating)).toBeGreaterThan(0.9);
  });
});

describe('muscles', () => {
  test('hold a standing body, give way to a push and bring it back', () => {
    const body = standingBody(FLOOR);
    const chest = () => body.x[P.CHEST * 3];
    run([body], 2);
    expect(body.x[P.HEAD * 3 + 1]).toBeCloseTo(1.635, 2);
    body.impulse(P.CHEST, 90, 0, 0, H);
    let leaned = 0;
    run([body], 2, () => {
      // The lean is recorded on the way, as the chest is back within 5 mm of its place when the
      // run ends.
      leaned = Math.max(leaned, chest());
      return false;
    });
    expect(leaned).toBeGreaterThan(0.03);
    expect(chest()).toBeCloseTo(0, 2);
    expect(speed(body)).toBeLessThan(0.01);
  });

  test("can't lift or turn a body in the air", () => {
    const body = standingBody(FLOOR);
    for (let o = 1; o < body.x.length; o += 3) {
      body.x[o] += 3;
      body.px[o] += 3;
    }
    // Without gravity the centre should stay put, so any drift comes from the muscles.
    S.body.gravityK = 0;
    body._air = 10;
    // Offsets run from 0 to 0.08 m, 0.04 m on average. Muscles that could pull the whole body
    // along would carry it well past the limit of 1 cm.
    for (let i = 0; i < body.def.NP; i++) body.T[i * 3 + 2] += (i % 5) * 0.02; // a pose that pulls forward
    const before = body.com({ x: 0, y: 0, z: 0 });
    run([body], 0.5);
    const after = body.com({ x: 0, y: 0, z: 0 });
    expect(Math.hypot(after.x - before.x, after.y - before.y, after.z - before.z)).toBeLessThan(0.01);
  });

  test.each([0, 0.1])('legs of strength %d do not hold back a trunk that is thrown up', (legs) => {
    const body = limpBody(FLOOR, { height: 1 });
    body._air = 20;
    body.k.fill(0.1);
    // Relies on each right-hand particle directly following its left-hand one.
    for (const i of [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L]) body.k[i] = body.k[i + 1] = legs;
    body.T.set(body.x);
    const trunk = [P.PELVIS, P.HIP_L, P.HIP_R, P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R];
    // Only the trunk starts with 5 m/s upwards; the limbs are at rest and have to be pulled along.
    for (const i of trunk) body.px[i * 3 + 1] -= 5 * H;
    const start = height(body);
    let rise = 0;
    run([body], 0.6, () => {
      rise = Math.max(rise, height(body) - start);
      return false;
    });
    // A rise of 0.35 m takes about 2.6 m/s of the whole body, roughly half of what the trunk was
    // given.
    expect(rise).toBeGreaterThan(0.35);
  });
});

describe('forces on single particles', () => {
  test('a pull beyond 700 m/s2 is capped in its own direction', () => {
    const body = limpBody(FLOOR, { height: 5 });
    S.body.gravityK = 0;
    const { CHEST } = P;
    const x = body.x[CHEST * 3];
    // Far beyond the cap for any particle of a body; from rest, the capped 700 m/s2 moves it by
    // 700 * H * H in one step.
    body.force(CHEST, 1e6, 0, 0);
    body.step(H);
    // Before the bones share it out
    expect(body.xs[CHEST * 3] - x).toBeCloseTo(700 * H * H, 4);
  });

  test('the grabbed particle goes to the hand and takes the body along', () => {
    const body = limpBody(FLOOR, { tilt: Math.PI / 2 });
    run([body], 1);
    run([body], 3, () => {
      body.setGrab(P.CHEST, 0, 2, 0);
      return false;
    });
    expect(body.x[P.CHEST * 3 + 1]).toBeGreaterThan(1.8);
    expect(height(body)).toBeGreaterThan(1);
    // Being grabbed must leave the particle with the inverse mass of its own weight.
    expect(body.invM[P.CHEST]).toBeCloseTo(1 / body.def.MASS[P.CHEST]);
  });

  test('of several holds only the first two sound ones pull, for one step', () => {
    const body = limpBody(FLOOR, { height: 5 });
    const hold = (i: number) => ({ i, t: [0, 9, 0], v: [0, 0, 0], f: 2000, share: 1 });
    // The order matters: the first two take the places, and the right wrist comes third.
    body.hold.push(hold(P.HUM_L), hold(P.WRI_L), hold(P.WRI_R));
    body.step(H);
    // xs is read before the bones share anything out, so the pull on one wrist cannot show in the
    // other. A particle that nobody holds just falls, and its rise is negative.
    const rise = (i: number) => body.xs[i * 3 + 1] - body._safe[i * 3 + 1];
    expect(rise(P.WRI_L)).toBeGreaterThan(0);
    expect(rise(P.WRI_R)).toBeLessThan(0);
    expect(body.hold).toHaveLength(0);
    expect([...body._holdMap].every((slot) => slot === -1)).toBe(true);
  });
});

test('a step that ends in nonsense leaves the body where it was, at rest', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const body = limpBody(FLOOR, { height: 1 });
  body.step(H);
  const x = body.x.slice();
  // Twice, since the second bad step has to be counted as well, but not warned about again.
  for (let n = 0; n < 2; n++) {
    body.ext[0] = Number.NaN;
    body.step(H);
    expect(body.x).toEqual(x);
    // px equal to x means no speed: the body does not carry on with the motion it had before.
    expect(body.px).toEqual(x);
  }
  expect(body.nanCount).toBe(2);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});
