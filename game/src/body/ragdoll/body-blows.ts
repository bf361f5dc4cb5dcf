// body-blows.ts: somebody who is thrown, falls or flies against somebody else. The soft pushes between two bodies would
// stop him there and leave the other as he was: here both take their share of his speed, and a blow.

import { Vector3 } from 'three';
import { S } from '../../core/settings';
import type { Particle } from '../shape/body-def';
import type { Ragdoll } from './ragdoll';

/** m/s, from which one body may be through the other within a substep. */
export const PASSES = 25;

const FLIES = 5; // m/s, of a whole body: who topples, tackles or is shoved stays below
const HARDEST = 18; // m/s, above which limbs come off
const AROUND = 0.1; // m between the spheres of two parts where the bodies touch: there are bones between these

const LIMP: ReadonlySet<string> = new Set(['fallen', 'unconscious', 'dead']);

// The two bodies at hand
const velA = new Vector3(); // m/s, of the whole body, before the pushes
const velB = new Vector3();
const apart = new Vector3(); // m/s, of the first against the second
const now = new Vector3();
const parts: [Particle, Particle] = [0, 0]; // that meet

/** Whether one of them flies, and not along with the other. Two comparisons where nobody does. */
export function flyApart(A: Ragdoll, B: Ragdoll): boolean {
  if (!flies(A, velA) && !flies(B, velB)) return false;
  // In a cabin bodies are set back to where they were: they have no speed of their own
  if (A.cabinFloor || B.cabinFloor || (A.rideCar && A.rideCar === B.rideCar)) return false;
  return isFast(apart.subVectors(A.comVel(velA), B.comVel(velB))) && !holds(A, B) && !holds(B, A);
}

/** Whether it is thrown or falls, limp. Writes how fast, m/s, if it may. */
export const flies = (rag: Ragdoll, velocity: Vector3): boolean =>
  rag.speed2 > FLIES * FLIES &&
  rag.owner !== null &&
  LIMP.has(rag.owner.state) &&
  isFast(rag.comVel(velocity));

const isFast = (velocity: Vector3): boolean => velocity.lengthSq() > FLIES * FLIES;

const holds = ({ owner }: Ragdoll, whom: Ragdoll): boolean => !!owner && whom.owner?.grabbedBy === owner;

/** After the pushes between two who `flyApart`. `touch`: these found them in each other. */
export function strikeEachOther(A: Ragdoll, B: Ragdoll, touch: boolean): void {
  const closing = apart.length();
  if ((!touch && closing < PASSES) || !meet(A, B, touch ? AROUND : 0)) return;
  const massA = massOf(A);
  const massB = massOf(B);
  const shared = velA.lerp(velB, massB / (massA + massB));
  bring(A, shared);
  bring(B, shared);
  hurt(A, parts[0], closing, massB);
  hurt(B, parts[1], closing, massA);
}

/**
 * Whether more of them comes together in this substep than hands, forearms and feet, which give way. Writes the two parts
 * that come the nearest to each other.
 */
function meet(A: Ragdoll, B: Ragdoll, around: number): boolean {
  const { x: xa, def: a } = A;
  const { x: xb, def: b } = B;
  const mx = apart.x / S.sim.physicsHz;
  const my = apart.y / S.sim.physicsHz;
  const mz = apart.z / S.sim.physicsHz;
  const m2 = mx * mx + my * my + mz * mz;
  let least = around;
  let found = false;
  for (let i = 0; i < a.NP; i++) {
    if (A.detached[i] || a.EXTREMITY?.has(i)) continue;
    for (let j = 0; j < b.NP; j++) {
      if (B.detached[j] || b.EXTREMITY?.has(j)) continue;
      const dx = xa[3 * i] - xb[3 * j];
      const dy = xa[3 * i + 1] - xb[3 * j + 1];
      const dz = xa[3 * i + 2] - xb[3 * j + 2];
      const ago = (dx * mx + dy * my + dz * mz) / m2; // substeps since they were the nearest
      if (ago > 1) continue;
      const back = Math.max(0, ago);
      const x = dx - back * mx;
      const y = dy - back * my;
      const z = dz - back * mz;
      const between = Math.sqrt(x * x + y * y + z * z) - a.RADIUS[i] - b.RADIUS[j];
      if (between >= least) continue;
      least = between;
      found = true;
      parts[0] = i;
      parts[1] = j;
    }
  }
  return found;
}

/** kg, without what has come off. */
function massOf({ def: { MASS, NP }, detached }: Ragdoll): number {
  let mass = 0;
  for (let i = 0; i < NP; i++) if (!detached[i]) mass += MASS[i];
  return mass;
}

/** Gives the whole body that velocity, whatever the pushes have left of its own. */
function bring(rag: Ragdoll, { x, y, z }: Vector3): void {
  const { px, detached } = rag;
  const h = 1 / S.sim.physicsHz;
  rag.comVel(now);
  for (let i = 0, o = 0; i < detached.length; i++, o += 3) {
    if (detached[i]) continue;
    px[o] -= h * (x - now.x);
    px[o + 1] -= h * (y - now.y);
    px[o + 2] -= h * (z - now.z);
  }
  rag.wake();
}

/** What the struck part alone feels of the other's whole weight. */
function hurt(rag: Ragdoll, part: Particle, closing: number, weight: number): void {
  const v = Math.min(HARDEST, (closing * weight) / (weight + rag.def.MASS[part]));
  if (v <= rag.hitImpact) return;
  rag.hitImpact = v;
  rag.hitPart = part;
}
