// mesh.ts: the skinned mesh that all animals of one size share.

import type { MeshBody } from '../../shape/mesh-body';
import { MeshBuilder } from '../../shape/mesh-builder';
import { REGION } from '../../shape/regions';
import { only } from '../../shape/ring-tables';
import { fillJoins, type Join, softenJoins } from '../../shape/soft-joins';
import { type BodyRing, buildBody } from './body-mesh';
import { LEGB, QB } from './bones';
import { buildHeadParts } from './head-parts';
import { buildLeg } from './leg-mesh';
import type { QuadPose } from './particles';
import { buildToes } from './paw-parts';
import { PROFILES } from './profile';
import { buildTail } from './tail-mesh';

/** With the middle of its left eye. */
export type QuadBody = MeshBody & Required<Pick<MeshBody, 'eye'>>;

export function buildQuadMesh(pose: QuadPose, rings: readonly BodyRing[]): QuadBody {
  const { kind, size } = pose;
  const { tail, fore, hind, face, paws } = PROFILES[kind];
  const mesh = new MeshBuilder();
  const trunk = mesh.part(() => buildBody(mesh, rings));
  const legs = [0, 1, 2, 3].map((leg) => mesh.part(() => buildLeg(mesh, pose, leg, leg < 2 ? fore : hind)));
  const joins = legs.map(
    (leg): Join => ({
      a: trunk,
      b: leg,
      size: size.H,
      fillet: 0.1 * size.H,
      from: [0.35 * size.H, 0.45 * size.H],
    }),
  );
  const root = mesh.part(() => buildTail(mesh, tail));
  joins.push({ a: trunk, b: root, size: 0.4 * size.H, fillet: 0.05 * size.H, from: [0, 0.1] });
  fillJoins(mesh, joins);
  const eye = buildHeadParts(mesh, rings, face);
  for (const leg of [0, 1, 2, 3])
    buildToes(mesh, LEGB(leg, 4), paws[leg < 2 ? 0 : 1], leg % 2 === 0 ? 1 : -1);
  // No triangle has these. The faces of a cut are made when it is struck, and find their colours in the mesh.
  for (const region of [REGION.FLESH, REGION.BONE, REGION.MARROW, REGION.FAT]) {
    mesh.vert(rings[0].c, only(QB.PELVIS), region);
  }
  const made = mesh.finish();
  softenJoins(made, joins);
  return { ...made, eye };
}
