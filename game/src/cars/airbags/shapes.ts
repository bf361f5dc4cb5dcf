// shapes.ts: the cushions themselves. Each has two forms, full and limp, between which the vertex shader blends: shapes of
// the renderer's own kind would be read from textures, which stalls where the processor draws.

import { BufferAttribute, type BufferGeometry, Color, SphereGeometry } from 'three';
import { mergeVertices } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { clamp } from '../../core/maths';
import { once } from '../../core/once';
import type { Point3, WindowFrame } from '../shell/frames';

const FABRIC = new Color(0xdedbd2);
const SEAM = 0.22; // by which seams are darker
const HANGS = 0.3; // m by which a limp bag may lie outside the full one

interface Spot {
  readonly full: Point3; // m
  readonly limp: Point3;
  readonly seam: boolean;
}

type Segments = readonly [around: number, fromPoleToPole: number];

/** In front of the steering wheel, which lies in XY; +z leads to the driver. 62 cm across. */
export const driverGeo = once(() =>
  build((x, y, z) => {
    const R = 0.31;
    const T = 0.1;
    const r = Math.min(1, Math.hypot(x, y));
    const k = r > 1e-4 ? R * r ** -0.2 : R;
    const tether = z > 0 ? 0.035 * Math.exp(-(r ** 2) / 0.07) : 0; // pulls the middle in
    const Z = T + T * power(z, 0.55) - tether + 0.006 * Math.sin(14 * Math.atan2(y, x)) * r ** 6;
    const w = wrinkle(x, y, z, 5);
    const sinks = 0.08 * (1 - y) + 0.04;
    return {
      full: [x * k, y * k, Z],
      limp: [0.92 * x * k + 0.015 * w, 0.85 * y * k - sinks, 0.035 + 0.25 * (Z - T) + 0.02 * w * r],
      seam: Math.abs(z) < 0.12,
    };
  }),
);

/** On the dashboard, over its outlet; +z leads to the passenger. */
export const passengerGeo = once(() =>
  build((x, y, z) => {
    const X = 0.3 * power(x, 0.6);
    const Y = 0.12 + 0.25 * power(y, 0.6);
    const Z = 0.28 + 0.28 * power(z, 0.6);
    const w = wrinkle(x, y, z, 4);
    return {
      full: [X, Y, Z],
      limp: [0.95 * X + 0.02 * w, 0.6 * Y - 0.1 * (z + 1) + 0.03 * w, 0.35 * Z + 0.025 * w],
      seam: Math.abs(x) > 0.93,
    };
  }),
);

/** Beside a seat's back; +x leads away from the seat, z ahead. */
export const seatGeo = once(() =>
  build((x, y, z) => {
    const Y = 0.22 * power(y, 0.7);
    const Z = 0.16 + 0.16 * power(z, 0.7);
    const w = wrinkle(x, y, z, 5);
    return {
      full: [0.06 + 0.06 * x, Y, Z],
      limp: [0.02 + 0.018 * x + 0.012 * w, 0.85 * Y - 0.04, 0.7 * Z + 0.02 * w],
      seam: Math.abs(x) < 0.1 && Math.abs(y) > 0.5,
    };
  }),
);

const curtains = new Map<string, BufferGeometry>();

/** As long as its window and as low as its sill, in so many cells; x along the window, z outwards, from its upper edge. */
export function curtainGeo(window: WindowFrame, cells: number): BufferGeometry {
  const key = `${window.poly.map(([u, v]) => `${u.toFixed(3)},${v.toFixed(3)}`).join(' ')} ${cells}`;
  const geo = curtains.get(key) ?? curtain(window, cells);
  curtains.set(key, geo);
  return geo;
}

export const ABOVE_WINDOW = 0.02; // m, where a curtain hangs

