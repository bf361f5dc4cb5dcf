// wand-pose.ts: the wand points at what it holds, and scrubs with the mop.

import { approach } from '../../core/maths';
import type { Player } from '../../player/player';
import type { ToolModels } from './tool-models';

export function poseWand(tools: ToolModels, dt: number, on: boolean, player: Player): void {
  const { wand, dragMode: mode, band = 'red', loadout = 'fists', sway } = tools;
  wand.bandCol = band;
  wand.charmKind = loadout;
  // Eases towards 1 while something is held and back to 0 after; position, angles and scrubbing
  // all follow from it.
  tools.point += ((tools.dragHold ? 1 : 0) - tools.point) * approach(8, dt);
  const p = tools.point;
  let s = 0;
  if (mode === 'mop') {
    // Wrapping at a full turn doesn't show, as the sine repeats there. `p` scales both pace and
    // width, so the scrubbing dies away when the hold ends.
    tools.scrub = (tools.scrub + 9 * p * dt) % (2 * Math.PI);
    s = Math.sin(tools.scrub) * p;
  }
  const x = 0.2 - 0.05 * p + sway.x + 0.025 * s;
  const y = -0.2 + 0.04 * p + sway.y;
  wand.update(dt, on, mode, player, x, y, -0.36 - 0.03 * p, 0.22 - 0.08 * p, 0.14 + 0.1 * p + 0.14 * s, 0);
}
