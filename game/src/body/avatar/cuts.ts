// cuts.ts: an avatar's skin goes with the pieces of the body. What crosses a cut is no longer drawn, and whoever looks into
// the opening sees flesh.

import { Vector3 } from 'three';
import type { BodyDef } from '../shape/body-def';
import { type CutPlane, cutAxis } from '../skin/cut-plane';
import { type CutSides, cutSides } from '../skin/cut-sides';
import { strongest } from './body-surface';
import { closeEnds } from './cut-ends';
import { gameBone } from './rebind';
import { MOST_STUMPS } from './shading';
import type { VRMSkin } from './vrm-skin';

type Plane = Pick<CutPlane, 'p' | 'n'>;

/** m around a stump within which the far side of the skin is seen. */
const OPENING = { trunk: 0.28, neck: 0.2, limb: 0.16 };

/** `plane`: at rest, its normal toward the piece. */
export function onCut(skin: VRMSkin, ci: number, plane: Plane): void {
  const { c, u } = skin;
  const sides = cutSides(c.def, ci);
  for (const geo of skin.geos) {
    for (let v = 0; v < geo.n; v++) {
      const far = isBeyond(skin, geo, v, sides, plane);
      if (far) {
        geo.pieceBits[v] |= 1 << ci;
        geo.piece[v] = geo.pieceBits[v];
      }
      keepToSide(skin, geo, v, sides, far);
    }
    for (const name of ['skinIndex', 'skinWeight', 'aQuvPiece']) {
      geo.g.attributes[name].needsUpdate = true;
    }
    for (const mesh of geo.meshes) mesh.customDepthMaterial = skin.depth ?? undefined;
  }
  u.uQuvCut.value |= 1 << ci;
  const reach = openingOf(c.def, ci);
  if (u.uQuvNS.value < MOST_STUMPS) {
    const { x, y, z } = plane.p;
    u.uQuvStump.value[u.uQuvNS.value++].set(x, y, z, reach);
  }
  closeEnds(skin, { ci, p: plane.p, n: plane.n, ends: sides.ends, reach });
  skin._setDS();
}

function openingOf({ CUT_NECK, CUT_TORSO }: BodyDef, ci: number): number {
  return ci === CUT_TORSO ? OPENING.trunk : ci === CUT_NECK ? OPENING.neck : OPENING.limb;
}

type Geometry = VRMSkin['geos'][number];

/** What swings goes with the bone from which it hangs, wherever it hangs now. */
function isBeyond(
  skin: VRMSkin,
  { si, sw, pos }: Geometry,
  v: number,
  { asks, onPiece }: CutSides,
  { p, n }: Plane,
): boolean {
  const index = si[4 * v + strongest(sw, v)];
  const bone = gameBone(skin, index);
  if (index >= skin.c.def.NB || !asks[bone]) return onPiece[bone];
  const o = 3 * v;
  return (pos[o] - p.x) * n.x + (pos[o + 1] - p.y) * n.y + (pos[o + 2] - p.z) * n.z > 0;
}

/** No vertex keeps a bone of the other side: it would stretch after it. Shares that then fall to one bone become one. */
function keepToSide(
  skin: VRMSkin,
  { si, sw }: Geometry,
  v: number,
  { ends, onPiece }: CutSides,
  far: boolean,
): void {
  for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
    if (sw[slot] === 0) continue;
    if (onPiece[gameBone(skin, si[slot])] !== far) si[slot] = ends[far ? 1 : 0];
    for (let k = 4 * v; k < slot; k++) {
      if (sw[k] === 0 || si[k] !== si[slot]) continue;
      sw[k] += sw[slot];
      sw[slot] = si[slot] = 0;
      break;
    }
  }
}

/** What was cut off before the avatar was there, where the body's own skin parted. */
export function repeatCuts(skin: VRMSkin): void {
  const { def, cutMask, mats } = skin.c;
  for (let ci = 0; ci < def.CUTS.length; ci++) {
    if (((cutMask & ~skin.u.uQuvCut.value) >> ci) & 1) onCut(skin, ci, planeOf(def, mats.u, ci));
  }
}

/** Through the axis of the part that was cut. A body that wasn't sliced has parted at mid-shaft. */
function planeOf(def: BodyDef, { uCutPlanes, uCutEnds }: VRMSkin['c']['mats']['u'], ci: number): Plane {
  const { from, to } = cutAxis(def, ci);
  const way = to.clone().sub(from);
  const { x, y, z, w } = uCutPlanes.value[ci];
  const wasSliced = uCutEnds.value[4 * ci + 3] !== 0;
  const n = wasSliced ? new Vector3(x, y, z) : way.clone().normalize();
  const t = wasSliced ? -(n.dot(from) + w) / n.dot(way) : 0.5;
  return { p: from.addScaledVector(way, t), n };
}
