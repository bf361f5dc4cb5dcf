// What the player sees of weapons in play, with their real models.

import { expect, test, vi } from 'vitest';
import { openGame } from '../main/scene';
import type { Selection } from './attachments/offer';
import type { GunModelData } from './long-guns/model-data';

/**
 * One game is opened once, by a top-level await, and serves every test below.
 */
const { game, play, painted, lookAt } = await openGame();
/**
 * These modules are asked for only once openGame has resolved; a static import would be evaluated
 * before that call.
 */
const { Mesh, Vector3 } = await import('three');
const { ensureCustom, deleteCustom } = await import('../core/custom');
const { loadOptics } = await import('./attachments/parts/optics');
const { DROP } = await import('../body/health/fluids');

const FRAME = 1 / 60; // s

/**
 * Throws instead of handing back undefined, so a misspelt kind fails here and not at some later
 * property.
 */
function gun(kind: string) {
  const model = game.longGuns.models.get(kind);
  if (!model) throw new Error(`There is no ${kind}.`);
  return model;
}

function part(kind: string, name: 'bolt' | 'hammer') {
  const mesh = gun(kind).userData[name];
  if (!mesh) throw new Error(`The ${kind} has no ${name}.`);
  return mesh;
}

/**
 * The choice takes effect only through `apply`, so the model's data is read after it. For a kind
 * without a selection the parts land in a throwaway object and nothing is mounted.
 */
function mount(kind: string, parts: Partial<Selection>): GunModelData {
  Object.assign(game.mods.sel.get(kind) ?? {}, parts);
  game.mods.apply(kind);
  return gun(kind).userData;
}

/** The least and the most that something measures in the next seconds. */
function range(seconds: number, value: () => number): [least: number, most: number] {
  // The value before the first step counts too. `value` must read something live, such as a
  // position the game changes in place; a number copied beforehand would give the same reading
  // throughout.
  const seen = [value()];
  for (let t = 0; t < seconds; t += FRAME) {
    // Stepping by single frames catches a peak that is over before the time is up; one long wait
    // would show only where things ended.
    play(`wait ${FRAME}`);
    seen.push(value());
  }
  return [Math.min(...seen), Math.max(...seen)];
}

// ---- guns

test('a shot lights a flash before the muzzle, and throws the gun back and its muzzle up', () => {
  play('player 0,-6; tool ak; wait 1');
  const { position, rotation } = gun('ak');
  // Both numbers are copied before the shot, because `position` and `rotation` are the gun's own
  // objects and move with it.
  const [z, up] = [position.z, rotation.x];
  play('click 0.02; wait 0.02');
  const { flash } = game.longGuns;
  // Forward is -z, so the flash has to lie more than 0.3 farther along -z than the gun's origin.
  expect([flash.visible, flash.position.z < position.z - 0.3]).toEqual([true, true]);
  // `range` itself plays the 0.1 s, so the muzzle's rise on the next line is measured after that
  // time, not right at the shot.
  expect(range(0.1, () => position.z)[1]).toBeGreaterThan(z + 0.003);
  expect(rotation.x).toBeGreaterThan(up);
});

test("a suppressor hides the pistol's flash", () => {
  play('player 0,-6; wait 1; click 0.02; wait 0.02');
  // Shows that a bare muzzle does flash; without this, the darkness after the second shot would
  // prove nothing about the suppressor.
  expect(game.vm.flash.visible).toBe(true);
  Object.assign(game.mods.sel.get('pistol') ?? {}, { muzzle: 'suppressor' });
  game.mods.apply('pistol');
  play('wait 0.5; click 0.02; wait 0.02');
  expect(game.vm.flash.visible).toBe(false);
});

test.each(['mp5', 'uzi'])('the handle of the %s is pulled in its reload, and home again', (kind) => {
  // One round is fired first because a reload is refused while the magazine is full.
  play(`player 0,-6; tool ${kind}; wait 1; click 0.02; wait 0.2; key KeyR`);
  const { position } = part(kind, 'bolt');
  const home = position.z;
  // The 3 s outlast both reloads, 2.6 s for the mp5 and 2.3 s for the uzi, so the handle must be
  // home again when the next line looks.
  expect(range(3, () => position.z)[1]).toBeGreaterThan(home + 0.03);
  expect(position.z).toBeCloseTo(home);
});

