// debris.ts: pieces of plaster that fly, bounce and stay where they come to lie.

import {
  BoxGeometry,
  Euler,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  type Scene,
  Vector3,
} from 'three';
import { pull } from '../../core/gravity';
import { uniform } from '../../core/random';
import { dimByPlace } from '../../world/maps/backrooms/light';
import { brHole } from '../../world/maps/backrooms/pits';

const MAXD = 220;
const DEPTHS = -30; // m
const UNDER = -0.5; // m: what is so deep has fallen into a hole

interface Chunk {
  readonly p: Vector3; // m
  readonly v: Vector3; // m/s
  readonly q: Quaternion;
  readonly w: Vector3; // rad/s
  readonly size: Vector3; // m
  rests: boolean;
}

const pose = new Matrix4();
const turn = new Quaternion();
const axis = new Vector3();

export class Debris {
  readonly mesh: InstancedMesh;
  private readonly chunks: Chunk[] = []; // the oldest first

  constructor(scene: Scene) {
    const look = dimByPlace(new MeshStandardMaterial({ color: 0xd8cfa0, roughness: 0.95 }));
    this.mesh = new InstancedMesh(new BoxGeometry(1, 1, 1), look, MAXD);
    this.mesh.count = 0;
    this.mesh.frustumCulled = false;
    scene.add(this.mesh);
  }

  /** About s m large, at a point and with a velocity that are copied. */
  throw(s: number, p: Readonly<Vector3>, vx: number, vy: number, vz: number): void {
    if (this.chunks.length === MAXD) {
      this.chunks.shift();
      this.mesh.count = 0; // so that all are written anew: each has moved up by one
    }
    const any = () => uniform(0, 6);
    this.chunks.push({
      p: new Vector3().copy(p),
      v: new Vector3(vx, vy, vz),
      q: new Quaternion().setFromEuler(new Euler(any(), any(), any())),
      w: new Vector3().randomDirection().multiplyScalar(uniform(4, 12)),
      size: new Vector3(s, s * uniform(0.3, 0.8), s * uniform(0.6, 1.2)),
      rests: false,
    });
  }

  update(dt: number): void {
    const { chunks, mesh } = this;
    let moved = mesh.count !== chunks.length;
    chunks.forEach((chunk, i) => {
      if (!chunk.rests) {
        fly(chunk, dt);
        moved = true;
      }
      if (moved) mesh.setMatrixAt(i, pose.compose(chunk.p, chunk.q, chunk.size));
    });
    mesh.count = chunks.length;
    if (moved) mesh.instanceMatrix.needsUpdate = true;
  }
}

function fly(chunk: Chunk, dt: number): void {
  const { p, v, q, w, size } = chunk;
  v.y -= pull() * dt;
  p.addScaledVector(v, dt);
  const spin = w.length();
  if (spin > 1e-6)
    q.premultiply(turn.setFromAxisAngle(axis.copy(w).divideScalar(spin), spin * dt)).normalize();
  const lies = size.y / 2;
  if (p.y >= lies) return;
  if (p.y < UNDER || brHole(p.x, p.z)) {
    chunk.rests = p.y < DEPTHS;
    return;
  }
  p.y = lies;
  if (Math.abs(v.y) < 0.6) {
    chunk.rests = v.lengthSq() < 0.5;
    v.multiplyScalar(0.5).setY(0);
    w.multiplyScalar(0.3);
  } else {
    v.set(0.6 * v.x, -0.25 * v.y, 0.6 * v.z);
    w.multiplyScalar(0.5);
  }
}
