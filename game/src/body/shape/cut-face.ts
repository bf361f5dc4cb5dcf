// cut-face.ts: the torn face of an amputation: skin flaps, fat, ragged muscle and a splintered bone.
// It looks the same every time for one side of one cut, so the order of the random draws is part of the shape.

import type { MeshBuilder } from './mesh-builder';
import { REGION } from './regions';
import { add, lerp3, normalize, scale, sub, type Vec3 } from './vectors';

export interface CutFace {
  id: number;
  ring0: number; // first vertex of the tube ring that the face closes
  seg: number;
  bone: number;
  axis: Vec3; // unit vector from the proximal to the distal side of the cut
  dir: 1 | -1; // the face looks along the axis or against it
  boneR: number; // radius of the bone in the cut, m
  boneC?: Vec3; // its centre; the ring's centroid when absent
}

/** Where the face lies. */
interface Section {
  edge: readonly Vec3[];
  centre: Vec3;
  boneCentre: Vec3;
  out: Vec3; // unit, away from the body's half
}

export function addCutFace(mesh: MeshBuilder, face: CutFace): void {
  const { id, ring0, seg, bone } = face;
  const edge = Array.from({ length: seg }, (_, i) => mesh.pv(ring0 + i));
  const centre = scale(edge.reduce(add), 1 / seg);
  const section = { edge, centre, boneCentre: face.boneC ?? centre, out: scale(face.axis, face.dir) };
  const rows = addRows(mesh, face, section);
  const tip = add(section.boneCentre, scale(section.out, 0.013));
  closeRows(mesh, rows, seg, mesh.vert(tip, [[bone, 1]], REGION.MARROW, id), section);
}

/** Rows of vertices around the face, from its edge to the marrow. Returns the first of each. */
function addRows(mesh: MeshBuilder, face: CutFace, { edge, centre, boneCentre, out }: Section): number[] {
  const { id, ring0, seg, bone, boneR } = face;
  const draw = generator(id * 97 + (face.dir > 0 ? 13 : 71));
  const muscleRim = wave(draw, 3);
  const muscle = wave(draw, 5);
  const splinterWave = wave(draw, 3 + Math.floor(3 * draw()));
  const splinter = (angle: number) => half(splinterWave, angle) ** 3;
  const flaps = skinFlaps(draw, seg);

  /** A fraction t of the way from the edge to the centre, raised by b metres. */
  const inside = (i: number, t: number, b: number) => add(lerp3(edge[i], centre, t), scale(out, b));
  /** Around the bone at r times its radius, raised by b metres. */
  const onBone = (i: number, r: number, b: number) =>
    add(add(boneCentre, scale(normalize(sub(edge[i], centre)), r * boneR)), scale(out, b));

  const rows: number[] = [];
  const row = (region: number | ((i: number) => number), point: (i: number, angle: number) => Vec3) => {
    rows.push(mesh.nv);
    for (let i = 0; i < seg; i++) {
      const reg = typeof region === 'number' ? region : region(i);
      mesh.vert(point(i, (2 * Math.PI * i) / seg), [[bone, 1]], reg, id);
    }
  };
  const skin = (i: number) => mesh.region[ring0 + i];
  const { FAT, FLESH, BONE, MARROW } = REGION;
  row(skin, (i) => edge[i]);
  row(skin, (i) => inside(i, -0.02 - 2.2 * flaps[i], flaps[i]));
  row(FAT, (i) => inside(i, 0.03 + 0.03 * draw(), 0.25 * flaps[i]));
  row(FAT, (i) => inside(i, 0.09 + 0.08 * draw(), 0.001 + 0.004 * draw()));
  row(FLESH, (i, a) => inside(i, 0.22 + 0.04 * draw(), 0.003 + 0.012 * half(muscleRim, a) + 0.006 * draw()));
  row(FLESH, (i, a) =>
    inside(
      i,
      0.45 + 0.06 * (draw() - 0.5),
      0.006 + 0.02 * half(muscle, a) + 0.006 * muscleRim(1.3 * a) + 0.008 * draw(),
    ),
  );
  row(FLESH, (i, a) => inside(i, 0.7, 0.01 + 0.014 * half(muscle, a + 1.7) + 0.006 * draw()));
  row(FLESH, (i, a) => onBone(i, 1.25, 0.012 + 0.008 * half(muscleRim, a)));
  row(BONE, (i, a) => onBone(i, 1.02, 0.018 + 0.03 * splinter(a)));
  row(BONE, (i, a) => onBone(i, 0.92, 0.022 + 0.034 * splinter(a + 0.15)));
  row(MARROW, (i, a) => onBone(i, 0.6, 0.016 + 0.012 * splinter(a)));
  return rows;
}

