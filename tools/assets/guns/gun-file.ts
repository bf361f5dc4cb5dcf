// gun-file.ts: writes a finished gun under the names, and in the length, that the game's table gives it.

import type { BufferGeometry } from 'three';
import { mergeGeometries, mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';
import {
  GLB_GUNS,
  type GlbGunId,
  type GlbPart,
  type Kind,
} from '../../../game/src/weapons/long-guns/gun-models';
import { writeModel } from '../model-file';
import { shadedGeometry } from '../normals';
import { withoutHidden } from './hidden';
import { join, type Point, type Solid } from './shapes';
import { worn } from './wear';

type Spec<Id extends GlbGunId> = (typeof GLB_GUNS)[Id];

/** Something for each node of the table. Millimetres, the origin at the top of the grip. */
export type GunParts<Id extends GlbGunId> = Record<keyof Spec<Id>['parts'], GunPart>;

/** A solid, several that touch, or a body with ridges on it, which are not cut into it: that would cost too much. */
export type GunPart = Solid | readonly Solid[] | { body: Solid; ridges: Solid };

export function solidsOf(part: GunPart): Solid[] {
  if ('ridges' in part) return [part.body, part.ridges];
  return ['length' in part ? join(part) : part];
}

/** A place for each point that the table lists. */
export type GunPoints<Id extends GlbGunId> = Record<NonNullable<Spec<Id>['points']>[number], Point>;

const LENGTH_SLACK = 0.1; // mm, beyond which the game would rescale the whole gun
const WEARS: ReadonlySet<string> = new Set<Kind>(['metal', 'wood']);
/** Bright already, deep inside, or blackened again by whoever aims over it. */
const NEVER_WORN: ReadonlySet<string> = new Set([
  ...['pins', 'marks', 'cartridge', 'shell-heads', 'recess', 'bolt', 'bolt-face'],
  ...['front-sight', 'rear-sight', 'dot-frame'],
]);
const UNSEEN = 0.2; // mm that a surface may move to save triangles

export function writeGun<Id extends GlbGunId>(
  id: Id,
  parts: GunParts<Id>,
  points: GunPoints<Id>,
): Promise<Uint8Array> {
  const table: Readonly<Record<string, GlbPart>> = GLB_GUNS[id].parts;
  const pieces = Object.entries<GunPart>(parts).flatMap(([name, part]) =>
    solidsOf(part).map((solid, i) => ({
      name,
      block: table[name]?.[2],
      solid,
      laidOn: 'ridges' in part && i === 1,
      wears: !('ridges' in part) && WEARS.has(table[name]?.[1]) && !NEVER_WORN.has(name),
    })),
  );
  checkLength(id, pieces);
  const shapesOf = (node: string) =>
    pieces.filter(({ name }) => name === node).map((piece) => trimmed(shapeOf(piece, pieces)));
  return writeModel(
    Object.keys(parts).map((name) => ({ name, shape: mergeGeometries(shapesOf(name)) })),
    1 / 1000,
    Object.entries<Point>(points).map(([name, at]) => ({ name, at })),
  );
}

interface Piece {
  name: string;
  block: GlbPart[2];
  solid: Solid;
  laidOn: boolean; // ridges, whose backs nobody sees
  wears: boolean;
}

function shapeOf(piece: Piece, all: readonly Piece[]): BufferGeometry {
  if (piece.name === 'marks') return outerFaces(shadedGeometry(piece.solid), 0.9);
  const aimedBy = piece.name === 'front-sight' || piece.name === 'rear-sight'; // true to the hundredth
  const fresh = shadedGeometry(aimedBy ? piece.solid : piece.solid.simplify(UNSEEN));
  const whole = piece.wears ? worn(fresh) : fresh;
  const shape = piece.laidOn ? outerFaces(whole, -0.9) : whole;
  if (piece.block === 'dot' || piece.block === 'screen') return rearFace(shape);
  const together = all.filter((other) => other !== piece && other.block === piece.block); // what moves bares the rest
  return withoutHidden(
    shape,
    together.map(({ solid }) => solid),
  );
}

function checkLength(id: GlbGunId, pieces: readonly { solid: Solid }[]): void {
  const boxes = pieces.map(({ solid }) => solid.boundingBox());
  const length = Math.max(...boxes.map(({ max }) => max[0])) - Math.min(...boxes.map(({ min }) => min[0]));
  const wanted = GLB_GUNS[id].length * 1000;
  if (Math.abs(length - wanted) > LENGTH_SLACK) {
    throw new Error(`${id} is ${length.toFixed(2)} mm long, not ${wanted}.`);
  }
}

/** Of a display, and of a red dot's lens, the game wants one face: it is seen through, and two would darken the view twice. */
function rearFace(shape: BufferGeometry): BufferGeometry {
  const normal = shape.getAttribute('normal');
  const index = Array.from(shape.index?.array ?? []);
  return shape.setIndex(index.filter((_, i) => normal.getX(index[i - (i % 3)]) < -0.9));
}

/** Only what looks away from the gun's middle: paint has no edges, and ridges lie with their backs on the grip. */
function outerFaces(shape: BufferGeometry, least: number): BufferGeometry {
  const [at, normal] = [shape.getAttribute('position'), shape.getAttribute('normal')];
  const index = Array.from(shape.index?.array ?? []);
  return shape.setIndex(
    index.filter((_, i) => {
      const first = index[i - (i % 3)];
      return normal.getZ(first) * Math.sign(at.getZ(first)) > least;
    }),
  );
}

/** Without the corners that no triangle uses any more. */
const trimmed = (shape: BufferGeometry) => mergeVertices(shape.toNonIndexed());
