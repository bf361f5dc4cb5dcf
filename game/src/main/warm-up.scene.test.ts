// The game as players open it, without a browser: it draws frame after frame while it is made ready.

import { expect, test, vi } from 'vitest';
import { openBlankPage } from '../../../tools/setup/blank-page';

openBlankPage('?npc=0&play=1');
const told = vi.spyOn(console, 'warn').mockReturnValue();
const faults = vi.spyOn(console, 'error').mockReturnValue();
await import('../main');
const game = window.__game!;

test('everybody may leave while things are made ready for their wounds', async () => {
  const isDone = () => performance.getEntriesByName('warm-up: done').length > 0;
  // In every frame somebody else stands there, now and then nobody: they leave at every point of each step
  for (let n = 1; !isDone(); n++) {
    game.clearHumans();
    if (n % 10 > 0) game.spawn(0, 0);
    await new Promise(requestAnimationFrame);
  }
  game.clearHumans();
  await new Promise(requestAnimationFrame);
  expect(told.mock.calls.filter(([what]) => String(what).includes('warm-up'))).toEqual([]);
  expect(faults).not.toHaveBeenCalled();
  const { blood, shards, lastTouched } = game; // somebody and a window suffered for it, far away
  expect([blood.pools.length, shards.n, lastTouched]).toEqual([0, 0, null]);
  vi.stubGlobal('requestAnimationFrame', () => 0); // the last frame
});
