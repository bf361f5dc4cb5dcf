// storeys.ts: the floors that go on and on above the atria, and below the open one. Drawn only.

import { Mesh } from 'three';
import type { Rect } from '../../course';
import { Kit } from '../../kit';
import type { World } from '../../world';
import { about, SIDES, type Span } from '../blocks';
import { CORNERS, RING } from './ceilings';
import { paperStoreys } from './finish';
import { builtZones, CEILING, hash, ZONE } from './hash';
import { DEAD, GLOW } from './panels';
import { shade } from './shade';
import { STAINED, WALL } from './walls';
import { OPEN, ZDOWN, zoneKind, zoneNumber } from './zones';

const STOREY = 3; // m
const STOREYS = 8;
const SLAB = 0xe7e1c4;
const DOORWAY = 0x2b2414;
export const CARPET = 0x8d7b45;
/**
 * The first storey down gets 0.62 of the light, the second 0.38 and the eighth about 0.02.
 */
const DARKENS = 0.62; // from each storey to the one below
/**
 * 5 cm under the lowest slab, whose floor is at -24 m and whose underside is at -24.3 m.
 */
const VOID = -24.35; // m

/** Where to draw: matte things, and panels that shine. */
interface Kits {
  readonly matte: Kit;
  readonly panels: Kit;
}

/** Returns the meshes that can be left out far away, and the black grounds of the open floors. */
export function stackStoreys(W: World): { cull: Mesh[]; voids: (Rect & { y: number })[] } {
  // Above and below are kept apart because what lies below is drawn without fog.
  const above: Kits = { matte: new Kit(), panels: new Kit() };
  const below: Kits = { matte: new Kit(), panels: new Kit() };
  const voids: (Rect & { y: number })[] = [];
  for (const [zx, zz] of builtZones()) {
    if (zoneKind(zx, zz) !== 'atrium') continue;
    const at: Corner = { k: zoneNumber(zx, zz), x: ZONE * zx, z: ZONE * zz };
    for (let lv = 1; lv <= STOREYS; lv++) storey(above, at, 1, lv);
    corners(above.matte, at, [CEILING, 25], 1);
    // Every atrium goes on upwards, but only copies of this zone are open downwards too.
    if (at.k !== ZDOWN) continue;
    for (let lv = 1; lv <= STOREYS; lv++) storey(below, at, -1, lv);
    corners(below.matte, at, [-24.3, 0], 0.6);
    // The edge of the ground floor itself, which is also the ceiling of the first storey down. It
    // ends 5 mm below zero so as not to share a plane with the floor.
    ring(below.matte, at, [-0.3, -0.005], SLAB, 1);
    voids.push({ x0: at.x, x1: at.x + ZONE, z0: at.z, z1: at.z + ZONE, y: VOID });
  }
  const chunks = (kit: Kit, look: Parameters<Kit['meshChunks']>[0]): Mesh[] => {
    const group = kit.meshChunks({ size: ZONE, shadow: false, ...look });
    W.deco.add(group);
    const meshes = group.children.filter((part) => part instanceof Mesh);
    // Panels get no wallpaper. The material is read from the first mesh, so a matte kit must have
    // yielded at least one.
    if (kit !== above.panels && kit !== below.panels) paperStoreys(meshes[0].material, STOREY);
    return meshes;
  };
  const cull = [
    ...chunks(above.matte, { roughness: 0.9 }),
    ...chunks(above.panels, GLOW),
    ...chunks(below.matte, { roughness: 0.9, fog: false }),
    ...chunks(below.panels, { ...GLOW, emissiveIntensity: 1.1, fog: false }),
  ];
  return { cull, voids };
}

/** An atrium's number and its north-west corner. */
interface Corner {
  readonly k: number;
  readonly x: number;
  readonly z: number;
}

/**
 * Builds one storey around the opening. Upwards, lv 2 has its floor at 6 m and its ceiling at 8.7
 * m; downwards, its floor is at -6 m and its ceiling at -3.3 m, which is the underside of the slab
 * of lv 1.
 */
