// avatar-files.ts: the player's avatars: their library, and how files get there.

import { VrmLib } from '../body/avatar/library';
import { COARSE } from '../core/device';
import { pickFiles } from '../core/file-picker';
import type { Game } from '../game';
import { crossPoint } from './transitions';

const ENDINGS = '.vrm,.glb';

export function addAvatars(game: Game): void {
  const lib = new VrmLib(game, { renderer: game.renderer, crossPoint: () => crossPoint(game) });
  game.vrmLib = lib;
  game.pickVRM = (onDone) => {
    // Phones know no such files and would offer none
    pickFiles({ accept: COARSE ? '' : ENDINGS }, async ([file]) => {
      if (file) {
        const entry = await lib.importFile(file);
        onDone?.(entry);
        return;
      }
      lib.err = 'empty';
      lib._emit();
    });
  };
  takeDrops(lib);
}

/** A browser opens a file that nobody takes, in place of the game. */
function takeDrops(lib: VrmLib): void {
  window.addEventListener('dragover', (event) => {
    if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
  });
  window.addEventListener('drop', (event) => {
    const [file] = event.dataTransfer?.files ?? [];
    if (!file) return;
    event.preventDefault();
    if (/\.(vrm|glb)$/i.test(file.name)) void lib.importFile(file);
  });
}
