/*
 * Tests how a passenger rides and leaves a motorbike: leaning and holding on, stepping off,
 * swimming away, fainting, and being thrown in a crash. Most tests seat somebody with pillion,
 * then run the game with live while near keeps the camera at the bike. Speeds are often set by
 * hand in the step callback, so that the outcome doesn't hang on how fast the engine pulls.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import type { Human } from '../../body/human/human';
import { addMind, live } from '../../body/mind/trial';
import { POSES } from '../../body/motion/poses';
import { P } from '../../body/skeleton/particles';
import { press } from '../trial';
import type { Moto } from './moto';
import { bike } from './trial';

afterEach(() => vi.restoreAllMocks());

/** On the rear seat. */
function pillion(m: Moto): Human {
  const { h } = addMind(m.game, { x: 20 });
  h.sitInCar(m, m.seats[1]);
  return h;
}

const near = (m: Moto) => m.game.camera.position.copy(m.pos);

/** How far the neck is from over the pelvis, in the bike's frame. */
function bent(m: Moto, { rag }: Human): Vector3 {
  // Particles are in world space, three numbers each; m.inv brings them into the bike's frame.
  // After normalizing, x is the sine of the sideways lean, so 0.15 is about 0.15 rad.
  const at = (i: number) => new Vector3().fromArray(rag.x, 3 * i).applyMatrix4(m.inv);
  return at(P.NECK).sub(at(P.PELVIS)).normalize();
}

/**
 * Centre, then size: 1 m thick around z = 16, so its near face is at 15.5.
 */
const WALL = [0, 1.5, 16, 20, 3, 1] as const;

test('a passenger leans with the bike, and holds the rider or else the rails', () => {
  const m = bike([], false);
  const h = pillion(m);
  live(m.game, 0.5, () => near(m));
  expect(h.loco.sitPose).toBe(POSES.sitMotoR);
  m.driver = m.game.player;
  m.game.player.vehicle = m;
  let most = 0;
  live(m.game, 4, (t) => {
    near(m);
    // Reaches 10 m/s after 2 s, just as the bars go over to full lock.
    m.speed = Math.min(10, 5 * t);
    press(m, { throttle: 1, steer: t < 2 ? 0 : 1 });
    most = Math.max(most, Math.abs(bent(m, h).x));
  });
  expect(h.loco.sitPose).toBe(POSES.sitMoto);
  expect(m.roll).toBeGreaterThan(0.7);
  expect(most).toBeLessThan(0.15);
  expect([h.ride?.car, h.state]).toEqual([m, 'sitchair']);
});

test('who wants off waits until the bike stands, then does so beside it', () => {
  const m = bike();
  const h = pillion(m);
  m.speed = 12;
  live(m.game, 0.2, () => near(m));
  h.setState('flee');
  // The wish is kept on the rider's record while the bike moves, so the state stays as it was.
  expect([h.ride?.car, h.state]).toEqual([m, 'sitchair']);
  press(m, { brake: true });
  // At 9 m/s2 the brake needs about 1.3 s from 12 m/s, which leaves time to get off.
  live(m.game, 2, () => near(m));
  expect([h.ride, h.loco.mode]).toEqual([null, 'stand']);
  expect(h.pelvis.distanceTo(m.pos)).toBeLessThan(9);
  expect(h.pelvis.y).toBeGreaterThan(0.6);
});

test('in deep water a passenger swims off, and the bike leaves them alone', () => {
  const m = bike();
  const h = pillion(m);
  live(m.game, 0.2, () => near(m));
  // The empty setter lets the simulation go on writing the value without an error or an effect.
  Object.defineProperty(h, 'inWater', { get: () => true, set() {} });
  live(m.game, 0.05, () => near(m));
  expect([h.ride, h.rag.noCar]).toEqual([null, m]);
});

