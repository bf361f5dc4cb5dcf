// holding.ts: places a weapon in its holder's right hand, and points it where the arms do. Once a frame, after physics.

import { Matrix4, Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { wrapPi } from '../../core/maths';
import { dropNow } from './drop';
import { nextItem } from './equip';
import { hasFallen, isLong, slips } from './grip';
import { isAimed } from './gun-table';
import { armEnds, initLoose, looseTick } from './loose';
import { type CarriedData, copyOf, templateOf } from './models';
import { findRoom } from './muzzle-room';
import type { NpcWeapon } from './record';
import { reflexTick } from './reflex-shots';

/** `dt`: s of world time, 0 while it stands still. */
export function placeWeapon(h: Human, dt: number): void {
  const W = h.wpn;
  if (!W) return;
  if (W.frames++ % FILES === 0) refresh(h, W);
  if (W.dropped) {
    if (!W.loose) initLoose(W, NO_SPEED, 0);
    looseTick(h, W, dt);
    return;
  }
  const forced = letsGo(h);
  const down = hasFallen(h);
  if (W.pending && W.throwT < 0 && !down && !forced) nextItem(h, W);
  if (!W.mesh) return;
  if (W.worn && !down && h.loco.armMode[1] === 'aim') W.worn = false; // whoever makes him do so
  if (W.worn) {
    W.nd = 0; // no finger is on its trigger
    wear(h, W.mesh);
    return;
  }
  const why = forced ? 'forced' : slips(h, W, dt, down);
  if (why) {
    W.why = why;
    dropNow(h);
    return;
  }
  const { loco } = h;
  loco.supportOn = false;
  loco.rifleHeld = !down && isLong(W.kind);
  if (loco.rifleHeld) loco.stock = armEnds(W)?.a.z ?? 0;
  if (down) inLimpHand(h, W);
  else
    PLACE[isAimed(W.kind) ? 'gun' : W.kind === 'knife' || W.kind === 'bat' ? W.kind : 'item'](h, W, W.mesh);
  if (!down && isAimed(W.kind) && (loco.carrying || loco.armMode[1] === 'aim')) findRoom(h, W, dt);
  reflexTick(h, W, dt, down);
}

const NO_SPEED = new Vector3();
const FILES = 20; // frames between two looks whether its model's file has arrived

function letsGo({ rag, fx, cuffed, cuffing, _restraint }: Human): boolean {
  return rag.detached[P.HAND_R] > 0 || fx?.out === 'surrender' || !!cuffed || !!cuffing || !!_restraint;
}

/** Once the file of a model has arrived, its stand-ins go. */
function refresh({ game, world }: Human, W: NpcWeapon): void {
  const template = isAimed(W.kind) && W.mesh ? templateOf(game, W.kind) : null;
  if (!template || !W.mesh || sameModel(template.userData, W.mesh.userData)) return;
  const model = copyOf(template);
  model.position.copy(W.mesh.position);
  model.quaternion.copy(W.mesh.quaternion);
  world.scene.remove(W.mesh);
  world.scene.add(model);
  W.mesh = model;
}

const sameModel = (a: CarriedData, b: unknown): boolean => a === b;

// ---- on its feet

const UP = new Vector3(0, 1, 0);
const ORIGIN = new Vector3();
const grip = new Vector3(); // the palm
const d = new Vector3(); // the way the weapon points
const up = new Vector3();
const turn = new Matrix4();
const v = new Vector3();

const RAISED = 0.035; // m: the origin of most guns lies above the grip
const AT_GRIP: ReadonlySet<string> = new Set(['glock', 'taser', 'knife']);
const raised = (kind: string): number => (AT_GRIP.has(kind) ? 0 : RAISED);

type Mesh = NonNullable<NpcWeapon['mesh']>;

const PLACE: Record<'gun' | 'knife' | 'bat' | 'item', (h: Human, W: NpcWeapon, mesh: Mesh) => void> = {
  gun(h, W, mesh) {
    const { loco } = h;
    findGrip(h);
    const { heading: a } = loco;
    if (loco.carrying) d.copy(loco.carryDir);
    else if (loco.armMode[1] === 'aim') d.copy(loco.barrel);
    else d.set(Math.sin(a), isLong(W.kind) ? -0.9 : -2.5, Math.cos(a)).normalize();
    point(mesh, UP);
    mesh.position.addScaledVector(up.setFromMatrixColumn(turn, 1), raised(W.kind));
    const { support }: Partial<CarriedData> = mesh.userData;
    if (!support || !(loco.carrying || loco.armMode[0] === 'aim')) return;
    loco.supportPt.copy(support).applyQuaternion(mesh.quaternion).add(mesh.position);
    loco.supportOn = true;
  },
  knife(h, _W, mesh) {
    const x = findGrip(h);
    const { heading: a } = h.loco;
    d.fromArray(x, 3 * P.WRI_R)
      .sub(v.fromArray(x, 3 * P.ELB_R))
      .normalize();
    d.addScaledVector(v.set(Math.sin(a), 0.2, Math.cos(a)), 0.8).normalize();
    const { punch, armTarget } = h.loco;
    v.fromArray(x, 3 * P.SHO_R)
      .sub(armTarget[1])
      .negate()
      .normalize(); // the way of a stab
    if (punch[1] > 0) d.lerp(v, punch[1]).normalize();
    point(mesh, UP);
    mesh.position.addScaledVector(d, 0.04);
  },
  bat(h, W, mesh) {
    const x = findGrip(h);
    const { heading: a, armMode } = h.loco;
    const [sin, cos] = [Math.sin(a), Math.cos(a)];
    if (armMode[1] === 'bat') d.set(-0.55 * sin - 0.3 * cos, 1, -0.55 * cos + 0.3 * sin);
    else d.set(0.22 * sin - 0.08 * cos, -1, 0.22 * cos + 0.08 * sin);
    d.normalize();
    v.fromArray(x, 3 * P.SHO_L)
      .add(up.fromArray(x, 3 * P.SHO_R))
      .multiplyScalar(0.5);
    v.subVectors(grip, v); // out of the shoulders through the hands
    if (!h.loco.swingDown || W.swing < 0) v.setY(0).normalize().setY(0.15);
    v.normalize();
    d.lerp(v, sweep(W.swing)).normalize();
    mesh.quaternion.setFromUnitVectors(UP, d);
    mesh.position.copy(grip).addScaledVector(d, -KNOB);
  },
  item(h, _W, mesh) {
    findGrip(h);
    mesh.position.copy(grip);
    mesh.rotation.set(0, h.loco.heading, 0);
  },
};

const KNOB = 0.12; // m from the right hand

/** 0 as it rests, 1 straight out. */
function sweep(w: number): number {
  if (w < 0) return 0;
  if (w < 0.3) return w / 0.6;
  return w < 0.7 ? 1 : 1 - (w - 0.7) / 0.3;
}

function findGrip(h: Human): Float32Array {
  const { rag } = h;
  const x = rag._unposed ? rag.x : rag._posed; // as the body has been drawn
  grip
    .fromArray(x, 3 * P.WRI_R)
    .add(v.fromArray(x, 3 * P.HAND_R))
    .multiplyScalar(0.5);
  return x;
}

/** Its -Z along `d`, at the grip. */
function point(mesh: Mesh, above: Vector3): void {
  mesh.quaternion.setFromRotationMatrix(turn.lookAt(ORIGIN, d, above));
  mesh.position.copy(grip);
}

// ---- in its holster

const HIP = new Vector3(-0.175, -0.03, 0.01); // m, in the pelvis' frame
const hips = new Matrix4();

function wear({ mesh: { skeleton } }: Human, mesh: Mesh): void {
  skeleton.place(B.PELVIS, hips);
  hips.extractBasis(up, v, d); // left, up, ahead
  mesh.quaternion.setFromRotationMatrix(turn.makeBasis(up.negate(), d, v)); // its muzzle looks down
  mesh.position.copy(HIP).applyMatrix4(hips);
}

// ---- on the ground: wherever the hand points

const toWrist = new Vector3();
const toThumb = new Vector3();

function inLimpHand(h: Human, { kind, mesh }: NpcWeapon): void {
  if (!mesh) return;
  findGrip(h);
  const o = 16 * B.HAND_R;
  toWrist.fromArray(h.rag.frames, o + 4).normalize();
  toThumb.fromArray(h.rag.frames, o + 8).normalize();
  if (kind === 'thrown') {
    mesh.position.copy(grip);
    return;
  }
  if (kind === 'bat') {
    d.copy(toThumb).addScaledVector(toWrist, -0.25).normalize();
    mesh.quaternion.setFromUnitVectors(UP, d);
    mesh.position.copy(grip).addScaledVector(d, -KNOB);
    return;
  }
  d.copy(toThumb).multiplyScalar(0.6).addScaledVector(toWrist, -0.8).normalize();
  point(mesh, toThumb);
  mesh.position.addScaledVector(up.setFromMatrixColumn(turn, 1), raised(kind));
}

// ---- carried without aiming

const ASIDE = 0.9; // rad

/** Muzzle down before the feet, toward `look`. False without a gun or taser in the hand. */
export function lowReady({ loco, wpn }: Human, look: Vector3 | null = null): boolean {
  if (!wpn || !isAimed(wpn.kind) || wpn.dropped) return false;
  loco.armMode[0] = loco.armMode[1] = 'aim';
  loco.aimRifle = isLong(wpn.kind);
  loco.lowReady = true;
  const { root, heading } = loco;
  const off = look ? wrapPi(Math.atan2(look.x - root.x, look.z - root.z) - heading) : 0;
  const a = heading + Math.max(-ASIDE, Math.min(ASIDE, off)); // never backward
  loco.aimPt.set(root.x + 2.2 * Math.sin(a), root.y + 0.1, root.z + 2.2 * Math.cos(a));
  return true;
}
