// landing.ts: the stain that a drop leaves. Its width over its length is the sine of the angle at which it came: a
// slanted drop leaves a long stain with a tail that points on, a hard one has spikes and throws smaller ones around.

import { Vector3 } from 'three';
import { clamp, setXYZ } from '../../core/maths';
import type { BloodSurface } from '../paint/blood-surface';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { anyWay, rnd } from './chances';
import { ANY_WAY, mark, UP } from './mark';

const FLOOR = 0.7; // least upward part of a floor's normal
const WALL = 0.35; // most upward or downward part of a wall's

export const isWall = (n: Vector3): boolean => Math.abs(n.y) < WALL;

/** What is about to land. A caller fills the shared record `landing`. */
export interface Landing {
  readonly at: Vector3; // m
  readonly n: Vector3; // normal of the surface
  readonly v: Vector3; // m/s, against the surface
  size: number; // m, radius
  vol: number; // ml
  arterial: boolean;
}

export const landing: Landing = {
  at: new Vector3(),
  n: new Vector3(),
  v: new Vector3(),
  size: 0.002,
  vol: 0.05,
  arterial: false,
};

/**
 * Lands the drop in `landing`. With the face of a moving body everything is in the body's coordinates, and the drop
 * leaves stains alone: no pool and no run.
 */
export function land(fx: BloodFX, body = -1): void {
  const { at, n, v, vol, arterial } = landing;
  const onWorld = body < 0;
  const onFloor = onWorld && n.y > FLOOR;
  const face = onWorld ? fx.surf.faceOf(at, n) : body;
  if (onFloor && v.length() < SLOW && vol > 0.05) {
    joinPool(fx, face);
    return;
  }
  if (face < 0) return;
  if (onFloor) feed(fx, vol, arterial);
  stain(fx, face);
  if (onWorld && isWall(n) && vol > 0.02) fx._wallFeed(at, vol, n);
}

const spot = new Vector3();
const out = new Vector3();

// ---- into a pool

const FEEDS = 0.7; // share of a drop; the rest is its stain
const EVERY = 4;

/** Arteries spray 100 small drops a frame in a fight: every fourth brings what four hold. */
function feed(fx: BloodFX, vol: number, arterial: boolean): void {
  const { x, y, z } = landing.at;
  if (vol > 0.15) fx._feedPool(x, y, z, FEEDS * vol);
  else if (arterial && vol > 0.015 && rnd() * EVERY < 1) fx._feedPool(x, y, z, EVERY * FEEDS * vol);
}

const SLOW = 2.4; // m/s: on a floor, slower drops flow together
const SPLASHES = 2; // m/s, a fall of 20 cm

function joinPool(fx: BloodFX, face: number): void {
  const { at, v, vol, size } = landing;
  const speed = v.length();
  const { r } = fx._feedPool(at.x, at.y, at.z, vol);
  if (speed > SPLASHES && r > 0.03 && rnd() < 0.6) {
    const dots = 1 + Math.floor(3 * rnd());
    for (let i = 0; i < dots; i++) {
      const a = anyWay();
      out.set(Math.cos(a), 0, Math.sin(a));
      spot.copy(at).addScaledVector(out, r * (0.9 + 0.6 * rnd()) + 0.02 + 0.02 * speed);
      const s = 0.0015 + 0.003 * rnd();
      mark(fx.surf, face, BR.DROP, spot, UP, out, 1.6 * s, s, 0.5, rnd(), 0, 0.5, 0.35);
    }
  } else if (r < 0.02) {
    const round = Math.max(0.0035, 1.8 * size);
    mark(fx.surf, face, BR.DROP, at, UP, ANY_WAY, round, round, 0.9, rnd(), 0.12);
  }
}

// ---- a stain

const MOST_SLANT = 0.12; // sine of the flattest angle that counts: 8.3 times as long as wide
const SPECK = 0.0022; // m: smaller ones are less than a pixel of the paint, and drawn as fine dots

const slide = new Vector3(); // speed along the surface, m/s

function stain({ surf }: BloodFX, face: number): void {
  const { at, n, v, size, arterial } = landing;
  const into = -(v.x * n.x + v.y * n.y + v.z * n.z);
  setXYZ(slide, v.x + n.x * into, v.y + n.y * into, v.z + n.z * into);
  const along = slide.length();
  const d = along > 0.001 ? slide : ANY_WAY;
  const wide = Math.max(0.0012, size) * (1.25 + 0.42 * Math.sqrt(Math.max(0.3, into)));
  const stretch = 1 / clamp(into / Math.max(0.001, v.length()), MOST_SLANT, 1);
  if (wide < SPECK && stretch < 2) {
    mark(surf, face, BR.MIST, at, n, d, 0.004, 0.004, 0.55);
    return;
  }
  const spikes = Math.min(0.7, Math.max(0, (into - 2.2) / 6)) * (size > 0.0018 ? 1 : 0.5);
  const tail = stretch > 1.35 ? Math.min(1.6, 0.25 + 0.3 * (stretch - 1)) : 0;
  const lead = stretch > 2.6 && rnd() < 0.55 ? 1 : 0; // a small drop flies on from the tip of its tail
  const dome = Math.min(1.5, 0.25 + 180 * size) / Math.sqrt(1 + 0.15 * Math.max(0, into));
  const thick = dome * (arterial ? 1.15 : 1);
  mark(surf, face, BR.DROP, at, n, d, wide * stretch, wide, thick, rnd(), spikes, tail, 0.32, lead);
  if (into > 3.5 && size > 0.0015) throwSatellites(surf, face, into, along, wide, wide * stretch, thick);
}

const acrossX = new Vector3();
const acrossY = new Vector3();

function throwSatellites(
  surf: BloodSurface,
  face: number,
  into: number,
  along: number,
  wide: number,
  long: number,
  thick: number,
): void {
  const { at, n } = landing;
  const count = Math.min(4, Math.floor(0.6 * (into - 3) + 2 * rnd()));
  decalBasis(n, acrossX, acrossY);
  for (let i = 0; i < count; i++) {
    if (along > 0.5 && rnd() < 0.7) {
      out.copy(slide).divideScalar(along);
      out.addScaledVector(acrossY, 0.9 * (rnd() - 0.5));
    } else {
      const a = anyWay();
      out.copy(acrossX).multiplyScalar(Math.cos(a)).addScaledVector(acrossY, Math.sin(a));
    }
    spot.copy(at).addScaledVector(out, long * (1.8 + 2.5 * rnd()));
    const s = wide * (0.18 + 0.2 * rnd());
    mark(surf, face, BR.DROP, spot, n, out, 1.5 * s, s, 0.6 * thick, rnd(), 0, 0.6, 0.3);
  }
}

/** Two directions in the face with the normal n. On a wall X points up. */
export function decalBasis(n: Vector3, X: Vector3, Y: Vector3): void {
  if (Math.abs(n.y) > 0.9) X.set(1, 0, 0);
  else X.set(0, 1, 0);
  X.addScaledVector(n, -X.dot(n)).normalize();
  Y.crossVectors(n, X);
}
