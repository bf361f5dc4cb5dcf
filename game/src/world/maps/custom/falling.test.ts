/*
 * Builds a small model in memory, opens the game on it as a custom map and checks which bodies
 * fall. The model and the game are made once, while the module loads, and both rounds of the test
 * work on that one game, so each has to begin with a reset.
 */
import { BoxGeometry } from 'three';
import { expect, test } from 'vitest';
import { type ModelNode, writeModel } from '../../../../../tools/assets/model-file';
import { openGame } from '../../../main/scene';

const block = (...size: [x: number, y: number, z: number]) => new BoxGeometry(...size);
const crate = block(1, 1, 1);

/** By name, at which height each comes to rest, m. */
const RESTS = {
  MOVE_high: { at: [0, 4, -5], y: 0.5 },
  MOVE_over_table: { at: [4, 3, -5], y: 1.5 },
  MOVE_on_floor: { at: [-4, 0.5, -5], y: 0.5 },
  MOVE_on_it: { at: [-4, 1.5, -5], y: 1.5 },
  MOVE_sunk_into_table: { at: [4, 1.3, -9], y: 1.3 }, // as its author wants it
} as const;

/**
 * The plank comes before the crates because the expected lists below go by this order. Its middle
 * at x = -8 hangs between the trestles, which end at -8.75 and begin at -7.25, so only what lies
 * beside its middle carries it.
 */
const nodes: ModelNode[] = [
  { name: 'ground', shape: block(40, 0.4, 40), at: [0, -0.2, 0] },
  { name: 'table', shape: block(3, 1, 7), at: [4, 0.5, -7] },
  ...[-9, -7].map((x): ModelNode => ({ name: 'trestle', shape: block(0.5, 1, 1), at: [x, 0.5, -5] })),
  { name: 'MOVE_plank', shape: block(3, 0.2, 1), at: [-8, 1.1, -5] },
  ...Object.entries(RESTS).map(([name, { at }]) => ({ name, at, shape: crate })),
];
const file = `data:model/gltf-binary;base64,${Buffer.from(await writeModel(nodes, 1)).toString('base64')}`;
const { game, play, until } = await openGame(`?test=scenes&npc=0&map=custom&src=${encodeURIComponent(file)}`);
const crates = game.containers!.list;
const heights = () => crates.map(({ pos }) => pos.y);
const asDrawn = heights();

test('what hangs in the air falls by itself, sleeps where it lands, and falls again when all is put back', () => {
  const atRest = [1.1, ...Object.values(RESTS).map(({ y }) => y)].map((y) => expect.closeTo(y, 1));
  for (let round = 0; round < 2; round++) {
    game.containers!.reset();
    expect(heights()).toEqual(asDrawn);
    play('wait 0.1');
    // Only MOVE_high and MOVE_over_table have been woken.
    expect(crates.map(({ asleep }) => asleep)).toEqual([true, false, false, true, true, true]);
    expect(until(() => crates.every(({ asleep }) => asleep))).toBe(true);
    expect(heights()).toEqual(atRest);
    play('wait 1');
    expect(crates.every(({ asleep }) => asleep)).toBe(true);
  }
});
