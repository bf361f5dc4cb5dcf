// placement.ts: where the author of a map has put its whole model.

import { MathUtils, type Object3D } from 'three';
import { fieldsOf } from '../../../core/fields';
import type { Placement } from './format';
import { number } from './values';

/** The placement in a record from outside. */
export function glbT(value: unknown): Placement {
  const { x, y, z, rot, scale } = fieldsOf(value);
  return {
    x: number(x, -500, 500, 0),
    y: number(y, -100, 100, 0),
    z: number(z, -500, 500, 0),
    rot: number(rot, -360, 360, 0),
    scale: number(scale, 0.001, 1000, 1),
  };
}

/** Comes before anything of the model is measured or drawn. */
export function applyGlbT(root: Object3D, value: unknown): void {
  const { x, y, z, rot, scale } = glbT(value);
  root.position.set(x, y, z);
  root.rotation.set(0, MathUtils.degToRad(rot), 0);
  root.scale.setScalar(scale);
}
