// shell-cases.ts: empty cases on their way from the gun to the floor, where they lie until newer ones take their
// places. What lies still costs nothing.

import {
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  type Texture,
  Vector3,
} from 'three';
import { pull } from '../core/gravity';
import { toRow } from '../core/maths';
import { uniform } from '../core/random';
import { SHARE } from '../world/rays';
import type { World } from '../world/world';
import { type CaseKind, caseGeo, KINDS } from './case-models';
import { fromRow, placeCopy } from './instances';
import { meetWorld } from './open-air';

/** `roll`: it settles. `bounce`: how often it has sounded before. The position is reused: copy what you keep. */
export type OnTink = (v: number, pos: Vector3, kind: string, roll: boolean, bounce: number) => void;

const MAXS = 64; // cases
const QUIET = 0.25; // m/s
const LEVEL = 0.7; // least upward part of the normal of what a case can lie on
const SOUNDS = 5; // bounces

interface Handling {
  metalness: number;
  roughness: number;
  port: number; // m from the muzzle back to where it leaves the gun
  speed: number; // x
  lift: number; // m: a thick case lies on its side, not in the floor
  sound: string;
}

const HULL: Handling = {
  metalness: 0.35,
  roughness: 0.5,
  port: 0.35,
  speed: 1,
  lift: 0.007,
  sound: 'hull',
};
const BRASS = { metalness: 0.88, roughness: 0.28 };
const PISTOL: Handling = { ...BRASS, port: 0.12, speed: 1, lift: 0, sound: '9mm' };
const RIFLE: Handling = { metalness: 0.45, roughness: 0.5, port: 0.35, speed: 1, lift: 0, sound: '762' };
const SNIPER: Handling = { ...BRASS, port: 0.5, speed: 0.7, lift: 0.006, sound: '50' };

const HANDLING: Readonly<Record<CaseKind, Handling>> = {
  '9mm': PISTOL,
  '9mm_ap': PISTOL,
  '762': RIFLE,
  '762_ap': RIFLE,
  '50': SNIPER,
  '50_ap': SNIPER,
  '12ga': HULL,
  '20ga': { ...HULL, lift: 0.005 },
  bean: HULL,
  dragon: HULL,
  '40mm': { ...BRASS, port: 0, speed: 0.45, lift: 0.016, sound: '50' }, // the caller gives the breech
};
const UNKNOWN: Handling = { ...PISTOL, port: 0.35 };

const X = new Vector3(1, 0, 0);
const Y = new Vector3(0, 1, 0);
const UNIT = new Vector3(1, 1, 1);

const way = new Float64Array(SHARE + 1); // of one case in one frame
const pos = new Vector3();
const vel = new Vector3();
const spin = new Vector3();
const n = new Vector3();
const rot = new Quaternion();
const turn = new Quaternion();
const matrix = new Matrix4();

type CaseMesh = InstancedMesh<BufferGeometry, MeshStandardMaterial>;

export class ShellCases {
  readonly meshes: readonly CaseMesh[];
  count = 0; // slots in use

  private readonly sp = new Float32Array(3 * MAXS); // m
  private readonly sv = new Float32Array(3 * MAXS); // m/s
  private readonly sq = new Float32Array(4 * MAXS); // orientations
  private readonly sw = new Float32Array(3 * MAXS); // rad/s about the world's axes
  private readonly awake = new Uint8Array(MAXS);
  private readonly bounces = new Uint8Array(MAXS); // that have sounded
  private readonly look = new Uint8Array(MAXS); // in KINDS
  private readonly place = new Uint8Array(MAXS); // in the mesh of that kind
  private readonly handling: Handling[] = new Array(MAXS).fill(UNKNOWN);
  private next = 0; // slot
  private arranged = true; // every case has its place

  constructor(private readonly world: World) {
    this.meshes = KINDS.map(createMesh);
    world.scene.add(...this.meshes);
  }

  /** Brass is black where it has nothing to reflect. */
  reflect(surroundings: Texture | null): void {
    for (const { material } of this.meshes) material.envMap = surroundings;
  }