test("the revolver's hammer falls forward with the shot, and is drawn back", () => {
  play('player 0,-6; tool revolver; wait 1');
  // A point 0.01 above the hammer's pivot, turned with it: tilted by an angle a about x, its z is
  // 0.01 x sin a, and a smaller z means farther forward.
  const tip = () => new Vector3(0, 0.01, 0).applyQuaternion(part('revolver', 'hammer').quaternion).z;
  const cocked = tip();
  play('click 0.02; wait 0.05');
  // 0.003 of 0.01 is a change of 0.3 in the sine, about 17 degrees for a hammer near upright.
  expect(tip()).toBeLessThan(cocked - 0.003);
  play('wait 0.6');
  // Four digits allow an error of 0.00005. The usual two would allow 0.005, more than the fall
  // tested above, and a hammer that stayed down could pass.
  expect(tip()).toBeCloseTo(cocked, 4);
});

test('a gun that is taken in the middle of a reload of another one aims and fires at once', () => {
  // The ak needs 2.5 s and has had about 1 s by the first check, so its reload is still running,
  // out of the hand, while the shotgun must already be level.
  play('player 0,-6; tool ak; wait 1; click 0.02; wait 0.2; key KeyR; wait 0.3; tool shotgun; aim; wait 0.7');
  expect(Math.abs(gun('shotgun').rotation.z)).toBeLessThan(0.02);
  play('click 0.05; wait 0.1');
  expect(game.guns.get('shotgun')?.ammo).toBe(game.guns.get('shotgun')!.W.magSize - 1);
});

test('who looks through the scope hits what its mark shows, soon after the gun has come up', () => {
  play('player 0,-2; person 0,4; tool barrett; wait 1.2; aim; wait 0.8');
  expect(game.sniper.scoped).toBeGreaterThan(0.95);
  game.sniper.kcChance = 0;
  play('click; wait 0.2');
  expect(game.creatures[0].wounds.length).toBeGreaterThan(0);
});

test('the mark in the scope lies where the bullet will arrive, on the same side of the middle', () => {
  play('player 0,-2; tool barrett; aim; wait 1');
  const { sniper, camera } = game;
  const drawn: number[] = []; // px below the middle
  for (const canvas of document.querySelectorAll('canvas')) {
    // A canvas hands back the same 2d context each time, so later drawing calls this replacement.
    // It keeps only the second coordinate and draws no line.
    Object.assign(canvas.getContext('2d') ?? {}, { lineTo: (_: number, down: number) => drawn.push(down) });
  }
  const { point } = sniper.lock;
  // getWorldDirection writes into the lock's own point, which then moves 30 m along the view and 1
  // m down: about 1.9 degrees below the middle.
  camera.getWorldDirection(point).multiplyScalar(30).add(camera.position).y -= 1;
  Object.assign(sniper.lock, { p: 1, ok: true, c: null });
  play(`wait ${FRAME}`);
  expect(Math.min(...drawn)).toBeGreaterThan(20);
  // Needed beside the line above: the minimum of an empty list is Infinity, which would pass as
  // greater than 20 with nothing drawn.
  expect(drawn.length).toBeGreaterThan(0);
});

// ---- what is mounted

test('the wheel turns the power of an optic up and down, as it does at the scope', async () => {
  await loadOptics();
  mount('ar', { optic: 'prism' });
  play('player 0,-6; tool ar; aim; wait 1');
  const turned = (way: number) => {
    play(`wheel ${way}; wait 0.1`);
    return game.mods.pz;
  };
  // The elements are evaluated from left to right, so the wheel goes down first and then up from
  // there.
  const [less, more] = [turned(-1), turned(1)];
  expect(more).toBeGreaterThan(less);
});

test('a lamp at the side of a rifle clamps onto it', () => {
  const { light } = mount('ak', { side: 'light' });
  if (!light) throw new Error('There is no lamp.');
  const [housing] = light.children;
  if (!(housing instanceof Mesh)) throw new Error('It has no housing.');
  housing.geometry.computeBoundingBox();
  // Only the lamp's turn is applied, not its place, so x is measured from the point at which the
  // lamp is mounted.
  const middle = housing.geometry.boundingBox?.getCenter(new Vector3()).applyQuaternion(light.quaternion);
  expect(middle?.x).toBeGreaterThan(0.001); // of the rifle, which lies to its right
});

