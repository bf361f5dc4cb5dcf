// human-mesh.ts: the skinned mesh that all people share, built once when the program loads.

import { buildArm } from './human-arm';
import { buildHead } from './human-head';
import { buildLeg } from './human-leg';
import { TORSO_R } from './human-mesh-tables';
import { buildTorso } from './human-torso';
import { MeshBuilder } from './mesh-builder';
import { softenJoin } from './soft-joins';

const mesh = new MeshBuilder();

// The order of building fixes the vertex ranges that the custom person is shaped by.
const torso = mesh.part(() => buildTorso(mesh));
export const FACE_RANGES = buildHead(mesh);
const legs = [mesh.part(() => buildLeg(mesh, 1)), mesh.part(() => buildLeg(mesh, -1))];
const arms = [mesh.part(() => buildArm(mesh, 1)), mesh.part(() => buildArm(mesh, -1))];

export const HUMAN_BODY = mesh.finish();
for (const arm of arms) softenJoin(HUMAN_BODY, torso, arm, [1.33, 1.4]);
for (const leg of legs) softenJoin(HUMAN_BODY, torso, leg, [0.84, 0.89]);

export const BODY_VERTS = HUMAN_BODY.verts;
export const BODY_TRIS = HUMAN_BODY.tris;

/** Cross-sections of the trunk as a solid, [y, rx, rz, centre z] from the shoulders down to the hips, m. */
export const TORSO_RINGS: readonly number[][] = TORSO_R.filter(([y]) => y! >= 0.92 && y! <= 1.475).map(
  (row) => row.slice(0, 4),
);
