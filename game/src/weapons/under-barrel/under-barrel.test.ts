/*
 * Plays the launcher through its public calls on a bare range, without a real rifle view. The
 * rifle helper builds the game and returns two clocks: wait runs update, which drives the switch
 * and the reload, and fly runs step, which drives rounds and lying grenades. Neither moves the
 * other's things, so a test has to call both in the order in which a player would live through
 * them. launched goes one step further and leaves the launcher ready to fire.
 */
import { Scene, Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import { TrialInput } from '../../core/trial';
import type { GunMods } from '../attachments/gun-mods';
import { blastHub } from '../blast/trial';
import { KickSpring } from '../kick-spring';
import type { LongGunView } from '../long-guns/long-gun-view';
import { GunModel, type GunModelData } from '../long-guns/model-data';
import { GUNS } from '../profiles';
import { shooter, UNSEEN } from '../trial';
import { Weapon } from '../weapon';
import { buildUGL } from './model';
import { UnderBarrel } from './under-barrel';

function rifle(boxes: readonly TrialBox[] = []) {
  const game = blastHub(boxes);
  const data: GunModelData = { muzzle: new Vector3(), sightRear: null, sightFront: null };
  const model = new GunModel('ak', data);
  model.add(...(buildUGL('ak', data) ?? []));
  game.mods = { glOf: (gun: string) => gun === 'ak' } as unknown as GunMods;
  // Only the members that the launcher touches are given, hence the cast. The model must be under
  // 'ak' with its parts in data, or has() would refuse the tool.
  game.longGuns = {
    models: new Map([['ak', model]]),
    vm: { scene: new Scene(), camera: game.camera },
    kick: new KickSpring(380, 26),
    rot: new KickSpring(340, 24),
    glFlash() {},
  } as unknown as LongGunView;
  game.tool = 'ak';
  const ugl = new UnderBarrel(game);
  game.ugl = ugl;
  const bursts: Vector3[] = [];
  // Explosions are recorded in place of being carried out; the clone keeps the spot even if the
  // vector passed in changes later.
  vi.spyOn(game, 'explode').mockImplementation((p) => bursts.push(p.clone()));
  const hands = new TrialInput();
  const frame = (dt: number, buttons: number[] = [], keys: string[] = [], tool = 'ak') => {
    return ugl.update(dt, hands.press(...buttons, ...keys), game.camera, true, tool);
  };
  const wait = (seconds: number) => {
    for (let n = Math.round(60 * seconds); n > 0; n--) frame(1 / 60);
  };
  const fly = (seconds: number, fps = 60) => {
    for (let n = Math.round(seconds * fps); n > 0; n--) {
      ugl.step(1 / fps);
      game.grenades.step(1 / fps);
    }
  };
  return { game, ugl, model, bursts, frame, wait, fly };
}

test('only rifles carry one, and only in launcher mode does it take the trigger', () => {
  const { ugl, frame, wait } = rifle();
  expect(buildUGL('uzi', { muzzle: new Vector3(), sightRear: null, sightFront: null })).toBeNull();
  expect(frame(0, [0])).toBe(false);
  expect(ugl.toggle()).toBe(true);
  expect(frame(0, [0])).toBe(true);
  expect(ugl.rounds).toHaveLength(0); // the hands are still on their way
  // 0.4 s outlasts the 0.35 s that toggle sets before the first shot.
  wait(0.4);
  frame(0, [0]);
  expect(ugl.rounds).toHaveLength(1);
  // With a tool that has no launcher, update puts it away, so mode stays off even when the rifle
  // comes back.
  expect(frame(0, [], [], 'pistol')).toBe(false);
  expect(ugl.mode).toBe(false);
});

test('it waits for the reload of the rifle, and answers again afterwards', () => {
  const { game, ugl } = rifle();
  const gun = new Weapon(game, UNSEEN, GUNS.ak);
  game.guns.set('ak', gun);
  gun.ammo = 3;
  gun.startReload();
  // toggle looks up the gun of the current tool and refuses while its reloading is above 0; hence
  // the gun had to be entered in game.guns.
  expect(ugl.toggle()).toBe(false);
  const input = new TrialInput();
  for (let n = 0; n < 180; n++) gun.update(1 / 60, input, game.camera, true);
  expect(gun.ammo).toBe(30);
  expect(ugl.toggle()).toBe(true);
});

function launched(distance: number, boxes: readonly TrialBox[] = []) {
  const all = rifle(boxes);
  all.ugl.toggle();
  all.wait(0.4);
  shooter(all.game, -distance);
  return all;
}

describe('a round', () => {
  test.each([20, 60, 144])('hits at 25 m what the sight covers, at %i frames a second', (fps) => {
    const { game, frame, fly, bursts } = launched(25, [[0, 2, 0.5, 9, 6, 1]]);
    game.player.adsBlend = 1;
    frame(0, [0, 2]);
    fly(1, fps);
    // A precision of 0 still allows nearly 0.5 m; the next line narrows it to 0.12 m.
    expect(bursts[0].y).toBeCloseTo(1.3, 0);
    expect(Math.abs(bursts[0].y - 1.3)).toBeLessThan(0.12);
  });

  test('strikes somebody close like a club, and lies there unexploded', () => {
    const { game, frame, fly, bursts } = launched(4);
    const h = addPerson(game);
    frame(0, [0]);
    // At 4 m the round is short of even the least arming distance, 6 m, so the outcome does not
    // hang on the random draw.
    fly(2);
    expect(bursts).toHaveLength(0);
    expect(h.phys.pain).toBeGreaterThan(1);
    expect(game.grenades.live).toMatchObject([{ kind: 'gl40', inert: true }]);
  });

  test('with a flash goes off in time, whatever it strikes before', () => {
    const { game, ugl, frame, wait, fly } = launched(8, [[0, 2, 0.5, 9, 6, 1]]);
    const flash = vi.spyOn(game.grenades, '_flashbang');
    ugl.cycleAmmo('ak');
    // The change of round is a whole reload of 2.6 s, and the trigger does nothing until it is
    // over.
    wait(2.7);
    frame(0, [0]);
    // The fuse is drawn from 1.9 to 2.1 s: 1.8 s is before any of them, and 2.2 s in all is after
    // every one.
    fly(1.8);
    expect(flash).not.toHaveBeenCalled();
    fly(0.4);
    expect(flash).toHaveBeenCalledOnce();
  });
});

test('a change of ammunition takes the unfired round out, which falls', () => {
  const { game, ugl, wait } = rifle();
  ugl.toggle();
  ugl.cycleAmmo('ak');
  // The old round falls at a share of 0.29, about 0.75 s into the 2.6 s: not yet at 0.7 s, but
  // done at 0.9 s.
  wait(0.7);
  expect(game.grenades.live).toHaveLength(0);
  wait(0.2);
  expect(game.grenades.live).toMatchObject([{ kind: 'gl40', inert: true, glType: 'he' }]);
  expect(ugl.loadedOf('ak')).toBe(false);
  expect(ugl.toggle()).toBe(false);
  wait(2);
  expect([ugl.busy, ugl.loadedOf('ak'), ugl.typeOf('ak')]).toEqual([false, true, 'flash']);
});

test('taken off in the middle of a reload, it is never left open', () => {
  const { game, ugl, frame, wait } = rifle();
  ugl.toggle();
  ugl.cycleAmmo('ak');
  // 0.5 s is a share of about 0.19, with the barrel halfway through its opening at 0.14 to 0.26.
  // Losing the launcher then finishes the reload at once, so it ends up loaded.
  wait(0.5);
  game.mods = { glOf: () => false } as unknown as GunMods;
  frame(1 / 60);
  expect([ugl.busy, ugl.loadedOf('ak')]).toEqual([false, true]);
});
