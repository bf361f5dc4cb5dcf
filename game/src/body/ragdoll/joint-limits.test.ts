/*
 * Checks the joint corrections `hinges`, `cones`, `headTwist` and `limbTwist` in two ways. The
 * first part bends one body into thousands of random poses and compares each fast correction with
 * a slow twin in plain vectors. The twin moves a copy of the pose and runs first, because the fast
 * one changes `body.x` in place. The second part puts single joints into known poses and checks
 * step sizes, end angles, momentum and the cases in which a joint yields or is cut. All tests
 * share the variable `body`, which is made anew before each of them.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { add, cross, dot, normalize, scale, sub, type Vec3 } from '../shape/vectors';
import { CONES, HINGES, TWISTS } from '../skeleton/limits';
import { P } from '../skeleton/particles';
import { D2R } from './constants';
import { clampCirc } from './geometry';
import { cones, hinges } from './joint-limits';
import type { Ragdoll } from './ragdoll';
import { bendAtRandom, seeded, turn } from './random-pose';
import { H, limpBody, trialWorld } from './trial';
import { headTwist, limbTwist } from './twist-limits';

const world = trialWorld();
let body: Ragdoll;
// The corrections are called here without a whole simulation step around them, so the step length
// they may rely on is set by hand.
beforeEach(() => {
  body = limpBody(world);
  body._h = H;
});

// ---- the limits in plain vectors, slow and without shortcuts

type Pose = Float32Array;

const at = (x: Pose, i: number): Vec3 => [x[i * 3], x[i * 3 + 1], x[i * 3 + 2]];
/**
 * The pair is read as tip, then base: `[P.ANK_L, P.HIP_L]` gives the line from hip to ankle.
 * Swapping them flips the sign of every angle built on it.
 */
const from = (x: Pose, [a, b]: readonly [number, number]): Vec3 => sub(at(x, a), at(x, b));
const length = (v: Vec3) => Math.hypot(...v);
/**
 * Holds only for a `unit` of length 1; otherwise a part along it remains.
 */
const across = (v: Vec3, unit: Vec3) => sub(v, scale(unit, dot(v, unit)));
const clamp = (v: number, lo: number, hi: number) => Math.min(hi, Math.max(lo, v));
const move = (x: Pose, i: number, d: Vec3) => x.set(add(at(x, i), d), i * 3);

type Pairs = { fx: readonly [number, number]; fy: readonly [number, number] };
/**
 * `fx` fixes X exactly, while `fy` only says to which side Y lies, since its part along X is taken
 * off. That keeps the three axes at right angles, so `told` can undo `seen`.
 */
const axes = (x: Pose, { fx, fy }: Pairs): [Vec3, Vec3, Vec3] => {
  const X = normalize(from(x, fx));
  const Y = normalize(across(from(x, fy), X));
  return [X, Y, cross(X, Y)];
};
const seen = (F: [Vec3, Vec3, Vec3], v: Vec3): Vec3 => [dot(v, F[0]), dot(v, F[1]), dot(v, F[2])];
const told = (F: [Vec3, Vec3, Vec3], v: Vec3) =>
  add(add(scale(F[0], v[0]), scale(F[1], v[1])), scale(F[2], v[2]));
/**
 * Rodrigues' rotation of `v` about the unit axis `k` by `a` radians.
 */
const turned = (v: Vec3, k: Vec3, a: number) =>
  add(add(scale(v, Math.cos(a)), scale(cross(k, v), Math.sin(a))), scale(k, (1 - Math.cos(a)) * dot(k, v)));

/**
 * Keeps joint `b` at least 6 mm to the side of the line from `a` to `c` on which it may bend. With
 * a clear front, a bend of 0 misses 6 mm and gains 0.8 of it, 4.8 mm; a bend of 4 mm gains 1.6 mm.
 */
