import { Object3D, Scene, SpotLight, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addWild } from '../../body/animal/mind/trial';
import { addPerson } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import type { Game } from '../../game';
import { rangeHub } from '../trial';
import type { Viewmodel } from '../viewmodel';
import { dazzle } from './dazzle';
import { Flashlight } from './flashlight';
import type { GunMods } from './gun-mods';
import { Laser } from './laser';

const FRAME = 1 / 60; // s

/** The player at the origin looks along -Z and holds a rifle with a lamp and a laser 20 cm to the left. */
function armed(boxes: readonly TrialBox[] = []) {
  const game = rangeHub(boxes);
  const { player } = game;
  player.placeAt({ x: 0, y: 0, z: 0 });
  player.yaw = player.pitch = 0;
  player.syncCamera(0);
  game.camera.updateMatrixWorld();
  const scene = new Scene();
  const lamp = new Object3D();
  // This is 0.70 m from the eye, so `placeLamp` caps the distance at its 0.45 m.
  lamp.position.set(-0.06, -0.05, -0.7);
  scene.add(lamp);
  const viewCamera = game.camera.clone();
  // `placeLamp` takes the length of the lamp's position as its distance from the eye, so the eye
  // of the held scene must be at its origin.
  viewCamera.position.set(0, 0, 0);
  viewCamera.rotation.set(0, 0, 0);
  viewCamera.fov = 58;
  viewCamera.updateProjectionMatrix();
  viewCamera.updateMatrixWorld();
  game.vm = {
    scene,
    camera: viewCamera,
    key: { intensity: 0 },
    fill: { intensity: 0 },
    insp: 0,
  } as unknown as Viewmodel;
  // The same object must come back at each call: the laser starts a new adjustment whenever the
  // housing is another one.
  game.mods = { lampOf: () => lamp, drawn: () => true } as unknown as GunMods;
  // `reloadT` below 0 and `insp` at 0 make the rifle count as held, so the first update can
  // already adjust the laser.
  Object.assign(game, {
    tool: 'ak',
    longGuns: { inspect: false, insp: 0, look: null, reloadT: -1, kick: 0, rot: 0, swX: 0, swY: 0 },
    ugl: { mode: false, busy: false },
    freecam: { on: false },
  });
  vi.spyOn(game.audio, 'flashClick').mockImplementation(() => {});
  return { game, lamp, eye: player.eyePos };
}

/** The dot's place, seen from the eye: m to the right, up and ahead. */
function dotFrom({ camera }: Game, laser: Laser): Vector3 {
  const o = laser.beam?.position ?? new Vector3();
  // The beam's mesh runs along its own +Z, so its turn gives the direction.
  const way = new Vector3(0, 0, 1).applyQuaternion(laser.beam?.quaternion ?? camera.quaternion);
  return camera.worldToLocal(way.multiplyScalar(laser.dist).add(o));
}

test('held still, the laser is adjusted to 15 m, with a small error; from then on it is rigid with the gun', () => {
  const { game, lamp } = armed([[0, 2, -16, 10, 4, 2]]); // a wall at 15 m
  const laser = new Laser(game);
  laser.ensure();
  laser.toggle();
  game.player.adsBlend = 1;
  for (let t = 0; t < 0.3; t += FRAME) laser.update(FRAME, game.camera, false);
  expect(laser.hit).toBe('world');
  const dot = dotFrom(game, laser);
  // The built-in error at 15 m: 0.0022 * 15 = 0.033 to the right and 0.0016 * 15 = 0.024 down.
  expect([dot.x, dot.y, dot.z]).toEqual([
    expect.closeTo(0.033, 3),
    expect.closeTo(-0.024, 3),
    expect.closeTo(-15, 1),
  ]);

  lamp.rotation.y = 0.02; // the muzzle kicks to the left
  laser.update(FRAME, game.camera, false);
  // A turn of 0.02 rad shifts the dot 15 * 0.02 = 0.3 m to the left, to about -0.267. Adjusted
  // anew in this frame, it would have stayed at 0.033.
  expect(dotFrom(game, laser).x).toBeCloseTo(0.033 - 15 * 0.02, 1);
  lamp.rotation.y = 0;
  for (let t = 0; t < 1; t += FRAME) laser.update(FRAME, game.camera, false);
  expect(dotFrom(game, laser).x).toBeCloseTo(0.033, 3);
});

