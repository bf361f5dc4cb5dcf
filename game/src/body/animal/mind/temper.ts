// temper.ts: how the two sizes differ in character. Speeds are those of an animal 1 m high; others go by the root of theirs.

import type { AnimalKind } from '../animal';

export interface Temper {
  readonly skittish: number; // x, its fright at what it hears and sees
  readonly calms: number; // s in which fear falls to a third
  readonly top: number; // m/s
  readonly ducks: number; // 0..1, crouched while it is on its guard
  readonly charges: boolean; // at who hurts it
  readonly starves: number; // s from sated to starving
  readonly runs: number; // m to its prey from which it no longer stalks
  readonly size: 's' | 'l';
}

export const TEMPER: Readonly<Record<AnimalKind, Temper>> = {
  animal_l: { skittish: 0.7, calms: 8, top: 11, ducks: 0, charges: true, starves: 100, runs: 14, size: 'l' },
  animal_s: {
    skittish: 1.6,
    calms: 14,
    top: 9,
    ducks: 0.3,
    charges: false,
    starves: 70,
    runs: 10,
    size: 's',
  },
};
