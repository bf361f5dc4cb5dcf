// chain-layout.ts: how a chain lies when it has just been locked on: down from the body part, beside the body, and on
// along the ground. Nothing of it begins inside anything.

import { Vector3 } from 'three';
import { uniform } from '../core/random';
import { BALL_R, type IronWeight, keepPlace, LINK, LINK_R, LINKS } from './iron-weight';

const STEP = 0.9 * LINK; // m, a little slack
const ASTRAY = 0.005; // m: no chain hangs like a rod
const ROOM = LINKS * LINK + BALL_R; // m

const out = new Vector3();
const at = new Vector3();
const normal = new Vector3();

export function layOut(w: IronWeight): void {
  const { p, pp, p0, c } = w;
  at.fromArray(c.rag.x, 3 * w.i);
  findWay(w);
  for (let k = 0, q = 0; k <= LINKS; k++, q += 3) {
    const ground = c.world.groundAt(at.x, at.z, at.y) + Math.max(LINK_R, BALL_R - (LINKS - k) * STEP);
    const y = Math.max(ground, besideBody(w) ? at.y - STEP : at.y);
    const sideways = Math.sqrt(Math.max(0, STEP ** 2 - (y - at.y) ** 2));
    at.addScaledVector(out, sideways).setY(y);
    p[q] = at.x + uniform(-ASTRAY, ASTRAY);
    p[q + 1] = y;
    p[q + 2] = at.z + uniform(-ASTRAY, ASTRAY);
  }
  pp.set(p);
  p0.set(p);
  keepPlace(w);
}

/** Away from the middle of the body, before rather than behind it, and not through a wall. */
function findWay({ c, i }: IronWeight): void {
  const { rag, def, world } = c;
  const root = 3 * def.ROOT;
  const ahead = 16 * def.CHEST_BONE + 8;
  out.fromArray(rag.frames, ahead).multiplyScalar(0.05);
  out.x += rag.x[3 * i] - rag.x[root];
  out.z += rag.x[3 * i + 2] - rag.x[root + 2];
  out.setY(0);
  if (out.lengthSq() < 1e-6) out.set(0, 0, 1);
  out.normalize();
  const turn = Math.PI / 4;
  for (let tries = 0; tries < 8; tries++) {
    if (world.raycast(at.x, at.y, at.z, out.x, 0, out.z, ROOM, normal) >= ROOM) return;
    const { x, z } = out;
    out.x = x * Math.cos(turn) - z * Math.sin(turn);
    out.z = x * Math.sin(turn) + z * Math.cos(turn);
  }
}

/** Whether the ball could hang one link lower without touching the body. */
function besideBody({ c }: IronWeight): boolean {
  const { def, rag } = c;
  for (let j = 0; j < def.NP; j++) {
    const o = 3 * j;
    const dx = rag.x[o] - at.x;
    const dy = rag.x[o + 1] - (at.y - STEP);
    const dz = rag.x[o + 2] - at.z;
    if (dx * dx + dy * dy + dz * dz < (def.RADIUS[j] + BALL_R) ** 2) return false;
  }
  return true;
}
