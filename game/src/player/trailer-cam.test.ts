/*
 * Flies the trailer camera without a page: each test builds a fresh world with film(), switches
 * the camera on and steps its update() by hand while keys are held. The player's own update()
 * isn't called, so the zoom and the camera's pose are read back as the trailer camera left them.
 * The settings in S outlive a test, so they are put back before each one.
 */
import { Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import { chestOf } from '../body/creature/points';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { trialWorld } from '../body/ragdoll/trial';
import { S } from '../core/settings';
import { FreeCam } from './free-cam';
import { TrailerCam } from './trailer-cam';
import { TrialPlayer } from './trial';

const settings = { ...S.trailer };
beforeEach(() => {
  Object.assign(S.trailer, settings);
  S.debug.hideUI = false;
});

/**
 * The player's camera is posed first, since start() takes its position from that camera's matrix.
 * go() returns the greatest speed it saw, in m/s.
 */
function film() {
  const game = trialGame(trialWorld());
  const player = new TrialPlayer(game.world, { x: 0, y: 0, z: 0 });
  player.syncCamera(0);
  game.player = player;
  game.freecam = new FreeCam(game, player.camera);
  const cam = new TrailerCam(game, player.camera);
  game.trailer = cam;
  const go = (seconds: number, fps: number, ...keys: string[]) => {
    player.hold(...keys);
    let fastest = 0;
    for (let n = Math.round(seconds * fps); n > 0; n--) {
      cam.update(1 / fps, player.input, true);
      fastest = Math.max(fastest, Math.hypot(...cam.vel.map(({ x }) => x)));
    }
    return fastest;
  };
  return { game, player, cam, go };
}

test('a flight begins softly, reaches its speed and never passes it', () => {
  const { cam, go } = film();
  cam.toggle();
  expect(go(1 / 60, 60, 'KeyW')).toBeLessThan(0.15); // m/s
  expect(go(2, 60, 'KeyW')).toBeLessThanOrEqual(4.0001);
  expect(go(1, 60, 'KeyW')).toBeCloseTo(4, 3);
  expect(go(3, 60, 'KeyW', 'ShiftLeft')).toBeCloseTo(12, 3);
  go(2, 60);
  expect(cam.status()).toMatch(/^pos 0\.0, .* {3}0\.0 m\/s\nzoom x1\.00 -> x1\.00 {3}lock -$/);
});

test('20 and 144 frames a second fly the same way', () => {
  const [slow, fast] = [20, 144].map((fps) => {
    const { cam, go } = film();
    cam.toggle();
    // Turning in flight bends the path, so the end point depends on yaw and speed together. At 20
    // frames a second a step is 0.05 s, below the 0.1 s at which update() cuts it.
    cam.tYaw += 1;
    go(2, fps, 'KeyW');
    go(1, fps);
    return cam.p;
  });
  expect(slow.distanceTo(fast)).toBeLessThan(0.3); // of 8 m
});

test('the wheel brings the picture nearer, and no further back than it was', () => {
  const { cam, go, player } = film();
  cam.toggle();
  const wheel = (notches: number) => {
    player.input.wheel = notches;
    cam.update(1 / 60, player.input, true);
    player.input.wheel = 0;
    go(2, 60);
    return player.zoom;
  };
  expect(wheel(5)).toBeCloseTo(1.15 ** 5, 2);
  // From 2.01, nine notches back would give 2.01 / 3.52 = 0.57, which is clamped to 1.
  expect(wheel(-9)).toBeCloseTo(1);
});

test('it leans into a turn', () => {
  const { cam, go, player } = film();
  cam.toggle();
  cam.tYaw += 2; // to the left
  // The roll follows the speed of the yaw, not its angle, so it is read early, while the view
  // still turns.
  go(0.15, 60);
  expect(player.camera.rotation.z).toBeGreaterThan(0.02);
});

test('a locked person stays in the middle while the camera flies round, until they are gone', () => {
  const { game, cam, go, player } = film();
  const somebody = new TrialCreature(game, 0.1, -5);
  cam.toggle();
  const { input } = player;
  input.vkey('KeyJ', true);
  cam.update(1 / 60, input, true);
  // go() ends no input frames, and KeyJ toggles: still fresh in the next update, it would let him
  // go again.
  input.endFrame();
  input.vkey('KeyJ', false);
  expect(cam.lock).toBe(somebody);
  go(1.5, 60, 'KeyA');
  const seen = chestOf(somebody, new Vector3()).project(player.camera);
  expect(Math.hypot(seen.x, seen.y)).toBeLessThan(0.25); // of half the picture, in full flight
  expect(cam.p.x).toBeLessThan(-2);
  game.creatures.length = 0;
  go(0.1, 60);
  expect(cam.lock).toBeNull();
});

test('what it hid comes back, also when the free camera was on before', () => {
  const { game, cam, player } = film();
  player.zoom = 3;
  game.freecam.start();
  // start() stops the free camera before it saves noHands, or the value saved would be the free
  // camera's own.
  cam.active = true;
  expect([game.freecam.on, game.noHands, S.debug.hideUI]).toEqual([false, true, true]);
  S.debug.hideUI = false;
  cam.active = false;
  expect([game.noHands, S.debug.hideUI, player.zoom, cam.status()]).toEqual([false, false, 3, '-']);
});
