// airliner.ts: what the flight costs those who sit in it: in calm cruise, and with a door gone. The whole game runs.

import { openGame } from './open-game';
import type { Row } from './rows';
import { bestRound } from './timing';

const FRAME = 1 / 60; // s
const FRAMES = 5; // of a round: a busy machine leaves some of these alone
const ROUNDS = 60;

export async function benchAirliner(): Promise<Row[]> {
  const loop = await openGame('?test=bench&npc=0&map=airbus&pax=24');
  const { __game: game } = window;
  const plane = game?.plane;
  if (!game || !plane) throw new Error('The airliner did not open.');
  game.resetScene();
  game.player.placeAt({ x: 0, y: 0, z: 0 });
  game.spawnCourse();
  const play = (frames: number) => {
    for (let n = 0; n < frames; n++) loop.advance(FRAME);
  };
  play(180);

  const { step } = plane;
  const people = game.creatures.length;
  let [felt, unfelt] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let n = 0; n < ROUNDS; n++) {
    plane.step = (h) => {
      plane._simAcc += h;
    };
    unfelt = Math.min(unfelt, bestRound(1, () => play(FRAMES)) / FRAMES);
    plane.step = step;
    felt = Math.min(felt, bestRound(1, () => play(FRAMES)) / FRAMES);
  }
  plane._blowPanel(plane.doorPanels[0].o, 8);
  play(30);
  const open = bestRound(ROUNDS / 2, () => play(FRAMES)) / FRAMES;
  return [
    { what: `${people} people in calm cruise`, value: felt, unit: 'ms per frame' },
    { what: 'the same without what they feel', value: unfelt, unit: 'ms per frame' },
    { what: 'with / without', value: felt / unfelt, unit: '(goal: at most 1.1)' },
    { what: 'a door gone', value: open, unit: 'ms per frame' },
  ];
}
