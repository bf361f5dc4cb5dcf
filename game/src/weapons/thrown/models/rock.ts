// rock.ts: a stone for the hand, flatter underneath. No two are alike.

import {
  BufferAttribute,
  Color,
  IcosahedronGeometry,
  Mesh,
  MeshStandardMaterial,
  SRGBColorSpace,
} from 'three';
import { once } from '../../../core/once';
import { uniform } from '../../../core/random';

const R = 0.04; // m

/**
 * Scratch colour: its value is written out at once, so one serves every vertex of every stone.
 */
const tint = new Color();

const stone = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.95, metalness: 0, flatShading: true }),
);

/**
 * Each call builds a new shape, which the caller must dispose of; the material is shared and must
 * outlive it.
 */
export function rockModel(): Mesh {
  const seed = uniform(0, 100);
  // Returns 0 up to 1 from the place alone. The faces share no vertices, so copies of a corner
  // must get the same value or the stone would crack open.
  const hash = (x: number, y: number, z: number) => {
    const s = Math.sin(12.9898 * x + 78.233 * y + 37.719 * z + seed) * 43_758.5453;
    return s - Math.floor(s);
  };
  const shape = new IcosahedronGeometry(R, 2);
  const { position } = shape.attributes;
  const colors = new Float32Array(3 * position.count);
  for (let i = 0; i < position.count; i++) {
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    const grey = 0.42 + 0.14 * hash(Math.round(200 * x), Math.round(200 * y), 1);
    tint.setRGB(grey, 0.96 * grey, 0.9 * grey, SRGBColorSpace).toArray(colors, 3 * i);
    const bumps = hash(Math.round(60 * x), Math.round(60 * y), Math.round(60 * z));
    // From 0.78 to 1.16 times the radius.
    const n = 0.86 + 0.22 * bumps + 0.08 * Math.sin(70 * x + seed);
    // With n = 1 the top lies at 0.032 m, the underside at -0.0248 m.
    position.setXYZ(i, 1.15 * n * x, n * y * (y < 0 ? 0.62 : 0.8), n * z);
  }
  shape.setAttribute('color', new BufferAttribute(colors, 3));
  shape.computeVertexNormals();
  return new Mesh(shape, stone());
}
