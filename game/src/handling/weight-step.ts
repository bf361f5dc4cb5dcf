// weight-step.ts: how an iron weight moves in one physics substep.

import type { Creature } from '../body/creature/creature';
import { Human } from '../body/human/human';
import { syncAttached } from '../body/ragdoll/distance';
import { pull } from '../core/gravity';
import type { World } from '../world/world';
import { leaveThings, lookAround } from './chain-contacts';
import { bear, beginPull, pullChain, pulled, tautness } from './chain-pull';
import { BALL_R, type IronWeight, invMassOf, keepPlace, LINKS } from './iron-weight';

const PASSES = 6; // rounds of constraints in a substep
const KEEP = 0.998; // share of speed that a substep leaves
const IRON = 7800; // kg/m3
const WATER = 1000; // kg/m3
const WET_LINK_R = 0.02; // m, as water feels it
const TAUT = 0.002; // m of pull in a substep that wakes a sleeping body
const CARRIED = 0.5; // m in a substep: the body was put elsewhere, and its weight comes along

/** One physics substep of h seconds, after every body has stepped. */
export function stepWeight(w: IronWeight, world: World, creatures: readonly Creature[], h: number): void {
  const { rag } = w.c;
  comeAlong(w);
  w.p0.set(w.p);
  fall(w, world, h);
  lookAround(w, world, creatures);
  const walker = walks(w.c) ? w.c : null;
  beginPull(w, walker !== null);
  for (let pass = 0; pass < PASSES; pass++) {
    pullChain(w);
    leaveThings(w, world);
  }
  if (walker) slowDown(walker, h);
  else bear(rag, w.i);
  if (rag.attached[w.i]) syncAttached(rag);
  if (rag.sleeping && tautness() > TAUT) rag.wake();
  keepPlace(w);
}

/** Who is seated, or put elsewhere, keeps the ball at the foot. */
function comeAlong({ c, i, at, p, pp }: IronWeight): void {
  const { x } = c.rag;
  const o = 3 * i;
  const way = Math.abs(x[o] - at[0]) + Math.abs(x[o + 1] - at[1]) + Math.abs(x[o + 2] - at[2]);
  if (way < CARRIED) return;
  for (let q = 0; q < p.length; q++) {
    p[q] += x[o + (q % 3)] - at[q % 3];
    pp[q] = p[q];
  }
}

const walks = (c: Creature): c is Human => c instanceof Human && c.loco.mode === 'stand' && !c.rag.held;

/** His feet follow his stride, however one of them is held back: what the ball takes from it, he must make up for. */
function slowDown({ loco: { vel }, phys }: Human, h: number): void {
  const along = vel.x * pulled[0] + vel.z * pulled[2];
  if (along >= 0) return;
  const speed = vel.length();
  const lost = Math.min(speed, -along / (speed * phys.mass * h));
  vel.multiplyScalar(1 - lost / speed);
}

function fall({ p, pp }: IronWeight, world: World, h: number): void {
  const weight = pull() * h * h;
  for (let k = 0, q = 0; k <= LINKS; k++, q += 3) {
    const dx = p[q] - pp[q];
    const dy = p[q + 1] - pp[q + 1];
    const dz = p[q + 2] - pp[q + 2];
    let keep = KEEP;
    let sinks = weight;
    if (world.waterY(p[q], p[q + 1], p[q + 2]) > p[q + 1]) {
      const r = k === LINKS ? BALL_R : WET_LINK_R;
      const way = Math.sqrt(dx * dx + dy * dy + dz * dz); // speed x h
      keep /= 1 + 0.5 * WATER * Math.PI * r * r * invMassOf(k) * way;
      sinks *= 1 - WATER / IRON;
    }
    pp[q] = p[q];
    pp[q + 1] = p[q + 1];
    pp[q + 2] = p[q + 2];
    p[q] += dx * keep;
    p[q + 1] += dy * keep - sinks;
    p[q + 2] += dz * keep;
  }
}
