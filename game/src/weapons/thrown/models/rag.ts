// rag.ts: the cloth in the neck of a fire bottle: a lump in its mouth, a band round the neck and two loose ends.

import { BufferAttribute, BufferGeometry, Color, IcosahedronGeometry, SRGBColorSpace } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { once } from '../../../core/once';
import { BOTTLE, MIDDLE } from './bottle-profile';

type Rgb = readonly [number, number, number]; // 0..1, as a designer picks it

const DRY: Rgb = [0.72, 0.64, 0.5];
const OILY: Rgb = [0.5, 0.4, 0.28];
const BURNT: Rgb = [0.16, 0.12, 0.09];

const mix = (a: Rgb, b: Rgb, k: number): Rgb => [
  a[0] + (b[0] - a[0]) * k,
  a[1] + (b[1] - a[1]) * k,
  a[2] + (b[2] - a[2]) * k,
];

const tint = new Color();
const linear = (rgb: Rgb) => tint.setRGB(...rgb, SRGBColorSpace).toArray();

export const ragShape = once((): BufferGeometry => {
  const knot = 2 * Math.PI * 1.05;
  return mergeGeometries([lump(), band(knot), tail(knot, 100, 0.7, BURNT), tail(knot + 0.5, 65, -0.5, OILY)]);
});

const MOUTH = 218; // mm up
const LUMP = 221;

/** Squeezed where it sits in the neck. */
function lump(): BufferGeometry {
  const shape = new IcosahedronGeometry(1, 3);
  const { position } = shape.attributes;
  const colors = new Float32Array(3 * position.count);
  for (let i = 0; i < position.count; i++) {
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    const fold =
      1 + 0.13 * Math.sin(5 * x + 3 * y) * Math.cos(4 * z - 2 * y) + 0.05 * Math.sin(11 * x - 9 * z);
    const up = LUMP + (y > 0 ? 17 : 32) * y;
    const wide = up < MOUTH ? 9 : 12.5;
    position.setXYZ(i, (wide * fold * x) / 1000, (up - MIDDLE) / 1000, (wide * fold * z) / 1000);
    colors.set(linear(mix(OILY, BURNT, Math.min(1, Math.max(0, 1.3 * y - 0.1)))), 3 * i);
  }
  shape.setAttribute('color', new BufferAttribute(colors, 3));
  shape.computeVertexNormals();
  shape.deleteAttribute('uv');
  return shape;
}

/** Wound round the neck up to the angle `knot`, rad. */
const band = (knot: number) =>
  strip(40, (t) => {
    const a = knot * t;
    const up = 190 + 5 * t;
    const out = glassAt(up) + 0.8 + 0.8 * t; // the end lies over the beginning
    return { at: round(a, out, up), across: [0, 6.5, 0], color: mix(OILY, DRY, t) };
  });

/** Hangs from the knot over the shoulder, `long` mm, and twists by `turn` rad on its way. */
function tail(knot: number, long: number, turn: number, end: Rgb): BufferGeometry {
  return strip(16, (t) => {
    const a = knot + 0.35 * turn * t;
    const up = downTheGlass(192, long * t);
    const out = glassAt(up) + 1.6 + 4 * t * t;
    const half = (11 - 3 * t) / 2;
    const tilt = turn * t;
    const [c, s] = [Math.cos(a), Math.sin(a)];
    const across = [half * Math.cos(tilt) * c, half * Math.sin(tilt), -half * Math.cos(tilt) * s] as const;
    return { at: round(a, out, up), across, color: mix(DRY, end, t) };
  });
}

/** `a`: from +Z toward +X. */
const round = (a: number, r: number, up: number) => [r * Math.sin(a), up, r * Math.cos(a)] as const;

/** Outer radius of the bottle, mm. */
function glassAt(up: number): number {
  for (let i = 5; i < 12; i++) {
    const [[r0, y0], [r1, y1]] = [BOTTLE[i], BOTTLE[i + 1]];
    if (up <= y1) return r0 + ((r1 - r0) * Math.max(0, up - y0)) / (y1 - y0);
  }
  return BOTTLE[12][0];
}

/** The height after `way` mm along the glass. */
function downTheGlass(from: number, way: number): number {
  let up = from;
  for (let left = way; left > 0; left--) {
    const slope = glassAt(up - 0.5) - glassAt(up + 0.5);
    up -= 1 / Math.hypot(1, slope);
  }
  return up;
}

interface Rung {
  at: readonly [number, number, number]; // mm
  across: readonly [number, number, number]; // mm, half the width
  color: Rgb;
}

/** Cloth without thickness, along its rungs for t from 0 to 1. */
function strip(n: number, rung: (t: number) => Rung): BufferGeometry {
  const places: number[] = [];
  const colors: number[] = [];
  const put = ({ at, across, color }: Rung, side: number) => {
    places.push((at[0] + side * across[0]) / 1000);
    places.push((at[1] - MIDDLE + side * across[1]) / 1000);
    places.push((at[2] + side * across[2]) / 1000);
    colors.push(...linear(color));
  };
  for (let i = 0; i < n; i++) {
    const [a, b] = [rung(i / n), rung((i + 1) / n)];
    for (const [r, side] of [
      [a, -1],
      [b, -1],
      [b, 1],
      [a, -1],
      [b, 1],
      [a, 1],
    ] as const) {
      put(r, side);
    }
  }
  const shape = new BufferGeometry();
  shape.setAttribute('position', new BufferAttribute(new Float32Array(places), 3));
  shape.setAttribute('color', new BufferAttribute(new Float32Array(colors), 3));
  shape.computeVertexNormals();
  return shape;
}
