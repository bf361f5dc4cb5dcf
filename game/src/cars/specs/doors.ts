// doors.ts: every door leaf, its hinge, its outline and what belongs to it.

import { Vector3 } from 'three';
import { inPoly } from '../../doors/car-glass';
import { keyAt, type Point3, type WindowFrame, windowFrame } from '../shell/frames';
import type { CarDesign, DoorDef } from './spec';

/** Doorways of the bus along its right side, front and middle. */
export const BUS_DOORS = [
  [4.55, 5.68],
  [-0.33, 0.85],
] as const;

/** Matrices that a body's shader takes: a door's id is its place there, from 1. */
export const MAX_DOORS = 6;

type Side = 1 | -1;
type Draft = Omit<DoorDef, 'id' | 'id2'>;
type Outline = readonly (readonly [z: number, y: number])[];

const SIDES: readonly Side[] = [1, -1];
const OUTLINE_MARGIN = 0.004; // m
const LEAF_FRAME = 0.012; // m of a bus's doorway that stays on the body

export function sedanDoors(): DoorDef[] {
  const front: Outline = [
    [-0.14, 0.42],
    [0.88, 0.42],
    [0.95, 0.97],
    [0.94, 1],
    [0.48, 1.345],
    [-0.14, 1.345],
  ];
  const rear: Outline = [
    [-0.92, 0.42],
    [-0.22, 0.42],
    [-0.22, 1.345],
    [-0.82, 1.345],
    [-0.93, 1],
  ];
  const depth = { inner: 0.755, outer: 0.55 };
  return number(
    SIDES.flatMap((sg): Draft[] => {
      const common = { sg, dir: 1, max: 1.15, mass: 24 } as const;
      const frontRegion = sideRegion(sg, 0.8, 0.9, 0.405, front);
      const rearRegion = sideRegion(sg, 0.8, 0.9, -0.575, rear);
      return [
        {
          ...common,
          hinge: [sg * 0.9, 0.9],
          zc: 0.405,
          box: { c: [sg * 0.84, 0.88, 0.405], h: [0.07, 0.46, 0.545] },
          gap: [-0.08, 0.62],
          handle: [sg * 0.94, 0.86, 0.02],
          win: [sg > 0 ? 2 : 4],
          region: frontRegion,
          zone: sideZone(sg, frontRegion, depth, { x: 0.83, y: 0.95, z: 0.9 }),
        },
        {
          ...common,
          hinge: [sg * 0.9, -0.22],
          zc: -0.575,
          box: { c: [sg * 0.84, 0.88, -0.575], h: [0.07, 0.46, 0.355] },
          gap: [-0.86, -0.28],
          handle: [sg * 0.94, 0.86, -0.78],
          win: [sg > 0 ? 3 : 5],
          region: rearRegion,
          zone: sideZone(sg, rearRegion, depth, { x: 0.83, y: 0.95, z: 0.9 }),
        },
      ];
    }),
  );
}

/** The front doors keep 6 cm from the wheel arches, and their upper edge leaves pillar and roof on the body. */
export function electricDoors({ keys }: CarDesign): DoorDef[] {
  const front: Outline = [
    [-0.16, 0.44],
    [0.94, 0.44],
    [1.04, 0.98],
    [0.97, 1.09],
    [0.39, 1.462],
    [-0.16, 1.518],
  ];
  const rear: Outline = [
    [-0.9, 0.44],
    [-0.22, 0.44],
    [-0.22, 1.72],
    [-1.32, 1.72],
    [-1.32, 1.03],
  ];
  const depth = { inner: 0.81, outer: 0.6 };
  const roof = (z: number) => keyAt(keys, z)[4];
  return number(
    SIDES.flatMap((sg): Draft[] => {
      const frontRegion = sideRegion(sg, 0.87, 0.95, 0.42, front);
      const rearRegion = sideRegion(sg, 0.87, 0.95, -0.77, rear);
      const h1 = new Vector3(sg * 0.31, roof(-0.22) - 0.012, -0.22);
      const behind = new Vector3(sg * 0.31, roof(-1.32) - 0.012, -1.32); // the hinge follows the falling roof
      return [
        {
          sg,
          dir: 1,
          max: 1.15,
          hinge: [sg * 0.96, 1.05],
          zc: 0.42,
          box: { c: [sg * 0.92, 0.98, 0.42], h: [0.07, 0.54, 0.58] },
          mass: 26,
          gap: [-0.1, 0.8],
          handle: [sg * 0.995, 0.97, -0.02],
          win: [sg > 0 ? 2 : 5],
          region: frontRegion,
          zone: sideZone(sg, frontRegion, depth, { x: 0.86, y: 1, z: 1 }),
        },
        {
          sg,
          dir: 1,
          max: 1,
          hinge: [h1.x, h1.y],
          zc: -0.77,
          box: { c: [sg * 0.92, 1, -0.77], h: [0.07, 0.56, 0.55] },
          mass: 34,
          gap: [-1.24, -0.3],
          handle: [sg * 0.995, 0.97, -0.36],
          win: [sg > 0 ? 3 : 6],
          region: rearRegion,
          zone: sideZone(sg, rearRegion, depth),
          gull: true,
          gw: {
            h1,
            h2: new Vector3(sg * 0.69, roof(-0.22) - 0.07, -0.22),
            ax: new Vector3().subVectors(h1, behind).normalize(),
            th1: 1,
            th2: 1.62,
          },
          region2: roofRegion(sg),
          zone2: (x, y, z) => x * sg > 0.33 && x * sg <= 0.6 && y > 1.36 && z > -1.32 && z < -0.22,
        },
      ];
    }),
  );
}