test("the lamp on the gun doesn't shine from the eyes of somebody through whom the player looks", () => {
  mount('ak', { side: 'light' });
  play('player 0,-6; person 0,-2; tool ak; wait 0.5');
  game.flashlight.on = true;
  play('wait 0.2');
  // Proves that the lamp does shine from the player's own eyes, so that the darkness below comes
  // from the change of view.
  expect(game.flashlight.lit).toBe(true);
  play('chip; wait 0.5; key KeyV; wait 0.5');
  expect([game.chip.viewing, game.flashlight.lit]).toEqual([true, false]);
  play('key KeyV; wait 0.5');
});

// ---- what bursts and burns

test('a grenade: a ball of fire, dust, and a burnt floor', () => {
  play('player 0,-9');
  // The spy still calls the real `spray`; it has to be in place before the explosion to record its
  // calls.
  const dust = vi.spyOn(game.blood, 'spray');
  game.explode(new Vector3(0, 0, -2));
  // Checked before any time is played: the flames must come from the explosion itself, not from a
  // later frame.
  expect(game.fire.flames.n).toBeGreaterThan(20);
  play('wait 0.2');
  expect(dust.mock.calls.some((call) => call.at(-1) === DROP.DUST)).toBe(true);
  expect([...painted]).toContain('SOOT');
});

test("the player's own grenade is thrown as they made it; once it is deleted, an ordinary one", () => {
  ensureCustom('grenade');
  game.mods.gren = 'custom';
  play('player 0,-9; tool grenade; wait 0.5; click 0.1; wait 0.3');
  expect(game.grenades.live[0].custom).not.toBeNull();
  deleteCustom('grenade');
  expect(game.mods.gren).toBe('frag');
});

test('a thrown grenade leaves the hand when that has swung forward', () => {
  play('player 0,-9; tool grenade; wait 0.5; click 0.1; wait 0.12');
  const [{ mesh }] = game.grenades.live;
  const held = game.viewTool.throwable('grenade');
  // 0.12 s after the click the grenade is already among the live ones, but hidden, while the one
  // in the hand is still shown. Showing both would double it.
  expect([held?.visible, mesh.visible]).toEqual([true, false]);
  expect(held?.position.z).toBeLessThan(-0.43);
  play('wait 0.2');
  expect(mesh.visible).toBe(true);
});

test("the flamethrower's canister drops out and comes back", () => {
  play('player 0,-9; tool flamer; wait 0.5; click 0.3; wait 0.4; key KeyR');
  const { tank, home } = game.viewTool.flamer;
  if (!tank) throw new Error('It has no canister.');
  expect(range(2.2, () => tank.position.y)[0]).toBeLessThan(home.y - 0.2);
  expect(tank.position.y).toBeCloseTo(home.y);
});

test('at the wheel it sets alight who sits beside the driver, however fast they go', () => {
  play('car sedan -30,-25,90,12; person -30,-22; board 1; tool flamer; drive inside; wait 0.7');
  const [{ rag, def }] = game.creatures;
  // `rag.x` is one flat row with three numbers to a point, so point 4 would have its coordinates
  // at 12, 13 and 14.
  const chest = 3 * def.CHEST;
  lookAt(rag.x[chest], rag.x[chest + 1], rag.x[chest + 2]);
  play('click 0.3; wait 0.3');
  expect(game.creatures[0].burning).toBeGreaterThan(0);
});

// ---- what is held in the hand

test('the taser shows two dots where its probes would strike', () => {
  play('player 0,-6; person 0,-2; tool taser; wait 1');
  const dots = game.world.scene.children.filter(
    (node) =>
      node.visible &&
      node instanceof Mesh &&
      node.geometry.type === 'PlaneGeometry' &&
      node.renderOrder === 9,
  );
  expect(dots).toHaveLength(2);
  // A precision of 0.7 digits allows half of 10^-0.7, about 0.1 m, so z may lie between roughly
  // -2.2 and -2.0.
  for (const { position } of dots) expect(position.z).toBeCloseTo(-2.1, 0.7); // on the body
});

test('a knife that slashes crosses the picture; water takes the blood off it', () => {
  play('player 0,-6; tool knife; wait 0.5; click 0.05');
  const { position } = game.viewTool.knife;
  const [left, right] = range(0.4, () => position.x);
  expect(right - left).toBeGreaterThan(0.3);
  game.knife.blood = 1;
  play('wait 1');
  // Time alone must not clean the blade, hence exactly 1 before the player goes to the water.
  expect(game.knife.blood).toBe(1);
  play('player -5,9.5; wait 8');
  expect(game.knife.blood).toBeLessThan(0.2);
});
