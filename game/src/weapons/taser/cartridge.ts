// cartridge.ts: a fired cartridge in the world: two probes, each on its wire, and the empty cartridge once it has left the
// gun. The player's and the officers' are alike.

import { type Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { SkinBone } from '../../body/shape/body-def';
import type { Car } from '../../cars/car';

export const WIRE_L = 7.62; // m
export const NODES = 14; // of a wire
export const MAXG = 12; // cartridges in the world

export type ProbeHost =
  | { c: Creature; bone: SkinBone; lp: Float32Array; ld: Float32Array; car?: undefined } // place and way in the bone's frame
  | { car: Car; lp: Vector3; c?: undefined };

export interface Probe {
  readonly pos: Vector3;
  readonly vel: Vector3; // m/s
  readonly dir: Vector3; // where the needle points
  /** `fall`: after a bounce or at the end of its wire it sticks in nothing any more. */
  state: 'fly' | 'fall' | 'rest' | 'stuck';
  flown: number; // m
  host: ProbeHost | null;
}

export interface Wire {
  readonly x: Float32Array; // m, node 0 at the cartridge
  readonly px: Float32Array; // a step before
  len: number; // m paid out
  broken: boolean;
}

export interface DroppedCartridge {
  readonly p: Vector3;
  readonly v: Vector3;
  readonly q: Quaternion;
  readonly w: Vector3; // rad/s
  rest: boolean;
}

export interface TaserShot {
  readonly probes: readonly [Probe, Probe]; // the upper one first
  readonly wires: readonly [Wire, Wire];
  drop: DroppedCartridge | null; // null while it is on a gun
  dead: number; // s for which nobody has needed it
  fade: number; // 1..0
  owner: Creature | null; // the officer who holds it
  readonly anc: readonly [Vector3, Vector3]; // and the ports of that gun
}

export function newShot(): TaserShot {
  return {
    probes: [newProbe(), newProbe()],
    wires: [newWire(), newWire()],
    drop: null,
    dead: 0,
    fade: 1,
    owner: null,
    anc: [new Vector3(), new Vector3()],
  };
}

const newProbe = (): Probe => ({
  pos: new Vector3(),
  vel: new Vector3(),
  dir: new Vector3(0, 0, -1),
  state: 'fly',
  flown: 0,
  host: null,
});

const newWire = (): Wire => ({
  x: new Float32Array(3 * NODES),
  px: new Float32Array(3 * NODES),
  len: 0,
  broken: false,
});

export const holdsBody = ({ probes }: TaserShot): boolean => probes.some(({ host }) => host?.c);
