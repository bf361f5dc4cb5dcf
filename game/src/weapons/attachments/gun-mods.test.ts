/*
 * Tests GunMods with a real Viewmodel, LongGunView and Input, but without a browser: storage is a
 * Map, the optics' files count as loaded, and lamp and laser are mocks. armed builds a player with
 * a gun, and its helpers feed in one input and run one frame. The Map lasts for a whole test, so a
 * second armed in the same test acts as a restart of the game. Offers and custom gear live in
 * modules and outlast a test, so they have to be cleared away.
 */
import { BoxGeometry, Group, Mesh, Object3D, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { deleteCustom, ensureCustom, setCustom } from '../../core/custom';
import { Input } from '../../core/input';
import type { Game } from '../../game';
import { buildGlbGun } from '../long-guns/build-gun';
import { LongGunView } from '../long-guns/long-gun-view';
import { rangeHub } from '../trial';
import { UnderBarrel } from '../under-barrel/under-barrel';
import { Viewmodel } from '../viewmodel';
import type { Flashlight } from './flashlight';
import { GunMods } from './gun-mods';
import type { Laser } from './laser';
import { GUN_OPTS } from './offer';
import * as optics from './parts/optics';

// Vitest moves this call above the imports, so the view gets the mock. Object3D is touched only
// when createFlash is called, after three has been imported.
vi.mock('../muzzle-flash', () => ({ createFlash: () => new Object3D(), fadeFlash() {}, showFlash() {} }));

let store: Map<string, string>;

beforeEach(() => {
  store = new Map();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    setItem: (key: string, text: string) => store.set(key, text),
  });
  vi.spyOn(optics, 'loadOptics').mockResolvedValue();
});
afterEach(() => {
  deleteCustom('bullet');
  deleteCustom('grenade');
  vi.unstubAllGlobals();
});

/** A long block for a gun, with parts where the table wants them. */
function model(kind: 'ak' | 'ar', parts: Record<string, number>) {
  const file = new Group();
  for (const [name, x] of Object.entries(parts)) {
    const part = new Mesh(new BoxGeometry(1, 1, 1));
    part.name = name;
    part.position.x = x;
    file.add(part);
  }
  return buildGlbGun(kind, file);
}

/** The player holds a gun and has hands on keys and wheel. */
function armed(game: Game = rangeHub()) {
  const vm = new Viewmodel();
  const longGuns = new LongGunView(vm);
  const ensure = vi.fn();
  // All this has to be on the game before GunMods is made: its constructor applies every stored
  // selection, and one with a lamp or laser calls ensure at once.
  Object.assign(game, { vm, longGuns, tool: 'ak', ugl: new UnderBarrel(game) });
  game.flashlight = { ensure } as unknown as Flashlight;
  game.laser = { ensure } as unknown as Laser;
  const mods = new GunMods(game, vm, longGuns);
  game.mods = mods;
  const input = new Input({} as HTMLCanvasElement);
  // Wheel and click are read after the update and before endFrame clears them, so they show what
  // the menu has left for the rest of the game.
  const frame = (dt = 1 / 60) => {
    const open = mods.update(dt, input, game.tool, true);
    const rest = { wheel: input.wheel, click: input.mouseJustPressed(0) };
    input.endFrame();
    return { open, ...rest };
  };
  const press = (code: string) => {
    input.vkey(code, true);
    const result = frame();
    input.vkey(code, false);
    return result;
  };
  const turn = (notches: number) => {
    input.wheel = notches;
    return frame();
  };
  const click = (button: number) => {
    input.vmouse(button, true);
    const result = frame();
    input.vmouse(button, false);
    return result;
  };
  const ammo = () => mods.sel.get(game.tool)?.ammo;
  return { game, mods, input, frame, press, turn, click, ammo, ensure, vm, longGuns };
}

test('L opens the menu, the right button goes to the next place, the wheel changes the part: all of it is kept', () => {
  const { game, mods, frame, press, turn, click, longGuns, ensure } = armed();
  expect(press('KeyL')).toMatchObject({ open: true });
  expect(longGuns.inspect).toBe(true);
  expect(turn(-1)).toMatchObject({ open: true, wheel: 0 }); // suppressor; nobody else sees the wheel
  // Only the number of clicks counts; the names tell which place each one reaches, starting from
  // the muzzle.
  for (const _ of ['optic', 'under', 'side']) click(2);
  turn(-1);
  // Checked before the magazine changes, because apply calls ensure again on every change while
  // the lamp is mounted.
  expect(ensure).toHaveBeenCalledTimes(1); // the lamp
  click(2);
  turn(1); // back past the first: the drum
  const { sel } = mods;
  expect(sel.get('ak')).toMatchObject({ muzzle: 'suppressor', side: 'light', mag: 'drum' });
  const gun = game.guns.get('ak');
  expect(gun?.W).toMatchObject({ magSize: 75, suppressed: true });

  // The click that closes it is the trigger's, too
  expect(click(0)).toMatchObject({ open: false, click: true });
  // Filled by hand, since a larger magazine brings no rounds: rate only ever lowers the count,
  // here to min(75, 30) = 30 once the standard magazine is back.
  if (gun) gun.ammo = 75;
  // Half a second passes so that the next L isn't taken for the second of two quick presses.
  frame(0.5);
  press('KeyL');
  for (let n = 0; n < 4; n++) click(2);
  turn(-1);
  expect(gun?.ammo).toBe(30); // the standard magazine holds no more

  const again = armed();
  expect(again.mods.sel.get('ak')).toEqual(sel.get('ak'));
});

