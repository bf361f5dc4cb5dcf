// rider.ts: the player on a motorbike, as others see them: a figure that never moves, in a jacket and a full-face helmet.

import {
  BufferAttribute,
  BufferGeometry,
  Color,
  Group,
  Mesh,
  MeshStandardMaterial,
  type Texture,
  Vector3,
} from 'three';
import { armorMaterial } from '../../body/armor/materials';
import { armorPiece } from '../../body/armor/pieces';
import { LENS_ORDER } from '../../body/armor/wear';
import { BEND } from '../../body/motion/close-round';
import { layArm } from '../../body/motion/pose-builder';
import { POSES } from '../../body/motion/poses';
import { skinOf } from '../../body/shape/closed-hands';
import { HUMAN_BODY } from '../../body/shape/human-mesh';
import { humanColors, randomLook } from '../../body/shape/looks';
import { isCutFace, REGION } from '../../body/shape/regions';
import { B, NB } from '../../body/skeleton/bones';
import { computeFrames, REST_INV } from '../../body/skeleton/frames';
import { LONG_BONES } from '../../body/skeleton/particles';
import { xformDir, xformPoint } from '../../body/skeleton/transform';
import { once } from '../../core/once';

/**
 * Builds a still figure whose geometry is bent once on the CPU, so no skeleton or skinning is
 * needed to draw it. The first call of riderMesh makes the models: ridingFrames turns a stored
 * pose into bone matrices, posed applies them to body and helmet, and coloured paints the body by
 * vertex. Later calls reuse those geometries and add a new group, meshes and skin material, so
 * changing or disposing of a geometry affects the other riders too.
 */
const BOTH_CLOSED = 3;
const GLOVES = new Color(0x17181a);
const LOOK = { ...randomLook(7), shirt: 0x24262b, pants: 0x2f3a4f, shoes: 0x1d1d1d };

const models = once(() => {
  const frames = ridingFrames();
  // A missing helmet or extra part is dropped by the flatMap below, and the figure is built
  // without it.
  const helmet = armorPiece('moto');
  return {
    body: coloured(posed(HUMAN_BODY.geometry, frames, skinOf(HUMAN_BODY, BOTH_CLOSED))),
    worn: [helmet, helmet?.extra].flatMap((piece) =>
      piece ? [{ geo: posed(piece.geo, frames), mat: piece.mat }] : [],
    ),
  };
});

/** Its origin lies between the footpegs. */
export function riderMesh(reflections: Texture | null = null): Group {
  const { body, worn } = models();
  const rider = new Group();
  const skin = new Mesh(body, new MeshStandardMaterial({ vertexColors: true, roughness: 0.8 }));
  skin.castShadow = skin.receiveShadow = true;
  rider.add(skin);
  for (const { geo, mat } of worn) {
    const piece = new Mesh(geo, armorMaterial(mat, reflections));
    const lens = mat === 'visor';
    piece.castShadow = !lens;
    piece.receiveShadow = true;
    if (lens) piece.renderOrder = LENS_ORDER;
    rider.add(piece);
  }
  return rider;
}

const SETTLED = 12; // calls after which the twist of the limbs has come to rest
const GRIP = { x: 0.3, y: 0.72, z: 0.66 }; // m, from its origin
const DOWN = Float32Array.of(0, -1, 0, 0, -1, 0); // where both palms face

/** The hands lie on the grips. */
function ridingFrames(): Float32Array {
  // A copy, since laying the arms and centring the bones would otherwise change the shared pose.
  const x = Float32Array.from(POSES.rideMoto);
  const fingers = new Vector3(0, -0.2, 1).normalize();
  for (const side of [1, -1]) {
    const wrist = new Vector3(side * GRIP.x, GRIP.y + BEND.out, GRIP.z).addScaledVector(fingers, -BEND.along);
    layArm(x, side, wrist, new Vector3(side, -0.5, -0.4), fingers, 1);
  }
  // After the arms are laid, so that each middle lies between the final ends: ends at heights 1.0
  // and 0.6 put it at 0.8.
  for (const { prox, mid, dist } of LONG_BONES) {
    for (let k = 0; k < 3; k++) x[3 * mid + k] = (x[3 * prox + k] + x[3 * dist + k]) / 2;
  }
  const frames = new Float32Array(16 * NB);
  // The direction (0, 0, 1) for each bone: every third number is 1.
  const ahead = Float32Array.from({ length: 3 * NB }, (_, i) => (i % 3 === 2 ? 1 : 0));
  for (let n = 0; n < SETTLED; n++) computeFrames(x, frames, ahead, null, null, DOWN);
  return frames;
}

