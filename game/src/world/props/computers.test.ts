/*
 * Builds a laptop and a portrait tablet in an empty World, gives them their blood layers, then
 * compares each drawn mesh with the collider it is paired with.
 */
import { Box3 } from 'three';
import { expect, test } from 'vitest';
import { BloodSurface } from '../../fx/paint/blood-surface';
import { emptyCourse } from '../course';
import { World } from '../world';
import { attachBodyProps, laptop, tablet } from './computers';

const LOOSE = 0.01; // m: a hinge sticks out, and a screen lies a little in front of its collider

test('computers are hit where they are drawn, and what hits them stains that part', () => {
  const W = new World(null, null, { id: 'desk', build: () => emptyCourse() });
  laptop(W, 2, 0.75, 1, 2.1);
  tablet(W, 3, 0.75, 1, -0.7, undefined, true);
  attachBodyProps(W, new BloodSurface(null, W));
  const solid = (W.bodyProps ?? []).filter(({ mover }) => mover);
  // Three come from the laptop (base, lid, panel) and one from the tablet, whose body has a null
  // mover.
  expect(solid).toHaveLength(4);
  for (const { mesh, mover } of solid) {
    if (!mover) continue;
    expect(mover.blood?.mesh).toBe(mesh);
    mesh.geometry.computeBoundingBox();
    const { min, max } = mesh.geometry.boundingBox ?? new Box3();
    // Mesh and collider axes are parallel, so two opposite corners give the extremes on each axis.
    for (const corner of [min, max]) {
      const { x, y, z } = mesh.localToWorld(corner.clone()).sub(mover.pos).applyQuaternion(mover.inv);
      const out = [Math.abs(x) - mover.half.x, Math.abs(y) - mover.half.y, Math.abs(z) - mover.half.z];
      expect(Math.max(...out)).toBeLessThan(LOOSE);
    }
  }
});
