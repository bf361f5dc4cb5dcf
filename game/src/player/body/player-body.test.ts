// The player's own body in the running game: what the player sees of it, and what everybody else sees.

import type { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { openGame } from '../../main/scene';

const { game, play } = await openGame();
const { P } = await import('../../body/skeleton/particles');
const { Vector3: Point } = await import('three');

const body = () => game.playerBody!;
/**
 * Gives a new vector at each call, so callers may change it; pass `xv` for the places before the
 * eye.
 */
const at = (particle: number, x = body().x): Vector3 => new Point().fromArray(x, 3 * particle);
/**
 * Counts every object in both scenes, groups included, so a group left behind after switching off
 * would show too.
 */
const meshes = () => {
  let count = 0;
  game.world.scene.traverse(() => count++);
  game.vm.scene.traverse(() => count++);
  return count;
};

test('it is there only while it is switched on', () => {
  play('player 0,-9; tool knife; wait 0.5');
  const before = meshes();
  expect(body().built).toBeNull();
  play('set player.body true; wait 0.5');
  expect(meshes()).toBeGreaterThan(before);
  expect(body().vmVisible).toBe(true);
  play('set player.body false; wait 0.1');
  expect([meshes(), body().built, body().vmVisible]).toEqual([before, null, false]);
});

test('it stands under the eye on its feet, crouches, and turns without wringing its legs', () => {
  play('set player.body true; player 0,-9; wait 0.5');
  const { eyePos } = game.player;
  expect(Math.hypot(at(P.FACE).x - eyePos.x, at(P.FACE).z - eyePos.z)).toBeLessThan(0.1); // m
  // The hips sink until the face is 0.03 m under the eye, times the body's scale; one digit allows
  // 0.05 m of error.
  expect(at(P.FACE).y).toBeCloseTo(eyePos.y - 0.03, 1);
  expect(at(P.HEEL_L).y).toBeCloseTo(0.035, 1);
  const thigh = () => {
    // Elements 8 and 10 are x and z of the bone's Z axis: the result is 1 when it points straight
    // ahead and 0 when it points sideways.
    const { elements } = body().built!.world.skin.skeleton.bones[15].matrixWorld;
    const ahead = { x: -Math.sin(game.player.yaw), z: -Math.cos(game.player.yaw) };
    return elements[8] * ahead.x + elements[10] * ahead.z;
  };
  expect(thigh()).toBeGreaterThan(0.9);
  for (let i = 0; i < 12; i++) {
    play('turn 300,0; wait 0.02'); // three times round in a moment
    expect(thigh()).toBeGreaterThan(0.8);
  }
  play('key KeyC 1; wait 0.8');
  expect(game.player.crouch).toBeGreaterThan(0.9);
  // Ankles are placed from the rest pose and the knees take up the drop, so a crouch must not move
  // the heels.
  expect(at(P.HEEL_L).y).toBeCloseTo(0.035, 1);
  expect(at(P.HIP_L).y).toBeLessThan(0.6);
  expect(body().built?.root.visible).toBe(true);
  play('car sedan 3,-9; drive; wait 0.1');
  expect(body().built?.root.visible).toBe(false); // the car has none for it
});

test('the trunk goes along with an eye that leans out', () => {
  play('set player.body true; player 0,-9; wait 0.5');
  // World X is sideways only while the player faces along Z.
  const aside = () => at(P.NECK).x - at(P.HIP_L).x;
  const upright = aside();
  play('aim; key KeyE 1; wait 0.6');
  expect(Math.abs(game.player._lean)).toBeGreaterThan(0.2);
  expect(Math.abs(aside() - upright)).toBeGreaterThan(0.15);
});

test.each([
  ['ak', 0],
  ['barrett', 0],
  ['shotgun', 0],
  ['shotgun', -45],
])('%s, eyes at %s degrees: loaded or looked over, no arm ends in the picture', (gun, pitch) => {
  play(`set player.body true; player 0,-9,0,${pitch}; tool ${gun}; wait 1; click 0.1; wait 0.6; key KeyR`);
  const { camera } = game.vm;
  const edge = Math.tan((camera.fov * Math.PI) / 360);
  const { def, view } = body().built!;
  const { geometry } = view.skin;
  const { position } = geometry.attributes;
  /** Where the drawn arm ends, which may be short of its shoulder. */
  const end = (shoulder: number, elbow: number) => {
    // The draw range changes with pitch and with the hands in use, so only corners inside it
    // count.
    const { start, count } = geometry.drawRange;
    let top = 0; // m, at rest
    for (let k = start; k < start + count; k++) {
      const corner = geometry.index!.getX(k);
      if (position.getX(corner) * def.REST[3 * shoulder] > 0) top = Math.max(top, position.getY(corner));
    }
    const [low, high] = [def.REST[3 * elbow + 1], def.REST[3 * shoulder + 1]];
    // Carries the cut's height at rest over to the posed arm: elbow 1.1, shoulder 1.4 and cut 1.3
    // put the end two thirds of the way up.
    return at(elbow, body().xv).lerp(at(shoulder, body().xv), (top - low) / (high - low));
  };
  /** m that the upper one of the two ends stands above the picture's lower edge. */
  const seen = () => {
    const ends = [end(P.SHO_R, P.ELB_R), end(P.SHO_L, P.ELB_L)];
    // Ahead is -Z, so the lower edge lies at y = edge * z. With a fov of 60, edge is 0.577: an end
    // at y -0.7, z -1 gives -0.123, out of the picture.
    return Math.max(...ends.map(({ y, z }) => y - edge * z));
  };
  for (let i = 0; i < 20; i++) {
    play('wait 0.1');
    expect(seen()).toBeLessThan(-0.05);
  }
  play('wait 3; key KeyL; wait 1');
  // Without this the last check could pass on a gun that is merely held.
  expect(game.longGuns.inspect).toBe(true);
  expect(seen()).toBeLessThan(-0.05);
});

test('a kick goes out ahead, and stops at a wall', () => {
  const reach = (where: string) => {
    play(`set player.body true; tool fists; ${where}; wait 0.6`);
    const ahead = new Point(-Math.sin(game.player.yaw), 0, -Math.cos(game.player.yaw));
    const from = game.player.position.clone();
    game.input.vmouse(2, true);
    play('wait 0.05');
    game.input.vmouse(2, false);
    let most = 0;
    for (let i = 0; i < 30; i++) {
      play('wait 0.0167');
      // `ahead` is level, so height drops out; the foot goes out and comes back, hence the maximum
      // over half a second.
      most = Math.max(most, at(P.ANK_R).sub(from).dot(ahead));
    }
    return most;
  };
  const free = reach('player 0,-9');
  expect(free).toBeGreaterThan(0.5); // m
  const { world, player } = game;
  // The ray starts at x 0 and runs along +X, so its length is also the wall's x.
  const wall = world.raycast(0, 1, -9, 1, 0, 0, 50, new Point());
  const short = reach(`player ${wall - 0.4},-9,90`);
  // Still close to the wall: a short reach can't come from the player having been pushed away.
  expect(player.position.x).toBeGreaterThan(wall - 0.6);
  // The foot stops 0.12 m short of the wall, so from 0.4 m away the ankle gets about 0.28 m out.
  expect(short).toBeLessThan(0.4);
});
