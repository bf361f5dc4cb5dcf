// build.ts: the player's own body as two copies: one that stands in the world, and the arms alone before the eye.

import {
  type BufferAttribute,
  type BufferGeometry,
  type Color,
  Group,
  type Material,
  Matrix4,
  type Mesh,
  MeshBasicMaterial,
  type Object3D,
  SkinnedMesh,
  type Texture,
} from 'three';
import { fittedVest } from '../../body/armor/fitting';
import { armorMaterial } from '../../body/armor/materials';
import { armorPiece, bodyList, HEADS } from '../../body/armor/pieces';
import { LENS_ORDER } from '../../body/armor/wear';
import { hairGeometry } from '../../body/design/hair';
import { hairMaterial } from '../../body/design/hair-material';
import { yoxiColors, yoxiDef } from '../../body/design/person';
import { type MyYoxiData, yoxiScale } from '../../body/design/record';
import { HAIR_COLS } from '../../body/design/tables';
import type { BodyDef } from '../../body/shape/body-def';
import { createSkinnedMesh, type SkinMesh } from '../../body/shape/mesh-builder';
import { REGION } from '../../body/shape/regions';
import { type CreatureMaterials, createCreatureMaterials } from '../../body/skin/materials';
import { shadeBody } from '../../body/skin/own-shade';
import { setHalves } from '../../body/skin/twist';
import { setRestOrigins } from '../../body/skin/volume';
import { emptyHand, type HandMesh, paintHand } from '../hands/hand-mesh';
import { type BodyParts, partTriangles } from './triangles';

/** Invisible in the picture, and still there for the sun. */
const SHADOW_ONLY = new MeshBasicMaterial({ colorWrite: false, depthWrite: false });

/** One copy: its bones are written by whoever poses it. */
interface Copy {
  readonly mats: CreatureMaterials;
  readonly skin: SkinMesh;
  readonly hands: readonly [right: SkinnedMesh, left: SkinnedMesh];
}

export interface BuiltBody {
  readonly def: BodyDef;
  readonly s: number; // x a standard person
  readonly skinColour: Color;
  readonly parts: BodyParts;
  readonly root: Group; // in the world
  readonly vmGroup: Group; // before the eye
  readonly world: Copy;
  readonly view: Copy;
  readonly headParts: readonly { mesh: SkinnedMesh; material: Material | Material[] }[];
  readonly relaxed: readonly [right: HandMesh, left: HandMesh];
  readonly fists: readonly [right: HandMesh, left: HandMesh];
}

export function buildBody(rec: MyYoxiData, reflections: Texture | null): BuiltBody {
  const def = yoxiDef(rec);
  const parts = partTriangles(def.BODY);
  const colours = yoxiColors(rec);
  const skinColour = colours[REGION.SKIN];
  const pair = (fist: boolean) => {
    const both = [emptyHand(-1, fist), emptyHand(1, fist)] as const;
    for (const hand of both) paintHand(hand, skinColour);
    return both;
  };
  const relaxed = pair(false);
  const world = copyOf(def, colours, parts.whole, relaxed);
  const view = copyOf(def, colours, parts.arms, relaxed);
  for (const mesh of [world.skin, ...world.hands]) mesh.castShadow = mesh.receiveShadow = true;
  const root = new Group();
  const vmGroup = new Group();
  const headParts = dress(root, world.skin, rec, reflections);
  root.add(world.skin, ...world.hands);
  vmGroup.add(view.skin, ...view.hands);
  return {
    ...{ def, s: yoxiScale(rec), skinColour, parts, root, vmGroup, world, view, headParts, relaxed },
    fists: pair(true),
  };
}

