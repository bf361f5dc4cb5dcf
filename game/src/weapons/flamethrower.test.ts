/*
 * Tries the flame weapon frame by frame with faked input and checks what it passes on: drops,
 * flames, oil and noise. A helper builds a fresh range, weapon and input for every test, and its
 * hold function runs as many updates as the given time and frame rate need. Spies go in before the
 * trigger is held, so they catch the calls from the first frame on.
 */
import type { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addPerson } from '../body/human/test-hub';
import type { TrialBox } from '../body/ragdoll/trial';
import type { Car } from '../cars/car';
import { TrialInput } from '../core/trial';
import { Flamer } from './flamethrower';
import type { ToolModels } from './hand-models/tool-models';
import { rangeHub, shooter } from './trial';

function sprayer(boxes: readonly TrialBox[] = []) {
  const game = rangeHub(boxes);
  // A nozzle that reports false makes the weapon place it from the eye instead, 0.75 m ahead, so
  // no hand model is needed.
  game.viewTool = { flamerNozzle: () => false } as unknown as ToolModels;
  shooter(game, -6);
  const flamer = new Flamer(game);
  const hands = new TrialInput();
  const hold = (seconds: number, fps = 60, held: string | number = 0) => {
    for (let n = 0; n < Math.round(seconds * fps); n++) {
      flamer.update(1 / fps, hands.hold(held), game.camera, true);
    }
  };
  return { game, flamer, hold };
}

// At 9 % a second 100 % lasts 11.1 s, and 45 drops a second make 500 of it. The tolerance is 0.05,
// so 475 to 525 pass.
test.each([20, 60])('a canister lasts 11 s and 500 drops, at %i frames a second', (fps) => {
  const { game, flamer, hold } = sprayer();
  const drops = vi.spyOn(game.fire, 'fuelDrop').mockImplementation(() => {});
  hold(12, fps);
  expect([flamer.label, flamer.firing]).toEqual(['0%', false]);
  expect(drops.mock.calls.length / 500).toBeCloseTo(1, 1);
  hold(1, fps, 'KeyR');
  expect(flamer.label).toBe('...');
  // Together 2.2 s, past the 2 s swap. Another key is held because the trigger would burn fuel
  // again at once.
  hold(1.2, fps, 'KeyX');
  expect(flamer.label).toBe('100%');
});

test('people are told of it four times a second, not in each frame', () => {
  const { game, hold } = sprayer();
  const heard = vi.spyOn(game, 'onGunshot');
  hold(2);
  // One call per 0.25 s gives about 8 in 2 s; one per frame would give 120.
  expect(heard.mock.calls.length).toBeLessThan(10);
});

test('the jet goes along with the car from which it is sprayed', () => {
  const { game, hold } = sprayer();
  game.player.vehicle = { vel: (out: Vector3) => out.set(12, 0, 0) } as unknown as Car;
  const drops = vi.spyOn(game.fire, 'fuelDrop');
  const flames = vi.spyOn(game.fire.flames, 'spawn');
  hold(0.2);
  for (const jet of [drops, flames]) {
    expect(jet).toHaveBeenCalled();
    for (const [, , , vx, , vz] of jet.mock.calls) {
      // A precision of -0.5 allows about 1.6 m/s either way, room for the sideways scatter of the
      // drops.
      expect(vx).toBeCloseTo(12, -0.5);
      expect(vz).toBeGreaterThan(5);
    }
  }
});

test('under water nothing burns: the fuel rises as oil', () => {
  const { game, hold } = sprayer();
  game.world.waterDepth = () => 1;
  const { fire, oil } = game;
  const burning = [vi.spyOn(fire, 'fuelDrop'), vi.spyOn(fire.flames, 'spawn')];
  const rises = vi.spyOn(oil, 'emit');
  hold(0.2);
  for (const seen of burning) expect(seen).not.toHaveBeenCalled();
  expect(rises).toHaveBeenCalled();
});

test('with somebody right before the nozzle, the fuel begins before them', () => {
  const { game, hold } = sprayer();
  // The nozzle's usual 0.75 m reach would end beyond somebody 0.5 m away.
  addPerson(game, { z: -5.5 });
  const drops = vi.spyOn(game.fire, 'fuelDrop').mockImplementation(() => {});
  hold(0.2);
  for (const [, , z] of drops.mock.calls) expect(z).toBeLessThan(-5.5);
});
