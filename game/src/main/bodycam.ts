// bodycam.ts: the picture as a camera on the player's chest would record it: the held gun points elsewhere than
// the view, and date and time stand in the corner.

import { Quaternion } from 'three';
import { S } from '../core/settings';
import { OWN_PICTURE, viewOf } from '../core/whose-view';
import type { Game } from '../game';
import { overlay } from '../ui/elements';
import { C, injectTheme } from '../ui/theme';
import type { FrameState } from './frame-state';

const STAMP = 'QUV-2746'; // the recorder's number

const aim = new Quaternion();

/** Turns the first-person scene by what lies between the aim and the view. */
export function composeBodycam(game: Game, f: FrameState): void {
  const { vm, longGuns, mods, player, camera } = game;
  const seenElsewhere = f.driving || f.menuOn || viewOf(game, OWN_PICTURE);
  const on = S.player.bodycam && !seenElsewhere;
  if (on !== game.bodycamOn) switchOver(game, f, on);
  if (on) {
    const lowered = 1 - player.adsBlend;
    vm.camera.quaternion.copy(player.aimQuat(aim).invert().multiply(camera.quaternion));
    vm.camera.position.set(0.075, 0.035, 0.04).multiplyScalar(lowered);
  } else {
    vm.camera.quaternion.identity();
    vm.camera.position.set(0, 0, 0);
  }
  longGuns.aimReticles();
  mods.aimReticle();
}

/** Once per second of the clock on the wall. */
export function stampBodycam(game: Game, f: FrameState): void {
  if (!game.bodycamOn) return;
  const now = new Date();
  if (now.getSeconds() === f.bodycamSecond) return;
  f.bodycamSecond = now.getSeconds();
  stampElement().textContent = `${timeText(now)}\nBODY CAM 01  ${STAMP}`;
}

function switchOver(game: Game, f: FrameState, on: boolean): void {
  game.bodycamOn = on;
  f.bodycamSecond = -1;
  if (on) game.bodycamPost.reset(game.camera);
  stampElement().style.display = on ? 'block' : 'none';
}

function timeText(at: Date): string {
  const two = (n: number) => String(n).padStart(2, '0');
  const day = [at.getFullYear(), two(at.getMonth() + 1), two(at.getDate())].join('-');
  return `${day} T${[at.getHours(), at.getMinutes(), at.getSeconds()].map(two).join(':')}`;
}

let stamp: HTMLElement | null = null;

function stampElement(): HTMLElement {
  if (stamp) return stamp;
  injectTheme();
  stamp = overlay(
    'qv-grows',
    `right:24px;top:20px;z-index:11;white-space:pre;text-align:right;font:13px/1.4 ${C.font};` +
      `color:${C.white};text-shadow:0 1px 2px #000`,
  );
  return stamp;
}
