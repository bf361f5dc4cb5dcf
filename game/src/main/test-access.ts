// test-access.ts: the names under which programs find the running game. Set last of all: who waits for
// `__game` finds everything ready.

import { finishAnatomy } from '../body/anatomy/warm-up';
import { B } from '../body/skeleton/bones';
import { setQualityPreset } from '../core/prefs';
import { S } from '../core/settings';
import type { Game } from '../game';
import type { FrameLoop } from './frame';
import { flags } from './page';
import { applyPreferences } from './systems';

declare global {
  interface Window {
    __game?: Game & { B: typeof B; setQuality(preset: string): void };
    __render?: Pick<Game, 'renderer' | 'camera'> & { scene: Game['world']['scene'] };
    __S?: typeof S;
  }
}

export async function openToTests(game: Game, loop: FrameLoop): Promise<void> {
  if (flags.test) {
    await finishAnatomy();
    await loadAutomation(game, loop);
  }
  const { renderer, camera, world } = game;
  window.__render = { renderer, camera, scene: world.scene };
  window.__S = S;
  window.__game = Object.assign(game, {
    B,
    setQuality(preset: string) {
      setQualityPreset(preset);
      applyPreferences(game);
    },
  });
}

/** Always the same file: the address only says that a program plays, never which. */
async function loadAutomation(game: Game, loop: FrameLoop): Promise<void> {
  try {
    const { automate } = await import('./automation');
    automate(game, loop);
  } catch (error) {
    console.error(error);
  }
}
