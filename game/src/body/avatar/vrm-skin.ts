// vrm-skin.ts: an avatar on one person. Only the look is its own: the ragdoll, wounds and mind below stay the person's. This
// file has all fields and names; the work lies in the files beside it.

import type { VRMExpressionManager } from '@pixiv/three-vrm';
import type {
  BufferGeometry,
  Material,
  Matrix4,
  Mesh,
  MeshDepthMaterial,
  MeshStandardMaterial,
  Object3D,
  Skeleton,
  SkinnedMesh,
} from 'three';
import { Group, Vector4 } from 'three';
import { wait } from '../../core/waiting';
import type { Creature } from '../creature/creature';
import type { SkinBone } from '../shape/body-def';
import type { CutPlane } from '../skin/cut-plane';
import { build } from './build';
import { precompileVariants } from './compile';
import { onCut } from './cuts';
import * as drive from './drive';
import { face } from './face';
import type { Avatar } from './parse';
import { MOST_STUMPS, setDoubleSided, setGhost } from './shading';
import type { Springs } from './springs';

/** A humanoid node of the avatar, moved with a bone of the game. */
export interface DrivenNode {
  node: Object3D;
  bone: SkinBone;
  K: Matrix4; // from the bone's frame to the node's world matrix
}

/** What a cut changes of one geometry. The arrays are those behind its attributes. */
export interface AvatarGeometry {
  g: BufferGeometry;
  n: number; // vertices
  pos: Float32Array; // at rest
  si: Uint16Array;
  sw: Float32Array;
  piece: Float32Array;
  pieceBits: Uint16Array; // bit c: beyond cut c
  meshes: SkinnedMesh[];
}

const SLICE = 6; // ms that a build may hold the game

export class VRMSkin {
  first = true; // not yet placed by sync
  ds = false; // its materials are two-sided
  ghostOn = false; // the x-ray shell is on
  dead = false;
  _t = 0; // ms, when the build last gave the thread back
  readonly root = new Group();
  readonly u = {
    uQuvCut: { value: 0 }, // bit c: cut c is done
    uQuvNS: { value: 0 }, // stumps in use
    uQuvStump: { value: Array.from({ length: MOST_STUMPS }, () => new Vector4()) }, // centre at rest, radius
  };

  // From the build on
  scale = 1;
  springGB: SkinBone[] = []; // for each of the avatar's own bones, the game's that carries it
  skeleton!: Skeleton; // the person's 25 bones, then the avatar's own
  drive: DrivenNode[] = []; // parents first
  geos: AvatarGeometry[] = [];
  meshes: SkinnedMesh[] = [];
  worn: Mesh[] = []; // glasses and whatever else hangs on its nodes without being skin
  readonly mats = new Set<Material>();
  ghost: MeshStandardMaterial | null = null;
  hidden: Material | null = null;
  depth: MeshDepthMaterial | null = null;
  flesh: Material | null = null; // of the ends of its cuts
  em: VRMExpressionManager | null = null;
  readonly fx = { blink: 0, aa: 0, sad: 0, angry: 0, surprised: 0 };
  springs: Springs | null = null; // from the first sync on
  blinkT = 0; // s to the next blink
  blinkK = 0; // s that the eyes stay shut

  constructor(
    readonly c: Creature,
    readonly vrm: Avatar,
  ) {
    this.root.visible = false;
  }

  build(): Promise<void> {
    return build(this);
  }

  /** Gives the thread back once the build has held it for a while, or now. */
  async _yield(force = false): Promise<void> {
    if (!force && performance.now() - this._t < SLICE) return;
    await wait(0);
    this._t = performance.now();
    if (this.dead) throw new Error('VRM build cancelled');
  }

  /** What a hole in the skin, a cut and the x-ray will need, while the game goes on. */
  precompileVariants(): Promise<void> {
    return precompileVariants(this);
  }

  /** Once per frame in which the world moves, and once with 0 after the build. */
  sync(dt: number): void {
    drive.sync(this, dt);
  }

  face(dt: number): void {
    face(this, dt);
  }

  /** Takes the avatar off. The caller clears the person's `vrm`. */
  dispose(): void {
    drive.dispose(this);
  }

  /** The x-ray shell in place of the avatar's materials, or those again. */
  _setGhost(on: boolean): void {
    setGhost(this, on);
  }

  /** From now on one may look at the inside of its skin. */
  _setDS(): void {
    setDoubleSided(this);
  }

  /** After the body has parted at cut point ci. */
  onCut(ci: number, plane: Pick<CutPlane, 'p' | 'n'>): void {
    onCut(this, ci, plane);
  }
}
