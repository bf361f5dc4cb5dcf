import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import type { Seat } from '../../world/course';
import { H, limpBody, run, trialWorld } from '../ragdoll/trial';
import { B } from '../skeleton/bones';
import { P, RADIUS } from '../skeleton/particles';
import { Locomotion, type Sides } from './locomotion';
import { POSES } from './poses';
import { FRAME } from './trial';

const floor = trialWorld();
const SOUND: Sides<number> = [1, 1];

afterEach(() => vi.restoreAllMocks());

/** A person who fell, tipped over forwards or to the left by these angles, and lies still. */
function fallen(tilt: number, roll = 0) {
  const body = limpBody(floor, { height: 0.05, tilt, roll });
  run([body], 2);
  body.updateFrames();
  const loco = new Locomotion();
  const [x, , z] = body.x;
  loco.place(x, 0, z, Math.atan2(body.x[3 * P.HEAD] - x, body.x[3 * P.HEAD + 2] - z));
  return { body, loco };
}

const onBack = () => fallen(-Math.PI / 2);
const onFace = () => fallen(Math.PI / 2);

const stages = ({ seqName, seqN }: Locomotion) => seqName.slice(1, seqN).join(' ');
const duration = ({ seqTime, seqN }: Locomotion) => seqTime[seqN - 1];

/** Plays the sequence with muscles that pull the body after its targets. */
function play({ body, loco }: ReturnType<typeof fallen>): void {
  body.wake();
  body.T.set(body.x);
  for (let rest = 0.5; rest > 0; rest -= loco.seqDone ? FRAME : 0) {
    const before = body.T.slice();
    loco.update(FRAME, floor);
    body.T.set(loco.out.subarray(0, 72));
    for (let i = 0; i < 24; i++) {
      body.k[i] = 0.8;
      body.gc[i] = 0.9;
      for (let o = 3 * i; o < 3 * i + 3; o++) body.TV[o] = (body.T[o] - before[o]) / FRAME;
    }
    for (let n = 0; n < 2; n++) body.step(H);
  }
}

describe('getting up', () => {
  test.each([
    {
      from: 'the back',
      body: onBack,
      keys: 'roll roll roll pushUp allFours kneel halfKneel stand',
      time: 4.12,
    },
    { from: 'the face', body: onFace, keys: 'pushUp allFours kneel halfKneel stand', time: 3.1 },
  ])('from $from: a body on its feet after $time s', ({ body, keys, time }) => {
    const person = body();
    const { loco } = person;
    loco.startGetup(person.body.x, person.body.frames, B.CHEST, SOUND, SOUND, 1, 0);
    expect(stages(loco)).toBe(keys);
    expect(duration(loco)).toBeCloseTo(time);
    play(person);
    const { x } = person.body;
    expect(x[3 * P.HEAD + 1]).toBeGreaterThan(1.55);
    for (const i of [P.TOE_L, P.HEEL_L, P.TOE_R, P.HEEL_R]) expect(x[3 * i + 1]).toBeLessThan(0.08);
  });

  test('the stronger leg leads, and who lies on a side rolls off it', () => {
    const { body, loco } = onFace();
    const frames = body.frames.slice();
    frames[16 * B.CHEST + 9] = 0; // the chest looks sideways
    frames[16 * B.CHEST + 1] = -1; // the left side is down
    loco.startGetup(body.x, frames, B.CHEST, [1, 0.6], SOUND, 1, 0);
    expect(stages(loco)).toMatch(/^roll roll pushUp/);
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
    const end = loco.seqPose[loco.seqN - 1];
    const gone = new Vector3(end[0] - root.x, 0, end[2] - root.z);
    expect(Math.atan2(gone.x, gone.z)).toBeCloseTo(heading + 1, 1);

    vi.spyOn(Math, 'random').mockReturnValue(0.1); // unlucky
    loco.startGetup(body.x, body.frames, B.CHEST, SOUND, SOUND, 1, 0.5, 0, null, 1);
    expect(stages(loco)).toBe('pushUp allFours halfKneel slip halfKneel stand');
    expect(loco.seqLaunch).toBe(0);
  });

  test('a hit hurries who is getting up: no pause for breath, and a lunge in fear', () => {
    const { body, loco } = onFace();
    loco.rushGetup(0.5);
    expect(loco.mode).toBe('stand');
    loco.startGetup(body.x, body.frames, B.CHEST, SOUND, SOUND, 1, 2);
    for (let n = 0; n < 45; n++) loco.update(FRAME, floor);
    const left = duration(loco) - loco.seqT;
    loco.rushGetup(0.5);
    expect(stages(loco)).toBe('pushUp allFours kneel halfKneel stand');
    expect(duration(loco) - loco.seqT).toBeCloseTo((left - 2) / 2);
    expect(loco.seqStage).toBe('allFours');

    loco.rushGetup(0.5, 1, loco.heading - 3);
    expect(loco.seqLaunch).toBeCloseTo(3.2);
    expect(loco.seqHeading).toBeCloseTo(loco.heading - 1.75);
    expect(stages(loco)).toBe('pushUp allFours kneel halfKneel stand');
  });
});

