// wear.ts: puts a helmet and a vest on a person, and takes them off.

import { Matrix4, SkinnedMesh, type Texture, type Vector3 } from 'three';
import { getCustom } from '../../core/custom';
import { VEST_SPEC, type VestStats, vestStats } from '../../core/custom-stats';
import type { Creature } from '../creature/creature';
import { yoxiHairOn } from '../design/wear-hair';
import { hasAvatar, isPerson } from '../human/person';
import type { CutPlane } from '../skin/cut-plane';
import type { ArmorBurn } from './burning';
import { fittedVest } from './fitting';
import { armorMaterial } from './materials';
import { type ArmorPieceDef, armorPiece } from './pieces';

export interface WornVest extends VestStats {
  ceramicT: number; // J, the share of its brittle layers
  cracks: { front: number; back: number };
}

/** One mesh on a wearer. */
export interface WornPiece {
  readonly mesh: SkinnedMesh;
  id: string; // of the piece; a lens has its helmet's
  readonly lens: boolean;
  own: boolean; // has its own copy of the geometry
  burn: ArmorBurn | null; // and of the material
}

export interface ArmorState {
  head: string; // 'none' once it has come off
  body: string;
  readonly pieces: WornPiece[]; // helmet, its lens, vest; their meshes are in the world's scene
  boom: number; // s left on a bomb vest's fuse, -1: none runs
  c4: boolean; // it still carries its charges
  vest: WornVest | null; // the player's recipe, as it was when the vest was put on
  speedK: number; // x, on the wearer's pace
  readonly cuts: { ci: number; plane: CutPlane | null }[];
  headV: Vector3 | null; // m/s, at the last look
  physT: number; // s of physics since
  strap?: boolean; // fastened
}

const AT_REST = new Matrix4();
export const LENS_ORDER = 4; // after the skin; these throw no shadows

/** Replaces whatever is worn. Animals and imported avatars wear none. */
export function equipArmor(c: Creature, head = 'none', body = 'none'): void {
  if (!isPerson(c) || hasAvatar(c)) return;
  removeArmor(c);
  yoxiHairOn(c, head);
  if (isNone(head) && isNone(body)) return;
  const worn: ArmorState = {
    head,
    body,
    pieces: [],
    boom: -1,
    c4: body === 'bomb',
    vest: body === 'custom' ? recipe() : null,
    speedK: 1,
    cuts: [],
    headV: null,
    physT: 0,
  };
  c.armor = worn;
  for (const id of [head, body]) {
    const piece = armorPiece(id);
    for (const part of [piece, piece?.extra]) if (part) addPiece(c, worn, id, part);
  }
  if (worn.vest && c.brain) {
    worn.speedK = worn.vest.speedK;
    c.brain.speedMul = (c.brain.speedMul ?? 1) * worn.speedK;
  }
}

const isNone = (id: string): boolean => !id || id === 'none';

export const reflections = ({ game }: Creature): Texture | null => game.blood.surf.envRT?.texture ?? null;

function addPiece(c: Creature, worn: ArmorState, id: string, { geo, mat }: ArmorPieceDef): void {
  const fitted = id === worn.body ? fittedVest(geo, c.yoxiData) : geo;
  const mesh = new SkinnedMesh(fitted, armorMaterial(mat, reflections(c)));
  mesh.bind(c.mesh.skeleton, AT_REST); // without a matrix the skeleton would take its present pose for rest
  mesh.matrixAutoUpdate = false;
  const lens = mat === 'visor';
  mesh.castShadow = !lens;
  mesh.receiveShadow = true;
  if (lens) mesh.renderOrder = LENS_ORDER;
  mesh.boundingSphere = c.mesh.boundingSphere; // which follows the body
  mesh.visible = !c.game.xray?.enabled;
  c.world.scene.add(mesh);
  worn.pieces.push({ mesh, id, lens, own: false, burn: null });
}

function recipe(): WornVest | null {
  const stats = vestStats();
  if (!stats) return null;
  const ceramic = getCustom('vest')?.layers.filter((id) => id === 'ceramic').length ?? 0;
  return { ...stats, ceramicT: ceramic * VEST_SPEC.ceramic.T, cracks: { front: 0, back: 0 } };
}

export function removeArmor(c: Creature): void {
  const { armor: worn } = c;
  if (!worn) return;
  for (const piece of [...worn.pieces]) takeOff(c, worn, piece);
  if (c.brain?.speedMul) c.brain.speedMul /= worn.speedK;
  c.armor = null;
}

/** Frees what only this wearer had. */
export function takeOff(c: Creature, worn: ArmorState, piece: WornPiece): void {
  const { mesh } = piece;
  c.world.scene.remove(mesh);
  worn.pieces.splice(worn.pieces.indexOf(piece), 1);
  if (piece.own) mesh.geometry.dispose();
  piece.burn?.material.dispose();
}
