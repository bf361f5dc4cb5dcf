// fx.ts: the debug menu's tab for effects and the picture.

import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { castsShadows } from '../../world/lights';
import { fitWindow } from '../page';
import { button, range, toggle } from './entries';

/**
 * Builds the rows for blood, muzzle effects, shadows, sound and picture size, nearly all tied to
 * fields of S.fx. Shadows, volume and render scale also pass a callback, because the light, the
 * audio and the renderer have to be brought in line after the setting changes.
 */
export function fx(game: Game): DebugItem[] {
  // Inside the function this name means the settings and hides the function itself.
  const { fx } = S;
  const { world, audio, blood, effects } = game;
  const shade = (on: boolean) => {
    // The switch alone does not decide: castsShadows is given the world as well and has the last
    // word.
    world.sun.castShadow = castsShadows(world, on);
  };
  // Blood and the other effects are kept by two separate objects, so both must be emptied.
  const clear = () => {
    blood.clear();
    effects.clear();
  };
  return [
    toggle(tr('Blood', '血液'), fx, 'blood'),
    toggle(tr('Drag smears, hand and foot prints', '拖痕、血手印、血腳印'), fx, 'bloodSmears'),
    range(tr('Blood drying speed', '血跡變乾速度'), fx, 'bloodDrySpeed', [0, 10, 0.1]),
    toggle(tr('Shell casings', '拋殼'), fx, 'shells'),
    toggle(tr('Muzzle flash', '槍口火光'), fx, 'muzzleFlash'),
    range(tr('Bullet trail', '彈道線亮度'), fx, 'tracers', [0, 3, 0.1]),
    toggle(tr('Muzzle light', '槍口照明'), fx, 'muzzleLight'),
    toggle(tr('Shadows', '陰影'), fx, 'shadows', shade),
    range(tr('Volume', '音量'), fx, 'volume', [0, 1, 0.01], () => audio.syncVolume()),
    range(tr('Screen shake', '畫面震動'), fx, 'screenShake', [0, 2, 0.05]),
    range(tr('Render scale', '解析度倍率'), fx, 'pixelRatio', [0.5, 2, 0.05], () => fitWindow(game)),
    button(tr('Clear blood and shells', '清除血跡與彈殼'), clear, tr('Clear', '清除')),
  ];
}
