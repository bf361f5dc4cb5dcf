// bodies.ts: moving things that take paint. It lies in their own coordinates, so it moves and turns with them. Paint on
// a dented panel stays where the panel was hit: it goes by the shape as it was made (`aRest`, `aRestN`).

import { Box3, Matrix4, type Mesh, Vector2, type Vector3, Vector4 } from 'three';
import type { BloodSurface } from './blood-surface';
import { boxFace, place } from './faces';

/** One registered moving thing; whoever owns it keeps the record, for instance as the `blood` of its mover. */
export class BloodBody {
  /** Writes the body's pose in the physics, where its mesh shows another one. */
  matrixFn: ((out: Matrix4) => void) | null = null;
  precise: PreciseRay | null = null;
  private readonly toBody = new Matrix4();
  private followed = 0; // frame of which that is

  constructor(
    private readonly surf: BloodSurface,
    public mesh: Mesh, // shows the paint; its pose is followed
    readonly face0: number, // its first face; the six follow each other as +y -y +z -z +x -x
    readonly pages: readonly Vector4[], // px py u0 v0 of each face
    readonly ns: readonly Vector2[], // nu nv of each face
  ) {}

  /** World to body, of this frame. Worked out when blood comes near: most bodies never see any. */
  get inv(): Matrix4 {
    const { toBody, surf, mesh, matrixFn } = this;
    if (this.followed === surf._poses) return toBody;
    this.followed = surf._poses;
    if (matrixFn) matrixFn(toBody);
    else {
      mesh.updateWorldMatrix(true, false);
      toBody.copy(mesh.matrixWorld);
    }
    return toBody.invert();
  }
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
  on: BloodBody | null; // whose paint that is; null: of the one that was asked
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
  const pages = faces.map((f) => new Vector4(f.px, f.py, f.u0, f.v0));
  const ns = faces.map((f) => new Vector2(f.nu, f.nv));
  const body = new BloodBody(surf, mesh, surf.faces.length, pages, ns);
  surf.faces.push(...faces);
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

export function shareBody(surf: BloodSurface, body: BloodBody, mesh: Mesh): BloodBody {
  // All but these it reads from the body itself, also what the owner sets later
  const own = { mesh, toBody: new Matrix4(), followed: 0, matrixFn: null };
  const shared: BloodBody = Object.assign(Object.create(body), own);
  patchMesh(surf, mesh, body);
  surf.bodies.push(shared);
  return shared;
}
