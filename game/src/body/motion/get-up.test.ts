/*
 * Checks how a body gets up, sits down, slides down a wall and falls, on two levels. The direct
 * tests build a Locomotion, start a sequence from a settled limp body or a seat, and read its
 * keys, times and poses without playing a whole person. The others put people into a test hub,
 * drive them through states, and measure the ragdoll while it plays. There the sequence only
 * reports that it is done, and the callback given to addPerson moves the person on from getup to
 * calm. The world and the seats declared at the top are shared between tests, so a test that could
 * change them works on copies.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { wrapPi } from '../../core/maths';
import { S } from '../../core/settings';
import type { Seat } from '../../world/course';
import type { Human } from '../human/human';
import { addPerson, play, testHub } from '../human/test-hub';
import { limpBody, run, type TrialBox, trialWorld } from '../ragdoll/trial';
import { B } from '../skeleton/bones';
import { P, RADIUS } from '../skeleton/particles';
import { Locomotion, type Sides } from './locomotion';
import { POSES } from './poses';
import { FRAME } from './trial';

/**
 * It is built without boxes, so nothing but the ground can hold or stop a body here.
 */
const floor = trialWorld();
const SOUND: Sides<number> = [1, 1];

// One test pins Math.random, and without this the fixed value would leak into the tests that
// follow it.
afterEach(() => vi.restoreAllMocks());

/** A person who fell, tipped over forwards or to the left by these angles, and lies still. */
function fallen(tilt: number, roll = 0) {
  // The body is dropped from just above the ground and simulated until it settles. Its bone frames
  // are brought up to date after that, because startGetup reads them together with the positions.
  const body = limpBody(floor, { height: 0.05, tilt, roll });
  run([body], 2);
  body.updateFrames();
  const loco = new Locomotion();
  // The heading runs from the first particle to the head, as atan2(x, z): a head towards +z gives
  // 0, one towards +x gives a quarter turn.
  const [x, , z] = body.x;
  loco.place(x, 0, z, Math.atan2(body.x[3 * P.HEAD] - x, body.x[3 * P.HEAD + 2] - z));
  return { body, loco };
}

const onBack = () => fallen(-Math.PI / 2);
const onFace = () => fallen(Math.PI / 2);

/** Without repetitions. */
const stages = ({ seqName, seqN }: Locomotion) =>
  seqName
    .slice(1, seqN)
    .filter((name, n, all) => name === 'roll' || name !== all[n - 1])
    .join(' ');
/**
 * The time of the last key in use. seqN bounds the sequence, so it must be read from there and not
 * from the end of the array.
 */
const duration = ({ seqTime, seqN }: Locomotion) => seqTime[seqN - 1];

const seat: Seat = { x: 0, y: 0.45, z: -0.36, fx: 0, fz: 1, by: null };
/**
 * Each box is its centre followed by its full size. The first one reaches from 0 to 0.225 + 0.45 /
 * 2 = 0.45 m, which is the height of the seat above; the second is the backrest.
 */
const chair: TrialBox[] = [
  [0, 0.225, -0.41, 0.5, 0.45, 0.46],
  [0, 0.7, -0.62, 0.5, 0.5, 0.06],
];
/**
 * Its front face is at z = -0.5 + 0.2 / 2 = -0.4, the point that slideDown hands to startSlump.
 * Move one and the other must follow.
 */
const wall: TrialBox[] = [[0, 1.2, -0.5, 3, 2.4, 0.2]];

function lie(h: Human, tilt: number, roll = 0): void {
  const body = limpBody(h.world, { height: 0.1, tilt, roll });
  run([body], 2);
  // All three arrays get the same settled positions, so that they agree with each other, and the
  // frames are rebuilt from them before the state changes.
  for (const x of [h.rag.x, h.rag.px, h.rag.x0]) x.set(body.x);
  h.rag.updateFrames();
  h.setState('fallen');
}

function slideDown(h: Human): void {
  h.loco.startSlump(h.rag.x, new Vector3(0, 0, -0.4), new Vector3(0, 0, 1), 1);
  // The state is written directly instead of through setState, so that the slump just begun, with
  // this wall's point and normal, is the one that plays.
  h.state = 'sitwall';
}

