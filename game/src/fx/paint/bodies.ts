// bodies.ts: moving things that take paint. It lies in their own coordinates, so it moves and turns with them. Paint on
// a dented panel stays where the panel was hit: it goes by the shape as it was made (`aRest`, `aRestN`).

import { Box3, Matrix4, type Mesh, Vector2, type Vector3, Vector4 } from 'three';
import type { BloodSurface } from './blood-surface';
import { boxFace, place } from './faces';

/** One registered moving thing; whoever owns it keeps the record, for instance as the `blood` of its mover. */
export interface BloodBody {
  mesh: Mesh; // shows the paint; its pose is followed
  readonly face0: number; // its first face; the six follow each other as +y -y +z -z +x -x
  readonly inv: Matrix4; // world to body, of this frame
  readonly pages: readonly Vector4[]; // px py u0 v0 of each face
  readonly ns: readonly Vector2[]; // nu nv of each face
  /** Writes the body's pose in the physics, where its mesh shows another one. */
  matrixFn?: ((out: Matrix4) => void) | null;
  precise?: PreciseRay | null;
}

/**
 * Where a ray meets the owner's real mesh, all in body coordinates: t in multiples of the direction, up to maxT,
 * or -1.
 */
export type PreciseRay = (
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
  out: MeshHit,
) => number;

export interface MeshHit {
  readonly p: Vector3; // as the mesh is bent now
  readonly rest: Vector3; // the same point of the unbent mesh: paint lies there
  readonly n: Vector3; // as it is bent now, towards the ray's origin
  readonly rn: Vector3; // of the unbent mesh, outwards
  tri: number; // -1: none
}

const MARGIN = 0.02; // m around the body's box

export function addBody(surf: BloodSurface, mesh: Mesh, box: Box3 | null): BloodBody | null {
  const { geometry } = mesh;
  if (!geometry.hasAttribute('aRest')) {
    geometry.setAttribute('aRest', geometry.getAttribute('position'));
    geometry.setAttribute('aRestN', geometry.getAttribute('normal'));
  }
  if (!box && !geometry.boundingBox) geometry.computeBoundingBox();
  const room = new Box3().copy(box ?? geometry.boundingBox ?? new Box3()).expandByScalar(MARGIN);
  const min = room.min.toArray();
  const max = room.max.toArray();
  const faces = [0, 0, 1, 1, 2, 2].map((axis) => boxFace(axis, min, max));
  if (!faces.every((face) => place(face, surf._bodyShelf, surf.PT_W, surf.ptH))) {
    console.warn('bloodsurface: 格子表保留列不夠，這個物體不上血'); // no rows left: this thing takes no paint
    return null;
  }
  const body: BloodBody = {
    mesh,
    face0: surf.faces.length,
    inv: new Matrix4(),
    pages: faces.map((f) => new Vector4(f.px, f.py, f.u0, f.v0)),
    ns: faces.map((f) => new Vector2(f.nu, f.nv)),
  };
  surf.faces.push(...faces);
  follow(body);
  patchMesh(surf, mesh, body);
  surf.bodies.push(body);
  return body;
}

function patchMesh(surf: BloodSurface, { material }: Mesh, body: BloodBody): void {
  for (const one of Array.isArray(material) ? material : [material]) surf._patchBody(one, body);
}

export function clearBody(surf: BloodSurface, { face0 }: BloodBody): void {
  if (surf.slotsUsed === 0) return;
  for (const { px, py, nu, nv } of surf.faces.slice(face0, face0 + 6)) {
    for (let tv = 0; tv < nv; tv++) {
      for (let tu = 0; tu < nu; tu++) {
        const s = surf.pt[(py + tv) * surf.PT_W + px + tu];
        if (s >= 0) surf._giveUp(s);
      }
    }
  }
}

export function follow({ mesh, inv, matrixFn }: BloodBody): void {
  if (matrixFn) matrixFn(inv);
  else {
    mesh.updateWorldMatrix(true, false);
    inv.copy(mesh.matrixWorld);
  }
  inv.invert();
}

export function shareBody(surf: BloodSurface, body: BloodBody, mesh: Mesh): BloodBody {
  // All but these it reads from the body itself, also what the owner sets later
  const shared: BloodBody = Object.assign(Object.create(body), { mesh, inv: new Matrix4(), matrixFn: null });
  follow(shared);
  patchMesh(surf, mesh, body);
  surf.bodies.push(shared);
  return shared;
}
