/*
 * Checks the pistol in the hand by stepping its view model through time and reading positions,
 * visibility and slide travel, with nothing drawn. armed builds a pistol from a plain box, and run
 * feeds it equal time steps, so the tests differ mainly in what they fire, reload or aim between
 * runs. The camera and the settings object are shared, which is why they are set or put back
 * around each test.
 */
import { BoxGeometry, Group, Mesh, PerspectiveCamera, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { S } from '../core/settings';
import { type Holding, MUZZLE_WORLD_DIST, Viewmodel } from './viewmodel';

const FRAME = 1 / 60; // s
const still: Holding = { speedRatio: 0, stride: 0, sprintK: 0, adsBlend: 0, vehicle: null };
const eye = new PerspectiveCamera(75, 1.6, 0.05, 100);

beforeEach(() => {
  // Stands in for the few canvas calls needed to paint a gradient, as there is no browser page
  // here.
  const pen = { createRadialGradient: () => ({ addColorStop() {} }), fillRect() {} };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
  eye.position.set(3, 1.7, -2);
  eye.rotation.set(0.2, 1, 0);
  // No renderer runs to refresh the matrices, so it is done by hand after the camera is moved.
  eye.updateMatrixWorld();
});
afterEach(() => {
  vi.unstubAllGlobals();
  S.fx.muzzleFlash = true;
});

function armed(): Viewmodel {
  const vm = new Viewmodel();
  const scene = new Group();
  scene.add(new Mesh(new BoxGeometry(3, 2, 0.5))); // sights and muzzle keep the places of the real pistol
  vm.setWeapon(scene);
  return vm;
}

function run(vm: Viewmodel, seconds: number, player = still, dt = FRAME, lowered = false): void {
  // Stopping half a step early keeps rounding errors from adding a step: 0.2 s at 1/60 gives 12
  // updates.
  for (let t = 0; t < seconds - dt / 2; t += dt) vm.update(dt, player, 0, 0, null, eye, lowered);
}

test('aiming puts the top of the rear sight on the view axis, the barrel straight ahead', () => {
  const vm = armed();
  run(vm, FRAME, { ...still, adsBlend: 1 });
  const rear = vm.parts!.root.localToWorld(vm.parts!.sightRear.clone());
  expect(rear.distanceTo(new Vector3(0, 0, -S.weapon.adsDistance))).toBeLessThan(1e-6);
  expect(vm.holder.quaternion.w).toBeCloseTo(1);
});

test('the last round locks the slide until the new magazine is in', () => {
  const vm = armed();
  // The share of the full travel; the slide goes back along negative x, hence the sign.
  const travel = () => -vm.parts!.slide.position.x / S.weapon.slideTravel;
  vm.fire(false);
  run(vm, 0.2);
  expect(travel()).toBeCloseTo(0);
  vm.fire(true);
  run(vm, 0.5);
  expect(travel()).toBeCloseTo(0.62);
  vm.startReload({ duration: 1.6 });
  // 1.15 s of 1.6 is a share of 0.72, with the slide still locked. At 1.4 s, 0.875, it has closed
  // while the magazine is still shown; by 1.7 s the reload is over and the magazine hidden.
  run(vm, 1.15);
  expect(travel()).toBeCloseTo(0.62);
  run(vm, 0.25);
  expect(travel()).toBeCloseTo(0);
  expect(vm.mag!.visible).toBe(true);
  run(vm, 0.3);
  expect(vm.mag!.visible).toBe(false);
});

test.each([1 / 240, 1 / 60, 1 / 20, 1 / 8])('the kick comes to rest in steps of %f s', (dt) => {
  const vm = armed();
  // One step settles the holder into its resting place, which is the measure for the end.
  run(vm, dt, still, dt);
  const rest = vm.holder.position.clone();
  vm.fire(false);
  run(vm, 1.5, still, dt);
  expect(vm.holder.position.distanceTo(rest)).toBeLessThan(1e-4);
});

test('the kick is as strong at 30 frames/s as at 144', () => {
  const [slow, fast] = [30, 144].map((fps) => {
    const vm = armed();
    vm.kickBack.speed = 3.75;
    let most = 0;
    for (let t = 0; t < 0.3; t += 1 / fps) {
      run(vm, 1 / fps, still, 1 / fps);
      // The peak is only seen at whole steps, and 30 frames/s may step past it; the bound of 0.85
      // leaves room for that.
      most = Math.max(most, vm.kickBack.off);
    }
    return most;
  });
  expect(slow / fast).toBeGreaterThan(0.85);
});

test('the muzzle is found in the world where the picture shows it', () => {
  const vm = new Viewmodel();
  const point = new Vector3();
  expect(vm.getMuzzleWorld(eye, point)).toEqual(eye.position);
  vm.setWeapon(new Group());
  run(vm, FRAME);
  vm.getMuzzleWorld(eye, point);
  expect(point.distanceTo(eye.position)).toBeCloseTo(MUZZLE_WORLD_DIST);
  const drawn = vm.muzzleLocalRaw.clone().applyMatrix4(vm.holder.matrixWorld).project(vm.camera);
  // project overwrites point, so the distance had to be measured first. The two cameras differ, so
  // only the place on the screen is compared, not the depth.
  const seen = point.project(eye);
  expect([seen.x, seen.y]).toEqual([expect.closeTo(drawn.x), expect.closeTo(drawn.y)]);
});

test.each([
  { what: 'lit', flash: true, suppressed: false, visible: true },
  { what: 'switched off', flash: false, suppressed: false, visible: false },
  { what: 'swallowed by a suppressor', flash: true, suppressed: true, visible: false },
])('the flash of a shot is $what', ({ flash, suppressed, visible }) => {
  const vm = armed();
  S.fx.muzzleFlash = flash;
  vm.noFlash = suppressed;
  vm.fire(false);
  expect(vm.flash.visible).toBe(visible);
  // The slide moves with each shot, whether or not a flash is shown.
  expect(vm.slideT).toBe(1);
  run(vm, 0.06);
  expect(vm.flash.visible).toBe(false);
});

test('another tool in the hand puts the pistol out of sight', () => {
  const vm = armed();
  run(vm, 0.6, still, FRAME, true);
  expect(vm.holder.visible).toBe(false);
  // A single frame without lowering is enough to show it again.
  run(vm, FRAME);
  expect(vm.holder.visible).toBe(true);
});
