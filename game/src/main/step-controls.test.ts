/*
 * Plays playKeys and pictureKeys frame by frame on a real Input, with only the game members they
 * read filled in by hand. Each frame sets keys, runs the step and then calls endFrame, so that a
 * press counts once. One test guards the weapon wheel against being cut off, the other the double
 * tap on zoom.
 */
import { expect, test, vi } from 'vitest';
import { Input } from '../core/input';
import { Game } from '../game';
import { WeaponWheel } from '../ui/wheel/weapon-wheel';
import { FrameState } from './frame-state';
import { pictureKeys, playKeys } from './step-controls';

function held(): { game: Game; f: FrameState; frame(): boolean } {
  const game = new Game();
  const input = new Input({} as HTMLCanvasElement);
  Object.assign(game, {
    input,
    player: { ads: false, vehicle: null, crane: null },
    freecam: { on: false },
    sniper: { busy: false },
  });
  game.quickFreeCam = () => {
    game.freecam.on = !game.freecam.on;
  };
  game.wheel = new WeaponWheel(game);
  const f = Object.assign(new FrameState(), { dt: 1 / 60, running: true });
  const frame = () => {
    playKeys(game, f);
    input.endFrame();
    return f.wheelOpen;
  };
  // KeyQ is already down when the test gets its first frame, so the wheel opens there.
  input.vkey('KeyQ', true);
  return { game, f, frame };
}

test('another camera and a pause put the weapon wheel away, and nothing is taken', () => {
  const { game, f, frame } = held();
  expect(frame()).toBe(true);
  game.input.mouse.dx = 60; // points at something else
  expect(frame()).toBe(true);
  const { tool } = game;
  game.input.vkey('Quote', true);
  expect(frame()).toBe(false);
  expect(game.wheel.open).toBe(false); // or the world would go on in slow motion
  game.input.vkey('KeyQ', false);
  game.input.vkey('Quote', false);
  game.input.vkey('Quote', true); // and back
  // Q was let go under the other camera; a wheel merely hidden would now take the tool pointed at.
  frame();
  expect([game.freecam.on, game.wheel.open, game.tool]).toEqual([false, false, tool]);

  game.input.vkey('KeyQ', true);
  expect(frame()).toBe(true);
  game.input.mouse.dx = 60;
  expect(frame()).toBe(true);
  f.running = false;
  expect(frame()).toBe(false);
  game.input.vkey('KeyQ', false);
  f.running = true;
  frame();
  expect([game.wheel.open, game.tool]).toEqual([false, tool]);
});

test('two taps on a zoom key set the picture back to its full width', () => {
  const game = Object.assign(new Game(), { player: { zoom: 4, _zoomTap: 0 } });
  const input = new Input({} as HTMLCanvasElement);
  game.input = input;
  const f = Object.assign(new FrameState(), { dt: 1 / 60, running: true });
  const now = vi.spyOn(performance, 'now');
  // The taps begin at frames 0 and 9, 150 ms apart and so within the 300 ms allowed. The first
  // zooms from 4 to about 4.5; the second sets 1, and its remaining frames must not zoom in again.
  for (let frame = 0; frame < 18; frame++) {
    now.mockReturnValue(1000 + (1000 / 60) * frame);
    input.vkey('Equal', frame % 9 < 5); // 80 ms down, 70 ms up
    pictureKeys(game, f);
    input.endFrame();
  }
  now.mockRestore();
  expect(game.player.zoom).toBe(1);
});
