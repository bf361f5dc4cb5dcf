// arms-aside.ts: nobody treads on a patient's arms: a foot or a knee that comes down there moves them aside. Their bodies
// don't touch otherwise, since who kneels over somebody must not push him away.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { clamp01, flat } from '../../core/maths';
import { S } from '../../core/settings';
import type { EmsTeam } from './records';

const ARMS = [
  [P.SHO_L, P.ELB_L],
  [P.ELB_L, P.WRI_L],
  [P.WRI_L, P.HAND_L],
  [P.SHO_R, P.ELB_R],
  [P.ELB_R, P.WRI_R],
  [P.WRI_R, P.HAND_R],
] as const;

const ROOM = 0.13; // m from the middle of an arm to that of a foot
const SPEED = 0.6; // m/s
const SOLE = [-0.04, 0.05, 0.14] as const; // m ahead of the ankle
const KNEELS = 0.2; // m, height of a knee on the ground
const OVER = 0.3; // m over a foot: there an arm isn't trodden on

const at = new Vector3();
const away = new Vector3();

/** Once a frame. */
export function moveArmsAside({ patient, medics }: EmsTeam): void {
  if (patient.def.kind !== 'human') return;
  for (const { h } of medics) {
    if (h.loco.mode !== 'stand') continue;
    leg(patient, h, 0);
    leg(patient, h, 1);
  }
}

function leg(c: Creature, { loco, rag }: Human, s: 0 | 1): void {
  const { pos, yaw, swing } = loco.feet[s];
  for (const ahead of SOLE) {
    if (swing) break;
    at.set(pos.x + ahead * Math.sin(yaw), pos.y, pos.z + ahead * Math.cos(yaw));
    push(c, at);
  }
  at.fromArray(rag.x, 3 * (P.KNEE_L + s));
  if (at.y - loco.root.y < KNEELS) push(c, at);
}

/** Away from a point on the ground. The shoulders stay where they are. */
function push({ rag, def }: Creature, { x: px, y: py, z: pz }: Vector3): void {
  const { x } = rag;
  for (const [from, to] of ARMS) {
    if (rag.detached[to] || x[3 * to + 1] - py > OVER) continue;
    const ax = x[3 * from];
    const az = x[3 * from + 2];
    const dx = x[3 * to] - ax;
    const dz = x[3 * to + 2] - az;
    const t = clamp01(((px - ax) * dx + (pz - az) * dz) / (dx * dx + dz * dz || 1));
    away.set(ax + t * dx - px, 0, az + t * dz - pz);
    const d = flat(away.x, away.z);
    if (d > ROOM || d === 0) continue;
    away.divideScalar(d);
    const missing = SPEED - along(rag, to);
    if (missing <= 0) continue;
    const J = missing * def.MASS[to];
    rag.impulse(to, J * away.x, 0, J * away.z, 1 / S.sim.physicsHz);
    rag.wake();
  }
}

/** m/s, of a particle in the direction `away`. */
const along = ({ x, px }: Creature['rag'], i: number): number =>
  S.sim.physicsHz * ((x[3 * i] - px[3 * i]) * away.x + (x[3 * i + 2] - px[3 * i + 2]) * away.z);
