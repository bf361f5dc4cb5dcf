// body-skeleton.ts: the bones of a drawn body, which lie in one flat array beside each other.

import { Bone, type Matrix4, Skeleton } from 'three';
import { invertRigid, placeBones } from '../skeleton/transform';
import type { SkinBone } from './body-def';

/** Who works out a column-major 4x4 matrix for each bone. */
export interface Framed {
  readonly frames: Float32Array;
  readonly poses: number; // times that it has done so
}

/**
 * A Skeleton keeps each bone in an object of its own. To copy the bones of 32 people into them took 1.7 R of a fight's
 * frame, most of it waiting for memory, and drawing copied them once more. Here the renderer gets them straight from the
 * array in which the body works them out.
 *
 * Whoever asks for `bones` finds them in place and may move them: until the next `follow` they are drawn as they stand.
 */
export class BodySkeleton extends Skeleton {
  private source: Framed | null = null; // null: what the bones themselves say
  private written = -1; // the `poses` that the renderer has

  private readonly fromRest: Float32Array;
  private readonly own: readonly Bone[];

  constructor(restFrames: Float32Array, count: number) {
    super(restBones(restFrames, count));
    this.fromRest = inverses(restFrames);
    this.own = this.bones;
    Object.defineProperty(this, 'bones', {
      get: () => {
        this.settle();
        this.source = null;
        return this.own;
      },
    });
  }

  /** From now on the bones are drawn where `source` has them when the picture is made, until somebody moves them by hand. */
  follow(source: Framed): void {
    if (this.source !== source) this.written = -1;
    this.source = source;
  }

  /** Nobody has moved the bones by hand. */
  get follows(): boolean {
    return this.source !== null;
  }

  /** Puts the bones themselves where they are drawn. */
  settle(): void {
    const frames = this.source?.frames;
    if (frames) for (const [b, bone] of this.own.entries()) bone.matrixWorld.fromArray(frames, 16 * b);
  }

  /** Where a bone is drawn. */
  place(bone: SkinBone, out: Matrix4): Matrix4 {
    return this.source
      ? out.fromArray(this.source.frames, 16 * bone)
      : out.copy(this.bones[bone].matrixWorld);
  }

  /** Three.js calls this for every picture that shows the body. */
  override update(): void {
    const { source, boneMatrices, boneTexture } = this;
    if (!source || !boneMatrices) {
      super.update();
      return;
    }
    const { frames } = source; // a body may pose itself only now
    if (this.written === source.poses) return;
    this.written = source.poses;
    placeBones(boneMatrices, frames, this.fromRest);
    if (boneTexture) boneTexture.needsUpdate = true;
  }
}

function restBones(restFrames: Float32Array, count: number): Bone[] {
  return Array.from({ length: count }, (_, b) => {
    const bone = new Bone();
    bone.matrixAutoUpdate = false;
    bone.matrixWorldAutoUpdate = false;
    bone.matrixWorld.fromArray(restFrames, 16 * b);
    return bone;
  });
}

const known = new WeakMap<Float32Array, Float32Array>();

/** Of a kind of body, for all of them. */
function inverses(restFrames: Float32Array): Float32Array {
  let inv = known.get(restFrames);
  if (!inv) {
    inv = new Float32Array(restFrames.length);
    for (let o = 0; o < inv.length; o += 16) invertRigid(restFrames, o, inv, o);
    known.set(restFrames, inv);
  }
  return inv;
}
