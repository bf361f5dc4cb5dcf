// kick.ts: what one shot does to a long gun: the blow against the hand, what it sets going in the gun, and the flash.

import { uniform } from '../../core/random';
import { lightFlash } from './flash';
import type { LongGunView } from './long-gun-view';
import { turnCylinder } from './revolver';

interface Kick {
  back: number; // speed that it gives `kick`
  up: number; // and `rot`
  random?: readonly [back: number, up: number]; // at most that much more
  flash: readonly [size: number, more: number]; // m
}

const EVERY = [1, 0.8] as const;

const KICKS: Readonly<Record<string, Kick>> = {
  shotgun: { back: 5, up: 6, flash: [0.2, 0] },
  barrett: { back: 8.2, up: 8.6, random: EVERY, flash: [0.34, 0] },
  pistol: { back: 6.5, up: 18, random: EVERY, flash: [0.12, 0.04] },
  revolver: { back: 11.2, up: 27.6, random: EVERY, flash: [0.3, 0] },
  uzi: { back: 1.4, up: 1, random: EVERY, flash: [0.1, 0.04] },
  mp5: { back: 1.1, up: 0.7, random: EVERY, flash: [0.1, 0.04] },
};
const RIFLE: Kick = { back: 2.2, up: 1.6, random: EVERY, flash: [0.14, 0.05] };

export function kick(view: LongGunView, kind: string): void {
  const base = view.base(kind);
  const data = view.models.get(kind)?.userData;
  const { back, up, random = [0, 0], flash } = KICKS[base] ?? RIFLE;
  view.kick.speed += back + uniform(0, random[0]);
  view.rot.speed += up + uniform(0, random[1]);
  if (data?.cyc) view.cycT = 0;
  if (base === 'shotgun') view.pumpT = 0;
  if (base === 'barrett') view.boltT = 0;
  if (base === 'revolver') turnCylinder(view);
  if (!data?.noFlash) lightFlash(view, flash[0] + uniform(0, flash[1]), false);
}