function plainHinges(x: Pose, { frames, invM }: Ragdoll): void {
  for (const { a, b, c, sign, rx, ry, rbone } of HINGES) {
    const limb = from(x, [c, a]);
    const reach = from(x, [b, a]);
    const t = dot(reach, limb) / dot(limb, limb);
    const offset = sub(reach, scale(limb, t));
    // Hinges that lack `rx` or `ry` take their front from numbers 8 to 10 of the 16 that `frames`
    // holds per bone.
    const o = (rbone ?? 0) * 16 + 8;
    const front: Vec3 =
      rx && ry ? cross(from(x, rx), from(x, ry)) : [frames[o], frames[o + 1], frames[o + 2]];
    const side = across(front, normalize(limb));
    // Sine of the angle between front and limb. Near 0 the side to bend to is undefined, so the
    // correction is left out below 0.25 and grows to full strength at 0.5, where the angle is 30
    // degrees.
    const clarity = length(side) / length(front);
    if (length(side) < 1e-4 || clarity < 0.25) continue;
    const r = normalize(side);
    const bend = dot(offset, r) * sign;
    if (bend >= 0.006) continue;
    // The offset is measured from the endless line, but the shares of the two ends must stay
    // between 0 and 1, or one end would be pushed the wrong way.
    const tt = clamp(t, 0, 1);
    const weight = Math.min(1, (clarity - 0.25) / 0.25);
    // What a push of 1 on `b`, with its counter-push on `a` and `c`, changes in the offset. The
    // shares of `a` and `c` add up to 1, so no momentum is gained.
    const w = invM[b] + (1 - tt) ** 2 * invM[a] + tt ** 2 * invM[c];
    const lambda = (Math.min(0.006, 0.006 - bend) * sign * 0.8 * weight) / w;
    move(x, b, scale(r, lambda * invM[b]));
    move(x, a, scale(r, -lambda * invM[a] * (1 - tt)));
    move(x, c, scale(r, -lambda * invM[c] * tt));
  }
}

/**
 * Reads the limb's direction as pitch and roll from its rest, brings both into range, and turns
 * the result back into a direction to push towards.
 */
function plainCones(x: Pose, { coneP, invM, prep }: Ragdoll): void {
  CONES.forEach((cone, i) => {
    const { j, c, side } = cone;
    const { pitch0, roll0, par } = prep.coneRest[i];
    const F = axes(x, cone);
    const d = from(x, [c, j]);
    const l = seen(F, normalize(d));
    const pitch = Math.atan2(l[2], -l[1]) - pitch0;
    const roll = Math.asin(clamp(l[0] * side, -1, 1)) - roll0;
    // Pitch loses its meaning as the limb nears the X axis, where a tiny move swings it far. Its
    // limit is in full force up to a squared share of 0.7 along X, at half force at 0.79 and gone
    // from 0.88.
    const fade = clamp((0.88 - l[0] ** 2) / 0.18, 0, 1);
    const [lo, hi] = cone.pitch.map((a) => a * D2R);
    let toPitch = pitch;
    if (fade > 0 && (pitch < lo || pitch > hi)) {
      // The last pitch in range tells through which end the limb left, and it has to return by
      // that one. NaN means none is known, and then `clampCirc` picks the end.
      const last = coneP[i];
      const nearer = Math.abs(last - lo) < Math.abs(last - hi) ? lo : hi;
      const end = Number.isNaN(last) ? clampCirc(pitch, lo, hi) : nearer;
      // While the limit fades, a way back of 0.7 rad or more is left out, so that an unreliable
      // pitch can't throw the limb across.
      if (fade === 1 || Math.abs(end - pitch) < 0.7) toPitch = pitch + fade * (end - pitch);
    }
    const toRoll = clamp(roll, cone.roll[0] * D2R, cone.roll[1] * D2R);
    if (toPitch === pitch && toRoll === roll) return;
    const [p, r] = [toPitch + pitch0, toRoll + roll0];
    const n = told(F, [side * Math.sin(r), -Math.cos(r) * Math.cos(p), Math.cos(r) * Math.sin(p)]);
    const miss = sub(scale(n, length(d)), d);
    // Divided by both inverse masses, so `c` and `j` together close 0.9 of the miss, with the miss
    // counted as 10 mm at most: 9 mm per call.
    const push = scale(miss, (0.9 * Math.min(1, 0.01 / length(miss))) / (invM[c] + invM[j]));
    move(x, c, scale(push, invM[c]));
    move(x, j, scale(push, -invM[j]));
    // Pushing `c` and `j` apart sideways would also spin the body. Each particle in `par` takes up
    // the part of that torque at right angles to its arm, against `j`; what lies along the arm is
    // left for the next one.
    let torque = cross(d, push);
    for (const q of par) {
      const arm = from(x, [q, j]);
      const give = scale(cross(arm, torque), 1 / dot(arm, arm));
      move(x, q, scale(give, invM[q]));
      move(x, j, scale(give, -invM[j]));
      torque = add(torque, cross(arm, give));
    }
  });
}

