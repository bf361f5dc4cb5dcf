// pose.ts: a pack's melee weapon before the eye. A short one is held like a knife, a long one stands up like a bat.

import { MathUtils } from 'three';
import { clamp01 } from '../../core/maths';
import type { Key, Pose } from '../key-poses';
import type { Knife } from '../melee/knife';
import type { Strength } from './strength';

const SHORT: Pose = [0.15, -0.15, -0.3, 0.22, 0.3, -0.85];
const LONG: Pose = [0.24, -0.34, -0.36, 1.2, 0.15, -0.35];

/** `long`: m in front of the grip. */
export function restOf(long: number): Pose {
  const k = clamp01((long - 0.2) / 0.35);
  const mixed = (i: number) => MathUtils.lerp(SHORT[i], LONG[i], k);
  return [mixed(0), mixed(1), mixed(2), mixed(3), mixed(4), mixed(5)];
}

export interface Swings {
  forehand: readonly Key[];
  backhand: readonly Key[];
}

export interface Moves {
  slash: Swings;
  stab: readonly Key[];
  poke: readonly Key[];
  blunt: Swings;
}

export function movesOf({ slash, stab, poke, blunt }: Strength, long: number): Moves {
  const back = Math.min(0.06, 0.15 * Math.max(0, long - 0.17)); // m nearer, or it would reach into the eye
  const cut = (from: Pose, to: Pose): Key[] => [
    [slash.hit0, from],
    [slash.hit1, to],
    [slash.total, null],
  ];
  return {
    slash: {
      forehand: cut(
        [0.3, -0.03, -0.34 + back, 0.55, 0.9, -1.55],
        [-0.2, -0.27, -0.42 + back, -0.2, -0.7, -1.55],
      ),
      backhand: cut([-0.1, -0.02, -0.36 + back, 0.5, -0.5, 1.4], [0.3, -0.26, -0.4 + back, -0.15, 0.95, 1.4]),
    },
    stab: thrust(stab, back),
    poke: thrust(poke, back),
    blunt: { forehand: swing(blunt, 1), backhand: swing(blunt, -1) },
  };
}

type Timing = { hit: number; total: number };

function thrust({ hit, total }: Timing, back: number): Key[] {
  const out: Pose = [0.04, -0.08, -0.56 + back, 0.02, 0.02, -0.1];
  return [
    [0.7 * hit, [0.17, -0.15, -0.2 + back, 0.1, 0.12, -0.15]],
    [hit, out],
    [hit + 0.3 * (total - hit), out],
    [total, null],
  ];
}

/** Sideways. `from`: 1 from the right, -1 from the left. */
function swing({ hit, total }: Timing, from: number): Key[] {
  return [
    [0.45 * hit, [0.3 * from, -0.12, -0.3, 0.35, -1.2 * from, 0]],
    [hit, [0.04 * from, -0.17, -0.38, 0.08, 0.1 * from, 0]],
    [hit + 0.35 * (total - hit), [-0.22 * from, -0.28, -0.32, -0.1, 1.3 * from, 0]],
    [total, null],
  ];
}

const NONE: readonly Key[] = [];

export function keysOf(moves: Moves, { kind, side, busy }: Knife): readonly Key[] {
  if (!busy || !kind) return NONE;
  const move = moves[kind];
  if ('forehand' in move) return side > 0 ? move.forehand : move.backhand;
  return move;
}
