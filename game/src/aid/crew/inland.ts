// inland.ts: nobody is treated where he would drop into the water or off a platform: who stands there first walks on, and
// who lies there is drawn away from it.

import { Vector3 } from 'three';
import type { Animal } from '../../body/animal/animal';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import { isPastEdge, stepsLead } from '../../body/mind/edges';
import { S } from '../../core/settings';

const LIES = 0.8; // m
const STANDS = 2; // m: as far as one drops
const AROUND = 8; // directions in which one looks

const inland = new Vector3();

/** Whether an edge is so near; then `inland` points away from it. */
function isNearEdge({ world, rag: { x } }: Creature, r: number): boolean {
  const ground = world.groundAt(x[0], x[2], x[1]);
  inland.set(0, 0, 0);
  let near = false;
  for (let k = 0; k < AROUND; k++) {
    const dx = Math.sin((2 * Math.PI * k) / AROUND);
    const dz = Math.cos((2 * Math.PI * k) / AROUND);
    if (!isPastEdge(world, x[0] + r * dx, ground, x[2] + r * dz)) continue;
    near = true;
    inland.x -= dx;
    inland.z -= dz;
  }
  inland.normalize();
  return near;
}

/** Whoever lay down there would slide off. */
export const isAtEdge = (c: Creature): boolean => isNearEdge(c, LIES);

/** Sends on who stands too near. False where it is far enough, or nothing else leads on from there. */
export function walkInland(c: Human | Animal): boolean {
  const { brain, loco, world } = c;
  if (!isNearEdge(c, STANDS)) return false;
  inland.multiplyScalar(STANDS).add(loco.root);
  if (!stepsLead(world, loco.root, inland.x, inland.z)) return false;
  brain.dest.copy(inland);
  brain.hasDest = true;
  return true;
}

const SPEED = 0.3; // m/s

/** Once a frame in which hands are on who lies there. */
export function drawInland(c: Creature): void {
  const { rag, def } = c;
  if (!isNearEdge(c, LIES)) return;
  const { physicsHz } = S.sim;
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i]) continue;
    const vx = physicsHz * (rag.x[3 * i] - rag.px[3 * i]);
    const vz = physicsHz * (rag.x[3 * i + 2] - rag.px[3 * i + 2]);
    const J = def.MASS[i] * Math.max(0, SPEED - vx * inland.x - vz * inland.z);
    rag.impulse(i, J * inland.x, 0, J * inland.z, 1 / physicsHz);
  }
  rag.wake();
}