/** Fills the face between its rows, and from the last one to the tip. */
function closeRows(
  mesh: MeshBuilder,
  rows: readonly number[],
  seg: number,
  tip: number,
  section: Section,
): void {
  rows.forEach((here, k) => {
    const next = rows[k + 1];
    for (let i = 0; i < seg; i++) {
      const j = (i + 1) % seg;
      if (next === undefined) {
        addTriangle(mesh, here + i, tip, here + j, section);
      } else {
        addTriangle(mesh, here + i, next + i, here + j, section);
        addTriangle(mesh, here + j, next + i, next + j, section);
      }
    }
  });
}

/**
 * Flaps that fold outward must face outward too: what counts as out leans away from the centre. Without the helpers for
 * vectors: a face has hundreds of triangles, and limbs come off too rarely for this to be compiled.
 */
function addTriangle(mesh: MeshBuilder, a: number, b: number, c: number, { centre, out }: Section): void {
  const { pos } = mesh;
  const i = 3 * a;
  const j = 3 * b;
  const k = 3 * c;
  const ux = pos[j] - pos[i];
  const uy = pos[j + 1] - pos[i + 1];
  const uz = pos[j + 2] - pos[i + 2];
  const vx = pos[k] - pos[i];
  const vy = pos[k + 1] - pos[i + 1];
  const vz = pos[k + 2] - pos[i + 2];
  const x = out[0] + 2 * ((pos[i] + pos[j] + pos[k]) / 3 - centre[0]);
  const y = out[1] + 2 * ((pos[i + 1] + pos[j + 1] + pos[k + 1]) / 3 - centre[1]);
  const z = out[2] + 2 * ((pos[i + 2] + pos[j + 2] + pos[k + 2]) / 3 - centre[2]);
  const outward = (uy * vz - uz * vy) * x + (uz * vx - ux * vz) * y + (ux * vy - uy * vx) * z;
  if (outward >= 0) mesh.index.push(a, b, c);
  else mesh.index.push(a, c, b);
}

type Draw = () => number;

/** A linear congruential generator of numbers from 0 to 1. */
function generator(seed: number): Draw {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

type Wave = (angle: number) => number;

/** A bumpy closed curve from -1 to 1 with about k bumps. */
function wave(draw: Draw, k: number): Wave {
  const [p1, p2, p3] = [6.28 * draw(), 6.28 * draw(), 6.28 * draw()];
  const [a1, a2, a3] = [draw(), 0.6 * draw(), 0.35 * draw()];
  const sum = a1 + a2 + a3 + 0.001;
  return (angle) =>
    (a1 * Math.sin(k * angle + p1) +
      a2 * Math.sin((2 * k + 1) * angle + p2) +
      a3 * Math.sin((4 * k + 3) * angle + p3)) /
    sum;
}

/** The same curve from 0 to 1. */
const half = (w: Wave, angle: number) => 0.5 + 0.5 * w(angle);

/** How far the torn skin stands out at each point of the edge, m: three to five flaps and a frayed rest. */
function skinFlaps(draw: Draw, seg: number): number[] {
  const flaps = new Array<number>(seg).fill(0);
  const count = 3 + Math.floor(3 * draw());
  for (let n = 0; n < count; n++) {
    const middle = Math.floor(seg * draw());
    const length = 0.01 + 0.025 * draw();
    const width = 1 + Math.floor(2 * draw());
    for (let d = -width; d <= width; d++) {
      const i = (middle + d + seg) % seg;
      const reach = length * (1 - Math.abs(d) / (width + 1)) * (0.8 + 0.4 * draw());
      flaps[i] = Math.max(flaps[i], reach);
    }
  }
  return flaps.map((f) => Math.max(f, 0.002 + 0.004 * draw()));
}
