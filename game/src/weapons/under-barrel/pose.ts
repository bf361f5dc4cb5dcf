// pose.ts: how the rifle is held while its launcher is in use, and how the launcher's parts move.

import type { Mesh, Vector3 } from 'three';
import { clamp01, smooth } from '../../core/maths';
import { type HeldPose, shift } from '../held-pose';
import type { GunModelData } from '../long-guns/model-data';
import { SLIDE } from './model';
import { RL, type UglParts } from './types';
import type { UnderBarrel } from './under-barrel';

/**
 * Adds the launcher's offsets to the rifle's held pose and sets the launcher's own parts from the
 * same switch, aim and reload values. One reload share, t, is reckoned in pose and handed down
 * through moveParts to placeRound, so the rifle's tilt, the barrel and the round keep the same
 * moment. Progress is kept in the launcher object and not here.
 */
const e = (v: number) => smooth(clamp01(v));
const during = (t: number, [from, to]: readonly [number, number]) => (t - from) / (to - from);

/** `aim`: where the rifle itself is held to aim. */
export function pose(
  ugl: UnderBarrel,
  kind: string,
  { ugl: parts }: GunModelData,
  ads: number,
  aim: Vector3,
  held: HeldPose,
): void {
  if (!parts) return;
  const { w } = ugl;
  // One launcher object serves several rifles, so a rifle that is not the one being reloaded gets
  // -1 and shows its parts at rest.
  const t = ugl.busy && ugl._rlKind === kind ? ugl.reloadT : -1;
  shift(held, w * (1 - ads), -0.03, -0.018, 0.01, 0.07, 0.06, -0.34); // its side turns to the eye
  const { eye, back } = parts;
  shift(held, w * ads, -eye.x - aim.x, -eye.y - aim.y, -back - eye.z - aim.z, 0, 0, 0);
  held.turn.x += 0.04 * ugl.kick;
  if (t >= 0) {
    const b = e(t / 0.1) * e((1 - t) / 0.14);
    shift(held, b, -0.06, 0.03 + 0.003 * Math.sin(6 * Math.PI * t), 0.05, 0.22, 0.35, -0.62); // shows its breech
  }
  moveParts(ugl, kind, parts, t);
}

/** `t`: 0..1 of the reload, -1 outside it. */
function moveParts(ugl: UnderBarrel, kind: string, parts: UglParts, t: number): void {
  const pressed = t < 0 ? 0 : clamp01((t - 0.08) / 0.03) * clamp01((0.28 - t) / 0.04);
  // Opens over 0.14 to 0.26 and closes over 0.75 to 0.83; between them both factors hold it at 1.
  const slide = t < 0 ? 0 : e(during(t, RL.open)) * (1 - e(during(t, RL.close)));
  parts.latch.rotation.z = -0.45 * pressed;
  parts.barrel.position.z = parts.home - SLIDE * slide;
  placeRound(ugl, kind, parts, t, slide);
  const up = e((ugl.w - 0.2) / 0.6);
  parts.rear.rotation.x = (-Math.PI / 2) * (1 - up);
  parts.front.rotation.x = (Math.PI / 2) * (1 - up);
}

function placeRound(ugl: UnderBarrel, kind: string, parts: UglParts, t: number, slide: number): void {
  const { round, proj, cy, breech: zs } = parts;
  const { loaded, spent, type } = ugl.breech(kind);
  round.position.set(0, cy, zs);
  round.rotation.set(0, 0, 0);
  if (t < 0) {
    round.visible = loaded || spent;
    proj.visible = loaded;
    load(parts, type);
    return;
  }
  // What came out is gone from 0.29 on, when the drop cue clears _swap or spent, so nothing is
  // shown until the new round appears at 0.36.
  if (t < RL.up[0]) {
    const old = ugl._swap;
    round.visible = spent || old !== null;
    proj.visible = old !== null;
    if (old) load(parts, old);
    return;
  }
  const down = 1 - e(during(t, RL.up));
  const push = e(during(t, RL.push));
  round.visible = proj.visible = true;
  load(parts, ugl.ammo);
  // The push ends 0.118 before zs; from then on the round follows the barrel's travel, and both
  // come home together.
  const z = push < 1 ? zs - 0.004 - 0.114 * push : zs - SLIDE * slide;
  round.position.set(-0.05 * down, cy - 0.09 * down, z);
  round.rotation.set(-0.5 * down, 0.6 * down, 0);
}

function load({ proj, projGeos }: { proj: Mesh; projGeos: UglParts['projGeos'] }, type: string): void {
  proj.geometry = projGeos[type] ?? projGeos.he;
}
