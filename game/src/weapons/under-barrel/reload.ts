// reload.ts: the launcher is opened, the old case or round falls out, a new one goes in.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { S } from '../../core/settings';
import { seenThrough } from '../seen-through';
import { type GlType, RELOAD, RL } from './types';
import type { UnderBarrel } from './under-barrel';

type Cue = 'latch' | 'open' | 'load' | 'close' | 'drop' | 'push';

/** Sounds begin early by the moment of their loudest knock, s, so that it falls on the motion. */
const early = (share: number, s: number) => share - s / RELOAD;

const CUES: readonly (readonly [t: number, cue: Cue])[] = [
  [early(RL.latch[1], 0.1), 'latch'],
  [early(RL.open[0], 0.04), 'open'],
  [RL.drop, 'drop'],
  [early(RL.push[1], 0.32), 'load'],
  [RL.push[0], 'push'],
  [early(RL.close[1], 0.1), 'close'],
];

/** `here`: the rifle that is reloaded is in the hand; elsewhere nothing sounds and nothing falls. */
export function reloadTick(ugl: UnderBarrel, dt: number, camera: PerspectiveCamera, here: boolean): void {
  ugl.reloadT += dt / RELOAD;
  const breech = ugl.breech(ugl._rlKind);
  for (; ugl._ev < CUES.length && ugl.reloadT >= CUES[ugl._ev][0]; ugl._ev++) {
    const [, cue] = CUES[ugl._ev];
    if (cue === 'drop') dropOld(ugl, camera, here);
    else if (cue === 'push') breech.type = ugl.ammo;
    else if (here) ugl.game.audio.glBreech(cue);
  }
  if (ugl.reloadT >= RL.loaded && !breech.loaded) {
    breech.loaded = true;
    breech.spent = false;
  }
  if (ugl.reloadT >= 1) finishReload(ugl);
}

export function finishReload(ugl: UnderBarrel): void {
  Object.assign(ugl.breech(ugl._rlKind), { loaded: true, spent: false, type: ugl.ammo });
  ugl._swap = null;
  ugl.reloadT = -1;
}

function dropOld(ugl: UnderBarrel, camera: PerspectiveCamera, here: boolean): void {
  const breech = ugl.breech(ugl._rlKind);
  if (ugl._swap) {
    if (here) dropRound(ugl, camera, ugl._swap);
    ugl._swap = null;
    breech.loaded = false;
  } else if (breech.spent) {
    breech.spent = false;
    if (here) dropCase(ugl, camera);
  }
}

// ---- what falls

const from = new Vector3();
const aim = new Quaternion();
const v = new Vector3();
const right = new Vector3();
const up = new Vector3();
const ahead = new Vector3();

/** Before the breech, where the world shows it. False without a model. */
function atBreech({ game, _rlKind }: UnderBarrel, camera: PerspectiveCamera): boolean {
  const { longGuns, player } = game;
  const model = longGuns.models.get(_rlKind);
  const parts = model?.userData.ugl;
  if (!model || !parts) return false;
  from.set(0, parts.cy - 0.01, parts.breech - 0.05).applyMatrix4(model.matrixWorld);
  seenThrough(longGuns.vm.camera, camera, 0.5, from);
  player.aimQuat(aim);
  return true;
}

/** An unfired one: it may still go off where it lies. */
function dropRound(ugl: UnderBarrel, camera: PerspectiveCamera, glType: GlType): void {
  if (!atBreech(ugl, camera)) return;
  v.set(-0.3, -0.6, 0.4).applyQuaternion(aim);
  const options = { inert: true, glType };
  const g = ugl.game.grenades.spawn(from, v, Number.POSITIVE_INFINITY, 'gl40', options);
  g.mesh.quaternion.copy(aim);
}

function dropCase(ugl: UnderBarrel, camera: PerspectiveCamera): void {
  if (!S.fx.shells || !atBreech(ugl, camera)) return;
  right.set(0, 0, 0.5).applyQuaternion(aim); // back, to the player's feet
  up.set(-0.15, -0.35, 0).applyQuaternion(aim);
  ahead.set(0, 0, -1).applyQuaternion(aim);
  ugl.game.effects.shell(from, right, up, ahead, '40mm');
}