function curtain(window: WindowFrame, cells: number): BufferGeometry {
  const { u0, u1, v1 } = window;
  const top = v1 + ABOVE_WINDOW;
  const half = (u1 - u0) / 2 + 0.012;
  return build(
    (x, y, z) => {
      const along = power(x, 0.3);
      const [low, high] = heights(window, (u0 + u1) / 2 + along * half) ?? [top, top];
      const bottom = low - 0.01 - top;
      const tall = Math.max(0, high + 0.015 - top - bottom);
      const Y = bottom + (power(y, 0.45) / 2 + 0.5) * tall;
      const cell = Math.abs(Math.sin(Math.PI * (along / 2 + 0.5) * cells)) ** 0.6; // 0 at its seams
      const T = 0.06 * (0.3 + 0.7 * cell) * Math.min(1, tall / 0.16);
      const Z = -T - z * T;
      const w = wrinkle(x, y, z, 6);
      return {
        full: [along * half, Y, Z],
        limp: [along * half, 0.97 * Y + 0.01 * w, -0.02 + 0.3 * (Z + 0.02) + 0.012 * w],
        seam: cell < 0.25,
      };
    },
    [112, 20], // most of them gather at its ends, and the cells between need theirs
  );
}

/** The lowest and highest point of an outline at u. */
function heights({ poly, u0, u1 }: WindowFrame, at: number): [low: number, high: number] | null {
  const u = clamp(at, u0 + 1e-4, u1 - 1e-4);
  let low = Number.POSITIVE_INFINITY;
  let high = Number.NEGATIVE_INFINITY;
  poly.forEach(([ua, va], i) => {
    const [ub, vb] = poly[(i + 1) % poly.length];
    if (ua === ub || (u - ua) * (u - ub) > 0) return;
    const v = va + ((vb - va) * (u - ua)) / (ub - ua);
    low = Math.min(low, v);
    high = Math.max(high, v);
  });
  return low <= high ? [low, high] : null;
}

/** From a sphere of radius 1 about the upright axis. */
function build(
  shape: (x: number, y: number, z: number) => Spot,
  [around, poles]: Segments = [56, 36], // with half as many, the 14 ripples round a rim would be gone
): BufferGeometry {
  const sphere = new SphereGeometry(1, around, poles).deleteAttribute('normal').deleteAttribute('uv');
  const geo = mergeVertices(sphere); // or its own seam would show as an edge
  const { position } = geo.attributes;
  const limp = geo.clone();
  const tint = new Float32Array(3 * position.count);
  for (let i = 0; i < position.count; i++) {
    const spot = shape(position.getX(i), position.getY(i), position.getZ(i));
    position.setXYZ(i, ...spot.full);
    limp.attributes.position.setXYZ(i, ...spot.limp);
    FABRIC.toArray(tint, 3 * i);
    if (spot.seam) for (let k = 3 * i; k < 3 * i + 3; k++) tint[k] *= 1 - SEAM;
  }
  geo.computeVertexNormals();
  limp.computeVertexNormals();
  geo.setAttribute('color', new BufferAttribute(tint, 3));
  geo.setAttribute('aDef', limp.attributes.position);
  geo.setAttribute('aDefN', limp.attributes.normal);
  geo.computeBoundingSphere();
  if (geo.boundingSphere) geo.boundingSphere.radius += HANGS;
  return geo;
}

/** |v|^e, with the sign of v. */
const power = (v: number, e: number): number => Math.sign(v) * Math.abs(v) ** e;

/** About -0.7..0.7, and the same for each place. */
function wrinkle(x: number, y: number, z: number, f: number): number {
  const lump = hash(Math.floor(f * x + 0.5), Math.floor(f * y + 0.5), Math.floor(f * z + 0.5)) - 0.5;
  const fold = Math.sin(1.7 * f * x + 0.9 * f * y) * Math.sin(1.3 * f * z - 0.7 * f * y);
  return 0.6 * lump + 0.4 * fold;
}

function hash(x: number, y: number, z: number): number {
  const n = Math.sin(127.1 * x + 311.7 * y + 74.7 * z) * 43758.5453;
  return n - Math.floor(n);
}
