// bins.ts: the overhead bins. Rough air opens them, and then bags fall on heads.

import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { dropHanging } from '../../handling/hanging';
import type { LooseItem } from '../../world/loose/loose';
import type { Airbus } from '../airliner';
import type { Bin } from '../records';

const BREAKS_OPEN = { up: 6, aside: 4 }; // m/s2
const LID = { stiff: 30, damping: 6, widest: 1.05 }; // 1/s2 and 1/s
const STEP = 1 / 60; // s: in longer steps it would swing up
const KEEPS_IN = 0.08; // of the way it opens
const SPILLS = 0.7;

/** Once a frame of dt s of world time. */
export function bins(a: Airbus, dt: number): void {
  const { x, y, z } = a.acc;
  const isRough = y > BREAKS_OPEN.up || Math.abs(z) > BREAKS_OPEN.aside;
  const shake = Math.abs(x) + Math.abs(y) + Math.abs(z) + 30 * a.cab.flow;
  for (const b of a.bins) {
    if (isRough && b.latch && chance(0.6 * dt)) {
      b.latch = 0;
      b.vel = 3;
    }
    for (let r = dt; r > 1e-6; r -= STEP) swing(b, Math.min(STEP, r));
    a._binSolid(b, b.open < KEEPS_IN);
    if (b.open > SPILLS && b.bags.length > 0 && chance((0.05 + 0.15 * shake) * dt)) spill(a, b);
  }
}

function swing(b: Bin, dt: number): void {
  const target = b.latch ? 0 : 1;
  b.vel += ((target - b.open) * LID.stiff - b.vel * LID.damping) * dt;
  b.open = clamp(b.open + b.vel * dt, 0, LID.widest);
}

/** The bag that lies in front. Who has been pulled out already stays where it is. */
function spill({ loose }: Airbus, b: Bin): void {
  const bag = b.bags.pop();
  if (!bag || bag.gone || bag.out || !liesIn(b, bag)) return;
  loose.wake(bag);
  bag.v.set(uniform(-0.5, 0.5), 0.6, -b.side * uniform(1, 2.5));
}

/** As when it was stowed. */
export const liesIn = ({ side, face, x0, x1, y0, y1 }: Bin, { p }: LooseItem): boolean =>
  side * p.z > face - 0.05 && p.x > x0 && p.x < x1 && p.y > y0 - 0.15 && p.y < y1;

/** A broken one stays open. */
export function binToggle({ game }: Airbus, b: Bin): void {
  const isOpen = b.open > 0.5;
  if (isOpen && b.hp <= 0) return;
  b.latch = isOpen ? 1 : 0;
  b.vel = isOpen ? -3 : 3;
  game.audio.door('latch', { x: b.cx, y: b.cy, z: b.side }, 'wood', 0.25);
}

/** Whether its door keeps the bags in. */
export function binSolid({ game }: Airbus, b: Bin, on: boolean): void {
  if (b.solid === on) return;
  const { world } = game;
  b.solid = on;
  if (on) world.boxes.set(b.box0, 6 * b.bi);
  else if (world.hideBox(b.bi)) dropHanging(game, b.box0);
}
