// roof.ts: all that hangs over the house: the hall's frame and lining, skylights, lamps and the ventilation duct.

import { Mesh, MeshBasicMaterial } from 'three';
import { LONGEST_EDGE } from '../../faces';
import { Kit } from '../../kit';
import { longBox } from '../../long-box';
import { about, fixed, type Span } from '../blocks';
import { bayLines, CLAD, COLUMN } from './hall';
import { EAVE, type Hall, type Site, STEEL, STEEL_D } from './site';

const RIDGE = 10.6; // m
const LAMP_Y = 6.6; // m
const BLACK = 0x2a2c2f;

/** What the light switch turns. */
export interface RoofLights {
  /**
   * Both are unlit materials, so their own colour sets how bright they look, whatever the lights
   * in the scene do.
   */
  lamps: MeshBasicMaterial;
  sky: MeshBasicMaterial;
}

/**
 * Three kits are filled, because each becomes a mesh with its own material: the lit steel and
 * lining, the lamp discs and the skylights. They must be full before their meshes are made at the
 * end.
 */
export function buildRoof(site: Site): RoofLights {
  const { W, hall } = site;
  const k = new Kit();
  gables(k, hall);
  for (const x of bayLines(site)) frame(k, hall, x);
  const skylights = new Kit();
  for (const side of [-1, 1]) slope(k, skylights, hall, side);
  const discs = new Kit();
  hangLamps(site, k, discs);
  duct(k, hall);
  // Daylight comes in from above: nothing up there casts a shadow.
  W.deco.add(fixed(k.mesh({ roughness: 0.75, metalness: 0.15, shadow: false })));
  return { lamps: glowing(site, discs), sky: glowing(site, skylights) };
}

/**
 * The vertex colours are multiplied by the material's colour, so whoever holds the returned
 * material can dim the whole mesh at once.
 */
function glowing({ W }: Site, k: Kit): MeshBasicMaterial {
  const material = new MeshBasicMaterial({ vertexColors: true });
  W.deco.add(fixed(new Mesh(k.geometry(), material)));
  return material;
}

/** Height of the roof over a line. */
function roofAt({ z0, z1, ridge }: Hall, z: number): number {
  // Falls evenly from RIDGE to EAVE over half the hall's depth, so a quarter of the depth from the
  // ridge it is halfway between them. This takes the ridge to lie midway between z0 and z1.
  return EAVE + (RIDGE - EAVE) * (1 - Math.abs(z - ridge) / ((z1 - z0) / 2));
}

/** How steep it rises, rad. */
const pitch = ({ z0, z1 }: Hall): number => Math.atan((RIDGE - EAVE) / ((z1 - z0) / 2));

// ---- frame and lining

/** In upright strips, none of them long. */
function gables(k: Kit, hall: Hall): void {
  const { x0, x1, z0, z1 } = hall;
  const strips = 2 * Math.ceil((z1 - z0) / 2 / LONGEST_EDGE); // even: the ridge lies between two
  const wide = (z1 - z0) / strips;
  for (const [x, inward] of [[x0, 1] as const, [x1, -1] as const]) {
    for (let i = 0; i < strips; i++) {
      const [a, b] = [z0 + wide * i, z0 + wide * (i + 1)];
      // As b is greater than a, -b comes first, and the outline runs counter-clockwise from its
      // lower left.
      const outline = [
        [-b, EAVE],
        [-a, EAVE],
        [-a, roofAt(hall, a)],
        [-b, roofAt(hall, b)],
      ] as const; // turned by a quarter, its first axis runs against Z
      k.prism(outline, 0.08, CLAD, x + 0.08 * inward, 0, 0, 0, Math.PI / 2);
    }
  }
}

/**
 * Stands on the same lines as the columns, and at the end walls too, where there are none. On
 * either side a rafter climbs to the ridge and a short brace props it near the wall.
 */
function frame(k: Kit, hall: Hall, x: number): void {
  const { z0, z1, ridge } = hall;
  for (const [z, inward] of [[z0 + COLUMN, 1] as const, [z1 - COLUMN, -1] as const]) {
    rafter(k, x, [z, EAVE - 0.15], [ridge, RIDGE - 0.2], 0.3, STEEL);
    rafter(k, x, [z, EAVE - 0.6], [z + 1.4 * inward, EAVE - 0.1], 0.22, STEEL_D);
  }
}

