// human-mesh.ts: the skinned mesh that all people share, built once when the program loads.

import { MeshBuilder } from './mesh-builder';
import { buildArm } from './person/arm';
import { buildHead } from './person/head';
import { buildLeg } from './person/leg';
import { TORSO_R } from './person/measures';
import { buildTorso } from './person/torso';
import { shadeSeat } from './person/trunk-relief';
import { fillJoins, type Join, softenJoins } from './soft-joins';

const mesh = new MeshBuilder();

// The order of building fixes the vertex ranges that the custom person is shaped by.
const torso = mesh.part(() => buildTorso(mesh));
export const FACE_RANGES = buildHead(mesh);
const legs = [mesh.part(() => buildLeg(mesh, 1)), mesh.part(() => buildLeg(mesh, -1))];
const arms = [buildArm(mesh, 1), buildArm(mesh, -1)];

/** Left and right. */
export const FINGER_RANGES = arms.map(({ fingers }) => fingers);

const joins: Join[] = [
  // More on the shoulders would swallow the straps of a vest.
  ...arms.map(({ arm }): Join => ({ a: torso, b: arm, size: 1, fillet: 0.04, from: [1.33, 1.4] })),
  ...legs.map((leg): Join => ({ a: torso, b: leg, size: 1, fillet: 0.1, from: [0.82, 0.9] })),
  ...arms.map(({ arm, fingers }): Join => ({ a: arm, b: fingers, size: 0.2, fillet: 0.02, from: [0, 0.1] })),
];
const nape: Join = { a: torso, b: FACE_RANGES.head, size: 0.6, fillet: 0, from: [1.48, 1.52] };
fillJoins(mesh, joins);
export const HUMAN_BODY = mesh.finish();
shadeSeat(HUMAN_BODY, torso);
softenJoins(HUMAN_BODY, [...joins, nape]);

export const BODY_VERTS = HUMAN_BODY.verts;
export const BODY_TRIS = HUMAN_BODY.tris;

/** Cross-sections of the trunk as a solid, [y, rx, rz, centre z] from the shoulders down to the hips, m. */
export const TORSO_RINGS: readonly number[][] = TORSO_R.filter(([y]) => y >= 0.92 && y <= 1.475).map((row) =>
  row.slice(0, 4),
);
