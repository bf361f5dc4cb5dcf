// map.ts: a map that the player has brought along, as one of the game's own. The rest of this folder is fetched only when
// such a map is played or imported.

import type { GameMap } from '../maps';

let build: GameMap['build'] | null = null;

/** Why the map could not be opened; empty when nothing went wrong. */
export let whyNot = '';

/** The lab opens in its place, and tells the player why. */
export function giveUp(cause: unknown): Error {
  whyNot = cause instanceof Error ? cause.message : String(cause);
  return new Error(`[quvmap] ${whyNot}`, { cause });
}

export const customMap: GameMap = {
  id: 'custom',
  async prepare() {
    try {
      const [{ prepareCustom }, { buildCustom }] = await Promise.all([
        import('./prepare'),
        import('./build'),
      ]);
      const map = await prepareCustom(new URLSearchParams(location.search));
      build = (W) => buildCustom(W, map);
    } catch (cause) {
      throw giveUp(cause);
    }
  },
  build(W) {
    if (!build) throw new Error('The map was not prepared.');
    const course = build(W);
    build = null; // only copies of the model are drawn: the rest of it can go
    return course;
  },
};
