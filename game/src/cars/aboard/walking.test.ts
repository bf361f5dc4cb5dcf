/*
 * Walks a trial player into and out of cars and checks where the eye is, who is let in, and what
 * rays hit. `before` sets up the scene, and `frame` plays one drawn frame: the player first, then
 * the substeps that are due, then the car's drawing. `eyeIn` reads the camera in the frame of the
 * body as drawn, so any shaking between player and car shows up as a distance. Time that is left
 * over stays in `owed` from frame to frame, and from one test to the next.
 */
import { Matrix4, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { H } from '../../body/ragdoll/trial';
import { TrialPlayer } from '../../player/trial';
import type { Car } from '../car';
import { begin } from '../driving/rollover-start';
import type { CarKind } from '../specs/spec';
import { addCar, press, roadHub } from '../trial';
import { carryEye } from './eye';

/** The player stands before the driver's front door, or that of the bus, and looks at it. */
function before(kind: CarKind, angle: number) {
  const game = roadHub([]);
  const car = addCar(game, kind);
  car.npcDrive = true;
  const [door] = car.doorSt;
  for (const st of car.doorSt) Object.assign(st, { a: angle, latched: false });
  const { sg, gap } = door.d;
  // 0.7 m out from the car's side, in the middle of the door's gap; `sg` is the side, and turns
  // the player towards the car as well.
  const at = { x: sg * (car.spec.wid / 2 + 0.7), y: 0, z: (gap[0] + gap[1]) / 2 };
  const player = new TrialPlayer(game.world, at, (sg * Math.PI) / 2);
  Object.assign(game, { player, camera: player.camera });
  return { game, car, player };
}

const FRAME = 1 / 75; // s: no whole number of substeps, so that cars are drawn between two of them
let owed = 0;

function frame(car: Car, player: TrialPlayer): Vector3 {
  const { game } = car;
  player.play(FRAME, 1 / FRAME);
  // Leaves at most one substep owed, so the share `owed / H` handed to `car.update` never exceeds
  // 1.
  for (owed += FRAME; owed > H; owed -= H) game.onSubstep?.(H);
  game.simTime += FRAME;
  car.update(FRAME, owed / H);
  return eyeIn(car, player);
}

/** A frame in which the world stands still. */
function halted(car: Car, player: TrialPlayer): Vector3 {
  // No time passes and `owed` stays as it was, but the car is drawn at share 1 instead of between
  // two substeps. The eye must not show that jump.
  player.syncCamera(0);
  car.update(0, 1);
  return eyeIn(car, player);
}

/** In the car's frame, as it is drawn. */
function eyeIn(car: Car, player: TrialPlayer): Vector3 {
  carryEye(car.game);
  // Nothing renders here, so the matrices have to be brought up to date by hand before
  // `matrixWorld` is read.
  car.group.updateMatrixWorld(true);
  return player.camera.position.clone().applyMatrix4(new Matrix4().copy(car.body.matrixWorld).invert());
}

test.each([
  { kind: 'sedan' as const, height: 0.39 + 0.82 },
  { kind: 'bus' as const, height: 0.44 + 1.6 },
])('the eye stays where it is in a driving $kind', ({ kind, height }) => {
  const { car, player } = before(kind, 1.1);
  // 55 frames are about 0.7 s of walking, enough to get in through the open door.
  player.hold('KeyW');
  for (let n = 0; n < 55; n++) frame(car, player);
  player.hold();
  // The doors are shut only once the player is inside; the second that follows lets the eye
  // settle.
  for (const st of car.doorSt) Object.assign(st, { a: 0, latched: true });
  for (let n = 0; n < 75; n++) frame(car, player);
  expect(car.cabinP).toBe(true);
  let eye = frame(car, player);
  expect(eye.y).toBeCloseTo(height, 1);
  for (let n = 0; n < 300; n++) {
    press(car, n < 200 ? { throttle: 1, steer: Math.sin(n / 30) } : { brake: true });
    const now = frame(car, player);
    // 4 mm from one frame to the next, through 200 frames of weaving and 100 of braking.
    expect(now.distanceTo(eye)).toBeLessThan(0.004);
    eye = now;
  }
  // The world halts while the bus drives, then the player flies out of it
  press(car, { throttle: 1 });
  for (let n = 0; n < 60; n++) eye = frame(car, player);
  for (let n = 0; n < 3; n++) expect(halted(car, player).distanceTo(eye)).toBeLessThan(0.004);
  player.position.y += 4;
  const { z } = player.position;
  car.game.onSubstep?.(H);
  // Exactly the same z: once the player is 4 m up, a substep of the driving bus must not carry
  // them at all.
  expect(player.position.z).toBe(z);
});

test.each([
  { angle: 0.7, speed: 1, enters: false },
  { angle: 0.71, speed: 1, enters: true },
  { angle: 0.71, speed: 0, enters: false }, // or a door that swings against somebody would lift them into the car
])('a door $angle rad open lets in who comes at $speed m/s: $enters', ({ angle, speed, enters }) => {
  const { car, player } = before('sedan', angle);
  player.position.x = 1.2;
  player.velocity.x = -speed;
  expect(car.cabinPlayer(player, 0.3)).toBe(enters);
});

test.each(['sedan', 'bus'] as const)('who walks out of a %s steps down onto the road beside it', (kind) => {
  const { car, player } = before(kind, 1.1);
  player.hold('KeyW');
  for (let n = 0; n < 55; n++) frame(car, player);
  expect(car.cabinP).toBe(true);
  player.hold('KeyS');
  // Stops as soon as the player is clear of the side, and after 4 s at the latest, so that a
  // player who gets stuck fails the test instead of hanging it.
  for (let n = 0; n < 300 && player.position.x < car.spec.wid / 2 + 0.8; n++) frame(car, player);
  expect(car.cabinP).toBe(false);
});

test('a bus that lies on its side catches nobody who walks past its underside', () => {
  const { car, player } = before('bus', 1.1);
  const { Q, C } = begin(car);
  // A quarter turn that points the underside towards +x, where the player is put at each distance
  // below.
  Q.setFromAxisAngle(new Vector3(0, 0, 1), Math.PI / 2);
  C.y = car.spec.wid / 2;
  for (let n = 0; n < 30; n++) frame(car, player);
  for (const away of [0.5, 1, 2, 3, 5]) {
    player.position.x = car.pos.x + away;
    expect(car.cabinPlayer(player, 0.3)).toBe(false);
  }
});

test('rays meet the seats, but not the one that they start in', () => {
  const { car } = before('sedan', 0);
  const normal = new Vector3();
  const ahead = new Vector3(0, 0, 1);
  const [x, y] = [0.37, 0.7];
  // From z = -2 the ray meets a seat's back at -1.12, after 0.88 m, and the normal points back at
  // it.
  expect(car.raySolids(new Vector3(x, y, -2), ahead, 9, normal)).toBeCloseTo(2 - 1.12, 2);
  expect(normal.z).toBeCloseTo(-1);
  // This one starts within a seat, which is passed over: the next hit is at z = 0.64, 0.89 m on.
  expect(car.raySolids(new Vector3(x, y, -0.25), ahead, 9, normal)).toBeCloseTo(0.25 + 0.64, 2);
  // At 3 m up the ray passes over everything, and -1 stands for no hit.
  expect(car.raySolids(new Vector3(x, 3, -2), ahead, 9, normal)).toBe(-1);
});
