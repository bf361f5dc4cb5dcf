// mirror.ts: left is right. Only the drawn picture is flipped: texts on the page stay readable.

import type { Game } from '../game';

/** The title screen is shown as it is: its guns stand beside their words. */
export function flipView({ renderer, input, mainMenu }: Game, on: boolean): void {
  const flipped = on && !mainMenu.active;
  const { style } = renderer.domElement;
  const transform = flipped ? 'scaleX(-1)' : '';
  if (style.transform !== transform) style.transform = transform;
  input.mirror = flipped;
}
