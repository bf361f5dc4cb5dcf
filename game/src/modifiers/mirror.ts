// mirror.ts: left is right. Only the drawn picture is flipped: texts on the page stay readable.

import type { Game } from '../game';

/** Title screen and x-ray inspector are shown as they are: what they draw lies beside their words. */
export function flipView({ renderer, input, mainMenu, xrayPanel }: Game, on: boolean): void {
  const flipped = on && !mainMenu.active && !xrayPanel.inspected;
  const { style } = renderer.domElement;
  const transform = flipped ? 'scaleX(-1)' : '';
  if (style.transform !== transform) style.transform = transform;
  input.mirror = flipped;
}
