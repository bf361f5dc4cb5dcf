/*
 * Drives the player's extinguisher frame by frame on small test worlds and checks charge, powder,
 * marks and fire. Three tests share one setup with a wall ahead of the camera; the door test
 * builds its own road and car. Input reaches the tool through playerUpdate, while step moves the
 * puffs, so a spraying loop has to call both.
 */
import { PerspectiveCamera, Scene, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addPerson, play, testHub } from '../../body/human/test-hub';
import { P } from '../../body/skeleton/particles';
import { addCar, roadHub } from '../../cars/trial';
import { Input } from '../../core/input';
import { BloodFX } from '../../fx/blood/blood-fx';
import { FireFX } from '../../fx/fire/fire-fx';
import { Player } from '../../player/player';
import { Extinguishers } from './extinguishers';

function can() {
  // The wall is 0.4 m thick around z = -3, so its near face stands at z = -2.8, in the camera's
  // line of sight along -Z.
  const game = testHub([[0, 1.5, -3, 6, 3, 0.4]]);
  Object.assign(game, { vm: { scene: new Scene() } });
  game.player = new Player(new PerspectiveCamera(), game.world);
  game.fire = new FireFX(game);
  const ext = new Extinguishers(game);
  const camera = new PerspectiveCamera();
  camera.position.set(0, 1.6, 0);
  camera.updateMatrixWorld();
  const input = new Input({} as HTMLCanvasElement);
  const spray = (seconds: number) => {
    input.vmouse(0, true);
    for (let t = 0; t < seconds; t += 1 / 60) {
      ext.playerUpdate(1 / 60, input, camera, true);
      ext.step(1 / 60);
      input.endFrame();
    }
    input.vmouse(0, false);
  };
  return { game, ext, input, camera, spray };
}

test('a can lasts 14 seconds and is full again after two', () => {
  const { ext, input, camera, spray } = can();
  spray(13.5);
  // The label rounds up: 6% means that more than 5 and at most 6 are left. The 1.5 s that follow
  // need more than that, and the charge stops at 0.
  expect([ext.firing, ext.label]).toEqual([true, '6%']);
  spray(1.5);
  expect([ext.firing, ext.label]).toEqual([false, '0%']);
  input.vkey('KeyR', true);
  ext.playerUpdate(0.1, input, camera, true);
  expect(ext.label).toBe('...');
  // Refilling goes on while the can is not active, hence the false.
  ext.playerUpdate(2, input, camera, false);
  expect(ext.label).toBe('100%');
});

test('powder whitens the wall it hits, hangs in the air while time stands still, and is gone soon after', () => {
  const { game, ext, spray } = can();
  const paint = vi.spyOn(game.blood.surf, 'paint');
  spray(1);
  expect(paint.mock.calls.length).toBeGreaterThan(5);
  expect(paint.mock.calls.every(([, , z]) => Math.abs(z + 2.8) < 0.1)).toBe(true);
  const { n } = ext.powder;
  for (let i = 0; i < 200; i++) ext.step(0);
  expect(ext.powder.n).toBe(n);
  // 120 steps make 2 s, longer than the 1.7 s that a puff lives.
  for (let i = 0; i < 120; i++) ext.step(1 / 60);
  expect(ext.powder.n).toBe(0);
});

test('on an open door it whitens the side that it hits: the paint, or the trim', () => {
  const game = roadHub([]);
  Object.assign(game, { vm: { scene: new Scene() }, blood: new BloodFX(game.world, null) });
  const car = addCar(game, 'sedan');
  Object.assign(car.doorSt[0], { latched: false, a: Math.PI / 2 }); // it stands out to the left, over z = 0.9
  car._doorPose();
  const { powder } = new Extinguishers(game);
  const bodyFace = vi.spyOn(game.blood.surf, 'bodyFace');
  // From z = 1.6 the puff flies toward -Z, from 0.2 toward +Z, so the two meet opposite faces of
  // the door at 0.9. A puff marks only its first hit, hence one call for each.
  for (const z of [1.6, 0.2]) {
    powder.add(new Vector3(1.4, 0.7, z), new Vector3(0, 0, Math.sign(0.9 - z)), null);
    for (let i = 0; i < 20; i++) powder.step(1 / 60);
  }
  const trim = car.cabinSlices.find(({ z0, z1 }) => z0 <= 0.4 && z1 > 0.4);
  expect(bodyFace.mock.calls.map(([layer]) => layer)).toEqual([car.mover.blood, trim?.blood]);
});

test('it puts out somebody who burns', () => {
  const { game, ext } = can();
  const h = addPerson(game, { z: -1.6 });
  for (const i of [P.CHEST, P.SPINE, P.ELB_L]) h.ignite(i, 4);
  const d = new Vector3(0, -0.05, -1).normalize();
  // Keeps the first time at which nothing burns any more; 0 means that it never went out.
  let out = 0;
  play(game, 6, (t) => {
    ext.spray(new Vector3(0, 1.35, 0), d, 1 / 60);
    ext.step(1 / 60);
    game.fire.update(1 / 60, game.creatures);
    if (!out && h.burning === 0) out = t;
  });
  expect(out).toBeGreaterThan(0);
});
