// trailer.ts: the debug menu's tab for the camera that films.

import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { button, header, info, range, toggle } from './entries';

/**
 * Two objects are at work: `cam` is the camera itself, with its switch, zoom target and lock,
 * while the sliders write to S.trailer. The parameter is renamed so that `trailer` is free for the
 * settings.
 */
export function trailer({ trailer: cam }: Game): DebugItem[] {
  // No rows means no tab: debugTabs leaves out a tab whose list is empty.
  if (!cam) return [];
  const { trailer } = S;
  return [
    toggle(tr('Trailer camera (K)', '預告片鏡頭（K）'), cam, 'active'),
    info(() =>
      tr(
        'WASD fly along view, Space / C up / down, Shift fast, Alt slow, [ ] base speed\n' +
          'Wheel or + / - zoom (eased in log space), J lock on / off the creature at screen center\n' +
          'P freezes time; the camera keeps flying. Your body stays where it was.',
        'WASD 沿視線飛、Space / C 上下、Shift 快、Alt 慢、[ ] 調基本速度\n' +
          '滾輪或 + / - 縮放（對數空間平滑）、J 鎖定 / 解除畫面中央的人\n' +
          'P 凍結時間時鏡頭照樣能飛；你本人留在原地。',
      ),
    ),
    header(tr('Movement', '飛行')),
    range(tr('Flight speed (m/s)', '飛行速度（m/s）'), trailer, 'speed', [0.1, 60, 0.1]),
    range(tr('Acceleration inertia', '加減速慣性'), trailer, 'inertia', [0, 1, 0.01]),
    header(tr('Camera', '運鏡')),
    range(tr('Stabilizer (smooth look)', '防抖（運鏡平滑）'), trailer, 'stabilize', [0, 1, 0.01]),
    range(tr('Bank into turns', '轉彎傾斜'), trailer, 'bank', [0, 1.5, 0.01]),
    range(tr('Look sensitivity', '轉向靈敏度'), trailer, 'lookSens', [0.1, 2, 0.05]),
    range(tr('Lens field of view', '鏡頭視野'), trailer, 'fov', [15, 100, 1]),
    range(tr('Zoom smoothing', '縮放平滑'), trailer, 'zoomSmooth', [0, 1, 0.01]),
    toggle(tr('Hide UI while filming', '拍攝時隱藏介面'), trailer, 'hideUI'),
    button(
      tr('Reset zoom', '縮放歸零'),
      () => {
        // A factor of 1 neither enlarges nor reduces. Only the target is written; lock and flight
        // stay as they are.
        cam.tZoom = 1;
      },
      tr('Reset', '歸零'),
    ),
    button(
      tr('Lock on NPC at center', '鎖定畫面中央的人'),
      () => {
        // A press with a lock only releases it and picks nobody, so going from one creature to
        // another takes two presses. If nobody is picked, there is still no lock.
        cam.lock = cam.lock ? null : cam._pick();
      },
      tr('Lock / unlock', '鎖定 / 解除'),
    ),
    header(tr('State', '狀態')),
    info(() => cam.status()),
  ];
}
