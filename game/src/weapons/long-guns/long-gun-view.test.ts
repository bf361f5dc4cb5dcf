/*
 * Steps the view of held guns frame by frame without a browser and checks where the models lie,
 * which are seen, and how recoil and reloads run. `hold` updates a view alone; where a reload
 * matters, a local `run` updates the weapon first and the view after it, since a reload goes on
 * while its gun is put away. Each test builds its own view, so only the stubbed `document` is
 * shared. The view has no model for "pistol" or "none": either one lets the last gun sink.
 */
import { BoxGeometry, Color, Group, Mesh, MeshStandardMaterial, PerspectiveCamera, Vector3 } from 'three';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { Input } from '../../core/input';
import { GUNS, type GunId } from '../profiles';
import { rangeHub } from '../trial';
import { type Holding, Viewmodel } from '../viewmodel';
import { Weapon } from '../weapon';
import { buildGlbGun } from './build-gun';
import { LongGunView } from './long-gun-view';
import { GunModel, type MovingMesh } from './model-data';
import { tintParts } from './tint';

const FRAME = 1 / 60; // s
const KINDS = Object.keys(GUNS) as GunId[];
const still: Holding = { speedRatio: 0, stride: 0, sprintK: 0, adsBlend: 0, vehicle: null };
const eye = new PerspectiveCamera(75, 1.6, 0.05, 100);

// Building a view needs a canvas to draw on; this pen has just the gradient and the fill, so other
// canvas calls would throw.
beforeAll(() => {
  const pen = { createRadialGradient: () => ({ addColorStop() {} }), fillRect() {} };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
});
afterAll(() => {
  vi.unstubAllGlobals();
});

const guns = () => new LongGunView(new Viewmodel());

/**
 * The half frame taken off the end keeps rounding from adding an update: 0.5 s at 1/60 gives 30
 * updates, and `seconds` equal to `dt` gives one.
 */
function hold(view: LongGunView, tool: string, seconds: number, player = still, dt = FRAME): void {
  for (let t = 0; t < seconds - dt / 2; t += dt) view.update(dt, tool, player, 0, 0);
}

test.each(KINDS)('%s: aiming lays the rear sight on the view axis, the barrel straight ahead', (kind) => {
  // Fully aimed, the gun's origin is the negated rear sight, set back by `aimBack` or its default
  // of 0.12 or 0.21 m. That leaves the sight at x = y = 0. The 3 s let the rise into the picture
  // fade below the tolerance.
  const view = guns();
  hold(view, kind, 3, { ...still, adsBlend: 1 });
  const { userData, matrixWorld, quaternion } = view.models.get(kind)!;
  const rear = userData.sightRear!.clone().applyMatrix4(matrixWorld);
  expect(Math.hypot(rear.x, rear.y)).toBeLessThan(1e-6);
  expect(rear.z).toBeLessThan(-0.1);
  expect(quaternion.w).toBeCloseTo(1);
});

test('only the gun in the hand is seen, and none once it has sunk away', () => {
  const view = guns();
  const seen = () => [...view.models].flatMap(([kind, { visible }]) => (visible ? [kind] : []));
  hold(view, 'ak', 0.5);
  // One frame is enough, because changing between two long guns hides the first at once.
  hold(view, 'barrett', FRAME);
  expect(seen()).toEqual(['barrett']);
  view.scoped = true;
  hold(view, 'barrett', FRAME);
  expect(seen()).toEqual([]);
  view.scoped = false;
  // With no model for the pistol, `show` falls at 10/s: still above 0.1 after 0.2 s, but under the
  // limit of 0.02 after 0.5 s.
  hold(view, 'pistol', 0.2);
  expect(seen()).toEqual(['barrett']);
  hold(view, 'pistol', 0.3);
  expect(seen()).toEqual([]);
});

test.each(KINDS)('%s: a kick is as strong at 30 frames/s as at 144, and comes to rest', (kind) => {
  const [slow, fast] = [30, 144].map((fps) => {
    const view = guns();
    hold(view, kind, 1);
    // A kick has a random share. Pinned for the shot alone, it gives both frame rates the same
    // blow.
    vi.spyOn(Math, 'random').mockReturnValue(0.5);
    view.fire(kind);
    vi.mocked(Math.random).mockRestore();
    let most = 0;
    for (let t = 0; t < 0.3; t += 1 / fps) {
      hold(view, kind, 1 / fps, still, 1 / fps);
      // The swing is sampled at the ends of frames, so 30 frames/s can miss the peak; hence 0.85
      // below and not 1.
      most = Math.max(most, view.rot.off);
    }
    hold(view, kind, 1.5, still, 1 / fps);
    expect(Math.abs(view.kick.off) + Math.abs(view.rot.off)).toBeLessThan(1e-4);
    return most;
  });
  expect(slow / fast).toBeGreaterThan(0.85);
});

