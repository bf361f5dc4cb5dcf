// sea-floor.ts: the bottom of the sea: a beach that people wade in from, its slope out to the deep, and the unseen walls
// that end it.

import { smoothstep } from '../../../core/maths';
import { about, block, type Span } from '../blocks';
import { BEACH, BED, EDGE, FOOTING, SEA_X, SHORE, type Site } from './site';

const MUD = 0x4f4b40;
const SAND = 0xcdb68a;
const WET_SAND = 0xa89670;

/** Where people wade out, over steps too low to feel. */
export const RAMP: Span = [SHORE, 42];
const RAMP_DEEP = 3.6; // m under the quay at its end
const STEPS = 72; // of 5 cm
const DRY = 33; // steps of bright sand
const BELOW_FLOOR = -0.004; // m: what lies at the floor's height over the sea isn't drawn

export function buildSeaFloor({ W }: Site): void {
  block(W, [SHORE, SEA_X], [FOOTING, BED], [-EDGE, EDGE], MUD);
  block(W, [-4, SHORE], [-0.05, 0.02], BEACH, SAND);
  for (let k = 0; k < STEPS; k++) {
    const at = (i: number) => RAMP[0] + ((RAMP[1] - RAMP[0]) * i) / STEPS;
    const top = (-RAMP_DEEP * (k + 0.5)) / STEPS;
    block(W, [at(k), at(k + 1)], [-3.9, top], BEACH, k < DRY ? SAND : WET_SAND, { slope: beachAt });
  }
  for (const { x, z, top } of slope()) {
    const deep = Math.min(1, (-RAMP_DEEP - top) / (-RAMP_DEEP - BED));
    block(W, x, [FOOTING, top], z, mixed(WET_SAND, MUD, deep), { slope: bottomAt });
  }
  const unseen = { hidden: true };
  block(W, [SEA_X, SEA_X + 1], [-10, 4], [-41, 41], 0, unseen);
  for (const side of [-1, 1]) block(W, [7, SEA_X + 1], [-10, 4], about(40.5 * side, 1), 0, unseen);
}

function beachAt(x: number): number {
  return Math.min(BELOW_FLOOR, (-RAMP_DEEP * (x - RAMP[0])) / (RAMP[1] - RAMP[0]));
}

// ---- from the ramp to the deep

interface Run {
  x: Span;
  z: Span;
  top: number;
}

const STRIPS = [...Array.from({ length: 11 }, (_, i) => BEACH[0] + i), BEACH[1]]; // borders, m
const COLUMN = 0.5; // m
const LEVEL = 0.05; // m: heights that are closer count as one

/** Neighbours of the same height become one block: 205 in place of 1,276. */
function slope(): Run[] {
  const runs: Run[] = [];
  for (let x = RAMP[1]; x < SEA_X; x += COLUMN) {
    let run: Run | null = null;
    for (let i = 0; i + 1 < STRIPS.length; i++) {
      const [from, to] = [STRIPS[i], STRIPS[i + 1]];
      const top = LEVEL * Math.round(bottomAt(x + COLUMN / 2, (from + to) / 2) / LEVEL);
      if (run && Math.abs(run.top - top) < 0.01) run.z = [run.z[0], to];
      else {
        run = { x: [x, x + COLUMN], z: [from, to], top };
        runs.push(run);
      }
    }
  }
  return runs.filter(({ top }) => top >= BED + LEVEL);
}

/** It falls away from the land, and along the pier down to the harbour's depth: there is no cliff anywhere. */
function bottomAt(x: number, z: number): number {
  const outward = -RAMP_DEEP + (BED + RAMP_DEEP) * smoothstep(42, 60, x);
  const alongPier = smoothstep(46, 56, x) * (1 - smoothstep(20, 30, z));
  return outward + (BED - outward) * alongPier;
}

/** In the colours' own numbers, not in light. */
function mixed(a: number, b: number, t: number): number {
  const channel = (shift: number) => {
    const [from, to] = [(a >> shift) & 0xff, (b >> shift) & 0xff];
    return Math.round(from + (to - from) * t) << shift;
  };
  return channel(16) | channel(8) | channel(0);
}
