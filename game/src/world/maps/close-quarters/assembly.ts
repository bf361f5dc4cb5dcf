// assembly.ts: where a run begins, south of the front door: the evidence table, the whiteboard with the task, and what is
// needed for training.

import { Mesh, MeshStandardMaterial, PlaneGeometry } from 'three';
import { blankCanvas, textureOf } from '../../../core/drawn-texture';
import type { Briefing, FloorPoint, Point } from '../../course';
import { about, block, fixed } from '../blocks';
import { BOARD } from './briefing';
import { ammoBoxes, cone, gearBag, lockers, onTable, paperTargets } from './gear';
import { bayLines, METAL } from './hall';
import { LUMBER, LUMBER_D, PLY, plyBox, printed, type Site, stud } from './site';

const TABLE = { long: 1.8, deep: 0.8, top: 0.775 }; // m

export interface Assembly {
  briefing: Briefing;
  lights: Point; // the button that switches them
}

/**
 * Everything is placed from the front door: the table 5 m west and 6.5 m south of it, the board 3
 * m east of the table. One stands 2.3 m south of the board, because its face looks that way. The
 * canvas is only made here; drawBriefing paints it later.
 */
export function buildAssembly(site: Site): Assembly {
  const { house } = site;
  const x = house.entryX - 5;
  const z = house.z0 - 6.5;
  entrance(site);
  evidenceTable(site, x, z);
  onTable(site, x, TABLE.top, z);
  ammoBoxes(site, x - 1.4, z);
  gearBag(site, x + 1.35, z);
  const board = { x: x + 3, z: z - 0.6 };
  whiteboard(site, board);
  lockers(site);
  paperTargets(site);
  for (const side of [-1, 1]) cone(site, house.entryX + 1.6 * side, house.z0 - 2.2);
  cone(site, house.entryX + 4, house.z0 - 8);
  wallSigns(site);
  const slots = [-0.3, 0.08, 0.46, 0.8].map((dx) => ({ x: x + dx, y: TABLE.top, z }));
  return {
    briefing: {
      ...writing(site, board),
      table: { x, y: TABLE.top, z, slots },
      stand: { x: board.x, z: board.z - 2.3 },
    },
    lights: lightsPost(site, x - 2.25, z - 0.3),
  };
}

/** A pallet to step on, and a red bar over the door. */
function entrance({ things, house: { entryX: x, z0 } }: Site): void {
  // Six slats, 0.2 m from one to the next and 0.14 m wide, leave gaps of 6 cm. The last one ends
  // 43 cm before the house.
  for (let i = 0; i < 6; i++) things.box(1.2, 0.025, 0.14, LUMBER, x, 0.07, z0 - 1.5 + 0.2 * i);
  for (const dx of [-0.5, 0, 0.5]) things.box(0.09, 0.09, 1.25, LUMBER_D, x + dx, 0.012, z0 - 1);
  things.box(1.2, 0.08, 0.004, 0xb3161c, x, 2.23, z0 - 0.09);
}

function evidenceTable(site: Site, x: number, z: number): void {
  const { things } = site;
  const { long, deep } = TABLE;
  // The middle at 0.76 plus half the thickness gives a surface at 0.775, which is TABLE.top. The
  // two have to agree, or the things and slots would float or sink.
  plyBox(site, about(x, long), about(0.76, 0.03), about(z, deep), PLY[2]);
  for (const side of [-1, 1]) {
    // The rails begin where the slab ends; the long ones are 8 cm longer to cover the ends of the
    // short ones. Their tops, at 0.773, stay 2 mm below the surface.
    things.beam(about(x, long + 0.08), about(0.743, 0.06), about(z + side * (deep / 2 + 0.02), 0.04), LUMBER);
    things.beam(about(x + side * (long / 2 + 0.02), 0.04), about(0.743, 0.06), about(z, deep), LUMBER);
    const horse = x + 0.62 * side;
    things.box(0.09, 0.05, 0.78, LUMBER, horse, 0.72, z);
    for (const end of [-1, 1]) {
      const at = z + 0.33 * end;
      for (const leg of [-1, 1]) stud(things, [horse + 0.17 * leg, 0, at], [horse + 0.035 * leg, 0.7, at]);
      things.box(0.26, 0.16, 0.012, PLY[4], horse, 0.52, at + 0.031 * end);
    }
  }
}

// ---- the whiteboard