function takeSeat(h: Human): void {
  h.loco.startSitChair(h.rag.x, seat, 0, 1);
  h.state = 'sitchair';
}

const getUp = (h: Human) => h.setState('getup');
/**
 * Returns a new vector on each call, which is why callers may change the result in place with sub,
 * lerp or setY.
 */
const joint = (x: ArrayLike<number>, i: number) => new Vector3(x[3 * i], x[3 * i + 1], x[3 * i + 2]);

/** rad, below 0 when it bends the wrong way. */
function kneeBend({ rag: { x } }: Human, side: number): number {
  // The angle between thigh and shin is 0 for a straight leg, and the cross product against the
  // right-to-left hip axis gives its sign. Facing +z, left is +x: a thigh along -y and a shin
  // along -z give a cross product along +x, so a heel drawn back counts as positive. A perfectly
  // straight leg returns 0, which a check for more than 0 rejects.
  const knee = joint(x, P.KNEE_L + side);
  const thigh = knee.clone().sub(joint(x, P.HIP_L + side));
  const shin = joint(x, P.ANK_L + side).sub(knee);
  const left = joint(x, P.HIP_L).sub(joint(x, P.HIP_R));
  return thigh.angleTo(shin) * Math.sign(thigh.clone().cross(shin).dot(left));
}

const DANGER = 0.8; // rad, left of where the body faces

// In each row `begin` sets the starting situation, `act` starts the movement under test, and
// `head` is the height in metres that the head must have passed at the end.
test.each([
  { what: 'up from the back', begin: (h: Human) => lie(h, -Math.PI / 2), act: getUp, head: 1.6 },
  { what: 'up from the belly', begin: (h: Human) => lie(h, Math.PI / 2), act: getUp, head: 1.6 },
  { what: 'up from the left side', begin: (h: Human) => lie(h, 0, Math.PI / 2), act: getUp, head: 1.6 },
  { what: 'up from the right side', begin: (h: Human) => lie(h, 0, -Math.PI / 2), act: getUp, head: 1.6 },
  { what: 'up from a wall', boxes: wall, begin: slideDown, act: getUp, head: 1.6 },
  { what: 'up from a chair', boxes: chair, begin: (h: Human) => h.sitAt(seat), act: getUp, head: 1.6 },
  { what: 'up from both knees', begin: (h: Human) => h.setState('cuffkneel'), act: getUp, head: 1.6 },
  { what: 'down a wall', boxes: wall, begin: () => {}, act: slideDown, head: 0.75 },
  { what: 'down onto a chair', boxes: chair, begin: () => {}, act: takeSeat, head: 1.2 },
  {
    what: 'down onto both knees',
    begin: () => {},
    act: (h: Human) => h.setState('cuffkneel'),
    head: 1.15,
  },
])('$what: no knee bends backwards, and the face ends toward the danger', (o) => {
  const game = testHub(o.boxes);
  // The point to look at is set anew from the current heading, since the body may turn while it
  // moves. `h` is touched only in the getup state, so the callback may name it before addPerson
  // has returned.
  const h = addPerson(game, {}, ({ loco, pelvis, state }) => {
    loco.lookActive = true;
    loco.look.set(pelvis.x + 5 * Math.sin(loco.heading + DANGER), 1.5, pelvis.z);
    loco.look.z += 5 * Math.cos(loco.heading + DANGER);
    if (state === 'getup' && loco.seqDone) h.setState('calm');
  });
  o.begin(h);
  play(game, 3);
  o.act(h);
  play(game, 6, () => {
    for (const side of [0, 1]) expect(kneeBend(h, side)).toBeGreaterThan(0);
  });
  const { x } = h.rag;
  expect(x[3 * P.HEAD + 1]).toBeGreaterThan(o.head);
  const face = joint(x, P.FACE).sub(joint(x, P.HEAD));
  // Heading and danger are taken off the direction of the face, which leaves only the error.
  // wrapPi keeps a heading near half a turn from showing up as an error of a whole turn.
  expect(Math.abs(wrapPi(Math.atan2(face.x, face.z) - h.loco.heading - DANGER))).toBeLessThan(0.25);
});

