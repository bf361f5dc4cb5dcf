// kinds.ts: the four drones: how large, fast and tough each is, what it carries, and which one the player has chosen.

import { store, stored } from '../../core/stored';

export const DRONE_KINDS = ['kamikaze', 'bomber', 'rifle', 'fpv'] as const; // as the menu lists them
export type DroneKind = (typeof DRONE_KINDS)[number];

export interface DroneRecord {
  readonly fs: number; // x, scale of the frame; loads hang at their true size
  readonly speed: number; // m/s, flat out ahead
  readonly wire: boolean; // trigger wires on the nose: a touch sets the warhead off
  readonly crashV: number; // m/s into a surface that break it; the one with wires never gets that far
  readonly recall: boolean; // it comes back when it is called
}

export const KINDS: Readonly<Record<DroneKind, DroneRecord>> = {
  kamikaze: { fs: 1, speed: 17, wire: true, crashV: 0, recall: false },
  bomber: { fs: 1.45, speed: 12, wire: false, crashV: 10, recall: true },
  rifle: { fs: 2.1, speed: 14, wire: false, crashV: 10, recall: true },
  fpv: { fs: 0.85, speed: 22, wire: false, crashV: 15, recall: true },
};

export interface Charge {
  readonly tnt: number; // kg
  readonly frags: number;
}

export const WARHEAD: Charge = { tnt: 1, frags: 600 };
export const GRENADE: Charge = { tnt: 0.15, frags: 280 };

/** m within which a charge is deadly or does damage that shows: what its film must frame. */
export const blastR = (tnt: number): number => 4 * Math.cbrt(tnt / 0.25);

export const MAG = 30; // rounds
export const RELOAD_BOMB = 1.2; // s
export const RELOAD_MAG = 1.8; // s
export const RECALL_HOLD = 0.7; // s

export const DOWN = -Math.PI / 2; // rad: where the bomber's camera looks

const STORE_KEY = 'quv.drone';

export const isDroneKind = (name: string | null): name is DroneKind =>
  DRONE_KINDS.some((kind) => kind === name);

export function savedKind(): DroneKind {
  const kind = stored(STORE_KEY);
  return isDroneKind(kind) ? kind : 'kamikaze';
}

export function saveKind(kind: DroneKind): void {
  store(STORE_KEY, kind);
}