function whiteboard({ W, things: k }: Site, { x, z }: FloorPoint): void {
  const up = 1.45; // m
  const steel = 0x8a9096;
  k.box(1.84, 1.18, 0.03, 0xb9bec2, x, up, z);
  k.box(1.2, 0.02, 0.08, 0xb9bec2, x, 0.87, z - 0.05);
  k.box(1.2, 0.02, 0.008, 0xb9bec2, x, 0.885, z - 0.088);
  for (const [dx, color] of [
    [-0.4, 0xb3161c] as const,
    [-0.22, 0x1f3a8a] as const,
    [0.05, 0x1d1f22] as const,
  ]) {
    // The tray's top is at 0.88 and a pen's radius is 0.009: at 0.889 it lies on the tray, turned
    // along x.
    k.cyl(0.009, 0.13, color, x + dx, 0.889, z - 0.05, 0, 0, Math.PI / 2, 8);
  }
  k.rbox(0.13, 0.03, 0.05, 0.006, 0x3a3d42, x + 0.38, 0.895, z - 0.045);
  for (const side of [-1, 1]) {
    const post = x + 0.96 * side;
    k.box(0.04, 1.9, 0.04, steel, post, 1.03, z);
    k.box(0.05, 0.04, 0.62, steel, post, 0.09, z);
    for (const foot of [-1, 1]) {
      k.cyl(0.035, 0.025, 0x1d1e20, post, 0.035, z + 0.27 * foot, 0, 0, Math.PI / 2, 12);
    }
    // Thicker than the frame: their faces don't share its plane
    for (const dy of [-0.42, 0.42]) k.box(0.07, 0.07, 0.05, 0x3a3d42, x + 0.935 * side, up + dy, z);
  }
  k.box(1.92, 0.03, 0.03, steel, x, 0.3, z);
  // The visible board is all trim in the kit; this hidden box is all that the World gets of it.
  // Its half width, 0.98, reaches the outer faces of the posts.
  block(W, about(x, 1.96), [0, 1.9], about(z, 0.1), 0, { hidden: true });
}

/** Its face, 4 mm before the frame. */
function writing({ W }: Site, { x, z }: FloorPoint): Pick<Briefing, 'cv' | 'tex'> {
  // 1024 by 640 px on 1.76 by 1.1 m: both are 1.6 to 1, so the writing isn't stretched. Where
  // there is no canvas, cv and tex are both null, and drawBriefing returns at once.
  const cv = blankCanvas(BOARD.wide, BOARD.high);
  const tex = cv && textureOf(cv, 8);
  // Turned to the south first, then moved. The place is in the geometry, so the mesh stays at the
  // origin and its matrix needs no update.
  const face = new Mesh(
    new PlaneGeometry(1.76, 1.1).rotateY(Math.PI).translate(x, 1.45, z - 0.019),
    new MeshStandardMaterial({ map: tex, roughness: 0.32, metalness: 0 }),
  );
  face.receiveShadow = true;
  W.deco.add(fixed(face));
  return { cv, tex };
}

// ---- signs and lights

function wallSigns(site: Site): void {
  const { hall, things } = site;
  const off = METAL + 0.03; // m: on the ribs
  const [y, thick] = [4.2, 0.03];
  const lines = bayLines(site);
  const bay = Math.floor(lines.length / 2); // in the middle, or next to it where a column stands there
  const x = (lines[bay - 1] + lines[bay]) / 2;
  const south = hall.z0 + off;
  things.box(4.6, 0.9, thick, 0x2a2c2f, x, y, south + thick / 2);
  const warning = {
    text: 'TRAINING AREA',
    sub: 'EYE AND EAR PROTECTION REQUIRED',
    fg: '#111111',
    bg: '#f3d03e',
  };
  printed(site, { ...warning, weight: 900 }, [4.6, 0.9], [x, y, south + thick + 0.003], 0);
  const west = hall.x0 + off;
  things.box(thick, 0.85, 4.2, 0x2a2c2f, west + thick / 2, y, hall.ridge);
  const house = {
    text: 'CQB HOUSE  B',
    sub: 'SIMUNITION ONLY  ·  NO LIVE ROUNDS',
    fg: '#f2f2f2',
    bg: '#1d1f22',
  };
  // Like the other sign it hangs 3 mm before its backing. The quarter turn makes it face east, so
  // its width of 4.2 runs along z.
  printed(site, house, [4.2, 0.85], [west + thick + 0.003, y, hall.ridge], Math.PI / 2);
}

/** Returns the top of its button. */
function lightsPost(site: Site, x: number, z: number): Point {
  const { W } = site;
  block(W, about(x, 0.3), [0, 1], about(z, 0.3), 0x6b7076);
  block(W, about(x, 0.2), [1, 1.06], about(z, 0.2), 0xc8141e);
  const words = { text: 'LIGHTS', sub: 'ON / OFF', fg: '#f2f2f2', bg: '#1d1f22' };
  printed(site, words, [0.27, 0.14], [x, 0.78, z - 0.153], Math.PI);
  return { x, y: 1.06, z };
}
