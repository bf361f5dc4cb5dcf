/*
 * Checks that a library still loading keeps an update and a removal made meanwhile: the store's
 * mocked methods work on a map, and its reading answers late.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { labHub } from '../human/test-hub';
import { VrmLib } from './library';
import { entryOf, shelf } from './store';

test('what the player changes while the database answers is kept', async () => {
  const there = new Map(['elf', 'orc', 'imp'].map((id, t) => [id, entryOf({ id, t, size: 1 })]));
  vi.spyOn(shelf, 'all').mockImplementation(async () => {
    // Listed before the wait, so the first answer still holds the orc that is removed meanwhile.
    const answer = [...there.values()].map(entryOf);
    await new Promise((done) => setTimeout(done));
    return answer;
  });
  vi.spyOn(shelf, 'patch').mockImplementation(async (id, patch) => {
    const record = there.get(id);
    if (record) Object.assign(record, patch);
  });
  vi.spyOn(shelf, 'remove').mockImplementation(async (id) => {
    there.delete(id);
  });
  const game = labHub();
  const lib = new VrmLib(game, { renderer: game.renderer, crossPoint: () => new Vector3() });
  lib.list = [...there.values()].map(({ id, t }) => entryOf({ id, t })); // what the short list knows
  lib.update('elf', { sex: 'f' });
  lib.remove('orc');
  // The update and the removal have told their listeners already, so this waits for the end of
  // loading.
  await new Promise<void>((done) => lib.onChange(done));
  // Newest first: imp has t 2, elf 0.
  expect(lib.list.map(({ id, sex, size }) => [id, sex, size])).toEqual([
    ['imp', 'm', 1],
    ['elf', 'f', 1],
  ]);
});
