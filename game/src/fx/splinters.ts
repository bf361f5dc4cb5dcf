// splinters.ts: what breaking doors and panes throw about: flakes of glass that clink, and slivers of wood and other
// sheets. They lie where they fall, until newer ones take their places or the mop comes.

import {
  BufferAttribute,
  BufferGeometry,
  Color,
  DynamicDrawUsage,
  Euler,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  Vector3,
} from 'three';
import { G } from '../core/gravity';
import { FRACTION, toRow } from '../core/maths';
import { chance, uniform } from '../core/random';
import type { Game } from '../game';
import { SHARE } from '../world/rays';
import { fromRow, placeCopy } from './instances';
import { mayMeet } from './open-air';

const MAX = 700; // pieces
const LONGEST_STEP = 1 / 30; // s
const FLAKE = 0.004; // m thick
const THICKEST = 0.1; // m: no piece reaches farther from its middle to what it touches
const FLAKE_BOUNCE = 0.28; // share of the speed
const SLIVER_BOUNCE = 0.2;
const RUB = 0.6; // share of the speed along a surface that a touch leaves,
const SPIN = 0.5; // and of the spin
const LEVEL = 0.6; // least upward part of the normal of what a piece can lie on
const SLOW = 0.08; // m2/s2, of a piece that comes to rest
const SETTLING = 14; // 1/s: it tips over onto its flat side
const FLAT = 0.02; // rad
const ABYSS = -30; // m
const LAYERS = 16; // heights at which pieces lie, or those that overlap would flicker
const LAYER = 0.0004; // m

const LOUD = 1.5; // m/s
const CLINK_GAP = 0.12; // s

const FLYING = 0;
const TIPPING = 1;
const LYING = 2;
const SWEPT = 3;

const way = new Float64Array(SHARE + 1); // of one piece in one frame
const from = new Vector3();
const at = new Vector3();
const vel = new Vector3();
const normal = new Vector3();
const size = new Vector3();
const angles = new Euler();
const turn = new Quaternion();
const matrix = new Matrix4();
const tint = new Color();

export class Shards {
  readonly mesh: InstancedMesh<BufferGeometry, MeshStandardMaterial>;
  n = 0; // slots in use
  moving = 0; // pieces that don't lie still
  private next = 0; // slot
  private readonly p = new Float32Array(3 * MAX); // m
  private readonly v = new Float32Array(3 * MAX); // m/s
  private readonly r = new Float32Array(3 * MAX); // rad about X, then Y, then Z
  private readonly w = new Float32Array(3 * MAX); // rad/s
  private readonly s = new Float32Array(3 * MAX); // m
  private readonly state = new Uint8Array(MAX);
  private readonly glass = new Uint8Array(MAX);
  private clinkedAt = FRACTION; // s of world time

  constructor(private readonly game: Game) {
    this.mesh = createMesh();
    game.world.scene.add(this.mesh);
  }

  /** `length` in m; `colour` of the sheet's inside. A flake of glass, or a sliver of anything else. */
  spawn(
    x: number,
    y: number,
    z: number,
    vx: number,
    vy: number,
    vz: number,
    length: number,
    colour: number,
    glass = false,
  ): void {
    const i = this.next;
    if (i >= this.n || this.state[i] >= LYING) this.moving++;
    this.next = (i + 1) % MAX;
    this.n = Math.max(this.n, i + 1);
    this.state[i] = FLYING;
    this.glass[i] = glass ? 1 : 0;
    at.set(x, y, z).toArray(this.p, 3 * i);
    vel.set(vx, vy, vz).toArray(this.v, 3 * i);
    if (glass) size.set(length * uniform(0.7, 1.3), length * uniform(0.7, 1.3), FLAKE);
    else size.set(0.35 * length, length * uniform(1.2, 2.2), 0.25 * length);
    size.toArray(this.s, 3 * i);
    const spin = uniform(6, 20);
    for (let k = 3 * i; k < 3 * i + 3; k++) {
      this.r[k] = uniform(0, 6);
      this.w[k] = uniform(-spin / 2, spin / 2);
    }
    this.mesh.setColorAt(i, tint.set(colour).multiplyScalar(uniform(0.85, 1.15)));
    if (this.mesh.instanceColor) this.mesh.instanceColor.needsUpdate = true;
    this.mesh.count = this.n;
    this.draw(i);
    this.mesh.instanceMatrix.needsUpdate = true;
  }

  /** Once a frame, on world time. What lies still costs nothing. */
  update(dt: number): void {
    if (this.moving === 0 || dt <= 0) return;
    const h = Math.min(dt, LONGEST_STEP);
    for (let i = 0; i < this.n; i++) {
      if (this.state[i] >= LYING) continue;
      if (this.state[i] === FLYING) this.fly(i, h);
      else this.tipOver(i, h);
      this.draw(i);
    }
    this.mesh.instanceMatrix.needsUpdate = true;
  }

  /**
   * Sweeps what lies within `radius` m, at its rim by chance. `share`: of the mess that goes in this frame, 0..1. Returns
   * how many pieces went.
   */
  wipe(x: number, y: number, z: number, radius: number, share: number): number {
    let swept = 0;
    for (let i = 0; i < this.n; i++) {
      if (this.state[i] !== LYING) continue;
      const away = from.fromArray(this.p, 3 * i).distanceTo(at.set(x, y, z)) / radius;
      if (away > 1.1 || (away > 0.6 && !chance(2 * share))) continue;
      this.state[i] = SWEPT;
      this.s.fill(0, 3 * i, 3 * i + 3);
      this.draw(i);
      swept++;
    }
    if (swept > 0) this.mesh.instanceMatrix.needsUpdate = true;
    return swept;
  }