function storey(kits: Kits, at: Corner, dir: 1 | -1, lv: number): void {
  const light = dir > 0 ? 1 : DARKENS ** lv;
  const floor = dir * STOREY * lv;
  // The first slab above would reach down to 2.7 m, the height of the maze's ceiling, so it starts
  // 10 cm higher.
  const under = dir > 0 && lv === 1 ? CEILING + 0.1 : floor - 0.3;
  const top = (dir > 0 ? (lv + 1) * STOREY : -(lv - 1) * STOREY) - 0.3; // its ceiling
  ring(kits.matte, at, [under, floor - 0.04], SLAB, light);
  ring(kits.matte, at, [floor - 0.04, floor], CARPET, light);
  parapets(kits.matte, at, floor, light);
  outerWalls(kits.matte, at, [floor, top], dir, lv, light);
  // The topmost storey has no slab over it from which lamps could hang. The 11 mm leave a gap of 1
  // mm between a panel 2 cm thick and the ceiling.
  if (dir < 0 || lv < STOREYS) lamps(kits, at, top - 0.011, dir, lv, light);
}

function ring(k: Kit, { x, z }: Corner, y: Span, color: number, light: number): void {
  for (const [u, v] of RING) k.beam([x + u[0], x + u[1]], y, [z + v[0], z + v[1]], shade(color, light));
}

function corners(k: Kit, { x, z }: Corner, y: Span, light: number): void {
  for (const [u, v] of CORNERS) k.beam(about(x + u, 0.8), y, about(z + v, 0.8), shade(STAINED, light));
}

function parapets(k: Kit, { x, z }: Corner, floor: number, light: number): void {
  const along = about(ZONE / 2, 8.3);
  for (const side of SIDES) {
    // Just outside the opening, with the inner face flush with its edge.
    const across = about(side < 0 ? OPEN[0] - 0.07 : OPEN[1] + 0.07, 0.14);
    const put = (u: Span, v: Span) =>
      k.beam([x + u[0], x + u[1]], [floor, floor + 1], [z + v[0], z + v[1]], shade(WALL, light));
    put(along, across);
    put(across, along);
  }
}

/** With two doorways each, in which nothing is seen. */
function outerWalls(
  k: Kit,
  { k: zone, x, z }: Corner,
  y: Span,
  dir: number,
  lv: number,
  light: number,
): void {
  for (const side of SIDES) {
    const wall: Span = side < 0 ? [0, 0.2] : [ZONE - 0.2, ZONE];
    // A layer 1 cm thick before the wall, so that the doorways don't lie in the wall's own plane.
    const front: Span = side < 0 ? [0.2, 0.21] : [ZONE - 0.21, ZONE - 0.2];
    const put = (u: Span, v: Span, h: Span, color: number) =>
      k.beam([x + u[0], x + u[1]], h, [z + v[0], z + v[1]], shade(color, light));
    put([0, ZONE], wall, y, WALL);
    put(wall, [0, ZONE], y, WALL);
    for (const q of [0, 1]) {
      // 0 to 3, a number of its own for each pair of side and doorway, so that their places are
      // drawn separately. The direction and the storey go into the question.
      const n = 2 * q + (side > 0 ? 1 : 0);
      const door = about(2 + 11 * hash(zone, n, 91 + 50 * dir + lv), 1);
      const high: Span = [y[0], y[0] + 2.05];
      put(door, front, high, DOORWAY);
      put(front, door, high, DOORWAY);
    }
  }
}

function lamps(kits: Kits, { k, x, z }: Corner, y: number, dir: number, lv: number, light: number): void {
  // Above, 8 % are dead on each storey. Below, it is 30 % on the first and 90 % on the fifth; from
  // the sixth on the value exceeds 1, so no lamp there shines.
  const dies = dir > 0 ? 0.08 : 0.15 + 0.15 * lv;
  for (const side of SIDES) {
    const across = side < 0 ? 2 : ZONE - 2;
    for (const u of [3, 8, 13]) {
      const dead = hash(k, u, 93 + side + 3 * dir + 7 * lv) < dies;
      const kit = dead ? kits.matte : kits.panels;
      // Dead panels darken with their storey like the other matte things, while shining ones stay
      // white at any depth.
      const color = dead ? shade(DEAD, light) : 0xffffff;
      const high = about(y, 0.02);
      kit.beam(about(x + u, 1.2), high, about(z + across, 0.6), color);
      // Turned by a quarter for the other two sides, with the same draw, so both live or die
      // together. The middle one is left out, which makes ten lamps to a storey.
      if (u !== 8) kit.beam(about(x + across, 0.6), high, about(z + u, 1.2), color);
    }
  }
}
