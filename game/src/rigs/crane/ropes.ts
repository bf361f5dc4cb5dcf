// ropes.ts: the crane's ropes and chains: thin cylinders from one point to another, all drawn as one.

import {
  CylinderGeometry,
  DynamicDrawUsage,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  Vector3,
} from 'three';
import type { Crane } from './crane';
import { toWorld } from './operator';
import { MAGNET } from './pose';

const MOST = 12;
const SHORTEST = 0.001; // m
const UP = new Vector3(0, 1, 0);

const a = new Vector3();
const b = new Vector3();
const way = new Vector3();
const size = new Vector3();
const turn = new Quaternion();
const matrix = new Matrix4();

export class CraneRopes {
  readonly mesh: InstancedMesh;

  constructor() {
    const look = new MeshStandardMaterial({ color: 0x2a2b2d, roughness: 0.5, metalness: 0.6 });
    this.mesh = new InstancedMesh(new CylinderGeometry(1, 1, 1, 6, 1, true), look, MOST);
    this.mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    this.mesh.frustumCulled = false;
    this.mesh.castShadow = true;
  }

  /** As the crane is drawn. */
  lay({ axis, shown }: Crane): void {
    const { theta, tip, H, up, magPos, magQ } = shown;
    const [s, c] = [Math.sin(theta), Math.cos(theta)]; // across the boom
    const onHouse = (to: Vector3, x: number, y: number, z: number) => toWorld(axis, theta, to.set(x, y, z));
    this.mesh.count = 0;

    // Two falls of the hoist rope, and two pendants that hold the boom
    for (const side of [-1, 1]) {
      const [x, z] = [0.12 * side * s, 0.12 * side * c];
      b.copy(H).addScaledVector(up, 0.3);
      this.put(a.set(tip.x + x, tip.y, tip.z + z), b.set(b.x + x, b.y, b.z + z), 0.022);
      b.set(tip.x + 0.3 * side * s, tip.y + 0.25, tip.z + 0.3 * side * c);
      this.put(onHouse(a, -1.3, 9.35, side), b, 0.03);
    }
    // From the winch over the frame's top to the boom's head
    onHouse(b, -1.25, 9.45, 0);
    this.put(onHouse(a, -0.4, 5.05, 0), b, 0.02);
    this.put(b, a.set(tip.x, tip.y + 0.35, tip.z), 0.02);

    for (const x of [-1, 1]) {
      for (const z of [-1, 1]) {
        b.set(x * 0.8 * MAGNET.x, MAGNET.y, z * 0.8 * MAGNET.z);
        b.applyQuaternion(magQ).add(magPos);
        this.put(a.copy(H).addScaledVector(up, -0.3), b, 0.018);
      }
    }
    this.mesh.instanceMatrix.needsUpdate = true;
  }

  private put(from: Vector3, to: Vector3, r: number): void {
    const length = way.subVectors(to, from).length();
    if (length < SHORTEST) return;
    turn.setFromUnitVectors(UP, way.divideScalar(length));
    matrix.compose(way.addVectors(from, to).multiplyScalar(0.5), turn, size.set(r, length, r));
    this.mesh.setMatrixAt(this.mesh.count++, matrix);
  }
}
