// stance.ts: poses an avatar as the game's people stand at rest, and measures how far each of its joints then lies from theirs.
// All lengths are those of the rest pose, m.

import type { VRMHumanBoneName } from '@pixiv/three-vrm';
import { type Group, type Matrix4, type Object3D, Quaternion, type Scene, Vector3 } from 'three';
import type { Pair, Particle, SkinBone } from '../shape/body-def';
import { B } from '../skeleton/bones';
import { P, restPoint } from '../skeleton/particles';
import type { Avatar } from './parse';

type Name = VRMHumanBoneName;

// ---- who answers for whom

const SIDES = [
  ['left', 'L'],
  ['right', 'R'],
] as const;

/** The game's bone for each of a humanoid's; a long one has two halves. */
const HB: Partial<Record<string, readonly [near: SkinBone, far?: SkinBone]>> = {
  hips: [B.PELVIS],
  spine: [B.SPINE],
  chest: [B.CHEST],
  upperChest: [B.CHEST],
  neck: [B.NECK],
  head: [B.HEAD],
  leftEye: [B.HEAD],
  rightEye: [B.HEAD],
  jaw: [B.HEAD],
};
/** A bone, the particles whose direction it takes at rest, and the bone that it points to now. Parents come first. */
const ALIGN: (readonly [Name, ...Pair, Name])[] = [];
const TARGETS = new Map<string, Particle>();
/** Between these joints arms and legs grow or shrink to the game's lengths; hands, feet and the head keep their size. */
const SPANS: [string, string][] = [];

for (const [side, s] of SIDES) {
  HB[`${side}Shoulder`] = [B.CHEST];
  HB[`${side}UpperArm`] = [B[`UPARM1_${s}`], B[`UPARM2_${s}`]];
  HB[`${side}LowerArm`] = [B[`FORE1_${s}`], B[`FORE2_${s}`]];
  HB[`${side}Hand`] = [B[`HAND_${s}`]];
  HB[`${side}UpperLeg`] = [B[`THIGH1_${s}`], B[`THIGH2_${s}`]];
  HB[`${side}LowerLeg`] = [B[`SHIN1_${s}`], B[`SHIN2_${s}`]];
  HB[`${side}Foot`] = HB[`${side}Toes`] = [B[`FOOT_${s}`]];
  const arm = [P[`SHO_${s}`], P[`ELB_${s}`], P[`WRI_${s}`], P[`HAND_${s}`]];
  const leg = [P[`HIP_${s}`], P[`KNEE_${s}`], P[`ANK_${s}`], P[`TOE_${s}`]];
  const armBones: Name[] = [`${side}UpperArm`, `${side}LowerArm`, `${side}Hand`, `${side}MiddleProximal`];
  const legBones: Name[] = [`${side}UpperLeg`, `${side}LowerLeg`, `${side}Foot`, `${side}Toes`];
  SPANS.push([`${side}Shoulder`, `${side}UpperArm`]);
  for (const [points, bones] of [
    [arm, armBones],
    [leg, legBones],
  ] as const) {
    for (let k = 0; k < 3; k++) {
      ALIGN.push([bones[k], points[k], points[k + 1], bones[k + 1]]);
      TARGETS.set(bones[k], points[k]);
      if (k < 2) SPANS.push([bones[k], bones[k + 1]]);
    }
  }
}

const TORSO: readonly string[] = ['spine', 'chest', 'upperChest', 'neck', 'head'];
const BETWEEN: readonly string[] = ['spine', 'chest', 'upperChest', 'neck', 'leftShoulder', 'rightShoulder'];

// ---- the pose

const [, HIP_HEIGHT] = restPoint(P.HIP_L);
const LEAST_HEIGHT = 0.05; // m: hips below that say nothing of the avatar's size

const at = (node: Object3D): Vector3 => new Vector3().setFromMatrixPosition(node.matrixWorld);
const restAt = (particle: Particle): Vector3 => new Vector3(...restPoint(particle));

/** Arms hang, and the hips are as high as the game's. Returns the avatar's scale. */
export function takeStance(avatar: Avatar, root: Group, world: Scene): number {
  const { humanoid, scene, nodeConstraintManager } = avatar;
  humanoid.resetNormalizedPose();
  root.add(scene);
  world.add(root);
  root.updateMatrixWorld(true);
  const thigh = humanoid.getNormalizedBoneNode('leftUpperLeg');
  const height = thigh ? at(thigh).y : 0;
  const scale = height > LEAST_HEIGHT ? HIP_HEIGHT / height : 1;
  root.scale.setScalar(scale);
  root.updateMatrixWorld(true);

  for (const [name, from, to, child] of ALIGN) {
    const bone = humanoid.getNormalizedBoneNode(name);
    const next = humanoid.getNormalizedBoneNode(child);
    if (bone && next) point(bone, next, restAt(to).sub(restAt(from)).normalize());
  }
  humanoid.update(); // the model's own bones take the pose
  humanoid.autoUpdateHumanBones = false;
  humanoid.normalizedHumanBonesRoot.removeFromParent();
  root.updateMatrixWorld(true);
  if (nodeConstraintManager) {
    nodeConstraintManager.update(); // sleeves follow the arms down
    root.updateMatrixWorld(true);
  }
  return scale;
}

/** Turns a bone the shortest way until the next one lies in that direction. */
function point(bone: Object3D, next: Object3D, way: Vector3): void {
  const now = at(next).sub(at(bone)).normalize();
  const turn = new Quaternion().setFromUnitVectors(now, way);
  const wanted = bone.getWorldQuaternion(new Quaternion()).premultiply(turn);
  const parent = bone.parent?.getWorldQuaternion(new Quaternion()) ?? new Quaternion();
  bone.quaternion.copy(parent.invert().multiply(wanted));
  bone.updateWorldMatrix(false, true);
}

