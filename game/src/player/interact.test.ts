/*
 * Runs the choice of a point, the short and long press of F, and sitting down without a page,
 * frame by frame. The first tests share one fixed camera and one input, so each press has to end
 * with F let go. The chair test has its own game and player, and each of its steps builds on the
 * state the last one left.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { trialGame } from '../body/creature/trial';
import { trialWorld } from '../body/ragdoll/trial';
import { FreeCam } from './free-cam';
import { Interact } from './interact';
import { SitDown } from './seats';
import { TrialPlayer } from './trial';

const camera = new PerspectiveCamera(); // at the origin, looking along -Z
const { input } = new TrialPlayer(trialWorld(), { x: 0, y: 0, z: 0 });

function point(name: string, degrees: number, distance: number) {
  const angle = (degrees * Math.PI) / 180;
  const pos = new Vector3(Math.sin(angle), 0, -Math.cos(angle)).multiplyScalar(distance);
  return { pos, range: 3, label: () => name, fn: vi.fn() };
}

// The score is the cosine less 0.08 per metre: a at 26° and 1 m gets 0.82, b straight ahead at 2 m
// gets 0.84. Within 1.3 m a cosine of 0.2 is enough, so 75° passes; at 1.5 m, 45° falls short of
// 0.8. Of equals the first added stays.
test.each([
  { what: 'beside the view but within reach', points: [point('a', 75, 1)], picked: 'a' },
  { what: 'beside the view', points: [point('a', 45, 1.5)], picked: undefined },
  { what: 'far ahead against near and askew', points: [point('a', 26, 1), point('b', 0, 2)], picked: 'b' },
  { what: 'two alike', points: [point('a', 10, 2), point('b', 10, 2)], picked: 'a' },
])('$what: picks $picked', ({ points, picked }) => {
  const interact = new Interact();
  for (const p of points) interact.add(p);
  interact.update(0, camera, input);
  expect(interact.current?.label()).toBe(picked);
});

test('a door opens on a short press, is kicked on a long one, and forgets it when the player looks away', () => {
  const interact = new Interact();
  const door = interact.add({ ...point('door', 0, 1), hold: vi.fn() });
  const play = (ms: number, enabled = true) => {
    interact.update(ms / 1000, camera, input, null, enabled);
    input.endFrame();
  };
  const press = (ms: number, enabled = true) => {
    input.vkey('KeyF', true);
    // The press starts in this frame at time zero; the two that follow add its length, so 100
    // gives 0.2 s and 400 passes the 0.35 s of a hold.
    play(0);
    play(ms, enabled);
    play(ms, enabled);
    input.vkey('KeyF', false);
    play(0);
    return [door.fn.mock.calls.length, door.hold.mock.calls.length];
  };
  // The mocks keep counting, so an unchanged pair means that the last press did nothing.
  expect(press(100)).toEqual([1, 0]);
  expect(press(400)).toEqual([1, 1]);
  expect(press(100, false)).toEqual([1, 1]);
});

test('a free chair is offered, holds the player and lets them go', () => {
  const game = trialGame(trialWorld([[0, 0.43, -1, 0.4, 0.04, 0.4]]));
  const player = new TrialPlayer(game.world, { x: 0, y: 0, z: 0.2 });
  const freecam = new FreeCam(game, player.camera);
  const seat = { x: 0, y: 0.45, z: -1, fx: 0, fz: 1, by: null, player: false };
  game.world.seats.push(seat);
  Object.assign(game, {
    live: true,
    player,
    freecam,
    camera: player.camera,
    input: player.input,
    interact: new Interact(),
  });
  const sitdown = new SitDown(game);
  const frame = (...keys: string[]) => {
    player.hold(...keys);
    player.update(1 / 60, player.input, []);
    game.interact.update(1 / 60, player.camera, player.input);
    sitdown.update();
    player.input.endFrame();
  };
  player.pitch = -0.75;
  frame();
  frame('KeyF');
  expect(player.seat).toBe(seat);
  expect(seat.player).toBe(true);
  frame();
  expect(player.eyePos.y).toBeCloseTo(1.19);
  // Yaw 0 looks along -Z and the chair faces +Z; half a turn may come out with either sign.
  expect(Math.abs(player.yaw)).toBeCloseTo(Math.PI);
  freecam.start();
  // The same key makes the player stand up below, so the seat must survive it here.
  frame('KeyW'); // flies the camera
  freecam.stop();
  frame();
  expect(player.seat).toBe(seat);
  frame('KeyW');
  expect([player.seat, seat.player]).toEqual([null, false]);
  expect(player.position.toArray()).toEqual([0, 0, -0.55]);

  sitdown.sit({ ...seat, ex: -0.5, ez: 0 }); // a desk stands in front of it
  sitdown.stand();
  expect(player.position.toArray()).toEqual([-0.5, 0, -1]);
});
