// finish.ts: turns a grown mesh into a geometry that the renderer skins.

import { BufferAttribute, BufferGeometry } from 'three';
import type { Vec3 } from '../../shape/vectors';
import type { Accumulator } from './accumulator';

/** What the vertices of each structure share, by its index. */
export interface PerStruct {
  pulse: Float32Array; // how strongly it pulses
  /**
   * Sixteen bits, so only cuts 0 to 15 fit.
   */
  cross: Uint16Array; // cuts that part it, a bit each
}

const CHUNK = 8000; // vertices between two yields, or twice as many triangles

/**
 * Expects one tissue per vertex, in the order of the positions, and struct numbers that index both
 * tables of PerStruct. The geometry is handed over only at the end, so no caller sees it half
 * filled between yields.
 */
export function* finish(
  g: Accumulator,
  heart: Vec3,
  { pulse, cross }: PerStruct,
): Generator<undefined, BufferGeometry> {
  const count = g.nv;
  const colors = new Float32Array(3 * count);
  const bones = new Uint16Array(4 * count);
  const weights = new Float32Array(4 * count);
  const structs = new Float32Array(count);
  const beats = new Float32Array(2 * count);
  const cuts = new Float32Array(count);
  // Without a second bone the defaults give weights 1 and 0, so naming bone 0 there moves nothing.
  // With w2 = 0.5 both bones pull equally. The last two of the four slots stay zero, and the
  // weights add up to 1.
  for (const [i, { color, struct, bone, bone2 = 0, w2 = 0 }] of g.tissues.entries()) {
    if (i % CHUNK === 0) yield;
    colors.set(color, 3 * i);
    bones[4 * i] = bone;
    bones[4 * i + 1] = bone2;
    weights[4 * i] = 1 - w2;
    weights[4 * i + 1] = w2;
    structs[i] = struct;
    beats[2 * i] = pulse[struct];
    // The straight distance in the rest pose, not the way along the vessels.
    beats[2 * i + 1] = Math.hypot(
      g.positions[3 * i] - heart[0],
      g.positions[3 * i + 1] - heart[1],
      g.positions[3 * i + 2] - heart[2],
    );
    cuts[i] = cross[struct];
  }
  yield;
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(g.positions), 3));
  geometry.setAttribute('normal', new BufferAttribute(new Float32Array(g.normals), 3));
  geometry.setAttribute('color', new BufferAttribute(colors, 3));
  geometry.setAttribute('skinIndex', new BufferAttribute(bones, 4));
  geometry.setAttribute('skinWeight', new BufferAttribute(weights, 4));
  geometry.setAttribute('aStruct', new BufferAttribute(structs, 1));
  geometry.setAttribute('aGrp', new BufferAttribute(new Float32Array(g.groups), 1));
  geometry.setAttribute('aPulse', new BufferAttribute(beats, 2));
  geometry.setAttribute('aCross', new BufferAttribute(cuts, 1));
  geometry.setIndex(new BufferAttribute(yield* facingOut(g), 1));
  return geometry;
}

/** The triangles, each turned so that it faces along its vertices' normals. */
function* facingOut({ idx, positions: p, normals: n }: Accumulator): Generator<undefined, Uint32Array> {
  // A copy, so the accumulator keeps its own order. 32 bits allow more than 65,536 vertices.
  const out = new Uint32Array(idx);
  for (let t = 0; t < out.length; t += 3) {
    // Three entries make a triangle, so 48,000 entries are 16,000 triangles.
    if (t % (6 * CHUNK) === 0) yield;
    // Offsets into the flat coordinate lists, three times the vertex number; hence the division by
    // 3 when they are written back.
    const [a, b, c] = [3 * out[t], 3 * out[t + 1], 3 * out[t + 2]];
    const [ux, uy, uz] = [p[b] - p[a], p[b + 1] - p[a + 1], p[b + 2] - p[a + 2]];
    const [vx, vy, vz] = [p[c] - p[a], p[c + 1] - p[a + 1], p[c + 2] - p[a + 2]];
    // The triangle's cross product against the sum of its three normals. For corners (0,0,0),
    // (1,0,0), (0,1,0) the product is (0,0,1); if each normal is (0,0,-1) the result is -3 and the
    // triangle is turned.
    const along =
      (uy * vz - uz * vy) * (n[a] + n[b] + n[c]) +
      (uz * vx - ux * vz) * (n[a + 1] + n[b + 1] + n[c + 1]) +
      (ux * vy - uy * vx) * (n[a + 2] + n[b + 2] + n[c + 2]);
    // Zero, as for a triangle without area, leaves the order as it is.
    if (along >= 0) continue;
    // Swapping two corners reverses the winding; both values were read before either is written.
    out[t + 1] = c / 3;
    out[t + 2] = b / 3;
  }
  return out;
}
