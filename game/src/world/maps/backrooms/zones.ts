// zones.ts: what kind of place each 16 m of the maze are.

import { CELL, hash, mod, ZONE, ZONE_CELLS, ZONES } from './hash';

export type ZoneKind = 'plain' | 'atrium' | 'pits' | 'dark' | 'hall';

const SPECIAL: readonly ZoneKind[] = ['atrium', 'atrium', 'pits', 'pits', 'dark', 'dark', 'hall'];

/** A zone's number within its period. */
export const zoneNumber = (zx: number, zz: number): number => ZONES * mod(zx, ZONES) + mod(zz, ZONES);

/** In order of their hashes. The player wakes up in zone 0, which stays plain. */
const drawn = Array.from({ length: ZONES * ZONES }, (_, k) => k)
  .slice(1)
  .map((k) => ({ k, lot: hash(Math.floor(k / ZONES), k % ZONES, 77) }))
  .sort((a, b) => a.lot - b.lot);

const kinds = new Array<ZoneKind>(ZONES * ZONES).fill('plain');
SPECIAL.forEach((kind, i) => {
  kinds[drawn[i].k] = kind;
});

/** The atrium whose floor is open, too. */
export const ZDOWN = drawn[0].k;

export const zoneKind = (zx: number, zz: number): ZoneKind => kinds[zoneNumber(zx, zz)];

export const kindOfCell = (wi: number, wj: number): ZoneKind =>
  zoneKind(Math.floor(wi / ZONE_CELLS), Math.floor(wj / ZONE_CELLS));

/** Without walls inside. */
export const isOpen = (kind: ZoneKind): boolean => kind === 'atrium' || kind === 'hall';

/** An atrium is open over its middle, from and to these distances from its corner, m. */
export const OPEN = [CELL, ZONE - CELL] as const;

export function underOpening(wi: number, wj: number): boolean {
  const inner = (w: number) => mod(w, ZONE_CELLS) === 1 || mod(w, ZONE_CELLS) === 2;
  return kindOfCell(wi, wj) === 'atrium' && inner(wi) && inner(wj);
}

/** The special zones of one period. */
export const brZones = kinds.flatMap((kind, k) => {
  if (kind === 'plain') return [];
  return [{ zi: Math.floor(k / ZONES), zj: k % ZONES, ty: k === ZDOWN ? `${kind}-down` : kind }];
});