test('a burning body rolls over the ground, sideways', () => {
  const { body, loco } = onBack();
  const start = loco.root.clone();
  loco.startFireRoll(body.x, body.frames, B.CHEST);
  expect(duration(loco)).toBeCloseTo(1.87);
  const way = loco.root.clone().sub(start);
  expect(way.length()).toBeCloseTo(1.1);
  expect(way.dot(loco._f)).toBeCloseTo(0);
});

describe('seats', () => {
  const chair: Seat = { x: 1, y: 0.9, z: 2, fx: 1, fz: 0, by: null }; // on a step 0.45 m high

  test.each([
    { seat: {}, pose: POSES.sitChair, rootY: 0.45 },
    { seat: { low: 1 }, pose: POSES.sitCar, rootY: 0.79 },
    { seat: { low: 2 }, pose: POSES.sitCarB, rootY: 0.79 },
    { seat: { low: 3 }, pose: POSES.sitMoto, rootY: 0.4 },
    { seat: { low: 3, rail: true }, pose: POSES.sitMotoR, rootY: 0.4 },
    { seat: { low: 3, ride: true, rail: true }, pose: POSES.rideMoto, rootY: 0.4 },
  ])('a person is put on $seat', ({ seat, pose, rootY }) => {
    const loco = new Locomotion();
    loco.snapSitChair({ ...chair, ...seat }, 0.45);
    expect(loco.sitPose).toBe(pose);
    expect(loco.root.y).toBeCloseTo(rootY);
    expect(loco.out[3 * P.KNEE_L]).toBeGreaterThan(loco.out[3 * P.HIP_L] + 0.2); // faces +X
  });

  test('standing up ends on the floor before the seat, or where its exit is', () => {
    const loco = new Locomotion();
    loco.snapSitChair(chair, 0.2);
    loco.startStandFromChair(loco.out, 1, 0, chair);
    expect(loco.root.x).toBeCloseTo(1.32);
    expect(loco.root.y).toBeCloseTo(0.2);
    expect(duration(loco)).toBeCloseTo(1.25);

    loco.snapSitChair(chair, 0.2);
    loco.startStandFromChair(loco.out, 1, 1, { ...chair, ex: 0, ez: -0.8 });
    expect(loco.root.z).toBeCloseTo(1.2);
    expect(loco.seqLaunch).toBeCloseTo(1.2);
  });
});

test('sliding down a wall, the back keeps to it; cuffed hands stay behind the back', () => {
  const loco = new Locomotion();
  loco.place(0, 0, 0.4, 0);
  loco.update(FRAME, floor);
  loco.startSlump(loco.out, new Vector3(0, 1, 0), new Vector3(0, 0, 1), 1);
  loco.armMode[0] = 'cuffed';
  while (!loco.seqDone) {
    loco.update(FRAME, floor);
    const gap = Math.min(...[P.SPINE, P.SHO_L, P.PELVIS].map((i) => loco.out[3 * i + 2] - RADIUS[i]));
    if (loco.seqT > 0.9) expect(Math.abs(gap)).toBeLessThan(0.03);
    expect(loco.out[3 * P.WRI_L + 2]).toBeLessThan(loco.out[3 * P.PELVIS + 2]);
  }
});
