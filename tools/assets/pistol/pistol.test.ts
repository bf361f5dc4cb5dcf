/*
 * Builds the pistol's file in memory, loads it with GLTFLoader and hands the scene to the game's
 * own createGunModel, so exporter and game are checked against each other.
 */
import { Box3, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, test } from 'vitest';
import { createGunModel } from '../../../game/src/weapons/pistol/model';
import { make } from './pistol';

test('the game finds on the pistol what it aims, fires and mounts by', async () => {
  const bytes = await make();
  expect(bytes.length).toBeLessThan(250_000);
  // The copy gives a buffer that holds these bytes alone, even if `bytes` is a view into a larger
  // one.
  const { scene } = await new GLTFLoader().parseAsync(Uint8Array.from(bytes).buffer, '');
  const { root, lower, slide, muzzle, sightRear, sightFront } = createGunModel(scene);

  const near = (point: Vector3, x: number, y: number) =>
    expect(point.distanceTo(new Vector3(x, y, 0))).toBeLessThan(1e-3);
  // In game units: the same factors that measures.ts multiplies by UNIT, so both change together.
  near(muzzle, 1.4, 0.89);
  near(sightRear, -1.24, 1.12);
  near(sightFront, 1.3, 1.12);

  const size = new Box3().setFromObject(root).getSize(new Vector3());
  expect(size.x).toBeCloseTo(3.14, 1);
  const corners =
    lower.geometry.getAttribute('position').count + slide.geometry.getAttribute('position').count;
  expect(corners / 3).toBeGreaterThan(4000);
  expect(corners / 3).toBeLessThan(8000);
});
