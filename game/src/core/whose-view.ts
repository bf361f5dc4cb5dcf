// whose-view.ts: who has the player's eyes.

import type { PerspectiveCamera } from 'three';
import type { Game } from '../game';

export type View = 'drone' | 'sniper' | 'freecam' | 'trailer' | 'chip' | 'crane' | 'car';

/** Truthy while it looks. Several may at once: each covers those below it. */
const LOOKS: Readonly<Record<View, (game: Game) => unknown>> = {
  drone: ({ drone }) => drone?.busy,
  sniper: ({ sniper }) => sniper?.busy, // the camera behind its bullet
  freecam: ({ freecam }) => freecam?.on,
  trailer: ({ trailer }) => trailer?.on,
  chip: ({ chip }) => chip?.viewing,
  crane: ({ player }) => player.crane,
  car: ({ player }) => player.vehicle && !player.vehicle.fp, // from behind
};
const ALL = Object.keys(LOOKS) as View[];

/** Through which the frame is drawn. */
export const drawingCamera = ({ drone, sniper, camera }: Game): PerspectiveCamera =>
  drone?.viewCam ?? sniper.viewCam ?? camera;

/** They draw the whole picture by themselves. */
export const OWN_PICTURE: readonly View[] = ['drone', 'sniper'];

/** Who of `among` looks instead of the player; null when none does. */
export function viewOf(game: Game, among: readonly View[] = ALL): View | null {
  for (const view of among) if (LOOKS[view](game)) return view;
  return null;
}