/** Each doorway has two leaves, hinged at its outer edges, that fold inwards. */
export function busDoors({ wid }: CarDesign): DoorDef[] {
  const side = -wid / 2;
  const panes = 18; // before those of the doors
  return number(
    BUS_DOORS.flatMap(([z0, z1], doorway): Draft[] => {
      const middle = (z0 + z1) / 2;
      const leaf = (from: number, to: number, hinge: number, pane: number): Draft => {
        const zc = (from + to) / 2;
        const zone0 = from === z0 ? z0 + LEAF_FRAME : from;
        const zone1 = to === z1 ? z1 - LEAF_FRAME : to;
        return {
          sg: -1,
          dir: -1,
          max: 1.45,
          hinge: [side + 0.03, hinge],
          zc,
          box: { c: [side + 0.03, 1.59, zc], h: [0.03, 1, (to - from) / 2 - 0.01] },
          mass: 18,
          gap: [z0 + 0.1, z1 - 0.1],
          win: [panes + 2 * doorway + pane],
          zone: (x, y, z) => Math.abs(x - side) < 0.1 && y > 0.565 && y < 2.615 && z >= zone0 && z < zone1,
          bus: doorway === 0 ? 0 : 1,
        };
      };
      return [leaf(z0, middle, z0, 0), leaf(middle, z1, z1, 1)];
    }),
  );
}

/** Outlines that split the body: those of the leaves, then of the pieces of roof. */
export function regionsOf(doors: readonly DoorDef[]): WindowFrame[] {
  return [...doors.flatMap(({ region }) => region ?? []), ...doors.flatMap(({ region2 }) => region2 ?? [])];
}

/** The door to which a small part at that point belongs; 0: it stays on the body. */
export function doorAt(
  { doors }: { readonly doors: readonly DoorDef[] },
  x: number,
  y: number,
  z: number,
  inner = false,
): number {
  for (const door of doors) {
    if (door.zone(x, y, z, inner)) return door.id;
    if (door.zone2?.(x, y, z)) return door.id2 ?? 0;
  }
  return 0;
}

/** Ids from 1, and behind the last door's those of the pieces of roof. */
function number(drafts: readonly Draft[]): DoorDef[] {
  let next = drafts.length;
  return drafts.map((draft, i) => {
    const id = i + 1;
    const id2 = draft.region2 ? ++next : undefined;
    return {
      ...draft,
      id,
      ...(draft.region && { region: { ...draft.region, id } }),
      ...(draft.region2 && { region2: { ...draft.region2, id: id2 }, id2 }),
    };
  });
}

function sideRegion(sg: Side, x: number, y: number, z: number, outline: Outline): WindowFrame {
  const corners = outline.map(([cz, cy]): Point3 => [sg * x, cy, cz]);
  return windowFrame([sg * x, y, z], [sg, 0, 0], corners);
}

function roofRegion(sg: Side): WindowFrame {
  const corner = (x: number, z: number): Point3 => [sg * x, 1.5, z];
  const corners = [corner(0.32, -0.22), corner(1.1, -0.22), corner(1.1, -1.32), corner(0.32, -1.32)];
  return windowFrame([sg * 0.7, 1.5, -0.77], [0, 1, 0], corners);
}

/** What lies within the outline and near enough to the side. The outside mirror, beyond `mirror`, stays on the body. */
function sideZone(
  sg: Side,
  { o, X, Y, poly }: WindowFrame,
  depth: { inner: number; outer: number },
  mirror?: { x: number; y: number; z: number },
): DoorDef['zone'] {
  return (x, y, z, inner = false) => {
    if (x * sg <= (inner ? depth.inner : depth.outer)) return false;
    if (!inner && mirror && x * sg > mirror.x && y > mirror.y && z > mirror.z) return false;
    const u = (x - o.x) * X.x + (y - o.y) * X.y + (z - o.z) * X.z;
    const v = (x - o.x) * Y.x + (y - o.y) * Y.y + (z - o.z) * Y.z;
    return inPoly(poly, u, v, OUTLINE_MARGIN);
  };
}
