// springs.ts: what swings on an avatar: hair, skirts, ears.

import type { VRMSpringBoneJoint } from '@pixiv/three-vrm';
import { type Object3D, Quaternion } from 'three';
import type { Avatar } from './parse';

const STEP = 1 / 60; // s: springs of this format keep their speed from step to step, whatever the time between
const MOST = 4; // steps a frame

/** What is reckoned anew in each step. */
interface Link {
  readonly node: Object3D;
  readonly joints: readonly VRMSpringBoneJoint[]; // none: it only carries others, or keeps them off the body
  readonly from: Quaternion; // how it hung one step ago
  readonly to: Quaternion;
}

/** In steps of their own, drawn in between: hair swings as slowly as the world does, and as fast on every screen. */
export class Springs {
  private readonly links: readonly Link[]; // parents first
  private time = 0; // s since the last step

  constructor(private readonly avatar: Avatar) {
    this.links = linksOf(avatar);
  }

  /** Hangs from where the body is now, at rest. */
  reset(): void {
    this.avatar.springBoneManager?.reset();
    for (const { node, from, to } of this.links) from.copy(to.copy(node.quaternion));
  }

  advance(dt: number): void {
    this.time = Math.min(this.time + dt, MOST * STEP);
    for (; this.time >= STEP; this.time -= STEP) this.step();
    for (const { node, joints, from, to } of this.links) {
      if (joints.length === 0) continue;
      node.quaternion.slerpQuaternions(from, to, this.time / STEP);
      node.updateMatrix();
    }
  }

  /** The library's own round through its joints leaves 5 kB of garbage. */
  private step(): void {
    for (const { node, joints, from, to } of this.links) {
      node.updateMatrix();
      node.updateWorldMatrix(false, false);
      for (const joint of joints) {
        const { child } = joint; // its place tells the joint how long the bone is
        if (child?.parent === node) child.matrixWorld.multiplyMatrices(node.matrixWorld, child.matrix);
        joint.update(STEP);
      }
      from.copy(to);
      to.copy(node.quaternion);
    }
  }
}

/** Nodes that follow the body are placed by others. */
function linksOf({ scene, springBoneManager }: Avatar): Link[] {
  const joints = [...(springBoneManager?.joints ?? [])];
  const needed = new Set<Object3D>();
  const need = (node: Object3D | null) => {
    for (let one = node; one; one = one.parent) needed.add(one);
  };
  for (const { bone, center } of joints) {
    need(bone);
    need(center);
  }
  for (const collider of springBoneManager?.colliders ?? []) need(collider);
  const links: Link[] = [];
  scene.traverse((node) => {
    if (!needed.has(node) || !node.matrixWorldAutoUpdate) return;
    const own = joints.filter(({ bone }) => bone === node);
    links.push({ node, joints: own, from: new Quaternion(), to: new Quaternion() });
  });
  return links;
}
