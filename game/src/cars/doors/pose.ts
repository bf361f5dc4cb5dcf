// pose.ts: where each door stands, and what moves with it: body, glass, handle and lettering.

import { Matrix4, Quaternion, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import { poseDecals } from '../police/lettering';
import type { DoorDef } from '../specs/spec';
import type { DoorState } from './door-state';
import { isDown, lowered } from './windows';

const HINGE_Y = 0.9; // m, where a bent door's hinges give way
const AJAR = 0.03; // rad from which rays pass through the doorway
const BENT = 0.01; // rad of sag, likewise
const ONE = new Vector3(1, 1, 1);

const turn = new Matrix4();
const leaf = new Matrix4();
const roof = new Matrix4();
const pane = new Matrix4();
const frame = new Matrix4();
const at = new Vector3();
const q = new Quaternion();

/** After a door has moved. */
export function doorPose(car: Car): void {
  car.poses++;
  for (const door of car.doorSt) {
    const { d, M, M2, off } = door;
    if (off) {
      loosePose(door, off.pos, off.q, car.inv, M);
      M2?.copy(M);
    } else leafPose(door, door.a, M, M2);
    followRays(car, door);
    for (const w of d.win) {
      const glass = car.glass[w];
      if (glass) panePose(car, door, w, M, glass.local);
    }
    show(car, door, M, M2);
    door.drawn = door.was === door.a && !off;
  }
  placeHandles(car);
  poseDecals(car);
}

/** In the world: where doors are taken hold of and heard. The leaves of a bus have no handle. */
export function placeHandles({ doorSt, mat }: Car): void {
  for (let i = 0; i < doorSt.length; i++) {
    const { d, hp, M } = doorSt[i];
    const point = d.handle ?? d.box.c;
    hp.set(point[0], point[1], point[2]).applyMatrix4(M).applyMatrix4(mat);
  }
}

/** Once a frame: doors and the panes in them as they stood between the last two substeps, like the car itself. */
export function drawDoors(car: Car, alpha: number): void {
  let drawn = false;
  const { doorSt } = car;
  for (let i = 0; i < doorSt.length; i++) {
    const door = doorSt[i];
    if (door.drawn) continue;
    const { off } = door;
    if (off) {
      car.body.updateWorldMatrix(true, false);
      at.lerpVectors(off.pos0, off.pos, alpha);
      q.slerpQuaternions(off.q0, off.q, alpha);
      loosePose(door, at, q, frame.copy(car.body.matrixWorld).invert(), leaf);
      roof.copy(leaf);
    } else {
      leafPose(door, door.was + (door.a - door.was) * alpha, leaf, roof);
      door.drawn = door.was === door.a;
    }
    show(car, door, leaf, roof);
    drawn = true;
  }
  if (drawn) poseDecals(car);
}

/** Body, handle and panes in the picture. */
function show(car: Car, { d, hl }: DoorState, M: Matrix4, M2: Matrix4 | null): void {
  const { value } = car.doorU.uDoor;
  value[d.id - 1].copy(M);
  if (d.id2 && M2) value[d.id2 - 1].copy(M2);
  if (hl && d.handle) {
    hl.position.set(...d.handle).applyMatrix4(M);
    hl.quaternion.setFromRotationMatrix(M);
  }
  for (const w of d.win) {
    const glass = car.glass[w];
    if (!glass) continue;
    panePose(car, { d }, w, M, pane);
    for (const piece of glass.ents) {
      if (!piece.fixed) continue;
      piece.group.matrix.copy(pane);
      piece.group.matrixWorldNeedsUpdate = true;
      piece.group.visible = !isDown(car, w);
    }
  }
}

/** Rays that reach the doorway of an open door meet nothing there. */
function followRays({ deform }: Car, { d, a, sag, off }: DoorState): void {
  if (!deform) return; // has no body yet
  const open = off || a > AJAR || sag > BENT ? 1 : 0;
  const gone = off ? 1 : 0;
  deform.doorOpen[d.id] = open;
  deform.doorGone[d.id] = gone;
  if (!d.id2) return;
  deform.doorOpen[d.id2] = open;
  deform.doorGone[d.id2] = gone;
}

/** From the shut door to one that stands open by `a` rad, in the car's frame. */
export function leafPose({ d, k, sag }: DoorState, a: number, M: Matrix4, M2: Matrix4 | null): Matrix4 {
  if (d.gull) return gullPose(d, a, M, M2 ?? roof);
  const [x, z] = d.hinge;
  M.makeRotationY(k * a);
  if (sag) M.multiply(turn.makeRotationX(sag * Math.sign(d.zc - z))); // its free end hangs down
  return about(x, HINGE_Y, z, M);
}

/** The piece of roof turns about its hinge, and the leaf at its edge unfolds late, so that it keeps close to the car. */
function gullPose(d: DoorDef, a: number, M: Matrix4, M2: Matrix4): Matrix4 {
  if (!d.gw) return M.identity();
  const { h1, h2, ax, th1, th2 } = d.gw;
  const u = clamp(a / d.max, 0, 1.05);
  const fold = u * u * (3 - 2 * u);
  about(h1.x, h1.y, h1.z, M2.makeRotationAxis(ax, d.sg * th1 * u));
  about(h2.x, h2.y, h2.z, M.makeRotationAxis(ax, d.sg * th2 * fold));
  return M.premultiply(M2);
}

/** Moves a rotation's axis through that point: p' = R (p - c) + c */
function about(x: number, y: number, z: number, R: Matrix4): Matrix4 {
  at.set(x, y, z).applyMatrix4(R);
  return R.setPosition(x - at.x, y - at.y, z - at.z);
}

/** `inv` takes the world to the car. */
function loosePose({ d }: DoorState, pos: Vector3, by: Quaternion, inv: Matrix4, M: Matrix4): void {
  const [x, y, z] = d.box.c;
  M.compose(pos, by, ONE)
    .multiply(turn.makeTranslation(-x, -y, -z))
    .premultiply(inv);
}

/** A lowered pane slides down into the door. */
function panePose(car: Car, { d }: Pick<DoorState, 'd'>, w: number, M: Matrix4, out: Matrix4): void {
  const { local0 } = car.glass[w];
  if (!local0) return;
  out.copy(M);
  if (car.winDrop[w] > 0) out.multiply(lowered(car, d, w, turn));
  out.multiply(local0);
}