// ---- its bones in that pose

/** From one joint to the next. */
interface Span {
  from: Vector3;
  way: Vector3;
  shift: Vector3; // of the next joint
}

export interface HumanBone {
  name: string;
  node: Object3D;
  at: Vector3; // its joint in the stance
  world: Matrix4;
  shift: Vector3; // to the game's joint
  span: Span | null;
  near: SkinBone; // the game's bone that carries it, ...
  far: SkinBone; // ... and its other half, or the same
  shaft: Span | null; // along which one half hands over to the other
}

export class Measured {
  private readonly byNode = new Map<Object3D, HumanBone>();
  private readonly byName = new Map<string, HumanBone>();
  readonly hips: HumanBone;

  constructor({ humanoid }: Avatar) {
    const { byName } = this;
    for (const [name, bone] of Object.entries(humanoid.rawHumanBones)) {
      if (!bone) continue;
      const { node } = bone;
      const own: HumanBone = {
        name,
        node,
        at: at(node),
        world: node.matrixWorld.clone(),
        shift: new Vector3(),
        span: null,
        near: B.PELVIS,
        far: B.PELVIS,
        shaft: null,
      };
      byName.set(name, own);
      this.byNode.set(node, own);
    }
    const hips = byName.get('hips');
    if (!hips) throw new Error('Not a VRM file (no humanoid)');
    this.hips = hips;
    this.shiftJoints();
    this.findSpans();
    for (const bone of byName.values()) this.findCarrier(bone);
  }

  /** The bone that a node is or hangs on. */
  boneOf(node: Object3D | null): HumanBone | null {
    for (let up = node; up; up = up.parent) {
      const bone = this.byNode.get(up);
      if (bone) return bone;
    }
    return null;
  }

  isHuman(node: Object3D): boolean {
    return this.byNode.has(node);
  }

  private shiftJoints(): void {
    const { byName, hips } = this;
    const shifted = new Map<HumanBone, Vector3>();
    const moveTo = (name: string, target: Vector3) => {
      const bone = byName.get(name);
      if (bone) shifted.set(bone, target.sub(bone.at));
    };
    for (const [name, particle] of TARGETS) moveTo(name, restAt(particle));
    const thighs = (['leftUpperLeg', 'rightUpperLeg'] as const).map((name) => byName.get(name));
    const aside = new Vector3();
    if (thighs.every((bone) => bone !== undefined)) {
      for (const bone of thighs) aside.addScaledVector(shifted.get(bone) ?? aside, 0.5);
    }
    shifted.set(hips, aside);

    const arms = (['leftUpperArm', 'rightUpperArm'] as const).map((name) => byName.get(name));
    if (arms.every((bone) => bone !== undefined)) {
      const low = hips.at.y;
      const newLow = low + aside.y;
      const high = (arms[0].at.y + arms[1].at.y) / 2;
      const k = (restPoint(P.SHO_L)[1] - newLow) / Math.max(0.05, high - low);
      for (const name of BETWEEN) {
        const from = byName.get(name)?.at;
        if (from) moveTo(name, new Vector3(from.x + aside.x, newLow + (from.y - low) * k, from.z + aside.z));
      }
    }
    moveTo('head', restAt(P.NECK).lerp(restAt(P.HEAD), SKULL_BASE));

    for (const bone of byName.values()) {
      let by: HumanBone | null = bone;
      while (by && !shifted.has(by)) by = this.boneOf(by.node.parent);
      if (by) bone.shift.copy(shifted.get(by) ?? aside);
    }
  }

  private findSpans(): void {
    const chain = TORSO.filter((name) => this.byName.has(name));
    const torso = chain.slice(1).map((name, i): [string, string] => [chain[i], name]);
    for (const [name, next] of [...SPANS, ...torso]) {
      const bone = this.byName.get(name);
      const end = this.byName.get(next);
      if (bone && end) bone.span = { from: bone.at, way: end.at.clone().sub(bone.at), shift: end.shift };
    }
  }

  /** Fingers go with their hand, eyes with the head. */
  private findCarrier(bone: HumanBone): void {
    for (let by: HumanBone | null = bone; by; by = this.boneOf(by.node.parent)) {
      const halves = HB[by.name];
      if (!halves) continue;
      const [near, far = near] = halves;
      Object.assign(bone, { near, far, shaft: far === near ? null : by.span });
      return;
    }
  }
}

const SKULL_BASE = 0.45; // of the way from neck to head

/** How far along a span a point lies: 0 at its beginning, 1 at its end, and beyond. */
function along({ from, way }: Span, x: number, y: number, z: number): number {
  const dot = (x - from.x) * way.x + (y - from.y) * way.y + (z - from.z) * way.z;
  return dot / Math.max(1e-8, way.lengthSq());
}

/** Adds w times the way from the avatar's shape to the game's, for a point that this bone carries. */
export function addShift(bone: HumanBone, x: number, y: number, z: number, w: number, sum: Vector3): void {
  const { shift, span } = bone;
  const t = span ? Math.min(1, Math.max(0, along(span, x, y, z))) : 0;
  sum.addScaledVector(shift, w * (1 - t));
  if (span) sum.addScaledVector(span.shift, w * t);
}

const HANDOVER = [0.42, 0.58]; // only the middle of a shaft blends, so that a broken bone bends the skin there

/** 0..1: how much of a point the far half of this bone carries. */
export function farShare({ shaft }: HumanBone, x: number, y: number, z: number): number {
  if (!shaft) return 0;
  const [from, to] = HANDOVER;
  const u = Math.min(1, Math.max(0, (along(shaft, x, y, z) - from) / (to - from)));
  return u * u * (3 - 2 * u);
}
