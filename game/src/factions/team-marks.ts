// team-marks.ts: how one sees who is on which side: a band on the wrist, and a shirt in the team's colour.

import {
  BufferAttribute,
  BufferGeometry,
  Color,
  Matrix4,
  MeshStandardMaterial,
  SkinnedMesh,
  Vector3,
} from 'three';
import type { Creature } from '../body/creature/creature';
import type { MeshBody } from '../body/shape/mesh-body';
import { REGION } from '../body/shape/regions';
import { B } from '../body/skeleton/bones';
import { P, REST } from '../body/skeleton/particles';
import type { Team } from './factions';

const TEAM_COL: Partial<Record<Team, number>> = { red: 0xb3161c, blue: 0x1f4fb4 };
const SHIRT_COL: Partial<Record<Team, number>> = { red: 0x9a1b1f, blue: 0x22489a };
const GREY = 0x777777;

const looks = new Map<Team, MeshStandardMaterial>();

function bandLook(team: Team): MeshStandardMaterial {
  const look =
    looks.get(team) ??
    new MeshStandardMaterial({ color: TEAM_COL[team] ?? GREY, roughness: 0.55, metalness: 0 });
  looks.set(team, look);
  return look;
}

export function putBand(c: Creature, team: Team): void {
  dropBand(c);
  if (c.def.kind !== 'human') return; // collars come with the animals
  c.band = bandOf(c, team);
  c.band.visible = !c.game.xray?.enabled;
  c.world.scene.add(c.band);
}

export function bandOf(c: Creature, team: Team): SkinnedMesh {
  c._bandGeo ??= bandGeo(c.def.BODY);
  const band = new SkinnedMesh(c._bandGeo, bandLook(team));
  band.bind(c.mesh.skeleton, new Matrix4());
  band.matrixAutoUpdate = false;
  band.receiveShadow = true;
  band.boundingSphere = c.mesh.boundingSphere;
  return band;
}

export function dropBand(c: Creature): void {
  if (c.band) c.world.scene.remove(c.band);
  c.band = null;
}

// ---- the band: a ring that fits the wrist

const SECTORS = 24;
const WRIST = { at: 0.86, r0: 0.026, most: 0.07, slab: 0.016, gap: 0.002 }; // m; `at` along the forearm
const FOREARM: ReadonlySet<number> = new Set([B.FORE1_L, B.FORE2_L, B.HAND_L]);

/** Outward and along the arm, m. */
const PROFILE = [
  [0, -0.0095],
  [0.0035, -0.0105],
  [0.0052, -0.007],
  [0.0055, 0.007],
  [0.0035, 0.0105],
  [0, 0.0095],
] as const;

function bandGeo(body: MeshBody): BufferGeometry {
  const elbow = new Vector3().fromArray(REST, 3 * P.ELB_L);
  const axis = new Vector3().fromArray(REST, 3 * P.WRI_L).sub(elbow);
  const centre = elbow.addScaledVector(axis, WRIST.at);
  axis.normalize();
  const e1 = new Vector3(1, 0, 0);
  if (Math.abs(axis.x) >= 0.9) e1.set(0, 1, 0);
  e1.addScaledVector(axis, -e1.dot(axis)).normalize();
  const e2 = new Vector3().crossVectors(axis, e1);
  const radii = sectorRadii(body, centre, axis, e1, e2);

  const n = PROFILE.length;
  const position = new Float32Array(3 * SECTORS * n);
  const index: number[] = [];
  const p = new Vector3();
  for (let k = 0; k < SECTORS; k++) {
    const a = (2 * Math.PI * k) / SECTORS;
    for (const [i, [out, along]] of PROFILE.entries()) {
      const r = radii[k] + out;
      p.copy(centre)
        .addScaledVector(e1, r * Math.cos(a))
        .addScaledVector(e2, r * Math.sin(a))
        .addScaledVector(axis, along)
        .toArray(position, 3 * (k * n + i));
      const [q, j] = [((k + 1) % SECTORS) * n, (i + 1) % n];
      index.push(k * n + i, q + i, q + j, k * n + i, q + j, k * n + j);
    }
  }
  return bound(position, index, B.FORE2_L, centre);
}

/** The skin's distance from the arm's axis all round, and a little more. */
function sectorRadii(
  { pos, si, sw, verts }: MeshBody,
  centre: Vector3,
  axis: Vector3,
  e1: Vector3,
  e2: Vector3,
): number[] {
  const radii = new Array<number>(SECTORS).fill(WRIST.r0);
  const p = new Vector3();
  for (let v = 0; v < verts; v++) {
    let most = 0;
    for (let k = 1; k < 4; k++) if (sw[4 * v + k] > sw[4 * v + most]) most = k;
    if (!FOREARM.has(si[4 * v + most])) continue;
    p.fromArray(pos, 3 * v).sub(centre);
    if (Math.abs(p.dot(axis)) > WRIST.slab) continue;
    const [x, y] = [p.dot(e1), p.dot(e2)];
    const r = Math.hypot(x, y);
    const sector = Math.floor((Math.atan2(y, x) / (2 * Math.PI) + 1) * SECTORS) % SECTORS;
    if (r <= WRIST.most) radii[sector] = Math.max(radii[sector], r);
  }
  return radii.map(
    (r, k) => Math.max(r, radii[(k + 1) % SECTORS], radii[(k + SECTORS - 1) % SECTORS]) + WRIST.gap,
  );
}

function bound(position: Float32Array, index: number[], bone: number, centre: Vector3): BufferGeometry {
  const count = position.length / 3;
  const g = new BufferGeometry();
  g.setAttribute('position', new BufferAttribute(position, 3));
  const bones = new Uint16Array(4 * count);
  const weights = new Float32Array(4 * count);
  for (let v = 0; v < count; v++) {
    bones[4 * v] = bone;
    weights[4 * v] = 1;
  }
  g.setAttribute('skinIndex', new BufferAttribute(bones, 4));
  g.setAttribute('skinWeight', new BufferAttribute(weights, 4));
  g.setIndex(index);
  g.computeVertexNormals();
  const [p, n] = [new Vector3(), new Vector3()];
  p.fromBufferAttribute(g.attributes.position, 3).sub(centre);
  n.fromBufferAttribute(g.attributes.normal, 3);
  if (n.dot(p) < 0) {
    g.setIndex(index.reverse());
    g.computeVertexNormals();
  }
  return g;
}

// ---- the shirt

const tint = new Color();
const own = new WeakMap<Creature, Color>(); // the shirt's own colour, while a team's is worn

export function teamShirt(c: Creature, team: Team | null): void {
  const { color, aReg } = c.mesh.geometry.attributes;
  if (c.def.kind !== 'human' || c.vrm || !color || !aReg) return;
  const isShirt = (v: number) => Math.round(aReg.getX(v)) === REGION.SHIRT;
  if (!own.has(c)) {
    let first = 0;
    while (first < aReg.count && !isShirt(first)) first++;
    if (first === aReg.count) return;
    own.set(c, new Color(color.getX(first), color.getY(first), color.getZ(first)));
  }
  if (team) tint.set(SHIRT_COL[team] ?? GREY).multiplyScalar(0.9 + (((c.id * 37) % 17) / 17) * 0.2);
  else tint.copy(own.get(c) ?? tint);
  for (let v = 0; v < aReg.count; v++) if (isShirt(v)) color.setXYZ(v, tint.r, tint.g, tint.b);
  color.needsUpdate = true;
  if (!team) own.delete(c);
}