function plainHead(x: Pose, { invM }: Ragdoll): void {
  const [, , front] = axes(x, { fx: [P.SHO_L, P.SHO_R], fy: [P.NECK, P.SPINE] });
  const a = normalize(from(x, [P.HEAD, P.NECK]));
  const side = across(front, a);
  if (length(side) < 0.3) return;
  const r = normalize(side);
  const s = cross(a, r);
  const face = from(x, [P.FACE, P.HEAD]);
  const p = across(face, a);
  const angle = Math.atan2(dot(p, s), dot(p, r));
  if (length(p) < 1e-4 || Math.abs(angle) <= 75 * D2R) return;
  const to = Math.sign(angle) * 75 * D2R;
  const rim = add(scale(r, Math.cos(to) * length(p)), scale(s, Math.sin(to) * length(p)));
  // Only the part of the face's line across the neck's axis is turned to the rim at 75 degrees;
  // the part along the axis stays as it is.
  const miss = sub(add(scale(a, dot(face, a)), rim), face);
  const k = 0.85 / (invM[P.FACE] + invM[P.HEAD]);
  move(x, P.FACE, scale(miss, k * invM[P.FACE]));
  move(x, P.HEAD, scale(miss, -k * invM[P.HEAD]));
}

function plainLegs(x: Pose, { prep }: Ragdoll): void {
  TWISTS.forEach((twist, i) => {
    const F = axes(x, twist);
    const a = normalize(from(x, [twist.b, twist.a]));
    const [A, fwd] = [prep.twistRest[i].axis, prep.twistRest[i].fwd].map(([u, v, w]): Vec3 => [u, v, w]);
    const C = seen(F, a);
    const c = dot(A, C);
    // Near -1 the shin or thigh points against its rest axis. There the shortest turn has no
    // definite plane and the division by `1 + c` below blows up.
    if (c < -0.85) return;
    const v = cross(A, C);
    // `fwd` carried along by the shortest turn from the rest axis to the present one, so that
    // swinging the limb alone doesn't count as twist.
    const carried = add(add(scale(fwd, c), cross(v, fwd)), scale(v, dot(v, fwd) / (1 + c)));
    const side = across(told(F, carried), a);
    const foot = across(from(x, [twist.f1, twist.f0]), a);
    if (length(side) < 0.2 || length(foot) < 1e-4) return;
    const r = normalize(side);
    const angle = Math.atan2(dot(foot, cross(a, r)), dot(foot, r));
    const excess = angle - clamp(angle, -twist.lim * D2R, twist.lim * D2R);
    const fade = c > -0.5 ? 1 : (c + 0.85) / 0.35;
    // Takes back 0.6 of the excess, but at most 0.02 rad per call, and fades out between a `c` of
    // -0.5 and -0.85.
    const back = clamp(-excess * 0.6 * fade, -0.02, 0.02);
    if (excess === 0) return;
    const hip = at(x, twist.a);
    for (const m of twist.move) x.set(add(hip, turned(sub(at(x, m), hip), a, back)), m * 3);
  });
}