test.each([
  { who: 'drop where they stand', speed: 0 },
  { who: 'trip walking', speed: 1.35 },
  { who: 'trip running', speed: 3.5 },
])('of 24 who $who no knee snaps over, and hardly one bends backwards', ({ speed }) => {
  const game = testHub();
  // Six to a row and 12 m apart, so that nobody falls on a neighbour. The index serves as heading
  // in radians, and `want` points the same way, so everyone goes straight ahead in a different
  // direction.
  const people = Array.from({ length: 24 }, (_, n) =>
    addPerson(game, { x: 12 * (n % 6), z: 12 * Math.floor(n / 6), heading: n }, ({ want }) =>
      want.set(speed * Math.sin(n), 0, speed * Math.cos(n)),
    ),
  );
  play(game, 1.2);
  for (const h of people) h.setState('fallen');
  // Copies are needed: the ragdoll's own array changes as it plays, and comparing it with itself
  // would always give no movement.
  const before = people.map(({ rag }) => rag.x.slice());
  const backwards = new Map<string, number>(); // frames
  play(game, 3, () => {
    for (const [n, h] of people.entries()) {
      for (const side of [0, 1]) {
        const moved = (i: number) => joint(h.rag.x, i + side).sub(joint(before[n], i + side));
        // The mean movement of hip and ankle is what the knee would do if the leg were merely
        // carried along. If all three move 0.2 m the difference is 0; only a knee that jumps
        // across the line of its leg exceeds the limit.
        const leg = moved(P.HIP_L).add(moved(P.ANK_L)).multiplyScalar(0.5);
        expect(moved(P.KNEE_L).distanceTo(leg)).toBeLessThan(0.1); // m in a frame
        const knee = `${n} ${side}`;
        if (kneeBend(h, side) < -0.2) backwards.set(knee, (backwards.get(knee) ?? 0) + 1);
      }
      before[n].set(h.rag.x);
    }
  });
  // Of the 48 knees at most two may stay bent backwards by more than 0.2 rad for over six frames.
  // Shorter lapses are not counted.
  expect([...backwards.values()].filter((frames) => frames > 6).length).toBeLessThan(3);
});

test('who lay on the arms brings them round the trunk, not through it', () => {
  const h = addPerson(testHub());
  play(h.game, 1);
  h.setState('fallen');
  h.rag.impulse(P.CHEST, 0, 0, -60, 1 / 120);
  play(h.game, 3);
  h.setState('getup');
  play(h.game, 1.2, () => {
    const { x } = h.rag;
    const trunk = joint(x, P.SPINE);
    for (const side of [0, 1]) {
      const forearm = joint(x, P.ELB_L + side).lerp(joint(x, P.WRI_L + side), 0.5);
      expect(forearm.distanceTo(trunk)).toBeGreaterThan(0.1);
    }
  });
  // By now any roll must be over, so the distances above were taken through the whole turn and not
  // just its beginning.
  expect(h.loco.seqStage).not.toBe('roll');
});

