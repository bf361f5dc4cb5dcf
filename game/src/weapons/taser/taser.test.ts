/*
 * Plays the taser through its trigger, its keys and its fixed steps on a small range, and checks
 * battery, probes, wires, the bare gun and the limits on old cartridges. Most tests start from
 * armed, which puts the shooter some metres down the z axis, looking towards +z, while people
 * stand at the origin unless told otherwise. Time passes only through hold, wait or direct calls
 * of step, at 60 frames a second unless a test gives another step.
 */
import { LineSegments, Scene, Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import { B } from '../../body/skeleton/bones';
import { TrialInput } from '../../core/trial';
import { rangeHub, shooter } from '../trial';
import { Taser } from './taser';

function armed(distance: number, boxes: readonly TrialBox[] = []) {
  const game = rangeHub(boxes);
  shooter(game, -distance);
  const taser = new Taser(game, { scene: new Scene(), camera: game.camera });
  game.taser = taser;
  game.camera.updateMatrixWorld();
  const eye = game.camera.position;
  taser.anchor[0].copy(eye).z += 0.9; // as far ahead as the game shows them
  taser.anchor[1].copy(taser.anchor[0]).y -= 0.015;
  const hands = new TrialInput();
  /** Holds the trigger for so long. */
  const hold = (seconds: number, keys: string[] = [], down = true) => {
    // Rounded to whole frames: 0.02 s is a single one, which makes a tap on a key.
    for (let n = 0; n < Math.round(60 * seconds); n++) {
      const held = [...keys, ...(down ? [0] : [])];
      // Only the first frame counts as a press, so each call of hold with the trigger down is a
      // new pull, however long it lasts.
      taser.update(1 / 60, 1 / 60, n === 0 ? hands.press(...held) : hands.hold(...held), game.camera, true);
      taser.step(1 / 60);
    }
  };
  return { game, taser, hold, wait: (seconds: number) => hold(seconds, [], false) };
}

describe('the battery', () => {
  test('ends after five seconds with 70 % left, refuses until the bar is empty, then recharges', () => {
    const { game, taser, hold, wait } = armed(20);
    const dry = vi.spyOn(game.audio, 'dryFire');
    hold(5.5);
    expect([Math.round(taser.battery), taser.firing, taser.lock]).toEqual([70, false, true]);
    // Lets go of the trigger while the lock still holds, so that the next pull is one to be
    // refused.
    wait(0.1);
    hold(0.1);
    // Once in all: neither the end of the five seconds nor the later frames of the refused pull
    // may click.
    expect(dry).toHaveBeenCalledOnce();
    wait(1);
    expect(taser.lock).toBe(false);
    wait(10);
    expect(taser.battery).toBe(100);
  });

  test('below 10 % nothing is fired', () => {
    const { taser, hold } = armed(20);
    taser.battery = 9.9;
    hold(0.1);
    // A refused pull must not use up the cartridge either.
    expect([taser.groups.length, taser.cart]).toEqual([0, 'fresh']);
  });
});

describe('the probes', () => {
  test('stick in somebody 3.5 m away, 0.4 m apart, and lock every muscle', () => {
    const { game, taser, hold } = armed(3.5);
    const h = addPerson(game, { heading: Math.PI });
    const current = vi.spyOn(h, 'taze');
    hold(0.5);
    const [a, b] = taser.groups[0].probes;
    expect([a.host?.c, b.host?.c]).toEqual([h, h]);
    // One decimal allows 0.05 m either way, which leaves room for the random straying of the
    // probes.
    expect(a.pos.distanceTo(b.pos)).toBeCloseTo(0.42, 1);
    // The second argument of taze is the strength; 1 is what both probes together give.
    expect(current.mock.lastCall?.[1]).toBe(1);
  });

  test.each([4, 5, 6, 6.5])(
    'aimed at the middle of a chest %f m away, the lower one catches in the trousers',
    (m) => {
      let caught = 0;
      // The probes stray at random, so one try proves little: at least 11 of 12 must hold.
      for (let n = 0; n < 12; n++) {
        const { game, taser, hold } = armed(m);
        const h = addPerson(game, { heading: Math.PI });
        hold(0.4);
        if (taser.groups[0].probes.every(({ host }) => host?.c === h)) caught++;
      }
      expect(caught).toBeGreaterThan(10);
    },
  );

  test('never pass a wall or somebody right before the gun', () => {
    // The wall is 0.2 m thick around z = -9.6, so its near face is at -9.7, only 0.3 m from the
    // eye. The ports, 0.9 m ahead at -9.1, are already behind it: a probe that started there would
    // reach the person at -9.
    const { game, taser, hold } = armed(10, [[0, 1.5, -9.6, 4, 3, 0.2]]);
    const behind = addPerson(game, { z: -9 });
    hold(0.5);
    expect(behind.wounds).toHaveLength(0);
    // Still on the near side of the wall, with a centimetre to spare.
    expect(taser.groups[0].probes[0].pos.z).toBeLessThan(-9.69);
  });

  test('strike somebody right before the gun, and never fly back', () => {
    const { game, taser, hold } = armed(0.6);
    const h = addPerson(game, { heading: Math.PI });
    game.player.pitch = -0.5;
    game.player.syncCamera(0);
    taser.anchor[0].set(-0.3, game.camera.position.y - 0.3, 0.25); // the ports as the game shows them: beyond her
    taser.anchor[1].copy(taser.anchor[0]).y -= 0.015;
    hold(0.1);
    expect(taser.groups[0].probes.map(({ host }) => host?.c)).toEqual([h, h]);
    // Away from the shooter. From a port beyond her, the way back to the aimed point would have a
    // negative z.
    for (const { dir } of taser.groups[0].probes) expect(dir.z).toBeGreaterThan(0);
  });

  test('lose their wires to a train that drives through them', () => {
    const { game, taser, hold } = armed(3.5);
    addPerson(game, { heading: Math.PI });
    hold(0.3);
    const [shot] = taser.groups;
    expect(shot.wires.map(({ broken }) => broken)).toEqual([false, false]);
    // Fills z from -2 to -1, between the shooter at -3.5 and the person at 0, so both wires run
    // through it.
    game.world.movers.add({ half: [9, 2, 0.5], machine: true }).pos.set(0, 2, -1.5);
    hold(0.05);
    expect(shot.wires.map(({ broken }) => broken)).toEqual([true, true]);
  });

  test('fly off ahead of a train that runs over them, and fall', () => {
    const { game, taser, hold, wait } = armed(30);
    hold(0.1);
    const [shot] = taser.groups;
    const [probe] = shot.probes;
    // With broken wires and no speed of its own, the probe can get its way along x only from the
    // train.
    for (const wire of shot.wires) wire.broken = true;
    probe.state = 'fall';
    probe.pos.set(0.3, 2, 0);
    probe.vel.set(0, 0, 0);
    const train = game.world.movers.add({ half: [9, 2, 1.5], machine: true });
    // Its front starts at x = 0, and the first frame brings it to 0.4, past the probe at 0.3: the
    // machine has come over it between two steps. The bounce reads the speed from vel, while the
    // loop moves the box by hand to match.
    train.pos.set(-9, 2.1, 0);
    train.vel.set(24, 0, 0);
    for (let n = 0; n < 120; n++) {
      train.pos.x += 24 / 60;
      wait(1 / 60);
    }
    expect(probe.pos.x).toBeGreaterThan(5);
    expect(probe.pos.y).toBeLessThan(0.1);
  });

  test('are held back by their wire, which a reset takes away', () => {
    const { game, taser, hold } = armed(30);
    const wires = game.world.scene.children.find((part) => part instanceof LineSegments);
    hold(0.05);
    // One long step: at 57 m/s it covers about 2.8 m, which probeStep cuts into six pieces.
    taser.step(0.05);
    for (let n = 0; n < 120; n++) taser.step(1 / 60);
    const [{ pos, state }] = taser.groups[0].probes;
    // Measured from the shooter at z = -30. A probe without a wire would pass 8.5 m within 0.15 s.
    expect(pos.z + 30).toBeLessThan(8.5);
    expect(pos.y).toBeLessThan(0.1);
    expect(state).toBe('rest');
    expect(wires?.visible).toBe(true);
    taser.clear();
    taser.step(1 / 60);
    expect(wires?.visible).toBe(false);
  });

  test('one in an arm that has come off closes no circuit', () => {
    const { game, taser, hold } = armed(3);
    const h = addPerson(game, { heading: Math.PI });
    hold(0.3);
    const { host } = taser.groups[0].probes[0];
    // Makes the bone that holds the first probe count as part of a severed piece, though the body
    // itself stays whole.
    if (host?.c) vi.spyOn(h, '_onPiece').mockImplementation((bone) => bone === host.bone);
    const current = vi.spyOn(h, 'taze');
    hold(0.2);
    expect(current).not.toHaveBeenCalled();
  });

  test('go when the body goes, and otherwise after 27 s', () => {
    const { game, taser, hold, wait } = armed(3);
    const h = addPerson(game, { heading: Math.PI });
    hold(0.3);
    taser.forget(h);
    expect([taser.groups.length, taser.live, taser.cart]).toEqual([0, null, 'spent']);
    // Nobody is left to be hit, so the next shot can't be kept by a body.
    game.creatures.length = 0;
    wait(0.1);
    for (let n = 0; n < 2; n++) {
      hold(0.02, ['KeyR'], false); // off, then a fresh one on
      taser.updateView(1, 'taser', game.player, 0, 0, game.camera);
    }
    hold(0.1);
    wait(0.1);
    hold(0.02, ['KeyR'], false);
    expect(taser.groups[0].drop).not.toBeNull();
    // 26 s is short of the limit of 27; the next 1.5 s go past it. The clock could start only once
    // the cartridge was off the gun.
    wait(26);
    expect(taser.groups).toHaveLength(1);
    wait(1.5);
    expect(taser.groups).toHaveLength(0);
  });
});

test('pressed against a body, the bare gun fells it after a third of a second', () => {
  const { game, taser, hold, wait } = armed(0.75);
  taser.cart = 'none';
  const h = addPerson(game, { heading: Math.PI });
  const strength: number[] = [];
  // Notes the strength and does nothing else, so the current has no effect on the body during the
  // test.
  vi.spyOn(h, 'taze').mockImplementation((_dt, k) => strength.push(k));
  hold(0.5);
  expect(strength[0]).toBeCloseTo(0.2);
  // One call a frame, so the index over 60 is in seconds: frame 20 is 0.33. If the strength never
  // rose, the index of -1 would fail here.
  expect(strength.findIndex((k) => k > 0.35) / 60).toBeCloseTo(0.33, 1);
  wait(0.1);
  game.creatures.length = 0;
  hold(0.1);
  // With nobody to touch, the current shows as an arc at the gun.
  expect(taser.arcOn).toBe(true);
});

test('one probe that has stuck makes the pressed gun as strong as both', () => {
  const { game, taser, hold } = armed(0.75);
  const h = addPerson(game, { heading: Math.PI });
  const shot = taser.addShot();
  const lp = new Float32Array(3);
  // Built by hand: one probe in the left shin, the other lying loose, so the shot alone closes no
  // circuit.
  Object.assign(shot.probes[0], { state: 'stuck', host: { c: h, bone: B.SHIN1_L, lp, ld: lp } });
  shot.probes[1].state = 'rest';
  Object.assign(taser, { live: shot, cart: 'spent' });
  const current = vi.spyOn(h, 'taze');
  taser.step(1 / 60);
  hold(0.05);
  // Full from the first call, where the bare gun starts at 0.2.
  expect(current.mock.calls[0][1]).toBe(1);
});

test('twelve cartridges at most; an officer who is gone lets go', () => {
  const { game, taser } = armed(20);
  const officer = addPerson(game, { z: 5 });
  const shot = taser.npcFire(officer, new Vector3(0, 1.4, 5), new Vector3(0, 1.38, 5), new Vector3(0, 0, 1));
  // Takes the officer out of the game while he still owns the shot; the next step has to notice.
  game.creatures.length = 0;
  taser.step(1 / 60);
  expect(shot.owner).toBeNull();
  expect(shot.drop).not.toBeNull();
  for (let n = 0; n < 14; n++) taser.addShot();
  // Fifteen were made, counting the officer's, so the three beyond the limit are gone.
  expect(taser.groups).toHaveLength(12);
});