test('the dot lies on people; holding the key changes its colour, once it is on', () => {
  const { game } = armed();
  addPerson(game, { z: -6 });
  const laser = new Laser(game);
  laser.ensure();
  // The first call only switches it on and leaves it red; the second moves on to green.
  expect([laser.cycle(), laser.color, laser.cycle(), laser.color]).toEqual([true, 'red', true, 'green']);
  laser.update(FRAME, game.camera, false);
  expect(laser.hit).toBe('creature');
  expect(laser.dist).toBeLessThan(6);
  game.creatures.length = 0;
  game.player.pitch = 0.5;
  game.player.syncCamera(0);
  laser.update(FRAME, game.camera, false);
  // With nothing in range `dist` is infinite, so the drawn beam is cut to 120 m and the dot is
  // hidden.
  expect([laser.hit, laser.dot?.visible, laser.beam?.scale.z]).toEqual(['none', false, 120]);
});

test('a lamp stays in the world when it is off, and nobody lights the far side of a wall', () => {
  const { game, eye } = armed([[0, 2, -1.3, 10, 4, 2]]); // 30 cm before the eye
  const light = new Flashlight(game);
  light.ensure();
  // Counts visible spotlights, dark ones too: three.js fits its shaders to the number of lights,
  // so showing and hiding one would make materials change.
  const lamps = () =>
    game.world.scene.children.filter((node) => node instanceof SpotLight && node.visible).length;
  light.update(FRAME, game.camera, false);
  expect([lamps(), light.light?.intensity]).toEqual([1, 0]);
  light.toggle();
  for (let i = 0; i < 4; i++) light.update(FRAME, game.camera, false);
  expect(light.light?.intensity).toBeGreaterThan(40);
  // The wall's near face is at -1.3 + 1 = -0.3, and a larger z is on the player's side.
  expect(light.light?.position.z).toBeGreaterThan(eye.z - 0.3);
  light.toggle();
  for (let i = 0; i < 4; i++) light.update(FRAME, game.camera, false);
  expect([lamps(), light.light?.intensity]).toEqual([1, 0]);
});

test('in the dark people see the player 7 m away, or from afar with the light on', () => {
  const { game } = armed();
  const light = new Flashlight(game);
  expect(light.sightRange()).toBe(60);
  game.world.dark = 0.92;
  expect(light.sightRange()).toBeCloseTo(7);
  light.toggle();
  for (let i = 0; i < 4; i++) light.update(FRAME, game.camera, false);
  expect(light.sightRange()).toBe(60);
});

// Each later row changes one condition of the first: 1 m away, facing the light, nothing between.
test.each([
  { what: 'somebody who looks into the light shields the eyes', dazzled: true },
  { what: 'not from behind', heading: 0, dazzled: false },
  { what: 'not 2 m away', z: 2, dazzled: false },
  { what: 'not through a wall', wall: [0, 1, 0.5, 2, 4, 0.1] as const, dazzled: false },
])('$what', ({ heading = Math.PI, z = 1, wall, dazzled }) => {
  const game = rangeHub(wall ? [wall] : []);
  const h = addPerson(game, { z, heading });
  // `rag.x` is a flat array with three numbers a point. The light is put at head height, so that
  // it shines straight at the face.
  const head = new Vector3().fromArray(h.rag.x, 3 * h.def.HEAD);
  dazzle(game, new Vector3(0, head.y, 0), new Vector3(0, 0, 1));
  expect(h.glareT > 0).toBe(dazzled);
});

test('a calm animal may stop and stare into the light, one that is on its guard never', () => {
  const game = rangeHub([]);
  for (const state of ['alert', 'calm'] as const) {
    const a = addWild(game, 'animal_l', { z: 6 });
    a.setState(state);
    // One call need not catch a calm animal, hence the many tries; on the alert one all 300 must
    // fail.
    for (let scan = 0; scan < 300; scan++) dazzle(game, new Vector3(0, 1, 0), new Vector3(0, 0, 1));
    expect(a.brain.lightT > 0).toBe(state === 'calm');
    a.brain.update(FRAME);
    if (state === 'calm') expect(a.loco.look).toEqual(game.camera.position);
    // Otherwise the alert animal would still stand in the light when the calm one's turn comes.
    game.creatures.length = 0;
  }
});