  eject(muzzle: Vector3, right: Vector3, up: Vector3, fwd: Vector3, kind: string, ap: boolean): void {
    const known = KINDS.indexOf(kind as CaseKind);
    const red = ap ? KINDS.indexOf(`${kind}_ap` as CaseKind) : -1;
    const look = Math.max(0, red, known);
    const how = known < 0 ? UNKNOWN : HANDLING[KINDS[look]];
    const i = this.next;
    this.next = (i + 1) % MAXS;
    if (i >= this.count || this.look[i] !== look) this.arranged = false;
    this.count = Math.max(this.count, i + 1);
    this.look[i] = look;
    this.handling[i] = how;
    this.awake[i] = 1;
    this.bounces[i] = 0;
    pos
      .copy(muzzle)
      .addScaledVector(fwd, -how.port)
      .addScaledVector(right, 0.02)
      .toArray(this.sp, 3 * i);
    vel
      .set(0, 0, 0)
      .addScaledVector(right, uniform(2.2, 3.4) * how.speed)
      .addScaledVector(up, uniform(1.6, 2.4) * how.speed)
      .addScaledVector(fwd, uniform(-0.4, 0))
      .toArray(this.sv, 3 * i);
    rot.setFromUnitVectors(X, n.copy(right).normalize()).toArray(this.sq, 4 * i);
    for (let k = 3 * i; k < 3 * i + 3; k++) this.sw[k] = uniform(-20, 20) * how.speed;
  }

  clear(): void {
    this.count = this.next = 0;
    this.arranged = true;
    this.awake.fill(0);
    for (const mesh of this.meshes) {
      mesh.count = 0;
      mesh.visible = false;
    }
  }

  update(dt: number, onTink: OnTink | null): void {
    if (!this.arranged) this.arrange();
    for (let i = 0; i < this.count; i++) {
      if (!this.awake[i]) continue;
      this.fly(i, dt, onTink);
      this.draw(i);
    }
  }

  private fly(i: number, dt: number, onTink: OnTink | null): void {
    fromRow(pos, this.sp, 3 * i);
    fromRow(vel, this.sv, 3 * i);
    vel.y -= pull() * dt;
    toRow(pos, way, 0);
    pos.addScaledVector(vel, dt);
    toRow(pos, way, 3);
    meetWorld(this.world, way, n);
    const t = way[SHARE];
    if (t <= 1) {
      pos
        .set(way[0], way[1], way[2])
        .addScaledVector(vel, dt * t)
        .addScaledVector(n, 0.005);
      this.bounce(i, onTink);
    }
    toRow(pos, this.sp, 3 * i);
    toRow(vel, this.sv, 3 * i);
    if (this.awake[i]) this.tumble(i, dt);
  }

  /** At `pos` with the velocity `vel`, on a surface with the normal `n`. */
  private bounce(i: number, onTink: OnTink | null): void {
    const { lift, sound } = this.handling[i];
    const into = -vel.dot(n);
    if (onTink && this.bounces[i] < SOUNDS && into > QUIET) {
      onTink(Math.min(1, into / 4), pos, sound, false, this.bounces[i]);
      this.bounces[i]++;
    }
    vel.addScaledVector(n, 1.45 * into).multiplyScalar(0.6);
    for (let k = 3 * i; k < 3 * i + 3; k++) this.sw[k] *= 0.5;
    if (vel.length() >= QUIET || n.y <= LEVEL) return;
    this.awake[i] = 0;
    onTink?.(0.5, pos, sound, true, 0);
    pos.y += lift;
    rot.setFromAxisAngle(Y, uniform(0, Math.PI)).toArray(this.sq, 4 * i);
  }

  private tumble(i: number, dt: number): void {
    fromRow(spin, this.sw, 3 * i);
    const rate = spin.length();
    if (rate === 0) return;
    turn.setFromAxisAngle(spin.multiplyScalar(1 / rate), rate * dt);
    rot
      .fromArray(this.sq, 4 * i)
      .premultiply(turn)
      .normalize()
      .toArray(this.sq, 4 * i);
  }

  private draw(i: number): void {
    const mesh = this.meshes[this.look[i]];
    matrix.compose(fromRow(pos, this.sp, 3 * i), rot.fromArray(this.sq, 4 * i), UNIT);
    placeCopy(mesh, this.place[i], matrix);
    mesh.instanceMatrix.needsUpdate = true;
  }

  /** A case of another kind has taken a slot. */
  private arrange(): void {
    this.arranged = true;
    for (const mesh of this.meshes) mesh.count = 0;
    for (let i = 0; i < this.count; i++) {
      this.place[i] = this.meshes[this.look[i]].count++;
      this.draw(i);
    }
    for (const mesh of this.meshes) mesh.visible = mesh.count > 0;
  }
}

function createMesh(kind: CaseKind): CaseMesh {
  const { metalness, roughness } = HANDLING[kind];
  const material = new MeshStandardMaterial({ vertexColors: true, metalness, roughness });
  const mesh = new InstancedMesh(caseGeo(kind), material, MAXS);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  mesh.count = 0;
  mesh.visible = false;
  mesh.frustumCulled = false;
  mesh.castShadow = true;
  return mesh;
}