describe('getting up', () => {
  // Repeated rolls stay in the list while other repeated names are merged. From the back, three
  // rolls precede the same keys as from the face, and the whole takes 1.02 s longer.
  test.each([
    {
      from: 'the back',
      body: onBack,
      keys: 'roll roll roll pushUp allFours kneel halfKneel stand',
      time: 4.12,
    },
    { from: 'the face', body: onFace, keys: 'pushUp allFours kneel halfKneel stand', time: 3.1 },
  ])('from $from it takes $time s', ({ body: fall, keys, time }) => {
    const { body, loco } = fall();
    loco.startGetup(body.x, body.frames, B.CHEST, SOUND, SOUND, 1, 0);
    expect(stages(loco)).toBe(keys);
    expect(duration(loco)).toBeCloseTo(time);
  });

  test('the stronger leg leads, and who lies on a side rolls off it', () => {
    const { body, loco } = onFace();
    // The frames are copied before two entries of the chest's 16 are overwritten, so the settled
    // body keeps its own.
    const frames = body.frames.slice();
    frames[16 * B.CHEST + 9] = 0; // the chest looks sideways
    frames[16 * B.CHEST + 1] = -1; // the left side is down
    loco.startGetup(body.x, frames, B.CHEST, [1, 0.6], SOUND, 1, 0);
    expect(stages(loco)).toMatch(/^roll roll pushUp/);
    // Key 0 is the pose at the start, so key 1 is the first roll. The right hip is above the left
    // there, as the left side was down.
    expect(loco.seqPose[1][3 * P.HIP_R + 1]).toBeGreaterThan(loco.seqPose[1][3 * P.HIP_L + 1]);
    const half = loco.seqPose[loco.seqName.indexOf('halfKneel')];
    expect(half[3 * P.KNEE_L + 1]).toBeGreaterThan(0.4); // its foot stands ahead
  });

  test('in fear it is a scramble that ends in a run away from the threat', () => {
    vi.spyOn(Math, 'random').mockReturnValue(0.5);
    const { body, loco } = onFace();
    const { heading } = loco;
    const root = loco.root.clone();
    loco.startGetup(body.x, body.frames, B.CHEST, SOUND, SOUND, 1, 0.5, 1, heading + 1);
    expect(stages(loco)).toBe('pushUp allFours halfKneel stand');
    expect(duration(loco)).toBeLessThan(1.4);
    expect(loco.seqHeading).toBeCloseTo(heading + 1);
    expect(loco.seqLaunch).toBeCloseTo(3.2);
    expect(loco.root).toEqual(root);
    // The heading is recovered from the hips of the last pose. Facing +z, left is (1, 0, 0) and
    // atan2(0, 1) is 0; facing +x, left is (0, 0, -1) and atan2(1, 0) is a quarter turn.
    const end = loco.seqPose[loco.seqN - 1];
    const left = joint(end, P.HIP_L).sub(joint(end, P.HIP_R));
    expect(Math.atan2(-left.z, left.x)).toBeCloseTo(heading + 1);

    vi.spyOn(Math, 'random').mockReturnValue(0.1); // unlucky
    loco.startGetup(body.x, body.frames, B.CHEST, SOUND, SOUND, 1, 0.5, 0, null, 1);
    expect(stages(loco)).toBe('pushUp allFours halfKneel slip halfKneel stand');
    expect(loco.seqLaunch).toBe(0);
  });

  test('a hit hurries who is getting up: no pause for breath, and a lunge in fear', () => {
    const { body, loco } = onFace();
    // Nobody is getting up yet, so the call must leave the standing mode alone.
    loco.rushGetup(0.5);
    expect(loco.mode).toBe('stand');
    loco.startGetup(body.x, body.frames, B.CHEST, SOUND, SOUND, 1, 2);
    for (let n = 0; n < 45; n++) loco.update(FRAME, floor);
    const left = duration(loco) - loco.seqT;
    loco.rushGetup(0.5);
    expect(stages(loco)).toBe('pushUp allFours kneel halfKneel stand');
    // The pause of 2 s passed to startGetup is dropped and the rest runs in half the time: with
    // 4.4 s left, (4.4 - 2) / 2 = 1.2 s remain.
    expect(duration(loco) - loco.seqT).toBeCloseTo((left - 2) / 2);
    expect(loco.seqStage).toBe('allFours');

    loco.rushGetup(0.5, 1, loco.heading - 3);
    expect(loco.seqLaunch).toBeCloseTo(3.2);
    // A turn of 3 rad was asked for, but the sequence takes over only 1.75 rad of it, to the same
    // side.
    expect(loco.seqHeading).toBeCloseTo(loco.heading - 1.75);
    expect(stages(loco)).toBe('pushUp allFours kneel halfKneel stand');
  });
});

test('hands, knees and feet that carry the body stay where they are', () => {
  const { body, loco } = onFace();
  loco.startGetup(body.x, body.frames, B.CHEST, SOUND, SOUND, 1, 0);
  // Heights are flattened because a joint may rise or sink over its place; only sliding over the
  // ground counts. lastIndexOf picks the final key of a stage that has several.
  const key = (name: string, i: number) => joint(loco.seqPose[loco.seqName.lastIndexOf(name)], i).setY(0);
  const moves = (i: number, from: string, to: string) => key(from, i).distanceTo(key(to, i));
  expect(moves(P.WRI_L, 'pushUp', 'allFours')).toBeLessThan(0.03);
  expect(moves(P.KNEE_L, 'allFours', 'halfKneel')).toBeLessThan(0.05);
  expect(moves(P.ANK_R, 'halfKneel', 'stand')).toBeLessThan(0.03);

  const freed = new Locomotion(); // from handcuffs
  freed.sitPose = POSES.kneel;
  freed.startGetupFromSit(POSES.kneel, SOUND, 1);
  const [knees, , half] = freed.seqPose.map((pose) => joint(pose, P.KNEE_L));
  expect(half.distanceTo(knees)).toBeLessThan(0.01);
});

