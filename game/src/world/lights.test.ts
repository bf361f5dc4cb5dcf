import { Color, Fog, MeshBasicMaterial, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { emptyCourse } from './course';
import { World } from './world';

function hall(dayNight = true) {
  const lamp = new MeshBasicMaterial();
  const sky = new MeshBasicMaterial();
  const night = { hemi: 0.07, sun: 0.16, sky: 1, ground: 2, sunCol: 3, bg: 4, dark: 0.92 };
  const world = new World(null, null, {
    id: 'hall',
    build(W) {
      W.fogFar = 90;
      W.light = { hemi: 1.8 };
      const btn = { x: 0, y: 0, z: 0 };
      const set = { btn, night, lamps: [lamp], sky, skyNight: 5 };
      return dayNight ? { ...emptyCourse(), dayNight: set } : emptyCourse();
    },
  });
  return { world, lamp, sky };
}

test('night and day again: the same lights as before', () => {
  const { world: W, lamp, sky } = hall();
  const state = () => [
    W.hemi.intensity,
    W.sun.intensity,
    ...[W.hemi.color, W.hemi.groundColor, W.sun.color, lamp.color, sky.color].map((c) => c.getHex()),
    W.scene.background instanceof Color && W.scene.background.getHex(),
    W.scene.fog instanceof Fog && [W.scene.fog.color.getHex(), W.scene.fog.near],
    W.dark,
  ];
  const day = state();
  expect(day.slice(0, 2)).toEqual([1.8, 2.3]);
  const lights = W.scene.children.length;
  expect(W.setNight(true)).toBe(true);
  expect(state()).toEqual([0.07, 0.16, 1, 2, 3, 0x16181b, 5, 4, [4, 60], 0.92]);
  W.setNight(false);
  expect(state()).toEqual(day);
  expect(W.scene.children.length).toBe(lights);
});

test('a map without a night has none', () => {
  expect(hall(false).world.setNight(true)).toBe(false);
});

test('shadows follow in whole texels, and their bias goes with the texel size', () => {
  const { world: W } = hall(false);
  W.followShadow({ x: 10.01, z: 0 });
  expect(W.sun.target.position.x).toBe(10.0078125);
  expect(W.sun.position.y).toBe(26);
  W.setQuality({ shadow: 4096, shadowR: 34, soft: 2.5, aniso: 16 }, null);
  expect(W.sun.shadow.normalBias).toBeCloseTo(0.0142, 4);
  expect(W.sun.shadow.camera.far).toBe(104);
});

test('a shadow keeps its texels when the player walks on', () => {
  const { world: W } = hall(false);
  const corner = () => {
    const { camera, mapSize } = W.sun.shadow;
    W.sun.updateMatrixWorld();
    W.sun.shadow.updateMatrices(W.sun);
    return new Vector3(3, 1, -2).project(camera).multiplyScalar(mapSize.x / 2); // texels from the middle
  };
  W.followShadow({ x: 0, z: 0 });
  const before = corner();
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
