import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import type { CarPort } from '../ports';
import { PATIENT, play } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const START = { x: -2, z: -9 };

/** Runs in the page: a shell of a car that rolls and turns as its driver wants. Its door is shut. */
function parkCar({ x, z }: typeof START): void {
  const game = window.__game!;
  const at = game.player.position.clone().set(x, 0, z);
  const doors = { open: false };
  const car: CarPort & { heading: number; speed: number } = {
    kind: 'sedan',
    spec: { len: 4.4, wid: 1.8, y0: 0.2, y1: 1.45, seats: [] },
    group: game.world.deco.clone(false),
    pos: at,
    mat: game.world.deco.matrixWorld,
    inv: game.world.deco.matrixWorld,
    heading: 0,
    get rheading() {
      return this.heading;
    },
    speed: 0,
    power: 1,
    sub: 0,
    burn: null,
    flameHeat: 0,
    vel: (out) => out,
    driver: null,
    fp: false,
    ctl: { throttle: 0, steer: 0, brake: false },
    step(h) {
      this.speed = this.ctl.brake ? 0 : this.speed + 2 * this.ctl.throttle * h;
      this.heading += 0.2 * this.ctl.steer * this.speed * h;
      at.x += Math.sin(this.heading) * this.speed * h;
      at.z += Math.cos(this.heading) * this.speed * h;
    },
    update() {},
    respawn() {},
    camera(camera, { yaw, pitch }) {
      camera.rotation.set(pitch, yaw, 0, 'YXZ');
      camera.position.copy(at).setY(1.2);
      if (!this.fp) camera.translateZ(6);
    },
    honk() {},
    hornPos: (out) => out.copy(at),
    driverDoor: doors,
    doorBlocksSeat: () => !doors.open,
    toggleDoor() {
      doors.open = !doors.open;
    },
    toggleAll() {},
    doorPlayer() {},
    exitPoint(out) {
      out.copy(at).setX(at.x + 1.5);
    },
    seatWorld() {},
    gripPoint: (_x, _y, _z, out) => out.copy(at),
    exitRider: () => true,
    cabinPlayer: () => false,
    cabinP: false,
    fpPick: () => null,
    aboard: [],
    cabWet: false,
    cabinWaterY: () => null,
    floorAt: (_x, _z, _fromY, ground) => ground,
  };
  game.cars.push(car);
  game.enterCar(car);
}

/** What there is to see of the driver and the car. */
const look = (page: Page) =>
  page.evaluate(() => {
    const { cars, player, camera } = window.__game!;
    const [car] = cars;
    return {
      ctl: { ...car.ctl },
      x: car.pos.x,
      z: car.pos.z,
      heading: car.heading,
      drives: player.vehicle === car && car.driver === player,
      onFoot: player.vehicle === null && car.driver === null,
      player: player.position.toArray(),
      yaw: player.yaw,
      eyeBehind: camera.position.distanceTo(car.pos),
    };
  });

test('a car answers the keys of its driver, who looks around and gets out by the door', async () => {
  const { page, faults } = await play(browser);
  const seen = () => look(page);
  const pedal = async (key: string, ctl: object) => {
    await page.keyboard.down(key);
    await expect.poll(async () => (await seen()).ctl, PATIENT).toMatchObject(ctl);
  };
  await page.evaluate(parkCar, START);

  await pedal('KeyW', { throttle: 1, steer: 0, brake: false });
  await expect.poll(async () => (await seen()).z, PATIENT).toBeGreaterThan(START.z + 1);
  await pedal('KeyA', { throttle: 1, steer: 1 });
  await expect.poll(async () => (await seen()).heading, PATIENT).toBeGreaterThan(0.05);
  await page.keyboard.up('KeyA');
  await pedal('KeyD', { throttle: 1, steer: -1 });
  await page.keyboard.up('KeyW');
  await pedal('KeyS', { throttle: -1, steer: -1 });
  await pedal('Space', { brake: true });
  const stopped = await seen();
  expect(stopped.drives).toBe(true);
  expect(stopped.player).toEqual([stopped.x, 0, stopped.z]);
  expect(stopped.eyeBehind).toBeGreaterThan(5);

  await page.mouse.move(220, 200);
  await expect.poll(async () => (await seen()).yaw).toBeCloseTo(stopped.yaw + 100 * 0.0022, 3);
  await page.keyboard.press('KeyV', { delay: 100 });
  await expect.poll(async () => (await seen()).eyeBehind, PATIENT).toBeLessThan(1.5);
  expect((await seen()).yaw).toBeCloseTo(stopped.heading + Math.PI);

  const prompt = page.locator('.qv-int');
  await expect.poll(() => prompt.textContent()).toContain('Open the door');
  await page.keyboard.press('KeyF', { delay: 100 });
  await expect.poll(() => prompt.textContent(), PATIENT).toContain('Get out');
  expect((await seen()).drives).toBe(true);
  await page.keyboard.press('KeyF', { delay: 100 });
  await expect.poll(async () => (await seen()).onFoot, PATIENT).toBe(true);
  const left = await seen();
  expect(left.ctl).toEqual({ throttle: 0, steer: 0, brake: false });
  expect(left.player[0]).toBeGreaterThan(left.x + 1);

  // The keys still held now move the feet, and the car stays
  await expect.poll(async () => (await seen()).player[0], PATIENT).not.toBeCloseTo(left.player[0], 1);
  expect(await seen()).toMatchObject({ x: left.x, z: left.z });
  expect(faults).toEqual([]);
});
