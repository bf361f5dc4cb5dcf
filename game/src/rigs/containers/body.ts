// body.ts: one container: a rigid box with its measures, its pose and speed, its model and its collider.

import {
  type BufferGeometry,
  DoubleSide,
  FrontSide,
  Matrix3,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  Quaternion,
  Vector3,
} from 'three';
import type { Car } from '../../cars/car';
import { FRACTION } from '../../core/maths';
import type { BoxSize, ContainerSpec, Point } from '../../world/course';
import type { Mover, Movers } from '../../world/movers';

const CONT: Readonly<Record<'c20' | 'c40', BoxSize>> = {
  c20: { L: 6.058, W: 2.438, H: 2.591, tare: 2300 },
  c40: { L: 12.192, W: 2.438, H: 2.591, tare: 3750 },
};
const MOST_CARGO = { c20: 12000, c40: 16000 }; // kg
const GREY = 0x8a8f94;
const ONE = new Vector3(1, 1, 1);
const UP = new Vector3(0, 1, 0);

export const sizeOf = ({ D, kind }: ContainerSpec): BoxSize => D ?? CONT[kind === 'c40' ? 'c40' : 'c20'];

/** What lifts a container: the crane, with the speed of its hook. */
export interface Holder {
  readonly vel: Vector3; // m/s
}

/** How it covers the ground, for who walks beside it or on it. */
export interface Footprint {
  known: boolean; // for the pose it has now
  hu: number; // m, half its size along the axis that stands upright
  readonly n: Vector3; // that axis in the world, upwards
  flat: boolean; // level enough to stand on
  ax: number; // unit horizontal direction of its longer side; the other side is (-az, ax)
  az: number;
  hx: number; // m, half its extent along both
  hz: number;
  y0: number; // m, its lowest
  y1: number; // and its highest point
}

export class ContainerBody {
  readonly D: BoxSize;
  readonly mesh: Mesh<BufferGeometry, MeshStandardMaterial>;
  readonly mat: MeshStandardMaterial;
  readonly extra: readonly Mesh[]; // further parts, which never dent
  readonly noDent: boolean;
  readonly sound: 'metal' | 'hard'; // of a bullet's impact
  readonly half: Vector3; // m
  readonly rad: number; // m, of its bounding sphere
  readonly mass: number; // kg
  readonly invM: number;
  readonly invI: Vector3; // 1/(kg m2) about its own axes
  readonly home: { x: number; y: number; z: number; yaw: number };
  readonly mover: Mover;

  readonly pos = new Vector3(); // m, its centre
  readonly quat = new Quaternion();
  readonly vel = new Vector3(); // m/s
  readonly angVel = new Vector3(); // rad/s, world
  readonly R = new Matrix3(); // of `quat`, and
  readonly Iw = new Matrix3(); // its inverse inertia in the world; both by `containers._inertia`
  asleep = true;
  sleep = FRACTION; // s without motion
  holdBy: Holder | null = null;
  flood = FRACTION; // 0..1 of its inside is water
  wet = false; // a part of it was in the water in the last substep
  hitCD = FRACTION; // s until an impact dents it again

  // Where it touches things
  readonly pts: Float32Array; // x y z of its sample points, in its own frame
  readonly pressed: Float32Array; // for each the normal of what it touched in the last substep, 0 for nothing
  car: Car | null = null; // on whose roof it lies,
  readonly carAt = new Vector3(); // and where that was when it fell asleep
  readonly wasPos = new Vector3(); // at the start of the last substep
  readonly wasQuat = new Quaternion();

  own = false; // it has dents, and so a shape of its own:
  P: Float32Array | null = null; // its corners as they are,
  rest: Float32Array | null = null; // and as they were made
  bent = false; // since it was last drawn
  drawn = false; // as it lies
  readonly fp: Footprint = {
    known: false,
    hu: FRACTION,
    n: new Vector3(),
    flat: false,
    ax: FRACTION,
    az: FRACTION,
    hx: FRACTION,
    hz: FRACTION,
    y0: FRACTION,
    y1: FRACTION,
  };