test('a gun that is fired in the frame in which it is taken fires from the hip', () => {
  const view = guns();
  const [first, again] = [new Vector3(), new Vector3()];
  // Nothing has been updated yet: the hip pose and its world matrix come from entering the model.
  view.getMuzzleWorld('ak', eye, first);
  expect(first.x).toBeGreaterThan(0.1); // to the right of the eye
  hold(view, 'ak', 1, { ...still, adsBlend: 1 });
  // The AK was last posed at the sights. Once it has sunk out of sight, `update` lays it back at
  // the hip.
  hold(view, 'pistol', 1);
  view.getMuzzleWorld('ak', eye, again);
  expect(again.distanceTo(first)).toBeLessThan(1e-6);
});

// ---- the action

test("the pump is fully back when the hull flies out, also that of a mod gun which goes by the shotgun's ways", () => {
  const view = guns();
  const pump: MovingMesh = new Mesh(new BoxGeometry());
  pump.userData.home = new Vector3(0, 0, -0.5);
  const mod = new GunModel('mod', { muzzle: new Vector3(), sightRear: null, sightFront: null, pump });
  view.addModel('mod:gun', mod.add(pump), 'shotgun');
  hold(view, 'mod:gun', 0.5);
  // `kick` looks up the base, here the shotgun, and so starts the pump's clock for a gun it has no
  // entry for.
  view.fire('mod:gun');
  hold(view, 'mod:gun', 0.35);
  // 9 cm behind its home at -0.5, as +Z is towards the shooter.
  expect(pump.position.z).toBeCloseTo(-0.41, 3);
  hold(view, 'mod:gun', 0.25);
  expect(pump.position.z).toBe(-0.5);
  view.removeModel('mod:gun');
  // Removing the held gun falls back to the AK with `show` at 0, so the AK must not appear even
  // for this frame.
  hold(view, 'none', FRAME);
  expect([view.kind, view.visible, mod.parent]).toEqual(['ak', false, null]);
});

test('taken in the middle of the reload of another gun, a gun is ready; the other goes on unseen', () => {
  const view = guns();
  const game = rangeHub();
  const ak = new Weapon(game, view.adapter('ak'), GUNS.ak);
  const input = new Input({} as HTMLCanvasElement);
  const run = (tool: string, seconds: number, player = still) => {
    for (let t = 0; t < seconds - FRAME / 2; t += FRAME) {
      // The weapon is updated whether held or not; otherwise its reload would stop when the gun is
      // put away.
      ak.update(FRAME, input, game.camera, tool === 'ak');
      view.update(FRAME, tool, player, 0, 0);
    }
  };
  const { mag } = view.models.get('ak')!.userData;
  run('ak', 0.5);
  ak.ammo = 3;
  ak.startReload();
  run('ak', 1);
  expect(mag!.position.y).toBeLessThan(-0.3);
  // `reloadT` reads the reload of the held gun only, so the AK's must not tilt the shotgun or push
  // it off the sights.
  run('shotgun', 0.7, { ...still, adsBlend: 1 });
  const { userData, matrixWorld, quaternion } = view.models.get('shotgun')!;
  const rear = userData.sightRear!.clone().applyMatrix4(matrixWorld);
  expect([Math.hypot(rear.x, rear.y), quaternion.w]).toEqual([expect.closeTo(0), expect.closeTo(1)]);
  run('shotgun', 2);
  run('ak', FRAME);
  expect([ak.ammo, ...mag!.position]).toEqual([30, 0, -0.02, -0.1]);
});