describe('against the same limits without shortcuts', () => {
  test.each([
    { what: 'hinges', fast: () => hinges(body, false, false), plain: plainHinges },
    { what: 'cones', fast: () => cones(body, false, false), plain: plainCones },
    { what: 'head', fast: () => headTwist(body), plain: plainHead },
    { what: 'legs', fast: () => limbTwist(body, false, false), plain: plainLegs },
  ])('$what: sound poses keep every bit, others are corrected alike', ({ fast, plain }) => {
    body.k.fill(1); // limp knees go by their feet
    const random = seeded(5);
    const seenCases = { sound: 0, corrected: 0 };
    for (let n = 0; n < 4000; n++) {
      // Every other pose is bent only slightly, so that sound poses turn up as well as badly bent
      // ones.
      bendAtRandom(body, random, n % 2 ? 0.7 : Math.PI);
      // Some limbs were in range before, near one end or the other.
      body.coneP.forEach((_, i) => {
        body.coneP[i] =
          random() < 0.3 ? Number.NaN : (random() < 0.5 ? CONES[i].pitch[0] : CONES[i].pitch[1]) * D2R;
      });
      const before = body.x.slice();
      const wanted = body.x.slice();
      plain(wanted, body);
      fast();
      const off = body.x.reduce((most, v, o) => Math.max(most, Math.abs(v - wanted[o])), 0);
      // The arrays are sure to differ here, so this fails and shows both poses.
      if (off > 2e-6) expect(Array.from(body.x)).toEqual(Array.from(wanted));
      // Where the plain version left every number alone, the fast one must do so too, without the
      // tolerance granted above.
      if (wanted.every((v, o) => v === before[o])) {
        seenCases.sound++;
        if (off > 0) expect.fail(`pose ${n} was sound and moved by ${off} m`);
      } else {
        seenCases.corrected++;
      }
    }
    // Guards against a comparison that passes because hardly any pose was sound, or hardly any
    // needed correcting.
    expect(Math.min(seenCases.sound, seenCases.corrected)).toBeGreaterThan(150);
  });
});

// ---- single joints

/** Momentum that a correction from `before` to now gave the body, kg m. */
function gained(before: Pose): number {
  // Sums mass times displacement. Attached particles are skipped, as they carry no weight of their
  // own in the solver.
  let sum: Vec3 = [0, 0, 0];
  for (let i = 0; i < body.def.NP; i++) {
    if (!body.attached[i]) sum = add(sum, scale(sub(at(body.x, i), at(before, i)), body.def.MASS[i]));
  }
  return length(sum);
}

/** Puts the left knee `bend` m in front of the line from hip to ankle. */
function bendKnee(bend: number): void {
  const { x } = body;
  const limb = normalize(from(x, [P.ANK_L, P.HIP_L]));
  const front = normalize(across(cross(from(x, [P.HIP_L, P.HIP_R]), from(x, [P.PELVIS, P.HIP_L])), limb));
  const middle = scale(add(at(x, P.HIP_L), at(x, P.ANK_L)), 0.5);
  x.set(add(middle, scale(front, bend)), P.KNEE_L * 3);
}

function kneeBend(): number {
  const { x } = body;
  const limb = normalize(from(x, [P.ANK_L, P.HIP_L]));
  const offset = across(from(x, [P.KNEE_L, P.HIP_L]), limb);
  return Math.sign(offset[2]) * length(offset);
}

// An overstretched knee gains no more than a straight one: from -0.02 it misses 26 mm, but the
// correction counts 6 mm at most.
test.each([
  { what: 'a straight knee', bend: 0, gain: 0.0048 },
  { what: 'an overstretched knee', bend: -0.02, gain: 0.0048 },
  { what: 'a knee that is nearly bent enough', bend: 0.004, gain: 0.0016 },
  { what: 'a bent knee', bend: 0.0061, gain: 0 },
])('$what moves $gain m to the front, and the body gains no momentum', ({ bend, gain }) => {
  bendKnee(bend);
  const before = body.x.slice();
  const was = kneeBend();
  hinges(body, true, false);
  expect(kneeBend() - was).toBeCloseTo(gain, 4);
  expect(gained(before)).toBeLessThan(1e-6);
});

