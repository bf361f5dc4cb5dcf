/*
 * Measures whether armour covers the body and hair beneath it, on geometry alone, without a game
 * or physics. `pokes` sends a ray from a point inside through each skin or hair point and compares
 * its distance with that of the armour's outermost face. Helmets are measured from HC, vests from
 * the trunk's middle and from below the shoulders. For long hair the question is turned round: the
 * top of each lock must have helmet outside or closely above it. The first entry of HEADS and
 * BODIES is left out throughout.
 */
import { type BufferGeometry, Ray, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { yoxiBody } from '../design/design-body';
import { hairGeometry } from '../design/hair';
import { HAIRS, STANDARD } from '../design/tables';
import { HUMAN_BODY } from '../shape/human-mesh';
import type { MeshBody } from '../shape/mesh-body';
import { B } from '../skeleton/bones';
import { fittedVest } from './fitting';
import { HC } from './helmets';
import { armorPiece, BODIES, HEADS } from './pieces';
import { ring } from './torso';

/** Skin vertices that mostly follow one of these bones. */
function skinOf(bones: readonly number[], { pos, si, sw, verts }: MeshBody = HUMAN_BODY): Vector3[] {
  const found: Vector3[] = [];
  for (let v = 0; v < verts; v++) {
    let most = 0;
    // Finds the heaviest of the vertex's four weights; on a tie the earlier one stays.
    for (let k = 1; k < 4; k++) if (sw[4 * v + k] > sw[4 * v + most]) most = k;
    if (bones.includes(si[4 * v + most])) found.push(new Vector3().fromArray(pos, 3 * v));
  }
  return found;
}

/** m from a point to the piece's outermost face along a ray; 0 where the piece doesn't cover it. */
function reach(triangles: readonly Vector3[], ray: Ray): number {
  const hit = new Vector3();
  let far = 0;
  for (let i = 0; i < triangles.length; i += 3) {
    // With false, faces turned away from the ray count too, so the outer side is found from
    // within.
    if (ray.intersectTriangle(triangles[i], triangles[i + 1], triangles[i + 2], false, hit)) {
      far = Math.max(far, hit.distanceTo(ray.origin));
    }
  }
  return far;
}

/**
 * Three points in a row make a triangle, the order in which `reach` reads them.
 */
function trianglesOf({ attributes, index }: BufferGeometry): Vector3[] {
  return Array.from({ length: index?.count ?? 0 }, (_, i) =>
    new Vector3().fromBufferAttribute(attributes.position, index?.getX(i) ?? 0),
  );
}

/** mm that skin stands out of the piece over it, at worst, and where. */
function pokes(geo: BufferGeometry, skin: readonly Vector3[], within: (p: Vector3) => Vector3) {
  const triangles = trianglesOf(geo);
  let worst = { mm: 0, at: [0, 0, 0] };
  for (const p of skin) {
    const from = within(p);
    const way = p.clone().sub(from);
    const depth = way.length();
    // So close to the starting point a direction means little, and at 0 there is none to divide
    // by.
    if (depth < 0.01) continue;
    const far = reach(triangles, new Ray(from, way.divideScalar(depth)));
    // Skin at 120 mm under a face at 118 mm pokes out by 2 mm. Where the ray meets no armour the
    // result is 0, so openings such as the face don't count as faults.
    const mm = far > 0 ? 1000 * (depth - far) : 0;
    if (mm > worst.mm) worst = { mm, at: p.toArray().map((m) => Math.round(1000 * m)) };
  }
  return worst;
}

const head = skinOf([B.HEAD]).filter(({ y }) => y > 1.5);

test.each(HEADS.slice(1))('nothing of the head shows through %s', (id) => {
  const piece = armorPiece(id)!;
  // A helmet may have a second part of its own material, which has to clear the head by itself.
  for (const part of [piece, piece.extra]) {
    if (!part) continue;
    const worst = pokes(part.geo, head, () => HC);
    expect(worst.mm, JSON.stringify(worst)).toBeLessThan(0.3);
  }
});

test.each(HEADS.slice(1))('no hair stands out of %s', (id) => {
  const helmet = armorPiece(id)!;
  const closed = id === 'medieval' || id === 'moto';
  for (const [hair, style] of HAIRS.entries()) {
    if (!closed && style !== 'crop') continue; // an afro or a tail finds its way out
    // The id of the helmet goes in as well, so this is the hair as worn under it, not the free
    // style.
    const geometry = hairGeometry({ ...STANDARD, hair }, id);
    if (!geometry) continue;
    // Hair lower than 1.6 m may hang out and isn't judged here.
    const seen = trianglesOf(geometry).filter(({ y }) => y > 1.6);
    const worst = pokes(helmet.geo, seen, () => HC);
    expect(worst.mm, `${style} ${JSON.stringify(worst)}`).toBeLessThan(3);
  }
});

/** The highest point of each piece of a mesh that hangs together. */
function tops({ attributes, index }: BufferGeometry): Vector3[] {
  const place = (v: number) => new Vector3().fromBufferAttribute(attributes.position, v);
  // Vertices that are doubled along a seam get one name by their place, rounded to 0.01 mm; by
  // index alone a lock would fall apart into several pieces.
  const key = (v: number) => place(v).multiplyScalar(1e5).round().toArray().join(); // seams lie at one place
  const of = new Map<string, string>();
  // Follows the links from name to name up to one that leads no further; that name stands for the
  // whole piece.
  const root = (name: string): string => {
    const up = of.get(name) ?? name;
    return up === name ? name : root(up);
  };
  const corners = Array.from(index?.array ?? []);
  for (let i = 0; i < corners.length; i += 3) {
    const first = root(key(corners[i]));
    // All corners of a triangle are joined under the root of the first. Where they already share
    // it, the root points to itself, which `root` takes as the end.
    for (const v of [corners[i + 1], corners[i + 2]]) of.set(root(key(v)), first);
  }
  const highest = new Map<string, Vector3>();
  for (const v of corners) {
    const piece = root(key(v));
    const p = place(v);
    if (p.y > (highest.get(piece)?.y ?? 0)) highest.set(piece, p);
  }
  return [...highest.values()];
}

test.each(HEADS.slice(1))('long hair and tails hang out from under %s, not in the air beside it', (id) => {
  const helmet = trianglesOf(armorPiece(id)!.geo);
  const up = new Vector3(0, 1, 0);
  for (const style of ['long', 'ponytail', 'pigtails'] as const) {
    const hair = hairGeometry({ ...STANDARD, hair: HAIRS.indexOf(style) }, id);
    const pieces = hair ? tops(hair).sort((p, q) => q.y - p.y) : [];
    // With -1 as the bound, no pieces at all are accepted for this one pair; elsewhere an empty
    // result would let the loop below pass without testing anything.
    expect(pieces.length, style).toBeGreaterThan(id === 'medieval' && style === 'pigtails' ? -1 : 0); // too short for it
    // Locks on the chest begin within the rest of long hair
    for (const top of style === 'long' ? pieces.slice(0, 1) : pieces) {
      const out = new Vector3(top.x, 0, top.z).normalize();
      const above = reach(helmet, new Ray(top, up)); // m
      // Either the helmet lies farther out at the same height, or its outermost face straight
      // above is less than 4 cm away. A lock that starts 3 cm below the rim passes; one with
      // nothing above or outside gives 0 twice and fails.
      const isUnder = reach(helmet, new Ray(top, out)) > 0 || (above > 0 && above < 0.04);
      expect(isUnder, `${style} ${top.toArray().map((m) => m.toFixed(3))}`).toBe(true);
    }
  }
});

/**
 * `mm` is how far skin may stand out, looser for builds to which the vest has to be adapted.
 * Missing values become sex 0 and weight 0.5, the plain HUMAN_BODY.
 */
const BUILDS = [
  { who: 'a man', mm: 0.3 },
  { who: 'a woman', sex: 1, mm: 1 },
  { who: 'a heavy man', weight: 1, mm: 3 },
  { who: 'a heavy woman', sex: 1, weight: 1, mm: 3 },
];

/** Panels go round the trunk, straps over the shoulders. */
test.each(BUILDS)('nothing of the trunk of $who shows through a vest', ({ mm, sex = 0, weight = 0.5 }) => {
  const build = { sex, weight };
  const body = sex || weight > 0.5 ? yoxiBody({ ...STANDARD, ...build }) : HUMAN_BODY;
  const trunk = skinOf([B.PELVIS, B.SPINE, B.CHEST], body);
  const sleeves = skinOf([B.UPARM1_L, B.UPARM1_R], body);
  for (const id of BODIES.slice(1)) {
    // Fitted to the same build as the body; with any other the two shapes wouldn't belong
    // together.
    const geo = fittedVest(armorPiece(id)!.geo, build);
    // Each ray starts at the height of its point and so runs level, outwards through the panels.
    const round = pokes(
      geo,
      trunk.filter(({ y }) => y < 1.42),
      ({ y }) => new Vector3(0, y, ring(y)[3]),
    );
    expect(round.mm, `${id} ${JSON.stringify(round)}`).toBeLessThan(mm);
    // Here rays start at 1.38 m with the point's own x and rise through the straps, which are
    // looked for between 85 and 130 mm from the middle. Sleeve skin is included, as the shoulder's
    // edge may follow the arm.
    const over = pokes(
      geo,
      [...trunk, ...sleeves].filter(({ x, y }) => y > 1.43 && Math.abs(x) > 0.085 && Math.abs(x) < 0.13),
      ({ x }) => new Vector3(x, 1.38, -0.02),
    );
    expect(over.mm, `${id} ${JSON.stringify(over)}`).toBeLessThan(mm);
  }
});
