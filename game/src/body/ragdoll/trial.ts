// trial.ts: bodies in a small world of floor and boxes, for tests, benches and scenes.

import { emptyCourse } from '../../world/course';
import { World } from '../../world/world';
import type { BodyDef } from '../shape/body-def';
import { HUMAN } from '../shape/human-def';
import { collideCreatures } from './creature-contacts';
import { Ragdoll } from './ragdoll';

export const H = 1 / 120; // s, the physics step

/** Centre and full sizes, m. */
export type TrialBox = readonly [cx: number, cy: number, cz: number, sx: number, sy: number, sz: number];

export function trialWorld(boxes: readonly TrialBox[] = []): World {
  return new World(null, null, {
    id: 'trial',
    build(world) {
      for (const [cx, cy, cz, sx, sy, sz] of boxes) world._box(cx, cy, cz, sx, sy, sz, 0x9a948a);
      return emptyCourse();
    },
  });
}

/** How a body hangs in the air before it falls: its centre of mass over (x, z). Angles in rad. */
export interface Pose {
  x?: number;
  z?: number;
  height?: number; // m, of the lowest particle
  heading?: number;
  tilt?: number; // forwards
  roll?: number; // to its left
}

export function limpBody(world: World, pose: Pose = {}, def: BodyDef = HUMAN): Ragdoll {
  const { x = 0, z = 0, height = 0, heading = 0, tilt = 0, roll = 0 } = pose;
  const body = new Ragdoll(world, def);
  body.reset(0, 0, 0, 0);
  turnAbout(body.x, 1, 2, tilt);
  turnAbout(body.x, 1, 0, roll);
  turnAbout(body.x, 2, 0, heading);
  const low = body.x.reduce((y, v, o) => (o % 3 === 1 ? Math.min(y, v) : y), Number.POSITIVE_INFINITY);
  const middle = body.com({ x: 0, y: 0, z: 0 });
  for (let o = 0; o < body.x.length; o += 3) {
    body.x[o] += x - middle.x;
    body.x[o + 1] += height - low;
    body.x[o + 2] += z - middle.z;
  }
  body.px.set(body.x);
  body.x0.set(body.x);
  return body;
}

/** Turns all points about the origin, axis a toward axis b. */
function turnAbout(points: Float32Array, a: number, b: number, angle: number): void {
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  for (let o = 0; o < points.length; o += 3) {
    const p = points[o + a];
    const q = points[o + b];
    points[o + a] = p * c - q * s;
    points[o + b] = q * c + p * s;
  }
}

/** A person whose muscles hold the standing pose with sound legs. */
export function standingBody(world: World, x = 0, z = 0, heading = 0, def: BodyDef = HUMAN): Ragdoll {
  const body = new Ragdoll(world, def);
  body.reset(x, 0, z, heading);
  for (let i = 0; i < def.NP; i++) if (!body.attached[i]) body.k[i] = 1;
  body.gc.set(body.k);
  return body;
}

/** Steps all bodies as the game does, until the time is over or `until`, asked after every step, says so. */
export function run(bodies: readonly Ragdoll[], seconds: number, until?: (time: number) => boolean): void {
  const creatures = bodies.map((rag) => ({ rag }));
  for (let n = 1; n <= Math.round(seconds / H); n++) {
    for (const body of bodies) {
      body.x0.set(body.x);
      body.step(H);
    }
    collideCreatures(creatures, H);
    // Once a frame: elbows read the side they bend to from the bone matrices.
    if (n % 2 === 0) for (const body of bodies) body.updateFrames();
    if (until?.(n * H)) return;
  }
}