test('a burning body rolls over the ground, sideways', () => {
  const { body, loco } = onBack();
  const start = loco.root.clone();
  loco.startFireRoll(body.x, body.frames, B.CHEST);
  expect(duration(loco)).toBeCloseTo(1.87);
  const way = loco.root.clone().sub(start);
  expect(way.length()).toBeCloseTo(1.1);
  // The way has no part along the facing direction, so the roll is purely sideways.
  expect(way.dot(loco._f)).toBeCloseTo(0);
});

describe('seats', () => {
  const onStep: Seat = { x: 1, y: 0.9, z: 2, fx: 1, fz: 0, by: null }; // 0.45 m high

  test.each([
    { seat: {}, pose: POSES.sitChair, rootY: 0.45 },
    { seat: { low: 1 }, pose: POSES.sitCar, rootY: 0.79 },
    { seat: { low: 2 }, pose: POSES.sitCarB, rootY: 0.79 },
    { seat: { low: 3 }, pose: POSES.sitMoto, rootY: 0.4 },
    { seat: { low: 3, rail: true }, pose: POSES.sitMotoR, rootY: 0.4 },
    { seat: { low: 3, ride: true, rail: true }, pose: POSES.rideMoto, rootY: 0.4 },
  ])('a person is put on $seat', ({ seat, pose, rootY }) => {
    const loco = new Locomotion();
    loco.snapSitChair({ ...onStep, ...seat }, 0.45);
    expect(loco.sitPose).toBe(pose);
    expect(loco.root.y).toBeCloseTo(rootY);
    expect(loco.out[3 * P.KNEE_L]).toBeGreaterThan(loco.out[3 * P.HIP_L] + 0.2); // faces +X
  });

  test('standing up ends on the floor before the seat, or where its exit is', () => {
    const loco = new Locomotion();
    loco.snapSitChair(onStep, 0.2);
    loco.startStandFromChair(loco.out, 1, 0, onStep);
    // The two calls differ in the exit: without one the body ends 0.425 m ahead of the seat, along
    // its +x facing. With one, the offset is added along the world axes, 2 - 0.8 = 1.2 in z.
    expect(loco.root.x).toBeCloseTo(1.425); // over the feet
    expect(loco.root.y).toBeCloseTo(0.2);
    expect(duration(loco)).toBeCloseTo(1.25);

    loco.snapSitChair(onStep, 0.2);
    loco.startStandFromChair(loco.out, 1, 1, { ...onStep, ex: 0, ez: -0.8 });
    expect(loco.root.z).toBeCloseTo(1.2);
    expect(loco.seqLaunch).toBeCloseTo(1.2);
  });

  // Both boxes end at z = -0.7 + 0.8 = 0.1, while the exit lies at -0.02 + 0.45 = 0.43, clear of
  // the edge.
  const bed: TrialBox[] = [
    [0, 0.16, -0.7, 1.7, 0.32, 1.6],
    [0, 0.41, -0.7, 1.7, 0.2, 1.6],
  ];
  // Four posts, 0.34 m apart in z and 2x apart in x. Half the height as centre stands them on the
  // ground, so 0.71 m just meets the underside of the desk top at 0.73 - 0.02.
  const legs = (z: number, x: number, height: number): TrialBox[] =>
    [-1, 1].flatMap((s) =>
      [-1, 1].map((t) => [s * x, height / 2, z + 0.17 * t, 0.03, height, 0.03] as const),
    );
  const desk: TrialBox[] = [
    [0, 0.73, 0.09, 0.6, 0.04, 0.45],
    [0, 0.43, -0.36, 0.4, 0.03, 0.38],
    ...legs(0.09, 0.27, 0.71),
    ...legs(-0.36, 0.16, 0.41),
  ];
  const aside: Seat = { ...seat, ex: 0.55, ez: 0 };

  test.each([
    {
      from: 'a bed, whose frame lies under its edge',
      boxes: bed,
      seat: { ...seat, y: 0.52, z: -0.02, ex: 0, ez: 0.45 },
    },
    { from: 'a chair on which a blow left him limp', boxes: chair, seat, limp: true },
    { from: 'a desk, past its legs', boxes: desk, seat: aside },
    { from: 'a desk, past its legs, by small steps', boxes: desk, seat: aside, small: true },
  ])('up from $from: onto the floor and both feet', ({ boxes, seat, limp = false, small = false }) => {
    // The setting is global. It is put back in onTestFinished so that a failing expectation cannot
    // leave it switched on for later tests.
    S.body.ragdollV2 = small;
    onTestFinished(() => {
      S.body.ragdollV2 = false;
    });
    const game = testHub(boxes);
    game.world.seats.push({ ...seat });
    const h = addPerson(game, {}, ({ loco, state }) => {
      if (state === 'getup' && loco.seqDone) h.setState('calm');
    });
    h.sitAt(game.world.seats[0]);
    if (limp) h.setState('fallen');
    play(game, 1.5);
    h.setState('getup');
    play(game, 2, () => expect(h.pelvis.y).toBeLessThan(1.12));
    expect(h.state).toBe('calm');
    expect(h.pelvis.y).toBeGreaterThan(0.95);
    for (const i of [P.ANK_L, P.ANK_R]) {
      expect(joint(h.rag.x, i).distanceTo(joint(h.rag.T, i))).toBeLessThan(0.1);
    }
  });

  test("who is knocked out right after rising lies among the desk's legs, not in them", () => {
    const game = testHub(desk);
    const h = addPerson(game, {}, ({ loco, state }) => {
      if (state === 'getup' && loco.seqDone) h.setState('calm');
    });
    h.sitAt(aside);
    h.setState('getup');
    play(game, 2, () => {
      // The short wait lets the person stand in calm for a moment first. Once unconscious the
      // condition no longer holds, so the knock-out happens once.
      if (h.state === 'calm' && h.stateT > 0.1) h.setState('unconscious');
    });
    expect([h.state, h.rag.squeezes]).toEqual(['unconscious', false]);
  });
});

