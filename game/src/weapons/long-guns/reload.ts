// reload.ts: how a long gun is loaded: lifted, its magazine dropped and a new one pushed in, its handle pulled. Times
// are shares of the whole reload, the same as those of its sounds.

import { Vector3 } from 'three';
import { clamp01, smooth, smoothstep } from '../../core/maths';
import type { HeldPose } from '../held-pose';
import { seqAt } from '../reloading';
import type { LongGunView } from './long-gun-view';
import type { GunModelData, MovingBlock } from './model-data';
import { holdOpen } from './revolver';

const UZI = { out: seqAt('uzi', 'out'), in: seqAt('uzi', 'in'), rack: seqAt('uzi', 'rack') };
const MP5 = { in: seqAt('mp5', 'in'), rack: seqAt('mp5', 'rack') };
const DROP = 0.5; // m that the magazine falls: out of the picture
const WELL: Readonly<Record<string, number>> = { uzi: 0.105 }; // m of it that sit in the gun, and can't tip there

const way = new Vector3();

/** m and rad, from the hip: the eye must see what is done to the gun. */
interface Lift {
  at: readonly [x: number, y: number, z: number];
  turn: readonly [up: number, left: number, roll: number];
}

const RIFLE: Lift = { at: [-0.03, 0.07, -0.06], turn: [0.3, 0.25, -0.53] };
const LIFTS: Readonly<Record<string, Lift>> = {
  ar: { at: [-0.05, 0.09, -0.08], turn: [0.35, 0.5, -0.48] },
  mp5: { at: [-0.03, 0.1, -0.04], turn: [0.12, 0.5, -0.25] },
  uzi: { at: [-0.06, 0.11, 0.08], turn: [0.2, 0.5, -0.2] },
  barrett: { at: [-0.05, 0.11, 0], turn: [0.16, 0.35, -0.28] }, // too heavy to be thrown about
  shotgun: { at: [-0.04, 0.07, -0.08], turn: [0.25, 0.2, -0.9] }, // its shells go in from below
};

/** Once its magazine is in, it is turned over to its handle. */
const RACKS: Readonly<Record<string, Lift>> = {
  mp5: { at: [-0.05, 0.03, 0.14], turn: [0.25, 0.4, 0.42] },
  uzi: { at: [-0.05, 0.08, 0.2], turn: [0.3, 0.35, 0.57] },
};

export function moveReload(view: LongGunView, { mag, bolt }: GunModelData, pose: HeldPose): void {
  const { reloadT: t, reloadDur } = view;
  const base = view.base(view.kind);
  if (t >= 0) {
    const taken = smooth(Math.min(6 * t, 6 * (1 - t)));
    if (base === 'revolver') holdOpen(pose, t, taken);
    else holdUp(pose, base, t, reloadDur, taken);
  }
  if (bolt?.userData.home) bolt.position.z = bolt.userData.home.z + handleBack(base, t, reloadDur);
  if (mag) placeMagazine(mag, magazineOut(base, t, reloadDur), WELL[base] ?? 0);
}

function holdUp(pose: HeldPose, base: string, t: number, duration: number, k: number): void {
  const rack = RACKS[base];
  const seated = seatedAt(base, duration);
  const over = rack ? smoothstep(seated, seated + 0.12, t) : 0;
  lift(pose, LIFTS[base] ?? RIFLE, k * (1 - over));
  if (rack) lift(pose, rack, k * over);
  if (base === 'shotgun')
    pose.at.y += 0.01 * k * Math.sin(4 * Math.PI * t * duration); // two pushes a second
  else pose.at.y += 0.012 * knock((t - seated) * duration); // the palm drives the magazine home
  if (rack) pose.at.z -= 0.015 * knock((t - releasedAt(base, duration)) * duration);
}

/** 0..1..0 within an eighth of a second after something struck the gun, s. */
const knock = (since: number) => (since > 0 && since < 0.125 ? Math.sin(8 * Math.PI * since) : 0);

function lift(pose: HeldPose, { at, turn }: Lift, k: number): void {
  pose.at.addScaledVector(way.fromArray(at), k);
  pose.turn.addScaledVector(way.fromArray(turn), k);
}

/** From 0 at `a` to 1 after `rise`, and back to 0 at `b`, `fall` before which it begins to sink. */
const between = (t: number, a: number, rise: number, b: number, fall: number) =>
  clamp01((t - a) / rise) * clamp01((b - t) / fall);

/** Share of the reload at which the magazine is in. */
function seatedAt(base: string, duration: number): number {
  if (base === 'uzi') return UZI.in + 0.2;
  return base === 'mp5' ? MP5.in + 0.2 / duration : 0.65;
}

/** And at which the handle is home. The MP5's two clicks lie at fixed seconds of the recording. */
const releasedAt = (base: string, duration: number) =>
  base === 'uzi' ? UZI.rack + 0.24 : MP5.rack + 0.3 / duration;

/** m towards the shooter. */
function handleBack(base: string, t: number, duration: number): number {
  if (t < 0) return 0;
  const home = releasedAt(base, duration);
  if (base === 'uzi') return 0.045 * between(t, UZI.rack + 0.02, 0.07, home, 0.025);
  if (base !== 'mp5') return 0;
  return 0.06 * between(t, MP5.rack + 0.03 / duration, 0.1 / duration, home, 0.02 / duration);
}

/** 0 in the gun .. 1 dropped. */
function magazineOut(base: string, t: number, duration: number): number {
  if (t < 0) return 0;
  const seated = seatedAt(base, duration);
  if (base === 'uzi') return between(t, UZI.out + 0.07, 1 / 8, seated, 1 / 5);
  if (base === 'mp5') return between(t, 0.05, 1 / 8, seated, 1 / 7);
  return between(t, 0.2, 1 / 8, seated, 1 / 8);
}

function placeMagazine(mag: MovingBlock, out: number, well: number): void {
  const { home } = mag.userData;
  const free = clamp01((out * DROP - well) / (DROP - well));
  mag.position.set(home?.x ?? 0, (home?.y ?? -0.02) - DROP * out, (home?.z ?? -0.1) - 0.03 * free);
  mag.rotation.x = -0.5 * free;
}