/** The mesh as its bones bend it, without them. */
function posed(
  { attributes, index }: BufferGeometry,
  frames: Float32Array,
  [position, normal]: readonly BufferGeometry['attributes'][string][] = [
    attributes.position,
    attributes.normal,
  ],
): BufferGeometry {
  // Weights and bones are looked up by the same i as the positions, so a replacement position list
  // must keep the vertex order.
  const { skinIndex, skinWeight, color } = attributes;
  const at = new Float32Array(3 * position.count);
  const out = new Float32Array(3 * position.count);
  const v = new Float32Array(3);
  for (let i = 0; i < position.count; i++) {
    for (let k = 0; k < 4; k++) {
      const w = skinWeight.getComponent(i, k);
      if (w <= 0) continue;
      const o = 16 * skinIndex.getComponent(i, k);
      // From the rest pose into the bone's own space, then out to where the bone is now. v can be
      // source and target, as its numbers are read before the call.
      xformPoint(REST_INV, o, position.getX(i), position.getY(i), position.getZ(i), v, 0);
      xformPoint(frames, o, v[0], v[1], v[2], v, 0);
      // Weights of 0.75 and 0.25 on heights 1.0 and 1.2 add up to 1.05.
      for (let c = 0; c < 3; c++) at[3 * i + c] += w * v[c];
      xformDir(REST_INV, o, normal.getX(i), normal.getY(i), normal.getZ(i), v, 0);
      xformDir(frames, o, v[0], v[1], v[2], v, 0);
      for (let c = 0; c < 3; c++) out[3 * i + c] += w * v[c];
    }
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new BufferAttribute(at, 3));
  geo.setAttribute('normal', new BufferAttribute(out, 3));
  if (color) geo.setAttribute('color', color);
  geo.setIndex(index);
  // A blend of differently turned normals is too short: two at right angles, half each, give about
  // 0.71.
  geo.normalizeNormals();
  return geo;
}

const HANDS: ReadonlySet<number> = new Set([B.HAND_L, B.HAND_R]);
const ARMS: ReadonlySet<number> = new Set([
  ...[B.UPARM1_L, B.UPARM2_L, B.FORE1_L, B.FORE2_L],
  ...[B.UPARM1_R, B.UPARM2_R, B.FORE1_R, B.FORE2_R],
]);

/** Dressed, and without the faces that only cuts would open. */
function coloured(geo: BufferGeometry): BufferGeometry {
  const { regionArr, triCut, idx, verts, si } = HUMAN_BODY;
  const colors = humanColors(LOOK);
  const color = new Float32Array(3 * verts);
  for (let i = 0; i < verts; i++) {
    // The first of the vertex's four bones decides whether bare skin counts as hand or arm; other
    // bare skin, such as the face, keeps its colour.
    const bone = si[4 * i];
    const bare = regionArr[i] === REGION.SKIN;
    const worn = bare && HANDS.has(bone) ? GLOVES : bare && ARMS.has(bone) ? colors[REGION.SHIRT] : null;
    (worn ?? colors[regionArr[i]]).toArray(color, 3 * i);
  }
  geo.setAttribute('color', new BufferAttribute(color, 3));
  // Three indices make a triangle, so entry 7 belongs to triangle 2, and a cut face loses all
  // three. The result goes in as a new attribute, which leaves the index shared with HUMAN_BODY
  // intact.
  const whole = idx.filter((_, i) => !isCutFace(triCut[Math.floor(i / 3)]));
  return geo.setIndex(new BufferAttribute(whole, 1));
}