test('who is put on a seat or on their feet is not drawn back to where they were', () => {
  const loco = new Locomotion();
  const far = loco.out.map(() => 9);
  // The blend starts from a pose with every coordinate at 9. Were it still running after the snap,
  // the first frame would put the pelvis many metres away instead of within 1 m of the origin.
  loco.blendFrom(far, 0.4);
  loco.snapSitChair(seat, 0);
  loco.update(FRAME, floor);
  expect(joint(loco.out, P.PELVIS).length()).toBeLessThan(1);
  loco.blendFrom(far, 0.4);
  loco.mode = 'stand';
  loco.place(0, 0, 0, 0);
  loco.update(FRAME, floor);
  expect(joint(loco.out, P.PELVIS).length()).toBeLessThan(1.1);
});

test('sliding down a wall, the back keeps to it; cuffed hands stay behind the back', () => {
  const loco = new Locomotion();
  loco.place(0, 0, 0.4, 0);
  loco.update(FRAME, floor);
  loco.startSlump(loco.out, new Vector3(0, 1, 0), new Vector3(0, 0, 1), 1);
  loco.armMode[0] = 'cuffed';
  while (!loco.seqDone) {
    loco.update(FRAME, floor);
    // A joint's z less its radius is the distance of its surface from the wall plane at z = 0, and
    // the smallest of the three is the contact. At z = 0.14 with a radius of 0.12 it is 0.02 m.
    // The absolute value limits sinking in as well as standing off. The world has no wall box, so
    // the sequence alone has to keep the back there.
    const gap = Math.min(...[P.SPINE, P.SHO_L, P.PELVIS].map((i) => loco.out[3 * i + 2] - RADIUS[i]));
    if (loco.seqT > 0.9) expect(Math.abs(gap)).toBeLessThan(0.03);
    expect(loco.out[3 * P.WRI_L + 2]).toBeLessThan(loco.out[3 * P.PELVIS + 2]);
  }
});
