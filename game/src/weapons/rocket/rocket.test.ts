/*
 * Runs a launcher in a trial game on made-up button input and checks its shot and reload, the
 * rocket's fall, bursts right at the muzzle, and the guided missile's lock and steering. `ready`
 * builds the game and puts a spy in place of `explode`, so a burst leaves only a position to
 * measure. Time passes in fixed steps, through `launcher.update` where buttons matter and
 * `launcher.step` where only the flight does. Hits and misses are settled by fixing `Math.random`
 * for the moment of the shot.
 */
import { Scene, Vector3 } from 'three';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import { TrialInput } from '../../core/trial';
import type { GunMods } from '../attachments/gun-mods';
import { blastHub } from '../blast/trial';
import { shooter } from '../trial';
import { Launcher } from './launcher';

beforeEach(() => {
  // The search for a target reads the page's size from `window`. At 1280 x 720 its frame is 684 px
  // wide, as 0.95 of the height is less than 0.62 of the width.
  vi.stubGlobal('window', { innerWidth: 1280, innerHeight: 720 });
});

function ready(type = 'normal', boxes: readonly TrialBox[] = []) {
  const game = blastHub(boxes);
  game.mods = { rl: type } as GunMods;
  const launcher = new Launcher(game, { scene: new Scene(), camera: game.camera });
  game.launcher = launcher;
  const bursts: Vector3[] = [];
  // The missile hands over its own position vector, so a copy is kept.
  vi.spyOn(game, 'explode').mockImplementation((p) => bursts.push(p.clone()));
  return { game, launcher, bursts };
}

const hands = new TrialInput();

function fly(launcher: Launcher, seconds: number, fps = 60): void {
  for (let n = Math.round(seconds * fps); n > 0 && launcher.missiles.length > 0; n--) launcher.step(1 / fps);
}

test('one shot, then a reload, also in the holster; a loaded tube refuses', () => {
  const { game, launcher } = ready();
  const frame = (input: TrialInput, active = true) => launcher.update(1 / 60, input, game.camera, active);
  expect(launcher.startReload()).toBe(false);
  frame(hands.press(0));
  expect(launcher.missiles).toHaveLength(1);
  frame(hands.press(0));
  expect([launcher.missiles.length, launcher.busy]).toEqual([1, true]);
  // 210 frames with the launcher not in hand: the reload has to run on regardless.
  for (let n = 0; n < 3.5 * 60; n++) frame(hands.hold(), false);
  expect([launcher.loaded, launcher.busy]).toEqual([true, false]);
});

// At 255 m/s the 300 m take 1.18 s, in which a body falls about 6.8 m. The check allows 0.5 m. At
// 10 frames a second, taking the whole fall before each move would add nearly 0.6 m, so this case
// guards the two halves in `flyMissile`.
test.each([10, 60, 144])('the rocket falls 6.8 m on 300 m, at %i frames a second', (fps) => {
  const { game, launcher, bursts } = ready('normal', [[0, 0, 300.5, 60, 200, 1]]);
  game.player.yaw = Math.PI;
  game.player.pitch = 0;
  game.player.syncCamera(0);
  game.camera.position.set(0, 40, 0);
  launcher.update(0, hands.press(0), game.camera, true);
  fly(launcher, 3, fps);
  expect(bursts[0].z).toBeCloseTo(300, 0);
  expect(40 - bursts[0].y).toBeCloseTo(6.8, 0);
});

test('with the muzzle at a wall, or at somebody, it bursts there, before the eye', () => {
  for (const what of ['wall', 'somebody']) {
    const { game, launcher, bursts } = ready('normal', what === 'wall' ? [[0, 1.5, 0.45, 9, 3, 0.2]] : []);
    if (what === 'somebody') addPerson(game, { z: 0.45 });
    shooter(game, 0);
    game.player.yaw = Math.PI;
    game.player.pitch = -0.3;
    game.player.syncCamera(0);
    launcher.update(0, hands.press(0), game.camera, true);
    // No flight step is run: the burst must come from the very call that fires.
    expect(bursts).toHaveLength(1);
    expect(bursts[0].z).toBeLessThan(0.4);
    expect(bursts[0].z).toBeGreaterThan(0);
  }
});

describe('the guided missile', () => {
  function aimed(distance = 60, boxes: readonly TrialBox[] = []) {
    const all = ready('stinger', boxes);
    shooter(all.game, -distance);
    const h = addPerson(all.game);
    const look = (seconds: number) => {
      for (let n = Math.round(60 * seconds); n > 0; n--) {
        all.launcher.update(1 / 60, hands.hold(2), all.game.camera, true);
      }
    };
    return { ...all, h, look };
  }

  test('locks on whom the window shows: green, orange, red; not through a wall', () => {
    const { game, launcher, look, h } = aimed();
    look(1);
    // The first frame that finds the target starts its time at 0, so 60 frames count 59/60 s at
    // most, just short of the next stage.
    expect(launcher.lock.tgt?.c).toBe(h);
    expect(launcher.stage).toBe(0);
    look(1);
    expect(launcher.stage).toBe(1);
    look(1);
    expect(launcher.stage).toBe(2);
    for (const away of [1.5, -1.5]) {
      game.player.yaw += away; // a glance aside is forgiven
      game.player.syncCamera(0);
      // Six frames, 0.1 s, stay below the 0.25 s for which a lost target is kept.
      look(0.1);
      expect(launcher.stage).toBe(2);
    }
    const hidden = aimed(60, [[0, 2, -20, 8, 4, 0.3]]);
    hidden.look(2);
    expect(hidden.launcher.stage).toBe(-1);
  });

  test('strikes what it is meant to, also who runs, and passes what it is to miss', () => {
    for (const hits of [true, false]) {
      const { game, launcher, look, h, bursts } = aimed(80);
      look(3);
      // 0.99 lies above even the last stage's chance of 0.98, so that shot must miss.
      vi.spyOn(Math, 'random').mockReturnValue(hits ? 0 : 0.99);
      launcher.update(0, hands.hold(2).hold(0, 2), game.camera, true);
      vi.restoreAllMocks();
      // Restoring the mocks has also removed the spy from `ready`, so bursts need a new one.
      vi.spyOn(game, 'explode').mockImplementation((p) => bursts.push(p.clone()));
      expect(launcher.missiles[0]).toMatchObject({ guide: true, hit: hits });
      let nearest = 99;
      const pelvis = new Vector3();
      for (let n = 0; n < 120 && launcher.missiles.length > 0; n++) {
        // Coordinates lie as x, y, z in one array; moving each x by 5/60 m a step makes 5 m/s.
        for (let i = 0; i < h.rag.x.length; i += 3) h.rag.x[i] += 5 / 60; // he runs sideways
        launcher.step(1 / 60);
        pelvis.fromArray(h.rag.x, 3 * h.def.ROOT);
        for (const { p } of launcher.missiles) nearest = Math.min(nearest, p.distanceTo(pelvis));
      }
      if (hits) expect(bursts[0].distanceTo(pelvis)).toBeLessThan(1);
      else expect(nearest).toBeGreaterThan(1);
    }
  });
});
