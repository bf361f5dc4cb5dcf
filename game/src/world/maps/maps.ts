// maps.ts: the maps that exist, and which of them the page asked for.

import type { Course } from '../course';
import type { World } from '../world';
import { airbus } from './airliner/airliner';
import { backrooms } from './backrooms/backrooms';
import { bedroom } from './bedroom/bedroom';
import { closeQuarters } from './close-quarters/close-quarters';
import { dock } from './dock/dock';
import { highway } from './highway/highway';
import { lab } from './lab/lab';
import { metro } from './metro/metro';
import { platform } from './platform/platform';
import { school } from './school/school';
import { traffic } from './traffic/traffic';

/** A map writes its boxes and settings into the World under construction and returns its course. */
export interface GameMap {
  id: string;
  /** Fetches what `build` needs. The page waits for it; if it fails, the lab opens. */
  prepare?(): Promise<void>;
  build(W: World): Course;
}

/** Their cards in the menu are listed in main/pause-content.ts. */
const MAPS: readonly GameMap[] = [
  lab,
  dock,
  metro,
  school,
  platform,
  bedroom,
  airbus,
  traffic,
  closeQuarters,
  highway,
  backrooms,
];

/** The map named in the page's address. `custom` is a stored map, played only when the address says so. */
export function mapOfPage(custom: GameMap | null): GameMap {
  const id = typeof location === 'undefined' ? null : new URLSearchParams(location.search).get('map');
  if (id === 'custom' && custom) return custom;
  return MAPS.find((map) => map.id === id) ?? lab;
}

/** Ready to be built. A map that needs nothing doesn't hold up the page. */
export async function prepared(map: GameMap): Promise<GameMap> {
  try {
    await map.prepare?.();
    return map;
  } catch (error) {
    console.error(`map ${map.id}`, error);
    return lab;
  }
}
