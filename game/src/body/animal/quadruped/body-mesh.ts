// body-mesh.ts: trunk, neck and head as one tube from the rump to the nose, so that no seam shows where the neck bends.

import { smoothstep } from '../../../core/maths';
import type { MeshBuilder, Ring, Weights } from '../../shape/mesh-builder';
import { REGION } from '../../shape/regions';
import { finer, mix } from '../../shape/ring-tables';
import { lerp3, normalize, sub, type Vec3 } from '../../shape/vectors';
import { QB } from './bones';
import type { BodyRow } from './profile';

const SEG = 36;

/** Places between two rings: the head needs them closest. */
const gap = (place: number): number => (place < 1 ? 0.036 : place < 3 ? 0.13 : 0.034);

export interface BodyRing extends Ring {
  place: number;
}

export const bodyRings = (rows: readonly BodyRow[]): BodyRing[] =>
  finer(
    rows.map((row) => [...row]),
    gap,
  ).map(([place, topY, topZ, bottomY, bottomZ, half, widest, square]) => {
    const top: Vec3 = [0, topY, topZ];
    const bottom: Vec3 = [0, bottomY, bottomZ];
    const height = Math.hypot(topY - bottomY, topZ - bottomZ);
    return {
      place,
      c: lerp3(bottom, top, widest),
      u: [1, 0, 0],
      v: normalize(sub(top, bottom)),
      ru: half,
      rv: (1 - widest) * height,
      rv2: widest * height,
      e: square,
      w: spineWeights(place),
      reg: place > 3.5 ? REGION.LIPS : REGION.HAIR,
    };
  });

export function buildBody(mesh: MeshBuilder, rings: readonly BodyRing[]): void {
  const weights = () => []; // the rings have their own
  const { starts } = mesh.tube(rings, SEG, true, true, weights, (_, { reg }) => reg ?? REGION.HAIR);
  rings.forEach((ring, k) => {
    for (let v = starts[k]; v < starts[k] + SEG; v++) mesh.region[v] = coatAt(ring, mesh.pv(v));
  });
}

/** A dark muzzle with a blaze up to the eyes, and a light throat and belly. */
function coatAt({ place, c, ru, rv, rv2 = rv }: BodyRing, [x, y]: Vec3): number {
  if (place > 3.55 + (0.16 * Math.abs(x)) / ru) return REGION.LIPS;
  const low = place < 1 ? 0.55 : 0.4; // the throat shows more of it than the belly
  return place > 0.12 && place < 3 && c[1] - y > low * rv2 ? REGION.SHIRT : REGION.HAIR;
}

/** Wide transitions: the neck swings by a right angle about its base when the animal grazes. */
function spineWeights(place: number): Weights {
  if (place < 0.48) return mix(QB.PELVIS, QB.SPINE, smoothstep(0.15, 0.45, place));
  if (place < 0.82) return mix(QB.SPINE, QB.CHEST, smoothstep(0.5, 0.8, place));
  if (place < 1.8) return mix(QB.CHEST, QB.NECK, smoothstep(0.84, 1.8, place));
  return mix(QB.NECK, QB.HEAD, smoothstep(1.8, 2.9, place));
}

/** The point of the left half of the body at that place, so many degrees up from its side. */
export function onBody(mesh: MeshBuilder, rings: readonly BodyRing[], place: number, up: number): Vec3 {
  const next = Math.max(
    1,
    rings.findIndex((ring) => ring.place >= place),
  );
  const [a, b] = [rings[next - 1], rings[next]];
  const turn = up / 360;
  return lerp3(
    mesh.ringPoint(a, turn, 1),
    mesh.ringPoint(b, turn, 1),
    (place - a.place) / (b.place - a.place),
  );
}
