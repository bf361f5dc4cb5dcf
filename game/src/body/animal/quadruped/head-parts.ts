// head-parts.ts: what makes a face of the head's plain tube: eyes, ears, nose and the line of the mouth.

import type { MeshBuilder, Ring } from '../../shape/mesh-builder';
import { REGION } from '../../shape/regions';
import { only } from '../../shape/ring-tables';
import { add, cross, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import { type BodyRing, onBody } from './body-mesh';
import { QB } from './bones';
import type { Face } from './profile';

/** Returns the middle of the left eye. */
export function buildHeadParts(mesh: MeshBuilder, rings: readonly BodyRing[], face: Face): Vec3 {
  const [left] = ([1, -1] as const).map((side) => {
    buildEar(mesh, rings, face, side);
    return buildEye(mesh, rings, face, side);
  });
  mesh.ellipsoid(face.nose.c, face.nose.r, 12, 7, QB.HEAD, REGION.EYES);
  buildMouth(mesh, rings, face);
  return left;
}

/** Degrees up from the left side, mirrored for the right one. */
const place = (mesh: MeshBuilder, rings: readonly BodyRing[], at: number, up: number, side: 1 | -1): Vec3 => {
  const [x, y, z] = onBody(mesh, rings, at, up);
  return [side * x, y, z];
};

function buildEye(mesh: MeshBuilder, rings: readonly BodyRing[], { eye }: Face, side: 1 | -1): Vec3 {
  const [at, up, r] = eye;
  const skin = place(mesh, rings, at, up, side);
  const c = add(skin, scale(normalize([-0.8 * side, -0.05, -0.5]), 0.5 * r));
  mesh.ellipsoid(c, [r, 0.9 * r, r], 16, 10, QB.HEAD, REGION.EYES);
  return c;
}

/** A thin cup that opens forwards and to its side. */
function buildEar(mesh: MeshBuilder, rings: readonly BodyRing[], { ear }: Face, side: 1 | -1): void {
  const { at, up, wide, high, pointed, lean } = ear;
  const root = place(mesh, rings, at, up, side);
  const tall = normalize([lean * side, 1, -0.12]);
  const across = normalize(cross(tall, normalize([0.45 * side, 0, 1])));
  const facing = cross(across, tall);
  const [first, end] = mesh.part(() => mesh.ellipsoid([0, 0, 0], [1, 1, 1], 20, 8, QB.HEAD, REGION.HAIR));
  for (let v = first; v < end; v++) {
    const [x, y, z] = mesh.pv(v);
    const narrow = 1 - pointed * Math.max(0, y) ** 1.5 - 0.25 * Math.max(0, -y);
    const behind = z > 0 ? 0.5 * z : -z; // the rim: both sides, which makes it hollow
    const p = add(
      add(root, scale(across, wide * narrow * x)),
      add(scale(tall, high * (y + 0.5)), scale(facing, -0.75 * wide * behind)),
    );
    for (let k = 0; k < 3; k++) mesh.pos[3 * v + k] = p[k];
    if (z > 0.2) mesh.region[v] = REGION.LIPS; // darker inside
  }
}

const STEPS = 9;

/** From the right corner around the front to the left one. */
function buildMouth(mesh: MeshBuilder, rings: readonly BodyRing[], { mouth }: Face): void {
  const { from, to, up, thick } = mouth;
  const left = Array.from({ length: STEPS }, (_, i) => {
    const t = i / (STEPS - 1);
    return onBody(mesh, rings, to + (from - to) * t, up + 7 * t * t);
  });
  const right = left.map(([x, y, z]): Vec3 => [-x, y, z]).reverse();
  const path = [...right, ...left];
  const line = path.map((c, i): Ring => {
    const along = normalize(sub(path[Math.min(i + 1, path.length - 1)], path[Math.max(i - 1, 0)]));
    const u = normalize(cross(along, [0, 1, 0]));
    const end = i === 0 || i === path.length - 1 ? 0.4 : 1;
    return { c, u, v: cross(u, along), ru: end * thick, rv: end * thick };
  });
  mesh.tube(
    line,
    5,
    true,
    true,
    () => only(QB.HEAD),
    () => REGION.EYES,
  );
}
