/*
 * Flies the camera through small trial worlds and checks its place, its speed and what it hands
 * back. `fly` builds a fresh world and player for each run, and `go` holds keys while it steps
 * time in equal frames.
 */
import { expect, test } from 'vitest';
import { trialGame } from '../body/creature/trial';
import { trialWorld } from '../body/ragdoll/trial';
import { FreeCam } from './free-cam';
import { TrialPlayer } from './trial';

function fly(world = trialWorld()) {
  const game = trialGame(world);
  const player = new TrialPlayer(world, { x: 0, y: 0, z: 0 });
  player.syncCamera(0);
  game.player = player;
  const cam = new FreeCam(game, player.camera);
  const go = (seconds: number, fps: number, ...keys: string[]) => {
    player.hold(...keys);
    // `update` caps a step at 0.1 s, so below 10 frames/s the flight would fall short of
    // `seconds`.
    for (let n = seconds * fps; n > 0; n--) cam.update(1 / fps, player.input, true);
  };
  return { game, player, cam, go };
}

test('it starts at the eye, hides the hands and gives back the zoom', () => {
  const { game, player, cam } = fly();
  player.zoom = 4;
  cam.start();
  expect(cam.p.toArray()).toEqual(player.eyePos.toArray());
  expect([game.noHands, player.zoom]).toEqual([true, 1]);
  // Ignored while on; otherwise it would save the hidden hands and zoom 1 over the player's own.
  cam.start();
  cam.stop();
  expect([game.noHands, player.zoom, cam.on]).toEqual([false, 4, false]);
});

test.each([10, 60])('a fast flight stops at a thin wall and slides along it at %i frames/s', (fps) => {
  const { cam, go } = fly(trialWorld([[0, 2, -6, 40, 4, 0.05]]));
  cam.start();
  cam.yaw = -0.5;
  go(2, fps, 'KeyW', 'ShiftLeft');
  // Wall's middle -6, plus half its thickness 0.025, plus the sphere's radius 0.2.
  expect(cam.p.z).toBeCloseTo(-5.775, 2);
  expect(cam.p.x).toBeGreaterThan(12);
  expect(cam.v.z).toBeCloseTo(0);
});

test('keys lift it, and it coasts to rest without them', () => {
  const { cam, go } = fly();
  cam.start();
  cam.pitch = 1.5;
  go(1, 60, 'KeyW', 'Space');
  // Space adds its 1 after the view's part is clamped: (sin 1.5 + 1) * 6 = 11.98 m/s.
  expect(cam.v.y).toBeCloseTo(12, 1);
  go(1, 60);
  expect(cam.v.length()).toBeLessThan(0.01);
});
