// doors.ts: bullets through panes, a grenade in a room of glass, and a burning door, beside a step of the game with
// thirty people.

import { Vector3 } from 'three';
import { addMind, live, mindHub } from '../../game/src/body/mind/trial';
import { randomizer } from '../../game/src/core/random';
import { aim, type DoorTrial, doorHub, LEAF } from '../../game/src/doors/trial';
import { overpressure } from '../../game/src/weapons/blast/overpressure';
import type { DoorSpec } from '../../game/src/world/course';
import type { Row } from './rows';

const STEP = 1 / 120; // s
const PEOPLE = 30;
const RUNS = 40;

const PANE: DoorSpec = { kind: 'pane', x: 0, z: 0, y: 0, w: 1.4, h: 2.2 };

export function benchDoors(): Row[] {
  const random = Math.random;
  Math.random = randomizer(1);
  try {
    return [
      { what: `a step of the game with ${PEOPLE} people`, value: stepOfPeople(), unit: 'ms' },
      { what: 'a rifle bullet through a pane', value: struck(PANE, rifle), unit: 'ms' },
      { what: 'nine pellets through a pane', value: struck(PANE, (trial) => shot(trial, 9)), unit: 'ms' },
      {
        what: 'a rifle bullet through a wooden door',
        value: struck({ kind: 'wood', ...LEAF }, rifle),
        unit: 'ms',
      },
      {
        what: 'a grenade 2 m from a glass door',
        value: struck({ kind: 'glass', ...LEAF }, blast),
        unit: 'ms',
      },
      { what: 'a substep of 60 doors at rest', value: atRest(), unit: 'ms' },
    ];
  } finally {
    Math.random = random;
  }
}

/** The middle one of many: the first are slower, while the code is still being compiled. */
function median(ms: number[]): number {
  return ms.sort((a, b) => a - b)[Math.floor(ms.length / 2)];
}

function time(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

/** Two physics steps, as in a frame. */
function stepOfPeople(): number {
  const game = mindHub();
  for (let n = 0; n < PEOPLE; n++) addMind(game, { x: (n % 6) - 3, z: Math.floor(n / 6) - 2 });
  const frames: number[] = [];
  let start = performance.now();
  live(game, 4, () => {
    frames.push(performance.now() - start);
    start = performance.now();
  });
  return median(frames);
}

/** The blow, and the substep after it, which regroups what is left. */
function struck(spec: DoorSpec, blow: (trial: DoorTrial) => void): number {
  const trial = doorHub([spec]);
  const ms: number[] = [];
  for (let n = 0; n < RUNS; n++) {
    trial.doors.reset();
    ms.push(
      time(() => {
        blow(trial);
        trial.run(STEP);
      }),
    );
  }
  return median(ms);
}

const rifle = (trial: DoorTrial): void => shot(trial, 1);

function shot(trial: DoorTrial, pellets: number): void {
  for (let n = 0; n < pellets; n++) {
    const at = aim(trial, 0.4 + 0.03 * n, 1.2 + 0.1 * Math.sin(n));
    if (at) trial.doors.shot(at.hit, at.p, at.dir, 900, 0.005);
  }
}

const blast = ({ doors }: DoorTrial): void => doors.blast(new Vector3(0.45, 1, 2), overpressure);

function atRest(): number {
  const { doors } = doorHub(
    Array.from({ length: 60 }, (_, n) => ({ kind: 'wood' as const, ...LEAF, x: 2 * n })),
  );
  return median(Array.from({ length: 400 }, () => time(() => doors.step(STEP))));
}