test('a straight knee yields to what presses it for a quarter second, until it bends, hangs free or is overstretched', () => {
  // Puts the pose back after each call, as if something pressed the knee straight again. Only what
  // the body remembers between calls can then end the pushing.
  const step = () => {
    const before = body.x.slice();
    hinges(body, true, true);
    const pushed = body.x.some((v, o) => v !== before[o]);
    body.x.set(before);
    return pushed;
  };
  const pressUntilYield = () => {
    bendKnee(0);
    body._prevC[P.KNEE_L] = 2;
    let steps = 1;
    while (step() && steps < 99) steps++;
    return steps;
  };
  // The count includes the call that no longer pushes, so 30 calls pushed. The cap of 99 merely
  // ends the loop if the knee never yields.
  expect(pressUntilYield()).toBe(31);
  hinges(body, false, true);
  expect(kneeBend()).toBeCloseTo(0, 5); // nor in the other iterations
  bendKnee(-0.031);
  expect(step()).toBe(true);
  pressUntilYield();
  body._prevC[P.KNEE_L] = 0;
  expect(step()).toBe(true);
  hinges(body, true, false);
  expect(kneeBend()).toBeGreaterThan(0.004); // a body that isn't passive never yields
});

test.each([
  { foot: 40, knee: 40 },
  { foot: 180, knee: 0 },
])('small steps: with the toes turned by $foot degrees the knee bends toward $knee', ({ foot, knee }) => {
  bendKnee(0);
  const limb = normalize(from(body.x, [P.ANK_L, P.HIP_L]));
  const front = normalize(
    across(cross(from(body.x, [P.HIP_L, P.HIP_R]), from(body.x, [P.PELVIS, P.HIP_L])), limb),
  );
  const toes = normalize(across(from(body.x, [P.TOE_L, P.HEEL_L]), limb));
  const already = Math.atan2(dot(cross(front, toes), limb), dot(front, toes));
  // The toes' present angle is taken off first, so they end at exactly `foot` degrees from the
  // front, whatever the rest pose is.
  for (const p of [P.HEEL_L, P.TOE_L]) turn(body.x, p, P.ANK_L, ...limb, foot * D2R - already);
  const before = body.x.slice();
  body._v2 = true;
  hinges(body, true, false);
  const way = normalize(sub(at(body.x, P.KNEE_L), at(before, P.KNEE_L)));
  expect(Math.atan2(dot(cross(front, way), limb), dot(front, way)) / D2R).toBeCloseTo(knee, 0);
});

/** Swings the left leg about the hip, forwards positive, degrees. */
function swingLeg(angle: number): void {
  for (const p of [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L]) turn(body.x, p, P.HIP_L, -1, 0, 0, angle * D2R);
}

test('a leg beyond its range comes back by 9 mm at a time, and the body gains no momentum', () => {
  // Run once in the rest pose, so that the pitch in range is known before the leg leaves it.
  cones(body, true, false);
  swingLeg(150);
  const before = body.x.slice();
  cones(body, true, false);
  const { KNEE_L, HIP_L } = P;
  const share = body.invM[KNEE_L] / (body.invM[KNEE_L] + body.invM[HIP_L]);
  expect(length(sub(at(body.x, KNEE_L), at(before, KNEE_L)))).toBeCloseTo(0.009 * share, 6);
  expect(gained(before)).toBeLessThan(1e-6);
});

test.each([
  { what: 'forwards', last: 100, out: 133, end: 125 },
  { what: 'backwards', last: -10, out: -117, end: -22 },
])(
  'a leg that left its range $what returns that way, though the other end is nearer',
  ({ last, out, end }) => {
    swingLeg(last);
    cones(body, true, false);
    // The swings add up: 100 + 133 is 233 degrees, and -10 - 117 is -127, which is the same place.
    // Only the remembered pitch can send the leg to 125 in one case and to -22 in the other.
    swingLeg(out); // straight up behind: 108 degrees past the one end, 105 past the other
    for (let n = 0; n < 400; n++) {
      body._distance();
      cones(body, true, false);
    }
    const [, down, front] = seen(axes(body.x, CONES[0]), from(body.x, [P.KNEE_L, P.HIP_L]));
    const pitch = (Math.atan2(front, -down) - body.prep.coneRest[0].pitch0) / D2R;
    expect(pitch).toBeCloseTo(end, 0);
  },
);