test.each([
  { who: 'a passenger', faints: false, ends: ['calm', 'stand'], high: 1 },
  { who: 'an unconscious one', faints: true, ends: ['unconscious', 'hold'], high: 0.1 },
])('a bike that is put home leaves $who behind, unhurt', ({ faints, ends, high }) => {
  const m = bike([], false);
  const h = pillion(m);
  if (faints) Object.defineProperty(h.phys, 'conscious', { get: () => 0.1, set() {} });
  live(m.game, 0.5, () => near(m));
  m.home.z += 10;
  m.respawn(false, true);
  live(m.game, 1, () => near(m));
  // Who sat awake is stood up and calm; who was unconscious is laid down, hence the pelvis at 0.1
  // m instead of 1 m.
  expect([h.ride, h.state, h.loco.mode]).toEqual([null, ...ends]);
  expect(h.pelvis.y).toBeCloseTo(high, 1);
  expect(h.phys.pain).toBeLessThan(0.05);
});

test('who faints slides off in a curve', () => {
  const m = bike();
  const h = pillion(m);
  h.phys.conscious = 0;
  h.setState('unconscious');
  press(m, { throttle: 1, steer: 1 });
  // The lean passes 0.45 rad, where a limp rider slides off at a rate of 3 per second. After 3 s
  // of that, the chance to be still seated is about e^-9.
  live(m.game, 4, () => {
    near(m);
    m.speed = 10;
  });
  expect(h.ride).toBeNull();
  expect(m.down).toBe(false);
});

test.each([
  { v: 4, falls: false },
  { v: 10, falls: true },
])('into a wall at $v m/s: the bike falls and throws everybody: $falls', ({ v, falls }) => {
  const m = bike([WALL]);
  const { game } = m;
  const h = pillion(m);
  live(game, 0.2, () => near(m));
  m.placeAt({ x: 0, y: 0, z: 12 }, 0);
  const thud = vi.spyOn(game.audio, 'thud');
  let thrown: number[] = [];
  live(game, 1, () => {
    near(m);
    // The speed is held up to shortly before the wall, then left to the collision.
    if (!m.down && m.pos.z < 14.2) m.speed = v;
    // Taken in the first step after the fall, before gravity and the ground have changed it much.
    if (m.down && thrown.length === 0) thrown = game.player.velocity.toArray();
  });
  expect(thud).toHaveBeenCalled();
  expect([m.down, h.ride === null, game.player.vehicle === null]).toEqual([falls, falls, falls]);
  if (!falls) return;
  expect(h.state).toBe('fallen');
  expect(thrown).toEqual([expect.closeTo(0), expect.closeTo(3.5, 1), expect.closeTo(8.5, 1)]);
  expect(game.player.onGround).toBe(false);
  expect(game.player.lookTo).not.toBeNull();
  expect(m.mover.half.y).toBeLessThan(0.3);
});

test('thrown at 16 m/s somebody slides far, loses skin and breaks something, and the bike slides on beside', () => {
  const m = bike();
  const h = pillion(m);
  live(m.game, 0.2, () => near(m));
  m.placeAt({ x: 0, y: 0, z: -30 }, 0, 16);
  live(m.game, 0.1, () => near(m));
  m._crashDown(9);
  expect(m.thrown).toHaveLength(1);
  const side = m.downSide;
  live(m.game, 0.3, () => near(m));
  // Scraping takes 6.5 m/s2, about 2 m/s in 0.3 s, so some 14 m/s should be left of 16.
  expect(m.speed).toBeGreaterThan(12.5); // nobody kicked it as they left
  live(m.game, 4, () => near(m));
  expect(h.pelvis.z).toBeGreaterThan(-24);
  expect(h.wounds.length).toBeGreaterThan(3);
  expect(new Set(h.dmgLog.map(({ zone }) => zone))).toEqual(new Set(['ground'])); // nor did it kick them
  expect(m.roll).toBeCloseTo(1.36 * side, 1);
  pillion(m); // who gets on stands it up
  // 0.17 rad is the lean on its stand, set at once without a step in between.
  expect([m.down, m.roll]).toEqual([false, 0.17]);
});
