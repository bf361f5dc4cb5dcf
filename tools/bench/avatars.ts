// avatars.ts: what a frame of people who wear an avatar costs beside one of as many ordinary ones.

import { testAvatar } from '../avatars/test-avatar';
import { openBlankPage } from '../setup/blank-page';
import type { Row } from './rows';

const CROWD = 3; // as many as maps put up at most
const FRAMES = 1200;
const WARM_UP = 300; // frames
const FRAME = 1 / 60; // s
const BLOCK = 100; // frames between two looks at the heap: the answer itself is garbage, too

export async function benchAvatars(): Promise<Row[]> {
  openBlankPage('?test=bench');
  const { attachVRM } = await import('../../game/src/body/avatar/attach');
  const { parseVRM } = await import('../../game/src/body/avatar/parse');
  const { addMind, live, mindHub, standPlayer } = await import('../../game/src/body/mind/trial');
  const games = [mindHub(), mindHub()];
  const [people] = games.map((game) => {
    standPlayer(game, 0, 9, { x: 0, z: 0 });
    return Array.from({ length: CROWD }, (_, n) => addMind(game, { x: 2 * n, z: 0 }).h);
  });
  const file = new Uint8Array(await testAvatar('1'));
  const skins = await Promise.all(people.map(async (h) => attachVRM(h, await parseVRM(file, 'bench'))));

  const ms = [0, 0];
  for (let n = 0; n < WARM_UP + FRAMES; n++) {
    for (const [i, game] of games.entries()) {
      const start = performance.now();
      live(game, FRAME);
      game.world.scene.updateMatrixWorld(); // as the renderer does
      if (n >= WARM_UP) ms[i] += performance.now() - start;
    }
  }
  const [worn, plain] = ms.map((sum) => sum / FRAMES);

  let grown = 0;
  for (let n = 0; n < FRAMES; n += BLOCK) {
    const before = process.memoryUsage().heapUsed;
    for (let frame = 0; frame < BLOCK; frame++) for (const skin of skins) skin?.sync(FRAME);
    grown += Math.max(0, process.memoryUsage().heapUsed - before);
  }
  return [
    { what: `${CROWD} people in avatars`, value: worn, unit: 'ms per frame' },
    { what: `${CROWD} ordinary people`, value: plain, unit: 'ms per frame' },
    { what: 'an avatar more', value: (1000 * (worn - plain)) / CROWD, unit: 'us per frame' },
    { what: 'its garbage', value: grown / FRAMES / CROWD, unit: 'bytes per frame' },
  ];
}
