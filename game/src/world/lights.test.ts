/*
 * Checks the sun, sky light, fog and shadow square of a World built without a renderer. Each test
 * gets its own world from `hall`, switches night or moves the shadow, then reads the three.js
 * objects back. Only `daylight` is shared between worlds, so its test switches night and maps in a
 * fixed order.
 */
import { Color, MeshBasicMaterial, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { emptyCourse } from './course';
import { daylight } from './daylight';
import { World } from './world';

/**
 * Every value differs, so a colour written to the wrong light would show. The keys match those of
 * `look`, which lets the test spread this into the expected result.
 */
const NIGHT = { hemi: 0.07, sun: 0.16, sky: 1, ground: 2, sunCol: 3, bg: 4, dark: 0.92 };

/** A fogged map; with a night it has a lamp and a sky that glow by day. */
function hall(hasNight = true) {
  const lamp = new MeshBasicMaterial();
  const sky = new MeshBasicMaterial();
  const dayNight = { btn: { x: 0, y: 0, z: 0 }, night: NIGHT, lamps: [lamp], sky, skyNight: 5 };
  const world = new World(null, null, {
    id: 'hall',
    build(W) {
      W.fogFar = 90;
      // Only the sky light is given: the sun falls back to 2.3, which the first test expects.
      W.light = { hemi: 1.8 };
      return { ...emptyCourse(), dayNight: hasNight ? dayNight : undefined };
    },
  });
  return { world, lamp, sky };
}

test('night and day again: the same lights as before', () => {
  const { world: W, lamp, sky } = hall();
  const { hemi, sun, scene } = W;
  // Reads plain numbers, so a look taken earlier doesn't change with the lights.
  const look = () => ({
    hemi: hemi.intensity,
    sun: sun.intensity,
    sky: hemi.color.getHex(),
    ground: hemi.groundColor.getHex(),
    sunCol: sun.color.getHex(),
    bg: scene.background instanceof Color && scene.background.getHex(),
    dark: W.dark,
    fog: scene.fog?.color.getHex(),
    lamp: lamp.color.getHex(),
    vault: sky.color.getHex(),
  });
  const day = look();
  expect(day).toMatchObject({ hemi: 1.8, sun: 2.3, lamp: 0xffffff, dark: 0 });
  expect(scene.fog).toMatchObject({ near: 60, far: 90 });
  const lights = scene.children.length;
  expect(W.setNight(true)).toBe(true);
  expect(look()).toEqual({ ...NIGHT, fog: NIGHT.bg, lamp: 0x16181b, vault: 5 });
  W.setNight(false);
  expect(look()).toEqual(day);
  expect(scene.children.length).toBe(lights);
});

test('foam and car cabins darken at night, not in a room that lamps light', () => {
  const { world } = hall();
  world.setNight(true);
  expect(daylight.value).toBeLessThan(0.05);
  world.setNight(false);
  expect(daylight.value).toBe(1);
  // Night is on again so that building the next map has something to reset.
  world.setNight(true);
  hall(false).world.hemi.intensity = 0.3; // the next map
  expect(daylight.value).toBe(1);
});

test('a map without a night has none', () => {
  expect(hall(false).world.setNight(true)).toBe(false);
});

test('shadows follow in whole texels, and their bias goes with the texel size', () => {
  const { world: W } = hall(false);
  W.followShadow({ x: 10.01, z: 0 });
  expect(W.sun.target.position.x).toBe(10.0078125); // 427 texels of 48 m / 2048
  // 16 from the default sun offset plus the 10 m rise.
  expect(W.sun.position.y).toBe(26);
  W.setQuality({ shadow: 4096, shadowR: 34, soft: 2.5, aniso: 16 }, null);
  // 0.02 * (68 / 4096) / (48 / 2048) = 0.01417.
  expect(W.sun.shadow.normalBias).toBeCloseTo(0.0142, 4);
  // 70 m of depth plus the new half side of 34.
  expect(W.sun.shadow.camera.far).toBe(104);
});

test('a shadow keeps its texels when the player walks on', () => {
  const { world: W } = hall(false);
  const corner = () => {
    const { camera, mapSize } = W.sun.shadow;
    // The shadow camera is placed from the sun's world matrix, which has to be current first.
    W.sun.updateMatrixWorld();
    W.sun.shadow.updateMatrices(W.sun);
    return new Vector3(3, 1, -2).project(camera).multiplyScalar(mapSize.x / 2); // texels from the middle
  };
  W.followShadow({ x: 0, z: 0 });
  const before = corner();
  // 0.03 m is 1.28 texels, so the square moves by one and the rest must not show.
  for (const [x, z] of [
    [0.03, 0],
    [0, 0.03],
    [4.27, -7.9],
  ]) {
    W.followShadow({ x, z });
    const moved = corner().sub(before);
    for (const texels of [moved.x, moved.y]) expect(Math.abs(texels - Math.round(texels))).toBeLessThan(1e-3);
  }
});
