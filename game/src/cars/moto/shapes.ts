// shapes.ts: the round shapes of a motorbike: bent tubes, tanks and seats, fenders, and what a lathe turns.

import {
  BufferGeometry,
  CatmullRomCurve3,
  CircleGeometry,
  Float32BufferAttribute,
  LatheGeometry,
  Quaternion,
  TubeGeometry,
  Vector2,
  Vector3,
} from 'three';
import type { Kit, KitColor } from '../../world/kit';

const FACE = new Vector3(0, 0, 1);
const turn = new Quaternion();

export type At = readonly [x: number, y: number, z: number];

/** A tube of radius r that bends smoothly through the points. */
export function tube(kit: Kit, r: number, color: KitColor, points: readonly At[], sides = 8): Kit {
  const way = new CatmullRomCurve3(
    points.map((p) => new Vector3(...p)),
    false,
    'centripetal',
  );
  const steps = points.length === 2 ? 1 : 5 * (points.length - 1);
  kit.add(new TubeGeometry(way, steps, r, sides), color);
  for (const end of [0, 1]) {
    const cap = new CircleGeometry(r, sides);
    turn.setFromUnitVectors(FACE, way.getTangent(end).multiplyScalar(2 * end - 1));
    kit.add(cap.applyQuaternion(turn), color, ...way.getPoint(end).toArray());
  }
  return kit;
}

/** One on each side. */
export function tubes(kit: Kit, r: number, color: KitColor, points: readonly At[], sides?: number): Kit {
  tube(kit, r, color, points, sides);
  return tube(
    kit,
    r,
    color,
    points.map(([x, y, z]) => [-x, y, z]),
    sides,
  );
}

/** Where it is cut across: its place along the bike, half its width, its underside and its top, m. */
export type Section = readonly [z: number, half: number, low: number, high: number];

const ROUND = 20; // points round a section

/**
 * A closed body through sections from the rear to the front. `square`: 2 an ellipse, more: fuller corners. `widest`: at
 * which share of its height. `x`: m to the left.
 */
export function loft(
  kit: Kit,
  color: KitColor,
  sections: readonly Section[],
  { square = 2.5, widest = 0.5, x = 0 } = {},
): Kit {
  const position: number[] = [];
  const rings = smoothed(sections);
  for (const [z, half, low, high] of rings) {
    const middle = low + widest * (high - low);
    for (let i = 0; i < ROUND; i++) {
      const a = (2 * Math.PI * i) / ROUND;
      const up = round(Math.sin(a), square);
      position.push(
        x + half * round(Math.cos(a), square),
        middle + up * (up > 0 ? high - middle : middle - low),
        z,
      );
    }
  }
  const ends = [rings[0], rings[rings.length - 1]];
  for (const [z, , low, high] of ends) position.push(x, low + widest * (high - low), z);
  return kit.add(closed(position, rings.length), color);
}

const round = (v: number, square: number): number => Math.sign(v) * Math.abs(v) ** (2 / square);

const BETWEEN = 3; // sections between two that are given

function smoothed(sections: readonly Section[]): Section[] {
  const way = (k: number) =>
    new CatmullRomCurve3(
      sections.map((section) => new Vector3(section[0], section[k], 0)),
      false,
      'centripetal',
    );
  const ways = [way(1), way(2), way(3)];
  const steps = (BETWEEN + 1) * (sections.length - 1);
  return Array.from({ length: steps + 1 }, (_, i) => {
    const [half, low, high] = ways.map((curve) => curve.getPoint(i / steps));
    return [half.x, Math.max(0.001, half.y), low.y, high.y];
  });
}

/** Rings one after the other along +Z, and the middles of the first and the last. */
function closed(position: readonly number[], rings: number): BufferGeometry {
  const index: number[] = [];
  const tip = rings * ROUND;
  for (let i = 0; i < ROUND; i++) {
    const j = (i + 1) % ROUND;
    for (let ring = 0; ring < rings - 1; ring++) {
      const [a, b] = [ring * ROUND + i, ring * ROUND + j];
      index.push(a, b, a + ROUND, b, b + ROUND, a + ROUND);
    }
    index.push(tip, j, i, tip + 1, tip - ROUND + i, tip - ROUND + j);
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new Float32BufferAttribute(position, 3));
  geo.setIndex(index);
  geo.computeVertexNormals();
  return geo;
}

/** Turned about X: radius and place along the axle of each edge, m, from its right to its left. */
export function turned(
  kit: Kit,
  color: KitColor,
  profile: readonly (readonly [r: number, x: number])[],
  [x, y, z]: At = [0, 0, 0],
  sides = 24,
): Kit {
  const g = new LatheGeometry(
    profile.map(([r, along]) => new Vector2(r, along)),
    sides,
  );
  return kit.add(g, color, x, y, z, 0, 0, -Math.PI / 2);
}

/** A fender round an axle along X at (y, z): `from` and `to` in rad from straight ahead, upwards. */
export function fender(
  kit: Kit,
  color: KitColor,
  r: number,
  half: number,
  [from, to]: readonly [number, number],
  [y, z]: readonly [number, number],
): Kit {
  const steps = 14;
  const across = 6;
  const position: number[] = [];
  for (const thick of [0, 0.006]) {
    for (let i = 0; i <= steps; i++) {
      const a = from + ((to - from) * i) / steps;
      for (let j = 0; j <= across; j++) {
        const x = (2 * j) / across - 1;
        const R = r + thick - 0.45 * half * Math.abs(x) ** 3; // its edges hang down
        position.push(half * x, y + R * Math.sin(a), z + R * Math.cos(a));
      }
    }
  }
  const index: number[] = [];
  const row = across + 1;
  const outer = row * (steps + 1);
  const quad = (a: number, b: number, c: number, d: number) => index.push(a, b, c, a, c, d);
  for (let i = 0; i < steps; i++) {
    for (let j = 0; j < across; j++) {
      const a = i * row + j;
      quad(outer + a, outer + a + 1, outer + a + row + 1, outer + a + row);
      quad(a, a + row, a + row + 1, a + 1);
    }
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new Float32BufferAttribute(position, 3));
  geo.setIndex(index);
  geo.computeVertexNormals();
  return kit.add(geo, color);
}