test('the stump of a cut thigh keeps its range', () => {
  body.sever(4);
  expect(body.coneC[0]).toBe(P.FEM_L);
  turn(body.x, P.FEM_L, P.HIP_L, -1, 0, 0, 150 * D2R);
  const before = body.x.slice();
  cones(body, true, false);
  expect(body.x[P.FEM_L * 3 + 1]).not.toBe(before[P.FEM_L * 3 + 1]);
  // The knee no longer belongs to the stump, so the correction must not touch it.
  expect(at(body.x, P.KNEE_L)).toEqual(at(before, P.KNEE_L));
});

test('a head turned too far comes back, mostly by the face; after the neck is cut it turns freely', () => {
  const axis = normalize(from(body.x, [P.HEAD, P.NECK]));
  turn(body.x, P.FACE, P.HEAD, ...axis, 90 * D2R);
  const before = body.x.slice();
  const moved = (p: number) => length(sub(at(body.x, p), at(before, p)));
  headTwist(body);
  // The miss is shared by inverse mass, and the face moves ten times as far as the head.
  expect(moved(P.FACE) / (moved(P.FACE) + moved(P.HEAD))).toBeCloseTo(10 / 11, 2);
  for (let n = 0; n < 20; n++) headTwist(body);
  const a = normalize(from(body.x, [P.HEAD, P.NECK]));
  const front = normalize(across([0, 0, 1], a));
  const face = normalize(across(from(body.x, [P.FACE, P.HEAD]), a));
  expect(Math.acos(dot(front, face)) / D2R).toBeCloseTo(75, 0);

  // Back to the head turned by 90 degrees, where an intact neck was corrected; staying put now
  // shows that the limit is off.
  body.x.set(before);
  body.sever(8);
  headTwist(body);
  expect(moved(P.FACE)).toBe(0);
});

describe('a twisted leg', () => {
  const twistLeg = (degrees: number) => {
    // Without the reset, the turns of repeated calls would add up.
    body.reset(0, 0, 0, 0);
    const axis = normalize(from(body.x, [P.ANK_L, P.HIP_L]));
    for (const p of [P.KNEE_L, P.HEEL_L, P.TOE_L]) turn(body.x, p, P.HIP_L, ...axis, degrees * D2R);
  };
  // Returns the angle as found before this call's correction, so the effect of one call shows only
  // in the next: 70 first, then about 68.85 degrees.
  const twist = () => {
    limbTwist(body, true, false);
    return body.twistAng[0] / D2R;
  };

  test.each([70, -70])('turned by %d degrees comes back by 0.02 rad at a time to 60', (angle) => {
    twistLeg(angle);
    body.k.fill(1);
    expect(twist()).toBeCloseTo(angle, 3);
    expect(Math.abs(twist())).toBeCloseTo(70 - 0.02 / D2R, 3);
    for (let n = 0; n < 40; n++) twist();
    expect(Math.abs(twist())).toBeCloseTo(60, 1);
  });

  test('yields when it is limp and something holds it, and turns freely below a break', () => {
    body.k.fill(1);
    body.k[P.KNEE_L] = body.k[P.ANK_L] = 0;
    let steps = 0;
    // Twisting the leg back to 65 degrees before each call plays the part of something that holds
    // it. `twYO` leaves 0 in the call that yields, which ends the loop uncounted.
    do twistLeg(65);
    while (twist() && body.twYO[0] === 0 && ++steps < 99);
    expect(steps).toBe(36); // the 37th is past 0.3 s
    const held = body.x.slice();
    twist();
    expect(body.x).toEqual(held);
    // At 61 degrees, still past the limit of 60 but less twisted than before, the yielding ends.
    twistLeg(61);
    twist();
    expect(body.twYO[0]).toBe(0);

    body.fracture(4, 0.5);
    twistLeg(90);
    const broken = body.x.slice();
    twist();
    expect(body.x).toEqual(broken);
  });
});
