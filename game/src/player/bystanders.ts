// bystanders.ts: the player walks into people: both give way.

import type { Vector3 } from 'three';
import type { Ragdoll } from '../body/ragdoll/ragdoll';
import type { BodyDef } from '../body/shape/body-def';
import { clamp, FRACTION } from '../core/maths';
import type { Player } from './player';

/** A creature, as far as being bumped into goes. */
export interface Bystander {
  readonly def: BodyDef;
  readonly rag: Ragdoll;
  /** Pushed along (dx, dz) by somebody who comes at `speed`, m/s. */
  onShove?(dx: number, dz: number, speed: number, kind: 'body'): void;
}

const GIVE = 0.6; // share of an overlap by which the player gives way

/** m/s at which what is suddenly in the way moves the player. */
export const PUSH = 3;

/** Both give way, the other one by a push to the trunk. Who lies on the ground is stepped over. */
export function pushThrough(P: Player, body: Bystander, r: number, head: number): void {
  const { position: p, velocity: v } = P;
  const { def } = body;
  findTrunk(body, p);
  const { x, y, z } = trunk;
  if (!Number.isFinite(x + y + z)) return;
  if (y < p.y + (0.3 * def.height) / 1.75 || y > head + 0.3) return;
  const d = Math.sqrt((p.x - x) ** 2 + (p.z - z) ** 2);
  const gap = r + trunk.r - d;
  if (gap <= 0 || d < 1e-4) return;
  const nx = (p.x - x) / d;
  const nz = (p.z - z) / d;
  const coming = Math.max(0, -(v.x * nx + v.z * nz)); // m/s
  const give = Math.min(GIVE * gap, (PUSH + coming) * P._dt); // who gets up underfoot throws nobody aside
  p.x += nx * give;
  p.z += nz * give;
  pushTrunk(body, -nx, -nz, 180 + 90 * P.speed2D, P._dt);
  body.onShove?.(-nx, -nz, coming, 'body');
}

/** Middle and radius of that part of a trunk which comes nearest to the player, m. */
const trunk = { x: FRACTION, y: FRACTION, z: FRACTION, r: FRACTION };

function findTrunk({ rag: { x }, def }: Bystander, p: Vector3): void {
  const { CORE, bodyR, TRUNK } = def;
  put(x[3 * CORE], x[3 * CORE + 1], x[3 * CORE + 2], bodyR);
  if (!TRUNK) return;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < TRUNK.length; i++) {
    const a = TRUNK[i][0];
    const b = TRUNK[i][1];
    const r = TRUNK[i][2];
    const ax = x[3 * a];
    const az = x[3 * a + 2];
    const dx = x[3 * b] - ax;
    const dz = x[3 * b + 2] - az;
    const t = clamp(((p.x - ax) * dx + (p.z - az) * dz) / (dx * dx + dz * dz || 1), 0, 1);
    const ox = p.x - ax - t * dx;
    const oz = p.z - az - t * dz;
    const gap = Math.sqrt(ox * ox + oz * oz) - r;
    if (gap >= least) continue;
    least = gap;
    put(ax + t * dx, x[3 * a + 1] + t * (x[3 * b + 1] - x[3 * a + 1]), az + t * dz, r);
  }
}

function put(x: number, y: number, z: number, r: number): void {
  trunk.x = x;
  trunk.y = y;
  trunk.z = z;
  trunk.r = r;
}

/**
 * By so many newtons a frame at 60 frames/s, and in step with that at others. The player walks on while the
 * world stands still: pushes that no physics has felt yet don't pile up, or they would throw the body later.
 */
function pushTrunk({ rag, def }: Bystander, dx: number, dz: number, force: number, dt: number): void {
  const core = def.CORE * 3;
  if (Math.hypot(rag.ext[core], rag.ext[core + 2]) > force) return;
  const push = force * 60 * dt;
  rag.force(def.CORE, dx * push, 0, dz * push);
  rag.force(def.CHEST, dx * 0.6 * push, 0, dz * 0.6 * push);
}