/** A revolver that is no more than its cylinder, with the weapon that fires and loads it. */
function revolver() {
  const view = guns();
  const cyl: MovingMesh = new Mesh(new BoxGeometry(0.04, 0.04, 0.05));
  // `home` is where the cylinder rests and `r` is half the height of its box, 0.04 / 2.
  cyl.userData = { home: new Vector3(0, 0.02, -0.05), r: 0.02 };
  const { userData } = view.models.get('revolver')!;
  view.setModel('revolver', new GunModel('revolver', { ...userData, cyl }).add(cyl));
  const game = rangeHub();
  const gun = new Weapon(game, view.adapter('revolver'), GUNS.revolver);
  const cases = vi.spyOn(game.effects, 'shell');
  const input = new Input({} as HTMLCanvasElement);
  const run = (seconds: number, held = true) => {
    for (let t = 0; t < seconds - FRAME / 2; t += FRAME) {
      gun.update(FRAME, input, game.camera, held);
      view.update(FRAME, held ? 'revolver' : 'none', still, 0, 0);
    }
  };
  const count = (state: string) => view.cham.filter((chamber) => chamber === state).length;
  return { view, gun, cyl, cases, run, count, camera: game.camera };
}

test('a revolver drops what it has fired, is loaded in two handfuls, and its cylinder comes home', () => {
  const { view, gun, cyl, cases, run, count, camera } = revolver();
  for (let n = 0; n < 2; n++) {
    gun.fire(camera);
    run(0.5);
  }
  // The chamber in line is -revN mod 6: the shots went from chambers 0 and 5, and after two turns
  // of 60 degrees chamber 4 is up.
  expect(view.cham).toEqual(['spent', 'live', 'live', 'live', 'live', 'spent']);
  expect(cyl.rotation.z).toBeCloseTo((2 * Math.PI) / 3); // a live one is on top
  gun.startReload();
  run(0.3 * 3.2);
  // Only the two spent chambers are emptied; the four live rounds stay in.
  expect([cases.mock.calls.length, count('empty')]).toEqual([2, 2]);
  expect(cyl.position.x).toBeLessThan(-0.02);
  run(0.1 * 3.2);
  // The first handful fills one of the two empty chambers, the second the other.
  expect(count('empty')).toBe(1);
  run(0.65 * 3.2);
  expect([count('live'), cyl.position.x]).toEqual([6, 0]);
});

test('a revolver put away while it is open is found loaded and closed', () => {
  const { gun, run, count, camera, cyl } = revolver();
  for (let n = 0; n < 3; n++) gun.fire(camera);
  gun.startReload();
  run(0.3);
  // Cues still reach the chambers, but a gun out of sight isn't posed: its cylinder is put right
  // only when it is drawn again.
  run(3, false);
  expect(count('live')).toBe(6);
  run(0.1);
  expect(cyl.position.x).toBe(0);
});

// ---- copies for other people

test("the player's paint, suppressor and magazine never reach other people's guns", () => {
  const view = guns();
  const part = (name: string, x: number) => {
    const mesh = new Mesh(new BoxGeometry(2, 2, 2), new MeshStandardMaterial());
    mesh.name = name;
    mesh.position.x = x;
    return mesh;
  };
  const gun = buildGlbGun('ak', new Group().add(part('stock', 0), part('barrel', 4), part('magazine', 2)));
  const muzzle = gun.userData.muzzle.clone();
  tintParts(gun, { stock: 0xff7a1a, magazine: 0xff7a1a });
  // What mounting a suppressor does to the player's gun: the factory muzzle is kept aside, and the
  // real one moves 0.2 m forward.
  gun.userData.muzzle0 = muzzle.clone();
  gun.userData.muzzle.z -= 0.2;
  gun.userData.noFlash = true;
  gun.add(new Group()); // the suppressor
  view.setModel('ak', gun);

  const bare = view.pristine.get('ak')!;
  expect(bare.userData.muzzle).toEqual(muzzle);
  expect(bare.userData.noFlash).toBeUndefined();
  expect(bare.children.every((child) => child instanceof Mesh)).toBe(true);
  // The copy must point to its own magazine, or moving it would move the player's.
  expect(bare.children).toContain(bare.userData.mag);
  const orange = new Color(0xff7a1a);
  for (const child of bare.children) {
    if (!(child instanceof Mesh)) continue;
    const color = child.geometry.getAttribute('color');
    expect(new Color().fromBufferAttribute(color, 0).equals(orange)).toBe(false);
  }
  // The factory colours are kept with the geometry, and making the bare copy must not take them
  // from the player's gun.
  const { mag } = gun.userData;
  expect(mag instanceof Mesh && mag.geometry.userData.col0).toBeDefined(); // the player's gun still finds its factory look
});