  constructor(
    movers: Movers,
    spec: ContainerSpec,
    readonly kind: string,
    readonly shape: BufferGeometry, // all undented ones of a kind share it
  ) {
    const { x, y, z, yaw = 0, meshes, dent, sound } = spec;
    this.D = sizeOf(spec);
    const { L, W, H, tare } = this.D;
    this.half = new Vector3(L, H, W).divideScalar(2);
    this.rad = this.half.length();
    this.mass = tare + (spec.cargo ?? Math.random() * MOST_CARGO[spec.kind === 'c40' ? 'c40' : 'c20']);
    this.invM = 1 / this.mass;
    const k = 12 / this.mass; // a solid box, whatever lies where in it
    this.invI = new Vector3(k / (H * H + W * W), k / (L * L + W * W), k / (L * L + H * H));
    this.pts = samplePoints(this.D);
    this.pressed = new Float32Array(this.pts.length);
    this.noDent = dent === false;
    this.sound = sound === 'wood' || sound === 'plastic' ? 'hard' : 'metal';

    this.mesh = meshes?.[0] ?? new Mesh(shape, paint(spec));
    this.mesh.geometry = shape;
    this.mat = this.mesh.material;
    this.extra = meshes?.slice(1) ?? [];
    for (const part of [this.mesh, ...this.extra]) {
      part.castShadow = part.receiveShadow = true;
      part.matrixAutoUpdate = part.matrixWorldAutoUpdate = false;
    }
    const half = this.half.toArray();
    this.mover = movers.add({ half, mass: this.mass, owner: this, roof: true });
    this.mover.noDown = true;
    this.home = { x, y: y ?? H / 2, z, yaw };
    this.goHome();
  }

  /** As the map had it. */
  goHome(): void {
    this.placeAt(this.home, this.home.yaw);
  }

  /** Asleep there, dry and in nobody's hold. */
  placeAt({ x, y, z }: Point, yaw = 0): void {
    this.pos.set(x, y, z);
    this.quat.setFromAxisAngle(UP, yaw);
    this.vel.set(0, 0, 0);
    this.angVel.set(0, 0, 0);
    this.asleep = true;
    this.sleep = 0.7;
    this.holdBy = null;
    this.flood = 0;
    this.wet = false;
    this.hitCD = 0;
    this.pressed.fill(0);
    this.car = null;
    this.turn();
    this.sync();
  }

  /** Refreshes what goes by its rotation. */
  turn(): void {
    const { R, Iw, invI } = this;
    R.setFromMatrix4(pose.makeRotationFromQuaternion(this.quat));
    Iw.copy(R)
      .transpose()
      .premultiply(spread.set(invI.x, 0, 0, 0, invI.y, 0, 0, 0, invI.z))
      .premultiply(R);
    this.fp.known = false;
  }

  /** Takes its collider along, as other bodies will meet it. */
  sync(): void {
    const { mover, pos, quat, asleep, holdBy, vel, angVel } = this;
    this.wasPos.copy(asleep ? pos : mover.pos);
    this.wasQuat.copy(asleep ? quat : mover.quat);
    mover.pos.copy(pos);
    mover.quat.copy(quat);
    mover.vel.copy(holdBy ? holdBy.vel : vel);
    if (holdBy) mover.angVel.set(0, 0, 0);
    else mover.angVel.copy(angVel);
    mover.still = asleep;
    this.fp.known = false;
    this.drawn = false;
  }

  /** Its model, between the last two substeps. */
  draw(alpha: number): void {
    if (this.bent) this.smooth();
    if (this.drawn) return;
    const { mesh, extra } = this;
    drawnAt.lerpVectors(this.wasPos, this.pos, alpha);
    drawnAs.slerpQuaternions(this.wasQuat, this.quat, alpha);
    mesh.matrix.compose(drawnAt, drawnAs, ONE);
    mesh.matrixWorld.copy(mesh.matrix);
    for (const part of extra) part.matrixWorld.copy(mesh.matrix);
    this.drawn = this.asleep;
  }

  /** However many pellets have dented it. */
  private smooth(): void {
    this.bent = false;
    this.mesh.geometry.computeVertexNormals();
    this.mesh.geometry.computeBoundingSphere();
  }
}

const pose = new Matrix4();
const spread = new Matrix3();
const drawnAt = new Vector3();
const drawnAs = new Quaternion();

// Both sides: through a hole one sees the steel of the far wall. The inner ones cast no shadow of their own.
function paint({ kind, color = GREY }: ContainerSpec): MeshStandardMaterial {
  const crate = kind === 'crate';
  return new MeshStandardMaterial({
    color,
    vertexColors: true,
    roughness: crate ? 0.85 : 0.7,
    metalness: crate ? 0 : 0.15,
    side: DoubleSide,
    shadowSide: FrontSide,
  });
}

const APART = 1.5; // m between two points along its length, about

/**
 * On its long edges, in the middle of the others, and along the middle of its floor, so that a box that lies across
 * something narrow touches it.
 */
function samplePoints({ L, W, H }: BoxSize): Float32Array {
  const [hx, hy, hz] = [L / 2, H / 2, W / 2];
  const n = Math.max(2, Math.round(L / APART));
  const points: number[] = [];
  for (const y of [-hy, hy]) {
    for (const z of [-hz, hz]) for (let i = 0; i <= n; i++) points.push((i / n) * L - hx, y, z);
  }
  for (const x of [-hx, hx]) points.push(x, -hy, 0, x, hy, 0, x, 0, -hz, x, 0, hz);
  for (let i = 1; i < n; i++) points.push((i / n) * L - hx, -hy, 0);
  return new Float32Array(points);
}
