// decor.ts: the lab course's scenery that nobody runs into: the rail line and the painted parking bays.

import { BoxGeometry, type BufferGeometry, Mesh, MeshStandardMaterial, PlaneGeometry } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import type { Course } from '../../course';
import { LONGEST_EDGE } from '../../faces';
import type { World } from '../../world';
import { fixed } from '../blocks';
import { PAINT } from './paint';

const SLEEPERS = 0.65; // m apart

export function railVisuals(W: World, { z, gauge, x0, x1 }: NonNullable<Course['track']>): void {
  const length = x1 - x0;
  const middle = (x0 + x1) / 2;
  const pieces = Math.ceil(length / LONGEST_EDGE);

  const ballast = new Mesh(
    new BoxGeometry(length, 0.03, 3.4, pieces, 1, 2).translate(middle, 0.012, z),
    new MeshStandardMaterial({ color: 0x4b4a47, roughness: 1 }),
  );
  ballast.receiveShadow = true;

  // Joined, not instanced: the first picture would wait for one more shader.
  const sleeper = new BoxGeometry(0.24, 0.08, 2.6).translate(x0 + 0.5 * SLEEPERS, 0.05, z);
  const sleepers = new Mesh(
    row(sleeper, Math.floor(length / SLEEPERS), SLEEPERS),
    new MeshStandardMaterial({ color: 0x6b6660, roughness: 0.95 }),
  );
  sleepers.receiveShadow = true;

  const rail = (side: number) =>
    new BoxGeometry(length, 0.14, 0.07, pieces, 1, 1).translate(middle, 0.16, z + (side * gauge) / 2);
  const rails = new Mesh(
    mergeBoxes([rail(-1), rail(1)]),
    new MeshStandardMaterial({ color: 0x8a8d90, metalness: 0, roughness: 0.35 }), // metal would mirror nothing: black bars
  );
  rails.castShadow = true;

  addFixed(W, ballast, sleepers, rails);
}

/** A parking bay: centre, length along X and width along Z, m. It is open at its east end. */
export interface Bay {
  x: number;
  z: number;
  len: number;
  wid: number;
}

export function parkingLines(W: World, bays: readonly Bay[]): void {
  const wide = 0.12; // m
  const line = (x: number, z: number, sx: number, sz: number) =>
    new PlaneGeometry(sx, sz).rotateX(-Math.PI / 2).translate(x, 0.004, z);
  const lines = bays.flatMap(({ x, z, len, wid }) => [
    line(x, z - wid / 2, len, wide),
    line(x, z + wid / 2, len, wide),
    line(x - len / 2, z, wide, wid + wide),
  ]);
  const paint = new MeshStandardMaterial({
    color: PAINT.bayLine,
    roughness: 0.9,
    polygonOffset: true, // 4 mm are not enough to tell it from the floor 50 m away
    polygonOffsetFactor: -2,
  });
  const mesh = new Mesh(mergeBoxes(lines), paint);
  mesh.receiveShadow = true;
  addFixed(W, mesh);
}

/** `count` copies of a piece along X, `apart` m from each other. */
function row(piece: BufferGeometry, count: number, apart: number): BufferGeometry {
  const all = mergeBoxes(Array<BufferGeometry>(count).fill(piece.toNonIndexed()));
  const { position } = all.attributes;
  const each = position.count / count;
  for (let i = 0; i < position.count; i++) position.setX(i, position.getX(i) + Math.floor(i / each) * apart);
  all.computeBoundingSphere();
  return all;
}

/** Joins simple geometries with positions, normals and texture coordinates into one. */
export function mergeBoxes(geometries: readonly BufferGeometry[]): BufferGeometry {
  const merged = mergeGeometries(geometries.map((g) => (g.index ? g.toNonIndexed() : g)));
  merged.computeBoundingSphere();
  return merged;
}

function addFixed(W: World, ...meshes: Mesh[]): void {
  W.deco.add(...meshes.map(fixed));
}
