// cut-ends.ts: closes both ends where an avatar was cut. Its skin is an empty shell: without them one would look through a
// severed leg to the ground. Flesh and bone are those of the game's own body, as wide as the avatar is there.

import { BufferAttribute, BufferGeometry, Matrix4, SkinnedMesh, Vector3 } from 'three';
import { across } from '../health/rest-places';
import { bodyNormals } from '../shape/normals';
import { NO_CUT, REGION } from '../shape/regions';
import { markSkin } from '../skin/marked';
import { skinMaterial } from '../skin/materials';
import { colourOf, tornFace } from '../skin/slice-skin';
import type { VRMSkin } from './vrm-skin';

const SECTORS = 24;
const OUTER = 0.85; // of a sector's greatest radius: what lies within is another layer, below clothes
const SHADE = 0.1; // of the sky that the rim hides
const LEAST = 4; // sectors that have a rim: fewer are no opening

/** A point of the rim, around the cut's axis. */
interface RimPoint {
  r: number; // m
  along: number; // m, toward the piece
}

export interface AvatarCut {
  ci: number;
  p: Vector3; // at rest
  n: Vector3; // toward the piece
  ends: readonly [stump: number, piece: number];
  reach: number; // m, of the opening
}

/** After its triangles across the cut have been given up. */
export function closeEnds(skin: VRMSkin, cut: AvatarCut): void {
  const u = across(cut.n);
  const v = cut.n.clone().cross(u);
  const rims = rimsOf(skin, cut, u, v);
  for (const end of [0, 1] as const) {
    const rim = evened(rims[end]);
    if (!rim) continue;
    const edge = rim.map(({ r, along }, i) => {
      const angle = (2 * Math.PI * (i + 0.5)) / SECTORS;
      const at = cut.p.clone().addScaledVector(cut.n, along);
      at.addScaledVector(u, r * Math.cos(angle)).addScaledVector(v, r * Math.sin(angle));
      return { p: at.toArray(), region: REGION.FLESH };
    });
    addEnd(skin, cut, edge, end);
  }
}

/** For each end and sector all points of the skin's new rim. */
function rimsOf(skin: VRMSkin, { ci, p, n, reach }: AvatarCut, u: Vector3, v: Vector3): RimPoint[][][] {
  const rims = [0, 1].map(() => Array.from({ length: SECTORS }, (): RimPoint[] => []));
  const o = new Vector3();
  for (const { g, n: vertices, pos, pieceBits } of skin.geos) {
    const corners = g.index?.array;
    const regions = g.attributes.aReg.array;
    const corner = (i: number) => (corners ? corners[i] : i);
    const side = (i: number) => (pieceBits[corner(i)] >> ci) & 1;
    for (let i = 0; i + 2 < (corners?.length ?? vertices); i += 3) {
      const beyond = side(i) + side(i + 1) + side(i + 2);
      if (beyond % 3 === 0 || regions[corner(i)] >= REGION.HAIR) continue;
      for (let k = i; k < i + 3; k++) {
        o.fromArray(pos, 3 * corner(k)).sub(p);
        const along = o.dot(n);
        const r = o.addScaledVector(n, -along).length();
        if (!(r <= reach && Math.abs(along) <= reach)) continue; // nor corners that a damaged file puts nowhere
        const turn = Math.atan2(o.dot(v), o.dot(u)) / (2 * Math.PI);
        rims[side(k)][Math.floor((turn - Math.floor(turn)) * SECTORS) % SECTORS].push({ r, along });
      }
    }
  }
  return rims;
}

/** One point for each sector: where the outermost layer has gone back farthest. Gaps take after their neighbours. */
function evened(rim: readonly RimPoint[][]): RimPoint[] | null {
  const found = rim.map((points) => {
    const widest = Math.max(...points.map(({ r }) => r));
    const outer = points.filter(({ r }) => r >= OUTER * widest);
    return outer.reduce<RimPoint | null>(
      (deepest, point) => (deepest && Math.abs(deepest.along) >= Math.abs(point.along) ? deepest : point),
      null,
    );
  });
  if (found.filter((point) => point !== null).length < LEAST) return null;
  const next = (i: number, step: number): [RimPoint, number] => {
    for (let away = 0; ; away++) {
      const point = found[(i + step * away + SECTORS * SECTORS) % SECTORS];
      if (point) return [point, away];
    }
  };
  return found.map((point, i) => {
    if (point) return point;
    const [before, back] = next(i, -1);
    const [after, ahead] = next(i, 1);
    const t = back / (back + ahead);
    return {
      r: before.r + t * (after.r - before.r),
      along: before.along + t * (after.along - before.along),
    };
  });
}

function addEnd(skin: VRMSkin, cut: AvatarCut, edge: Parameters<typeof tornFace>[2], end: 0 | 1): void {
  const { c, vrm, skeleton } = skin;
  const place = { ci: cut.ci, ends: cut.ends, p: cut.p.toArray(), n: cut.n.toArray() };
  const { mesh, tints } = tornFace(c.def, place, edge, end);
  const colours = mesh.region.flatMap((region, i) => (tints?.get(i) ?? colourOf(c, region)).toArray());
  const geometry = new BufferGeometry();
  const put = (name: string, array: Float32Array | Uint16Array, size: number) =>
    geometry.setAttribute(name, new BufferAttribute(array, size));
  put('position', new Float32Array(mesh.pos), 3);
  put('normal', bodyNormals(mesh), 3);
  put('skinIndex', new Uint16Array(mesh.skinIdx), 4);
  put('skinWeight', new Float32Array(mesh.skinW), 4);
  put('aReg', new Float32Array(mesh.region), 1);
  put('aCut', new Float32Array(mesh.nv).fill(NO_CUT), 1);
  put('aShade', new Float32Array(mesh.nv).fill(SHADE), 1);
  put('color', new Float32Array(colours), 3);
  geometry.setIndex(mesh.index);
  if (!skin.flesh) {
    skin.flesh = skinMaterial(c.mats.u);
    markSkin(skin.flesh, false);
  }
  const face = new SkinnedMesh(geometry, skin.flesh);
  face.customDepthMaterial = c.mats.depth;
  face.boundingSphere = c.mesh.boundingSphere;
  face.frustumCulled = false;
  face.receiveShadow = true;
  face.matrixWorldAutoUpdate = false; // the body's shaders work in the world, the avatar has a size of its own
  face.bind(skeleton, new Matrix4());
  vrm.scene.add(face); // and is freed with it
  skin.meshes.push(face);
}