test('what is stored and no longer offered gives way alone; guns of packs that are not there are remembered', () => {
  const kept = { muzzle: 'mod:x:y', optic: null };
  // Only the compensator is on offer. The words constructor and toString are names that every
  // plain object inherits, so a careless lookup in a table would find them and accept them as
  // choices.
  const saved = {
    pistol: { muzzle: 'comp', mag: 'ext', optic: 'constructor' },
    rocket: 'toString',
    'mod:pack:gun': kept,
  };
  store.set('quv.gunmods', JSON.stringify(saved));
  const { mods, press, turn } = armed();
  expect(mods.sel.get('pistol')).toMatchObject({ muzzle: 'comp', mag: null, optic: 'iron' });
  expect(mods.rl).toBe('normal');
  press('KeyL');
  // A change of one gun writes the whole store, which must carry along the entry of the pack that
  // isn't loaded.
  turn(-1);
  expect(JSON.parse(store.get('quv.gunmods') ?? '')['mod:pack:gun']).toEqual(kept);
});

test('two quick presses look the gun over; the right button ends that, a third press opens the menu', () => {
  const { mods, input, press, frame, game } = armed();
  press('KeyL');
  expect(press('KeyL')).toMatchObject({ open: false });
  // The view eases over, so it takes many frames; after 1.5 s the weight must be exactly 1, not
  // just close to it.
  for (let t = 0; t < 1.5; t += 1 / 60) frame();
  expect(mods.look.w).toBe(1);
  input.vmouse(2, true);
  for (let t = 0; t < 0.5; t += 1 / 60) frame();
  expect(mods.look.w).toBeLessThan(0.01);
  input.vmouse(2, false);
  expect(press('KeyL')).toMatchObject({ open: true });
  game.tool = 'knife';
  expect(frame()).toMatchObject({ open: false });
});

test("the player's own bullet is offered while it exists, also by guns that had no choice", () => {
  // With no ammunition of its own and a base other than the shotgun, this gun gets fmj put before
  // custom, and loses the whole list again when the bullet is deleted.
  GUN_OPTS.set('mod:a:b', { bore: 0.01, mod: true, base: 'ak', muzzle: ['none', 'comp'], ammo: null });
  const { game, mods, ammo } = armed();
  mods.register('mod:a:b');
  ensureCustom('bullet');
  expect(GUN_OPTS.get('mod:a:b')?.ammo).toEqual(['fmj', 'custom']);
  const sel = mods.sel.get('ak');
  if (sel) sel.ammo = 'custom';
  mods.apply('ak');
  const { muzzleVelocity } = game.guns.get('ak')?.W ?? {};
  // No apply follows: the change of gear itself has to rate the guns that are loaded with the
  // bullet.
  setCustom('bullet', { mat: 'custom', dens: 1 });
  expect(game.guns.get('ak')?.W.muzzleVelocity).not.toBe(muzzleVelocity);
  deleteCustom('bullet');
  expect([ammo(), game.guns.get('ak')?.W.round]).toEqual(['fmj', undefined]);
  expect([GUN_OPTS.get('mod:a:b')?.ammo, mods.sel.get('mod:a:b')?.ammo]).toEqual([null, null]);
  GUN_OPTS.delete('mod:a:b');
});

test('a bullet in the air stays what it was when the gun is loaded with something else', () => {
  const { game, mods } = armed();
  const gun = game.guns.get('ak');
  const st = gun?.shot(new Vector3(0, 1.5, 0), new Vector3(0, 0, 1));
  const sel = mods.sel.get('ak');
  if (sel) sel.ammo = 'pepper';
  mods.apply('ak');
  // The shot was fired before the change and must keep the numbers of that moment, so apply may
  // not alter them in place.
  expect([gun?.W.bulletMass, st?.W.bulletMass]).toEqual([0.0032, 0.0079]);
});

test('a painted magazine is copied without its paint, and the factory shape survives every change', () => {
  const { mods, longGuns } = armed();
  const gun = model('ar', { furniture: 0, magazine: 4, barrel: 7 });
  longGuns.setModel('ar', gun);
  const { mag } = gun.userData;
  if (!(mag instanceof Mesh)) throw new Error('It has a magazine.');
  const factory = mag.geometry;
  const disposed = vi.fn();
  factory.addEventListener('dispose', disposed);
  // The geometry is looked up at each call, because a change of magazine replaces it on the same
  // mesh.
  const colour = () => mag.geometry.getAttribute('color').getY(0);
  const plain = colour();
  const choose = (choice: object) => {
    Object.assign(mods.sel.get('ar') ?? {}, choice);
    mods.apply('ar');
  };
  choose({ ammo: 'pepper' });
  expect(colour()).not.toBe(plain);
  // Pepper paints only the standard magazine. dress first takes the paint off, then mounts the
  // longer one as a copy of the plain colours, and the paint that follows leaves it alone.
  choose({ mag: 'ext' });
  expect([mag.geometry === factory, colour()]).toEqual([false, plain]);
  choose({ mag: 'std', ammo: 'fmj' });
  expect([mag.geometry === factory, colour()]).toEqual([true, plain]);
  // The factory geometry is put back for the standard magazine, so it mustn't be disposed of along
  // with the copies.
  expect(disposed).not.toHaveBeenCalled();
});
