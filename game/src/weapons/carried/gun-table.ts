// gun-table.ts: how people other than the player fight with each gun.

import type { GunId, SoundKind } from '../profiles';

export type GunKind = 'glock' | Exclude<GunId, 'barrett'>;

export interface GunHabits {
  prof: GunId | null; // fires as that gun of the player's; null: as the pistol
  rifle?: true; // in both hands
  near: number; // m to the foe: nearer, it backs off
  far: number; // farther, it closes in
  every?: readonly [least: number, more: number]; // s between single shots
  burst?: readonly [least: number, more: number]; // shots
  spread: number; // deg
  sfx: SoundKind;
  shell?: '9mm' | '12ga' | '762';
}

export const GUN: Readonly<Record<GunKind, GunHabits>> = {
  glock: { prof: null, near: 5, far: 12, every: [0.3, 0.45], spread: 2.2, sfx: 'pistol', shell: '9mm' },
  revolver: { prof: 'revolver', near: 5, far: 14, every: [0.6, 0.35], spread: 1.9, sfx: 'pistol' },
  uzi: { prof: 'uzi', near: 4, far: 11, burst: [4, 7], spread: 2.6, sfx: 'pistol', shell: '9mm' },
  mp5: {
    prof: 'mp5',
    rifle: true,
    near: 5,
    far: 15,
    burst: [3, 6],
    spread: 1.6,
    sfx: 'pistol',
    shell: '9mm',
  },
  shotgun: {
    ...{ prof: 'shotgun', rifle: true, near: 3, far: 8, every: [0.95, 0.4] },
    ...{ spread: 1.2, sfx: 'shotgun', shell: '12ga' },
  },
  ak: { prof: 'ak', rifle: true, near: 8, far: 20, burst: [3, 4], spread: 1.5, sfx: 'rifle', shell: '762' },
  ar: { prof: 'ar', rifle: true, near: 8, far: 22, burst: [3, 5], spread: 1.3, sfx: 'rifle', shell: '762' },
};

export const isGun = (kind: string): kind is GunKind => kind in GUN;

/** Held raised, toward a point. */
export const isAimed = (kind: string): kind is GunKind | 'taser' => isGun(kind) || kind === 'taser';
