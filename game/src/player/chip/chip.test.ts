/*
 * Puts ChipCtl through whole trials in a simulated world: a body is taken over, looks about,
 * strikes, shoots and dies, and a car is driven from afar. The human trials start from `linked`,
 * which hands over a body that is already possessed; the car trial builds its own road and
 * attaches the chip directly. Keys are set between runs, and a run then steps the world frame by
 * frame while the controller reads them. State carries over from one step of a trial to the next,
 * so their order matters.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addWild } from '../../body/animal/mind/trial';
import type { Human } from '../../body/human/human';
import { addMind, live } from '../../body/mind/trial';
import { addCar, roadHub, roll } from '../../cars/trial';
import { TrialInput } from '../../core/trial';
import { STATS } from '../../factions/boxing';
import type { Game } from '../../game';
import { equip } from '../../weapons/carried/equip';
import type { LiveThrowable } from '../../weapons/thrown/kinds';
import { rangeHub } from '../../weapons/trial';
import { ChipCtl } from './chip';

function linked(): { game: Game; h: Human; keys: TrialInput; run: (seconds: number) => void } {
  const game = rangeHub();
  game.chip = new ChipCtl(game);
  const { h } = addMind(game);
  const keys = new TrialInput();
  const run = (seconds: number) =>
    live(game, seconds, () => {
      game.grenades.step(1 / 60);
      game.chip.update(1 / 60, keys, true, true);
      game.chip.camera(1 / 60);
      game.factions.update(0, false, 1 / 60);
      game.bullets.update(1 / 60, game.camera);
      // Last in the frame, after everything that reads keys: if a press of V lasted, the view
      // would toggle again each frame.
      keys.endFrame();
    });
  const p = new Vector3().fromArray(h.rag.x, 3 * h.def.CHEST);
  // Starts half a metre before the chest and flies back at it with 6 m/s, so it sticks well within
  // the next run.
  game.grenades.spawn(p.setZ(p.z + 0.5), new Vector3(0, 0, -6), Number.POSITIVE_INFINITY, 'chip');
  run(0.5);
  keys.press('KeyV');
  run(0.2);
  return { game, h, keys, run };
}

test('a chip that sticks to somebody lets the player see, walk, fall and get up in their place', () => {
  const { game, h, keys, run } = linked();
  expect(game.chip.host).toBe(h);
  const head = new Vector3().fromArray(h.rag.x, 3 * h.def.HEAD);
  expect(game.camera.position.distanceTo(head)).toBeLessThan(0.25);
  keys.hold('KeyW');
  run(1.5);
  expect(h.pelvis.z).toBeGreaterThan(1);
  keys.hold();
  h.setState('fallen');
  run(3);
  // A possessed body stays down until its player asks: three seconds pass here before Space is
  // pressed.
  expect(h.state).toBe('fallen');
  keys.press('Space');
  run(5);
  expect(h.state).toBe('calm');
  keys.press('KeyV');
  run(0.1);
  // `fpHide` too has to be undone on leaving, or the body would stay without what first person
  // hides.
  expect([game.chip.viewing, h.possessed, h.fpHide]).toEqual([false, null, false]);
});

test('the eyes turn no farther than the neck: the body follows', () => {
  const { game, h, keys, run } = linked();
  keys.mouse.dx = 1500; // half a turn and more
  run(1 / 60);
  keys.mouse.dx = 0;
  // Column-major matrices of 16 numbers: offset 8 is the third column, the bone's z axis, which
  // points out of the chest.
  const chest = new Vector3().fromArray(h.rag.frames, 16 * h.def.CHEST_BONE + 8);
  expect(game.camera.getWorldDirection(new Vector3()).angleTo(chest)).toBeLessThan(2);
  run(2);
  chest.fromArray(h.rag.frames, 16 * h.def.CHEST_BONE + 8);
  expect(game.camera.getWorldDirection(new Vector3()).angleTo(chest)).toBeLessThan(0.5);
});

test('their hands strike, and fire what they hold, until the body dies', () => {
  const { game, h, keys, run } = linked();
  const { h: other } = addMind(game, { z: 1, heading: Math.PI });
  other.stayPut = true;
  // A blow may miss, so up to six are tried, and the loop ends with the first that lands.
  for (let n = 0; n < 6 && other.dmgLog.length === 0; n++) {
    keys.press(0);
    run(0.6);
  }
  expect(other.dmgLog.length).toBeGreaterThan(0);
  // Out of the list, so that the next blows can only meet the small animal.
  game.creatures.splice(game.creatures.indexOf(other), 1);
  addWild(game, 'animal_s', { x: 0.2, z: 0.9, heading: Math.PI / 2 });
  const before = STATS.hits;
  for (let n = 0; n < 8 && STATS.hits < before + 3; n++) {
    keys.press(0);
    run(1);
  }
  expect(STATS.hits).toBe(before + 3); // bent down
  const { ammo } = equip(h, 'glock');
  keys.hold(2);
  run(0.7);
  // `hold` replaces what was held before: the right button stays down and the left one joins it
  // for a single shot.
  keys.hold(2, 0);
  run(0.2);
  expect(h.wpn?.ammo).toBe(ammo - 1);
  keys.hold();
  game.explode = () => {};
  const stock = equip(h, 'thrown');
  for (let n = 0; n < 3; n++) {
    run(0.5);
    keys.press(0);
    run(1);
  }
  // Three throws use up the stock, and the hands are left as fists.
  expect([stock.left, stock.kind]).toEqual([0, 'fists']);
  h.phys.kill('brain');
  // The next update finds the host dead and releases the link, which ends the view as well.
  run(0.1);
  expect([game.chip.link, game.chip.viewing]).toEqual([null, false]);
});

test('a chip on a car drives it from afar, and gives it back', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  car.npcDrive = true; // somebody else steers
  const camera = new PerspectiveCamera();
  Object.assign(game, { camera, grenades: { live: [] } });
  const chip = new ChipCtl(game);
  const g = { stuck: { to: 'car', car } } as LiveThrowable;
  // It has to be among the live ones, or the first update would take the link for lost.
  game.grenades.live.push(g);
  chip.attach(g, { car });
  const keys = new TrialInput();
  const run = (seconds: number) =>
    roll(game, seconds, () => {
      chip.update(1 / 60, keys, true, true);
      chip.drive(keys, true, 1 / 60);
      chip.camera(1 / 60);
      keys.endFrame();
    });
  car.ctl.throttle = -1;
  run(0.1);
  expect(car.ctl.throttle).toBe(-1); // until a key is pressed
  keys.hold('ArrowUp');
  run(1);
  expect(car.speed).toBeGreaterThan(3);
  keys.hold('KeyS');
  run(0.1);
  expect(car.ctl.throttle).toBe(0); // the player walks with that one
  keys.hold('KeyS', 'KeyV');
  run(0.1);
  // Through the chip's view S belongs to the car, so the same key now gives full reverse.
  expect([chip.viewing, chip.host, car.ctl.throttle]).toEqual([true, null, -1]);
  expect(camera.position.distanceTo(car.pos)).toBeGreaterThan(3);
  Object.assign(game.player, { vehicle: car });
  car.ctl.throttle = 1;
  run(0.1);
  expect(car.ctl.throttle).toBe(1); // at its wheel the player drives it
  Object.assign(game.player, { vehicle: null });
  game.grenades.live.length = 0;
  run(0.1);
  // Losing the chip hands the wheel back to the driver from before, with the pedal released.
  expect([chip.viewing, chip.link, car.npcDrive, car.ctl.throttle]).toEqual([false, null, true, 0]);
});
