// edge-climb.ts: out over a pool's edge. The arms push the chest up; then the body tips forward onto the land, and pelvis
// and knees are hauled after it.

import { G } from '../../../core/gravity';
import { clamp } from '../../../core/maths';
import { S } from '../../../core/settings';
import { P } from '../../skeleton/particles';
import type { Swimmer } from './swimmer';
import { carried, motion, spread } from './trunk';

const { max, min } = Math;
const PACE = 5; // 1/s, what slows the push-up
const PIER = 0.5; // m over the water: ground that stands in the basin counts as land

/** `M`: kg of the body. */
export function climbEdge(s: Swimmer, M: number): void {
  const { c, climbDir: d } = s;
  const { rag, def, world } = c;
  const o = 3 * def.CHEST;
  const x = rag.x[o];
  const y = rag.x[o + 1];
  const z = rag.x[o + 2];
  const pool = world.nearestPool(x, z);
  let out = max(pool.x0 - x, x - pool.x1, pool.z0 - z, z - pool.z1); // m, of the chest
  if (world.groundAt(x, z, y + 0.3) > pool.water + PIER) out = max(0.2, out);
  const k = min(1, 0.35 + s.ability);
  s.climbB = y >= pool.lip + 0.2 || out >= 0.02;
  const { x: vx, y: vy, z: vz } = motion(s);
  const ahead = vx * d.x + vz * d.z;
  if (!s.climbB) {
    // Water carries most of the body at first: with its whole weight as the force it would leap out.
    const weight = G * (1.1 - carried(s));
    const lift = min(M * (weight + 6 * (pool.lip + 0.28 - y) - PACE * vy), 1.15 * M * G * k);
    spread(s, 0.8 * M * d.x, max(0, lift), 0.8 * M * d.z);
    return;
  }

  const f = 3.2 * M * k * clamp(2 - 2 * ahead, 0, 1); // hauls, and never dives over the edge
  push(s, def.CHEST, 0.5 * f, out < 0.15 ? 0.35 * M * G : 0);
  push(s, def.NECK, 0.25 * f, 0);
  push(s, def.HEAD, 0.15 * f, 0);
  // The longer the pelvis hangs on the stone, the harder it is hauled.
  const haul = 1 + clamp(0.8 * (s.climbT - 1.2), 0, 2);
  const over = 0.1 * Math.min(1, def.height / 1.75); // m, of the chest on the land
  const belly = def.kind === 'human' ? 0.16 : def.RADIUS[def.ROOT] + 0.08;
  const hangs = rag.x[3 * def.ROOT + 1] < pool.lip + belly;
  push(s, def.ROOT, M * k * (out > over ? 2.2 * haul : 0.8), hangs ? 0.4 * M * G * k * min(1.6, haul) : 0);
  if (def.kind !== 'human') {
    drawUp(s, M * k);
    return;
  }
  const leads = s.climbT % 2 < 1 ? 0 : 1; // the knees take turns
  for (let side = 0; side < 2; side++) {
    const w = side === leads ? 1 : 0.45;
    const low = out > 0.1 && rag.x[3 * (P.KNEE_L + side) + 1] < pool.lip + 0.12;
    push(s, P.KNEE_L + side, 45 * w * k, low ? 110 * w * k : 0);
  }
}

/** Hind legs that hang down in the basin would hold an animal at the edge. */
function drawUp(s: Swimmer, strength: number): void {
  const { def, rag, world } = s.c;
  for (const [, , hock, paw, fore] of def.SWIM_LEGS ?? []) {
    if (fore || rag.x[3 * paw + 1] > world.pool.lip + 0.1) continue;
    push(s, hock, 0.4 * strength, 1.2 * strength);
    push(s, paw, 0.2 * strength, 0.6 * strength);
  }
}

const HARDER = 1.6; // x, for animals under small steps: the stone brakes their legs

/** N toward the land, and upward. */
function push({ c: { rag, def }, F, climbDir }: Swimmer, i: number, ahead: number, up: number): void {
  if (rag.detached[i]) return;
  const k = S.body.ragdollV2 && def.kind !== 'human' ? HARDER : 1;
  F[3 * i] += k * ahead * climbDir.x;
  F[3 * i + 1] += k * up;
  F[3 * i + 2] += k * ahead * climbDir.z;
}
