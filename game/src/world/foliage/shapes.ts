// shapes.ts: what plants are made of: cards with a picture of leaves on them, and limbs of bark.

import { type Color, CylinderGeometry, MathUtils, Quaternion, Vector3 } from 'three';

/** Triangles in the world, without an index. */
export interface Bark {
  positions: number[]; // m
  normals: number[];
  colors: number[]; // linear
}

export interface Leaves extends Bark {
  uvs: number[];
  sway: number[]; // 0 stays put, 1 goes all the way with the wind
}

type Box = readonly [left: number, low: number, right: number, high: number];

/** A part of the atlas. */
export interface Region {
  readonly uv: Box;
  readonly painted: Box; // the rest is air: -1..1 across it and up it
}

/** A ball of leaves. */
export interface Cluster {
  at: Vector3;
  r: number; // m
  cards: number;
  crown: Vector3; // the middle of all that is lit as one ball
  size: number; // m, half a card
  region: Region;
  tint: Color;
  sway: number;
}

const { lerp } = MathUtils;

const UP = new Vector3(0, 1, 0);
const way = new Vector3();
const place = new Vector3();
const facing = new Vector3();
const across = new Vector3();
const upward = new Vector3();
const ex = new Vector3();
const ey = new Vector3();
const normal = new Vector3();
const turn = new Quaternion();
const corner = new Vector3();

const CORNERS = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, -1],
  [1, 1],
  [-1, 1],
] as const;

/**
 * From the middle `c` by ex and ey to each side, as far as anything is painted there: air costs as much to draw as leaves. Its
 * upper edge sways by `top`, its lower one by `root`.
 */
export function card(
  leaves: Leaves,
  c: Vector3,
  ex: Vector3,
  ey: Vector3,
  n: Vector3,
  { uv: [u0, v0, u1, v1], painted: [left, low, right, high] }: Region,
  color: readonly number[],
  top: number,
  root = top,
): void {
  for (const [i, j] of CORNERS) {
    const x = i < 0 ? left : right;
    const y = j < 0 ? low : high;
    const up = (y + 1) / 2; // share of its height
    corner.copy(c).addScaledVector(ex, x).addScaledVector(ey, y);
    leaves.positions.push(corner.x, corner.y, corner.z);
    leaves.normals.push(n.x, n.y, n.z);
    leaves.uvs.push(lerp(u0, u1, (x + 1) / 2), lerp(v0, v1, up));
    leaves.colors.push(color[0], color[1], color[2]);
    leaves.sway.push(lerp(root, top, up));
  }
}

/** More cards towards the outside. They stand upright more than they lie, and all are lit as parts of one crown. */
export function cluster(leaves: Leaves, rnd: () => number, ball: Cluster): void {
  const { at, r, crown, tint } = ball;
  for (let i = 0; i < ball.cards; i++) {
    way.set(side(rnd), side(rnd), side(rnd)).normalize();
    const d = r * (0.35 + 0.65 * Math.cbrt(rnd()));
    place.copy(at).addScaledVector(way, d);
    facing.set(side(rnd), 0.6 * side(rnd), side(rnd)).normalize();
    across.crossVectors(facing, UP);
    if (across.lengthSq() < 1e-6) across.set(1, 0, 0);
    upward.crossVectors(across.normalize(), facing).normalize();

    const s = ball.size * (0.75 + 0.5 * rnd());
    const roll = 2 * Math.PI * rnd();
    const [cos, sin] = [s * Math.cos(roll), s * Math.sin(roll)];
    ex.copy(across).multiplyScalar(cos).addScaledVector(upward, sin);
    ey.copy(across).multiplyScalar(-sin).addScaledVector(upward, cos);
    normal.subVectors(place, crown).normalize().multiplyScalar(0.8).addScaledVector(facing, 0.2).normalize();

    // Lighter and yellower outside and on top
    const k = 0.55 + 0.35 * Math.min(1, d / r) + 0.125 * (normal.y + 1) + 0.18 * (rnd() - 0.5);
    const color = [k * (tint.r + 0.03 * (rnd() - 0.4)), k * tint.g, k * tint.b];
    const sway = ball.sway * (0.6 + (0.2 * (place.y - crown.y + r)) / r);
    card(leaves, place, ex, ey, normal, ball.region, color, sway);
  }
}

const side = (rnd: () => number): number => 2 * rnd() - 1;

/** A tube from a to b that tapers from ra to rb, with streaks along its bark. */
export function limb(
  bark: Bark,
  rnd: () => number,
  a: Vector3,
  b: Vector3,
  ra: number,
  rb: number,
  color: Color,
  sides = 7,
): void {
  way.subVectors(b, a);
  const tube = new CylinderGeometry(rb, ra, way.length(), sides, 1, true).toNonIndexed();
  tube.applyQuaternion(turn.setFromUnitVectors(UP, way.normalize()));
  place.addVectors(a, b).multiplyScalar(0.5);
  tube.translate(place.x, place.y, place.z);
  const { position, normal } = tube.attributes;
  bark.positions.push(...position.array);
  bark.normals.push(...normal.array);
  for (let i = 0; i < position.count; i++) {
    const k = 0.82 + 0.3 * rnd();
    bark.colors.push(k * color.r, k * color.g, k * color.b);
  }
}
