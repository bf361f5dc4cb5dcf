// cables.ts: the two wires from a defibrillator to its pads. They hang, and lie on the ground where they reach it.

import {
  BufferGeometry,
  CatmullRomCurve3,
  Mesh,
  MeshStandardMaterial,
  TubeGeometry,
  type Vector3,
} from 'three';
import { once } from '../core/once';
import type { World } from '../world/world';

const SAG = 0.12; // m under the lower end
const THICK = 0.0028; // m
const PARTS = 8;

const rubber = once(() => new MeshStandardMaterial({ color: 0x3a3d42, roughness: 0.6 }));

export function cable(): Mesh {
  const mesh = new Mesh(new BufferGeometry(), rubber());
  mesh.castShadow = true;
  mesh.frustumCulled = false;
  return mesh;
}

export function hang(mesh: Mesh, world: World, from: Vector3, to: Vector3): void {
  const middle = from.clone().add(to).multiplyScalar(0.5);
  const ground = world.groundAt(middle.x, middle.z, middle.y + 0.2) + THICK;
  const sag = middle.y - Math.min(from.y, to.y) + SAG;
  const points = Array.from({ length: PARTS + 1 }, (_, i) => {
    const k = i / PARTS;
    const p = from.clone().lerp(to, k);
    p.y = Math.max(Math.min(ground, p.y), p.y - 4 * k * (1 - k) * sag);
    return p;
  });
  mesh.geometry.dispose();
  mesh.geometry = new TubeGeometry(new CatmullRomCurve3(points), 3 * PARTS, THICK, 5);
}