function copyOf(
  def: BodyDef,
  colours: readonly Color[],
  triangles: BufferAttribute,
  hands: readonly [HandMesh, HandMesh],
): Copy {
  const mats = createCreatureMaterials();
  setRestOrigins(mats.u, def.REST_FRAMES, def.NB);
  setHalves(mats.u, def);
  if (def.BODY.eye) mats.u.uEye.value.fromArray(def.BODY.eye);
  shadeBody(def);
  const skin = createSkinnedMesh(def.BODY, colours, mats, def.REST_FRAMES, def.NB);
  skin.frustumCulled = skin.castShadow = false;
  // The arrays are everybody's and let go of before the renderer frees what is left; the triangles are our own
  skin.geometry.setIndex(triangles);
  skin.geometry.addEventListener('dispose', () => {
    skin.geometry.setIndex(triangles);
  });
  const hand = ({ geo }: HandMesh) => {
    const mesh = worn(skin, geo, mats.normal);
    mesh.customDepthMaterial = mats.depth;
    return mesh;
  };
  return { mats, skin, hands: [hand(hands[0]), hand(hands[1])] };
}

const AT_REST = new Matrix4();

/** Something that moves with the same bones. */
function worn({ skeleton }: SkinnedMesh, geometry: BufferGeometry, material: Material): SkinnedMesh {
  const mesh = new SkinnedMesh(geometry, material);
  mesh.bind(skeleton, AT_REST);
  mesh.matrixAutoUpdate = mesh.frustumCulled = false;
  return mesh;
}

/** Hair, helmet and vest. Returns what sits on the head. */
function dress(
  root: Object3D,
  skin: SkinnedMesh,
  rec: MyYoxiData,
  reflections: Texture | null,
): BuiltBody['headParts'] {
  const onHead: { mesh: SkinnedMesh; material: Material | Material[] }[] = [];
  const add = (geometry: BufferGeometry, material: Material, head: boolean) => {
    const mesh = worn(skin, geometry, material);
    mesh.receiveShadow = true;
    mesh.castShadow = !material.transparent;
    if (material.transparent) mesh.renderOrder = LENS_ORDER;
    if (head) onHead.push({ mesh, material });
    root.add(mesh);
  };
  const helmet = HEADS.includes(rec.helm) ? rec.helm : 'none';
  const vest = bodyList().includes(rec.vest) ? rec.vest : 'none';
  const hair = hairGeometry(rec, helmet);
  if (hair) add(hair, hairMaterial(HAIR_COLS[rec.hairCol]), true);
  for (const id of [helmet, vest]) {
    const piece = armorPiece(id);
    for (const part of [piece, piece?.extra]) {
      if (!part) continue;
      const geometry = id === vest ? fittedVest(part.geo, rec) : part.geo;
      add(geometry, armorMaterial(part.mat, reflections), id === helmet);
    }
  }
  return onHead;
}

/** Frees what this body alone has. Hair, armour and the arrays of the skin are everybody's. */
export function disposeBody({ world, view, relaxed, fists, root, vmGroup }: BuiltBody): void {
  root.removeFromParent();
  vmGroup.removeFromParent();
  for (const { mats, skin } of [world, view]) {
    skin.geometry.dispose();
    skin.skeleton.dispose();
    for (const material of [mats.normal, mats.xray, mats.depth]) material.dispose();
    mats.tex.dispose();
  }
  for (const { geo } of [...relaxed, ...fists]) geo.dispose();
}

/**
 * What the player's own eye doesn't see of the body: its head, and each arm that is drawn before the eye instead. Their
 * shadows stay.
 */
export function hideFromEye(body: BuiltBody, fp: boolean, right: boolean, left: boolean): void {
  const { world, headParts, parts } = body;
  const { normal } = world.mats;
  world.skin.material = [normal, SHADOW_ONLY];
  parts.show(world.skin.geometry, fp, right, left);
  for (const { mesh, material } of headParts) mesh.material = fp ? SHADOW_ONLY : material;
  world.hands[0].material = fp && right ? SHADOW_ONLY : normal;
  world.hands[1].material = fp && left ? SHADOW_ONLY : normal;
}

export const setHand = (mesh: Mesh, { geo }: HandMesh): void => {
  mesh.geometry = geo;
};
