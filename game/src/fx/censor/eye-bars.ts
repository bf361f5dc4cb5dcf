// eye-bars.ts: black bands that ride on people's heads, just before both eyes. They are things of the world: what stands
// before a face hides its bar.

import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
} from 'three';
import type { Creature } from '../../body/creature/creature';

const MOST = 64;
const SHARP_LAYER = 2; // of the title screen

// In the rest pose, m
const EYES = 1.662; // height
const AXIS_Z = 0.005; // the band is an arc around the head's own axis
const RADIUS = 0.107;
const HALF_ANGLE = 0.66;
const HEIGHT = 0.04;
const COLUMNS = 11;

const fromRest = new Matrix4();
const rest = new Matrix4();

export class EyeBars {
  readonly mesh = new InstancedMesh(
    bandGeometry(),
    new MeshBasicMaterial({ color: 0x050505, side: DoubleSide }),
    MOST,
  );

  constructor() {
    this.mesh.frustumCulled = false;
    this.mesh.matrixAutoUpdate = false;
    this.mesh.layers.enable(SHARP_LAYER);
    this.clear();
  }

  clear(): void {
    this.mesh.count = 0;
    this.mesh.visible = false;
  }

  /** On the head as it is drawn, so that one who looks out of it has no bar before the eyes. */
  cover({ def, mesh: { skeleton } }: Creature): void {
    const { mesh } = this;
    if (mesh.count === MOST) return;
    skeleton.place(def.HEAD_BONE, fromRest).multiply(rest.fromArray(def.REST_INV, 16 * def.HEAD_BONE));
    mesh.setMatrixAt(mesh.count++, fromRest);
  }

  upload(): void {
    this.mesh.visible = this.mesh.count > 0;
    this.mesh.instanceMatrix.needsUpdate = this.mesh.visible;
  }
}

function bandGeometry(): BufferGeometry {
  const points: number[] = [];
  const index: number[] = [];
  for (let i = 0; i < COLUMNS; i++) {
    const angle = (i / (COLUMNS - 1) - 0.5) * 2 * HALF_ANGLE;
    const x = RADIUS * Math.sin(angle);
    const z = AXIS_Z + RADIUS * Math.cos(angle);
    points.push(x, EYES - HEIGHT / 2, z, x, EYES + HEIGHT / 2, z);
    const k = 2 * i;
    if (i < COLUMNS - 1) index.push(k, k + 2, k + 1, k + 1, k + 2, k + 3);
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(points), 3));
  geometry.setIndex(index);
  return geometry;
}
