// round-40mm.ts: the grenade of the launcher under a rifle: in its chamber, in flight, and where it lies unexploded.

import { type BufferGeometry, Mesh, MeshStandardMaterial } from 'three';
import { once } from '../../../core/once';
import { Kit } from '../../../world/kit';

/** Colour of the body and its marking, whose width is in m. */
const ROUND_COL: Readonly<Record<string, { body: number; band: number; wide: number }>> = {
  he: { body: 0x4f5537, band: 0xd2b030, wide: 0.002 },
  flash: { body: 0x7d8186, band: 0xe8e8e4, wide: 0.003 },
  custom: { body: 0x4f5537, band: 0x7cc6ee, wide: 0.007 }, // the tape of the player's own grenades
};

const MIDDLE = 0.074; // m from the base to the projectile's middle
const ALONG = Math.PI / 2; // turns +Y to +Z, and -Y, the kit's bottom, to the nose

/** The base at z = 0, the nose toward -Z. Without its case the projectile's middle is the origin. */
function gl40Geometry(withCase = true, type = 'he'): BufferGeometry {
  const { body, band, wide } = ROUND_COL[type] ?? ROUND_COL.he;
  const back = withCase ? 0 : MIDDLE;
  const kit = new Kit();
  const ring = (r: number, length: number, z: number, color: number, seg = 20) =>
    kit.cyl(r, length, color, 0, 0, z + back, ALONG, 0, 0, seg);
  const taper = (r: number, nose: number, length: number, z: number, color: number) =>
    kit.cone(nose, r, length, color, 0, 0, z + back, ALONG, 0, 0, 20);
  if (withCase) addCase(kit);
  ring(0.0199, 0.026, -0.059, body);
  ring(0.0203, 0.004, -0.05, 0xb06a3a);
  ring(0.0201, wide, -0.068, band);
  taper(0.0199, 0.0092, 0.022, -0.083, body);
  taper(0.0092, 0.0042, 0.008, -0.098, 0xb59a4a);
  return kit.sphere(0.0042, 0xb59a4a, 0, 0, -0.102 + back, 10).geometry();
}

function addCase(kit: Kit): void {
  const ring = (r: number, length: number, z: number, color: number, seg = 20) =>
    kit.cyl(r, length, color, 0, 0, z, ALONG, 0, 0, seg);
  ring(0.0204, 0.046, -0.023, 0xa7acb0);
  ring(0.0213, 0.0026, -0.0013, 0x969a9e);
  ring(0.0042, 0.0008, 0.0003, 0xb8893a, 12);
  ring(0.011, 0.0004, 0.0001, 0x8d9195, 16);
}

/** What stays in the chamber after the shot. */
export const caseGeometry = once(() => {
  const kit = new Kit();
  addCase(kit);
  return kit.geometry();
});

const flying = new Map<string, BufferGeometry>();

/** Without its case; one shape for all rounds of a type. */
export function projGeometry(type: string): BufferGeometry {
  const known = type in ROUND_COL ? type : 'he';
  let shape = flying.get(known);
  if (!shape) {
    shape = gl40Geometry(false, known);
    flying.set(known, shape);
  }
  return shape;
}

export const roundPaint = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.45, metalness: 0.4 }),
);

/** As it lies about: its nose toward +Y. */
export function projectile(type: string): Mesh {
  const mesh = new Mesh(projGeometry(type), roundPaint());
  mesh.rotation.x = Math.PI / 2;
  return mesh;
}
