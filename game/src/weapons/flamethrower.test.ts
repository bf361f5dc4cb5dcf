import { expect, test, vi } from 'vitest';
import { addPerson } from '../body/human/test-hub';
import type { TrialBox } from '../body/ragdoll/trial';
import type { Input } from '../core/input';
import { Flamer } from './flamethrower';
import type { ToolModels } from './hand-models/tool-models';
import { rangeHub, shooter } from './trial';

function sprayer(boxes: readonly TrialBox[] = []) {
  const game = rangeHub(boxes);
  game.viewTool = { flamerNozzle: () => false } as unknown as ToolModels;
  shooter(game, -6);
  const flamer = new Flamer(game);
  const hold = (seconds: number, fps = 60, key = '') => {
    for (let n = 0; n < Math.round(seconds * fps); n++) {
      const input = {
        mouseDown: () => key === '',
        justPressed: (code: string) => n === 0 && code === key,
      } as unknown as Input;
      flamer.update(1 / fps, input, game.camera, true);
    }
  };
  return { game, flamer, hold };
}

test.each([20, 60])('a canister lasts 11 s and 500 drops, at %i frames a second', (fps) => {
  const { game, flamer, hold } = sprayer();
  const drops = vi.spyOn(game.fire, 'fuelDrop').mockImplementation(() => {});
  hold(12, fps);
  expect([flamer.label, flamer.firing]).toEqual(['0%', false]);
  expect(drops.mock.calls.length / 500).toBeCloseTo(1, 1);
  hold(1, fps, 'KeyR');
  expect(flamer.label).toBe('...');
  hold(1.2, fps, 'x');
  expect(flamer.label).toBe('100%');
});

test('people are told of it four times a second, not in each frame', () => {
  const { game, hold } = sprayer();
  const heard = vi.spyOn(game, 'onGunshot');
  hold(2);
  expect(heard.mock.calls.length).toBeLessThan(10);
});

test('with somebody right before the nozzle, the fuel begins before them', () => {
  const { game, hold } = sprayer();
  addPerson(game, { z: -5.5 });
  const drops = vi.spyOn(game.fire, 'fuelDrop').mockImplementation(() => {});
  hold(0.2);
  for (const [, , z] of drops.mock.calls) expect(z).toBeLessThan(-5.5);
});