  clear(): void {
    this.n = this.next = this.moving = this.mesh.count = 0;
  }

  private fly(i: number, h: number): void {
    const k = 3 * i;
    fromRow(vel, this.v, k);
    vel.y -= G * h;
    for (let a = k; a < k + 3; a++) this.r[a] += this.w[a] * h;
    fromRow(from, this.p, k);
    at.copy(from).addScaledVector(vel, h);
    this.touch(i);
    toRow(at, this.p, k);
    toRow(vel, this.v, k);
    if (at.y < ABYSS) this.lie(i);
  }

  /** The whole way is tested: a fast flake would pass through a table's top between two steps. */
  private touch(i: number): void {
    const { world } = this.game;
    toRow(from, way, 0);
    toRow(at, way, 3);
    if (!mayMeet(world, way, THICKEST)) return;
    const thick = this.thickness(i);
    world.alongWay(way, normal);
    const t = way[SHARE];
    if (t > 0 && t <= 1) {
      at.lerpVectors(from, at, t).addScaledVector(normal, thick);
    } else {
      const depth = world.sphere(at.x, at.y, at.z, thick, normal);
      if (depth <= 0) return;
      at.addScaledVector(normal, depth);
    }
    const into = -vel.dot(normal);
    if (into > 0) this.bounce(i, into);
    if (normal.y > LEVEL && vel.lengthSq() < SLOW) this.state[i] = TIPPING;
  }

  private bounce(i: number, into: number): void {
    const glass = this.glass[i] === 1;
    vel.addScaledVector(normal, (1 + (glass ? FLAKE_BOUNCE : SLIVER_BOUNCE)) * into);
    vel.x *= RUB;
    vel.z *= RUB;
    for (let a = 3 * i; a < 3 * i + 3; a++) this.w[a] *= SPIN;
    if (glass && into > LOUD) this.clink(into);
  }

  /** Some of the first touches: a whole pane must not drown all else. */
  private clink(speed: number): void {
    const { audio, simTime } = this.game;
    if (simTime - this.clinkedAt <= CLINK_GAP || !chance(0.3)) return;
    this.clinkedAt = simTime;
    audio.sfx('glass', {
      pos: at.clone(),
      gain: Math.min(0.06, 0.012 * speed),
      rate: uniform(2.6, 3.4),
      ref: 1,
      send: 0.2,
      key: 'tink',
      max: 3,
    });
  }

  /** Its flat sides face up and down where X is an odd number of quarter turns and Y one of half turns. */
  private tipOver(i: number, h: number): void {
    const { r } = this;
    const k = 3 * i;
    const x = (Math.round(r[k] / Math.PI - 0.5) + 0.5) * Math.PI - r[k];
    const y = Math.round(r[k + 1] / Math.PI) * Math.PI - r[k + 1];
    const done = Math.max(Math.abs(x), Math.abs(y)) < FLAT;
    const share = done ? 1 : 1 - Math.exp(-SETTLING * h);
    r[k] += share * x;
    r[k + 1] += share * y;
    if (!done) return;
    this.p[k + 1] += 0.5 * this.s[k + 2] - this.thickness(i) + LAYER * (i % LAYERS);
    this.lie(i);
  }

  private lie(i: number): void {
    this.state[i] = LYING;
    this.moving--;
  }

  /** m from its middle to what it touches. */
  private thickness(i: number): number {
    return Math.max(FLAKE, 0.5 * this.s[3 * i + 2]);
  }

  private draw(i: number): void {
    const k = 3 * i;
    angles.set(this.r[k], this.r[k + 1], this.r[k + 2], 'XYZ');
    matrix.compose(fromRow(at, this.p, k), turn.setFromEuler(angles), fromRow(size, this.s, k));
    placeCopy(this.mesh, i, matrix);
  }
}

function createMesh(): InstancedMesh<BufferGeometry, MeshStandardMaterial> {
  const look = new MeshStandardMaterial({ roughness: 0.22, metalness: 0.15 });
  const mesh = new InstancedMesh(prism(), look, MAX);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  mesh.setColorAt(0, tint); // or the first splinter would need another program
  mesh.frustumCulled = false;
  mesh.receiveShadow = true;
  mesh.count = 0;
  return mesh;
}

/** An uneven triangle, 1 m thick along Z. */
function prism(): BufferGeometry {
  const corners = [
    [-0.5, -0.4],
    [0.55, -0.25],
    [-0.1, 0.6],
  ];
  const points: number[] = [];
  const corner = (i: number, z: number) => points.push(...corners[i % 3], z);
  for (const i of [0, 1, 2]) corner(i, 0.5);
  for (const i of [2, 1, 0]) corner(i, -0.5);
  for (const i of [0, 1, 2]) {
    for (const [ahead, z] of [
      [0, -0.5],
      [1, -0.5],
      [1, 0.5],
      [0, -0.5],
      [1, 0.5],
      [0, 0.5],
    ]) {
      corner(i + ahead, z);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(points), 3));
  geometry.computeVertexNormals(); // flat: no two faces share a corner
  return geometry;
}
