// colliders.ts: the parts of the crane that people run into, and that sweep them off its deck; and those of its cab that
// stop bullets, but not its panes.

import { Vector3 } from 'three';
import { setXYZ } from '../../core/maths';
import type { Mover, MoverOptions, Movers } from '../../world/movers';
import { SHELL, type Span } from './cab';
import type { Crane } from './crane';
import { toWorld } from './operator';
import type { Corner } from './paint';
import { MAGNET } from './pose';

const UP = new Vector3(0, 1, 0);
const STILL = 0.02; // m/s and rad/s

/** Of what turns with the house: the middle in its frame. */
const HOUSE = { at: [-2.3, 3.1, 0], half: [3.3, 1.5, 1.7], mass: 60000 } as const;
const CAB = { at: [2.1, 3.05, -2.05], half: [0.85, 1.2, 0.8], mass: 8000 } as const;

interface ShellPart {
  readonly at: Corner; // its middle
  readonly m: Mover;
}

const middle = ([a, b]: Span): number => (a + b) / 2;
const half = ([a, b]: Span): number => (b - a) / 2;

export class Colliders {
  readonly house: Mover;
  readonly cab: Mover;
  readonly magnet: Mover;
  readonly hook: Mover;
  readonly shell: readonly ShellPart[];

  constructor(movers: Movers, owner: Crane) {
    const add = (o: MoverOptions) => movers.add({ ...o, owner });
    this.house = add({ ...HOUSE, machine: true });
    this.cab = add(CAB);
    this.magnet = add({ half: [MAGNET.x, MAGNET.y, MAGNET.z], mass: 2600, machine: true });
    this.hook = add({ half: [0.3, 0.35, 0.3], mass: 400, noPlayer: true, machine: true });
    this.shell = SHELL.map(([x, y, z]) => ({
      at: [middle(x), middle(y), middle(z)],
      m: add({ half: [half(x), half(y), half(z)], ghost: true, machine: true }),
    }));
  }

  /** Once a substep. */
  sync(C: Crane): void {
    turn(C, this.house, HOUSE.at);
    turn(C, this.cab, CAB.at);
    for (const { m, at } of this.shell) turn(C, m, at);
    const { H, magPos, magQ } = C.now;
    hang(C, this.magnet, magPos);
    hang(C, this.hook, H);
    this.magnet.quat.copy(magQ);
    this.hook.quat.copy(magQ);
  }
}

function turn(C: Crane, m: Mover, [x, y, z]: Corner): void {
  const { axis, om, now } = C;
  toWorld(axis, now.theta, m.pos.set(x, y, z));
  m.quat.setFromAxisAngle(UP, now.theta);
  setXYZ(m.vel, om * (m.pos.z - axis.z), 0, -om * (m.pos.x - axis.x));
  setXYZ(m.angVel, 0, om, 0);
  m.still = om === 0;
}

function hang({ vel }: Crane, m: Mover, at: Vector3): void {
  m.pos.copy(at);
  m.vel.copy(vel);
  m.still = vel.lengthSq() < STILL ** 2;
}
