// trial-library.ts: a library for tests, whose avatars nobody gets to wear.

import { Vector3 } from 'three';
import { vi } from 'vitest';
import type { Game } from '../../game';
import { VrmLib } from './library';
import { entryOf } from './store';

export function trialLibrary(game: Game, ...ids: string[]) {
  const lib = new VrmLib(game, { renderer: game.renderer, crossPoint: () => new Vector3() });
  lib.list = ids.map((id) => entryOf({ id, name: `${id}.vrm` }));
  return { lib, apply: vi.spyOn(lib, 'apply').mockResolvedValue(null) };
}
