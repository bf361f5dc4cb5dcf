// charm.ts: what dangles from the item launcher's left side: a little man who has been opened up, and under him a tag with
// the game's name. Both hang in the world, so they swing as the player turns, walks and fires.

import {
  type Box3,
  BufferAttribute,
  BufferGeometry,
  LineBasicMaterial,
  LineSegments,
  Matrix4,
  type Object3D,
  type PerspectiveCamera,
  type Scene,
  Vector3,
} from 'three';
import { approach, FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import { enterHand } from '../enter-hand';
import { charmMan, charmTag, charmWound, FIGURE, TAG } from './charm-shapes';

const RING = 0.012; // m from the hook to his head
const CORD = 0.024; // m from his foot to the tag
const LENGTHS = [RING, FIGURE, CORD, TAG.height] as const;
const HOOK_OUT = 0.01; // m from the launcher's side
const H = 1 / 240; // s of a step
const MOST = 12; // steps a frame
const ROUNDS = 3;
const KEEPS = 0.992; // of the speed, a step
const FALLS = 9.81 * H * H; // m a step
const CLEAR = 0.006; // m from the launcher's side
const LOST = 0.5; // m from the hook at which it hangs anew
const FOLLOWS = 1 / 0.12; // 1/s: walking is no jolt
const JUMP = 2; // m that the eye goes at once

const hook = new Vector3();
const way = new Vector3();
const moved = new Vector3();
const local = new Vector3();
const eye = new Vector3();
const out = new Vector3();
const x = new Vector3();
const y = new Vector3();
const z = new Vector3();
const frame = new Matrix4();
const toWorld = new Matrix4();
const toLauncher = new Matrix4();
const toEye = new Matrix4();
const basis = new Matrix4();

export class Charm {
  private readonly man = charmMan();
  private readonly wound = charmWound();
  private readonly tag = charmTag();
  private readonly cord = makeCord();
  private readonly drawn: readonly Object3D[] = [this.man, this.tag, this.cord];
  private readonly p = LENGTHS.map(() => new Vector3()); // head, feet, the tag's hole and its lower edge; world
  private readonly was = LENGTHS.map(() => new Vector3()); // a step before
  private readonly side = new Vector3(); // where the cord begins, on the launcher
  private readonly hook = new Vector3(); // where it hangs, just beside it
  private box: Box3 | null = null; // the launcher's body, as far as it is in the way
  private hangs = false;
  private readonly anchor = new Vector3(); // of the latest step
  private readonly eye = new Vector3(); // eased
  private left = FRACTION; // s that no step has used

  constructor(scene: Scene) {
    this.man.add(this.wound);
    for (const part of this.drawn) enterHand(scene, part).userData.hand = 'none'; // it only hangs there
  }

  /** In the launcher's frame, where -X is its left. */
  hangOn(body: Box3, point: Vector3): void {
    this.side.copy(point);
    this.hook.copy(point);
    this.hook.x -= HOOK_OUT;
    this.box = body.clone();
    this.box.min.y = Math.max(body.min.y, this.hook.y - 0.008); // below, it swings free
  }

  samples(): Object3D {
    const copies = this.drawn.map((part) => part.clone());
    for (const copy of copies) copy.visible = true;
    return copies[0].add(copies[1], copies[2]);
  }

  hide(): void {
    this.hangs = false;
    for (const part of this.drawn) part.visible = false;
  }

  /** `launcher`: its place before the eye. */
  update(dt: number, launcher: Matrix4, camera: PerspectiveCamera): void {
    this.followEye(dt, camera);
    toWorld.multiplyMatrices(frame, launcher);
    hook.copy(this.hook).applyMatrix4(toWorld);
    this.swing(dt);
    this.draw(launcher);
    for (const part of this.drawn) part.visible = true;
    this.wound.visible = S.fx.cavity;
  }

  /** The eye's frame, in which what is held is drawn, without the jolts of its steps. */
  private followEye(dt: number, { matrixWorld }: PerspectiveCamera): void {
    eye.setFromMatrixPosition(matrixWorld);
    if (!this.hangs || this.eye.distanceTo(eye) > JUMP) this.eye.copy(eye);
    else this.eye.lerp(eye, approach(FOLLOWS, dt));
    frame.copy(matrixWorld).setPosition(this.eye);
  }

  private swing(dt: number): void {
    const { anchor, p } = this;
    if (!this.hangs || p[0].distanceTo(hook) > LOST) this.hangDown();
    this.left = Math.min(this.left + dt, MOST * H);
    const steps = Math.floor(this.left / H);
    if (steps === 0) return;
    this.left -= steps * H;
    toLauncher.copy(toWorld).invert();
    moved.subVectors(hook, anchor).divideScalar(steps);
    for (let s = 0; s < steps; s++) {
      anchor.add(moved);
      this.fall();
      for (let n = 0; n < ROUNDS; n++) this.hold();
    }
    anchor.copy(hook);
  }

  private hangDown(): void {
    let low = 0;
    for (const [i, length] of LENGTHS.entries()) {
      low += length;
      this.p[i].copy(hook).y -= low;
      this.was[i].copy(this.p[i]);
    }
    this.anchor.copy(hook);
    this.hangs = true;
  }

  /** The air goes along with the hook, or steady motion would drag it back. */
  private fall(): void {
    for (let i = 0; i < LENGTHS.length; i++) {
      const [p, was] = [this.p[i], this.was[i]];
      way.subVectors(p, was).sub(moved).multiplyScalar(KEEPS).add(moved);
      was.copy(p);
      p.add(way);
      p.y -= FALLS;
    }
  }

  private hold(): void {
    const { p, anchor } = this;
    for (let i = 0; i < LENGTHS.length; i++) {
      const above = i === 0 ? anchor : p[i - 1];
      way.subVectors(p[i], above);
      const length = way.length() || 1e-9;
      way.multiplyScalar((length - LENGTHS[i]) / length);
      if (i === 0) p[i].sub(way);
      else {
        p[i].addScaledVector(way, -0.5);
        above.addScaledVector(way, 0.5);
      }
    }
    for (const point of p) this.keepOut(point);
  }

  /** Beside the launcher, never in it. */
  private keepOut(point: Vector3): void {
    if (!this.box) return;
    const { min, max } = this.box;
    local.copy(point).applyMatrix4(toLauncher);
    const within =
      local.x > min.x - CLEAR &&
      local.x < max.x &&
      local.y > min.y &&
      local.y < max.y &&
      local.z > min.z &&
      local.z < max.z;
    if (!within) return;
    local.x = min.x - CLEAR;
    point.copy(local).applyMatrix4(toWorld);
  }

  // ---- drawing, in the frame of the eye

  private draw(launcher: Matrix4): void {
    const { p, cord, side } = this;
    toEye.copy(frame).invert();
    out.set(-1, 0, 0).transformDirection(launcher);
    const ends = cord.geometry.getAttribute('position');
    place(this.man, p[0], p[1]);
    place(this.tag, p[2], p[3]);
    local.copy(side).applyMatrix4(launcher);
    ends.setXYZ(0, local.x, local.y, local.z);
    for (let i = 0; i < 3; i++) {
      local.copy(p[i]).applyMatrix4(toEye);
      ends.setXYZ(i + 1, local.x, local.y, local.z);
    }
    ends.needsUpdate = true;
  }
}

/** Hangs a thing from one point to the next, its face as far away from the launcher as that allows. */
function place(thing: Object3D, from: Vector3, to: Vector3): void {
  thing.position.copy(from).applyMatrix4(toEye);
  local.copy(to).applyMatrix4(toEye);
  y.subVectors(thing.position, local).normalize();
  z.copy(out).addScaledVector(y, -out.dot(y));
  if (z.lengthSq() < 1e-8) z.set(0, 0, 1);
  z.normalize();
  x.crossVectors(y, z);
  thing.quaternion.setFromRotationMatrix(basis.makeBasis(x, y, z));
}

/** From the hook to his head, and from his foot to the tag. */
function makeCord(): LineSegments<BufferGeometry, LineBasicMaterial> {
  const shape = new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(12), 3));
  return new LineSegments(shape, new LineBasicMaterial({ color: 0x18181a }));
}
