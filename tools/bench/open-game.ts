// open-game.ts: the whole game outside a browser, for groups that measure all of it at once.

import type { FrameLoop } from '../../game/src/main/frame';
import { openBlankPage } from '../setup/blank-page';

/** Its frames come when they are asked for. `search` as in the page's address: "?map=lab". */
export async function openGame(search: string): Promise<FrameLoop> {
  openBlankPage(search);
  const { FrameLoop } = await import('../../game/src/main/frame');
  const loops: FrameLoop[] = [];
  FrameLoop.prototype.start = function (this: FrameLoop) {
    loops.push(this);
  };
  await import('../../game/src/main');
  return loops[0];
}
