// reloading.ts: a reload as a row of timed cues, which the gun's view shows and its recordings sound. It runs on
// while the gun is put away, unseen and unheard.

import type { PerspectiveCamera } from 'three';
import { S } from '../core/settings';
import { ejectSpent } from './muzzle-effects';
import type { Weapon } from './weapon';

export interface ReloadCue {
  t: number; // s since the reload began
  name: string;
}

/** The reload of one gun. Its weapon runs it, its view reads it. */
export interface Reload {
  t: number; // s since it began; -1 while none runs
  duration: number; // s
}

/** Stages of the guns whose recordings are cut into parts: share of the reload, part. */
export const RELOAD_SEQ = {
  uzi: [
    [0.03, 'out'],
    [0.42, 'in'],
    [0.64, 'rack'],
  ],
  mp5: [
    [0.03, 'out'],
    [0.4, 'in'],
    [0.68, 'rack'],
  ],
  revolver: [
    [0.02, 'open'],
    [0.38, 'load1'],
    [0.56, 'load2'],
    [0.84, 'close'],
  ],
} as const;

type Sequence = typeof RELOAD_SEQ;

/** Share of the reload at which a stage begins. */
export function seqAt<K extends keyof Sequence>(kind: K, part: Sequence[K][number][1]): number {
  for (const [share, name] of RELOAD_SEQ[kind]) if (name === part) return share;
  throw new Error(`${kind} has no stage ${part}`);
}

export const EJECT = '*eject'; // a case falls out of the cylinder
const SHORTEST = 0.2; // s
const FIRST_SHELL = 0.12; // s
const SLIDE_RELEASE = 0.74; // of the pistol's reload, when its view lets the slide go

export function startReload(w: Weapon): boolean {
  const { W } = w;
  if (w.reloading > 0 || (w.ammo >= W.magSize && !S.debug.infiniteAmmo)) return false;
  const missing = W.magSize - w.ammo;
  const shells = Math.max(1, missing);
  const duration = Math.max(SHORTEST, W.shellReload ? shells * W.shellReload + 0.3 : (W.reloadTime ?? 0));
  w.reload.t = 0;
  w.reload.duration = duration;
  w._spent = missing;
  w._cues.length = 0;
  if (W.shellReload) cueShells(w, shells, W.shellReload, duration);
  else if (W.rlSeq) cueStages(w, W.rlSeq, duration);
  else cueMagazine(w, duration);
  w.vm.startReload(w.reload);
  return true;
}

function cueShells(w: Weapon, shells: number, each: number, duration: number): void {
  for (let k = 0; k < shells; k++) w._cues.push({ t: FIRST_SHELL + k * each, name: 'reload' });
  w._cues.push({ t: Math.max(shells * each, duration - doneLength(w)), name: 'done' });
}

function cueStages(w: Weapon, sequence: keyof typeof RELOAD_SEQ, duration: number): void {
  for (const [share, name] of RELOAD_SEQ[sequence]) w._cues.push({ t: share * duration, name });
  if (sequence !== 'revolver') return;
  for (let k = 0; k < w._spent; k++) w._cues.push({ t: (0.11 + 0.04 * k) * duration, name: EJECT });
  w._cues.sort((a, b) => a.t - b.t);
}

function cueMagazine(w: Weapon, duration: number): void {
  const slide = w.sfx === 'glock';
  const done = slide ? duration * SLIDE_RELEASE - 0.03 : Math.max(0.2, duration - doneLength(w));
  w._cues.push({ t: 0, name: 'reload' }, { t: done, name: 'done' });
}

/** s: the last recording ends with the reload. */
const doneLength = (w: Weapon) => w.game.audio.doneLen(w.sfx, w.W.doneSample);

export function delayFirstCue(w: Weapon, least: number): void {
  const [first] = w._cues;
  if (first) first.t = Math.max(first.t, least);
}

export function tickReload(w: Weapon, dt: number, camera: PerspectiveCamera, active: boolean): void {
  const { reload } = w;
  if (reload.t < 0) return;
  reload.t += dt;
  while (w._cues.length > 0 && w._cues[0].t <= reload.t) {
    const cue = w._cues.shift();
    if (active && cue) perform(w, cue.name, camera);
  }
  if (reload.t < reload.duration) return;
  reload.t = -1;
  w.ammo = w.W.magSize;
  w.vm.event?.('done');
}

function perform(w: Weapon, cue: string, camera: PerspectiveCamera): void {
  const { W, game } = w;
  w.vm.event?.(cue);
  if (cue === EJECT) ejectSpent(w, camera);
  else game.audio.reload(w.sfx, cue, cue === 'done' ? W.doneSample : W.reloadSample);
}
