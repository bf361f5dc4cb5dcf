// pushing.ts: a shark's body is solid: it shoves people out of its way.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { clamp01 } from '../core/maths';
import { prof } from './profile';
import type { Shark } from './shark';

const BESIDE = 4.5; // m
const OVER = 3; // m
const HELD = 0.6; // m round the mouth, where what it holds stays
const GIRTH = 0.47; // x width and height
const KEPT = 0.5; // share of the shove that becomes speed

const axis = new Vector3();

/** In every substep. It allocates nothing. */
export function push(s: Shark): void {
  const { game, p, ax0, ax1 } = s;
  axis.subVectors(ax1, ax0);
  for (const c of game.creatures) {
    const { x, frozen, base } = c.rag;
    if (frozen) continue; // its vehicle carries it
    const o = 3 * base;
    const far = Math.max(Math.abs(x[o] - p.x), Math.abs(x[o + 2] - p.z)) > BESIDE;
    if (!far && Math.abs(x[o + 1] - p.y) <= OVER) shove(s, c);
  }
}

function shove(s: Shark, c: Creature): void {
  const { ax0, mouth } = s;
  const { rag, sharkEaten: eaten } = c;
  const { x, px, attached } = rag;
  const { NP, RADIUS } = c.def;
  const holds = s.mode === 'hold' && s.prey === c;
  const long2 = axis.lengthSq();
  let moved = false;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (attached[i] || eaten?.[i] || (holds && i === s.pi)) continue;
    if (holds && (x[o] - mouth.x) ** 2 + (x[o + 1] - mouth.y) ** 2 + (x[o + 2] - mouth.z) ** 2 < HELD * HELD)
      continue;
    let dx = x[o] - ax0.x;
    let dy = x[o + 1] - ax0.y;
    let dz = x[o + 2] - ax0.z;
    const u = clamp01((dx * axis.x + dy * axis.y + dz * axis.z) / long2);
    dx -= u * axis.x;
    dy -= u * axis.y;
    dz -= u * axis.z;
    const { w, h } = prof(u);
    const r = GIRTH * (w + h) + RADIUS[i];
    const d = Math.sqrt(dx * dx + dy * dy + dz * dz);
    if (d >= r) continue;
    const deep = r - d;
    const k = d > 1e-4 ? deep / d : 0;
    const mx = k * dx;
    const my = k > 0 ? k * dy : deep;
    const mz = k * dz;
    x[o] += mx;
    x[o + 1] += my;
    x[o + 2] += mz;
    px[o] += KEPT * mx;
    px[o + 1] += KEPT * my;
    px[o + 2] += KEPT * mz;
    moved = true;
  }
  if (moved) rag.wake();
}