/** A square bar across the hall, from one (z, y) to another. */
function rafter(k: Kit, x: number, [z0, y0]: Span, [z1, y1]: Span, thick: number, color: number): void {
  const length = Math.hypot(z1 - z0, y1 - y0);
  // A positive turn about X lowers the +Z end, hence the minus for a bar that rises towards +Z.
  const tilt = -Math.atan2(y1 - y0, z1 - z0);
  k.add(longBox(thick, thick, length), color, x, (y0 + y1) / 2, (z0 + z1) / 2, tilt);
}

function slope(k: Kit, skylights: Kit, hall: Hall, side: number): void {
  const { x0, x1, z0, z1, ridge } = hall;
  const wall = side < 0 ? z0 : z1;
  const depth = (z1 - z0) / 2;
  // Ten purlins, the first over the wall (i = 0) and the last at the ridge (i = 9).
  for (let i = 0; i < 10; i++) {
    const z = wall + ((ridge - wall) * i) / 9;
    k.beam([x0, x1], about(roofAt(hall, z) - 0.32, 0.15), about(z, 0.06), STEEL_D);
  }
  const tilt = side * pitch(hall);
  const middle = (wall + ridge) / 2;
  // The slanted length and 0.4 m more: it is centred, so 0.2 m juts out at the wall and at the
  // ridge, and no slit stays open.
  const long = Math.hypot(depth, RIDGE - EAVE) + 0.4;
  const lining = longBox(x1 - x0 + 0.6, 0.06, long);
  k.add(lining, 0xd3d8dc, (x0 + x1) / 2, roofAt(hall, middle), middle, tilt);
  const z = ridge + 1.4 * side;
  for (let x = x0 + 3.2; x - 1.2 < x1 - 2; x += 4) {
    // The lining is 0.06 thick about the roof's line. Lowered by 0.045, the panel lies just under
    // its lower face instead of inside it.
    skylights.box(2.8, 0.01, 1.6, 0xe6ecf0, x, roofAt(hall, z) - 0.045, z, tilt);
  }
}

// ---- lamps and air

function hangLamps(site: Site, k: Kit, discs: Kit): void {
  const { hall } = site;
  const lines = bayLines(site);
  for (let i = 1; i < lines.length; i++) {
    // Midway between two frames, so the rods hang clear of the rafters.
    const x = (lines[i - 1] + lines[i]) / 2;
    // In a hall 20 m deep the lamps hang 4, 10 and 16 m from z0.
    for (let z = hall.z0 + 4; z < hall.z1 - 2; z += 6) {
      k.beam(about(x, 0.015), [LAMP_Y + 0.14, roofAt(hall, z) - 0.3], about(z, 0.015), BLACK);
      k.cone(0.34, 0.12, 0.28, 0x3a3d41, x, LAMP_Y, z);
      k.cyl(0.09, 0.12, BLACK, x, LAMP_Y + 0.18, z);
      // The shade's mouth is 0.14 below LAMP_Y. The top of the disc is at 0.141, so it shows
      // beneath the shade.
      discs.cyl(0.3, 0.01, 0xfffaf0, x, LAMP_Y - 0.146, z, 0, 0, 0, 20);
    }
  }
}

const DUCT = { y: 9, r: 0.32, color: 0x9aa1a7, outlet: 0x8a9197 }; // m

function duct(k: Kit, hall: Hall): void {
  const { x0, x1, ridge } = hall;
  const z = ridge - 3;
  // The duct ends 1 m short of either end wall and is cut into equal pipes no longer than
  // LONGEST_EDGE.
  const pipes = Math.ceil((x1 - x0 - 2) / LONGEST_EDGE);
  const long = (x1 - x0 - 2) / pipes;
  for (let i = 0; i < pipes; i++) {
    const x = x0 + 1 + long * i;
    k.cyl(DUCT.r, long, DUCT.color, x + long / 2, DUCT.y, z, 0, 0, Math.PI / 2, 18);
    // A slightly wider ring covers each joint; the first pipe has none before it.
    if (i > 0) k.cyl(DUCT.r + 0.015, 0.05, DUCT.outlet, x, DUCT.y, z, 0, 0, Math.PI / 2, 18);
  }
  for (let x = x0 + 3; x < x1 - 1; x += 5) {
    k.beam(about(x, 0.03), [DUCT.y, roofAt(hall, z)], about(z, 0.03), BLACK);
    // The outlet's upper 8 cm reach into the pipe, so no gap shows. One that would hang past the
    // duct's end is left out.
    if (x + 1.5 < x1 - 1) k.cyl(0.18, 0.4, DUCT.outlet, x + 1.5, DUCT.y - DUCT.r - 0.12, z);
  }
}
