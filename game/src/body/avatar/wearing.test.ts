// People who wear the player's avatars, in the whole game.

import { Box3, DoubleSide, MeshBasicMaterial, type SkinnedMesh, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { testAvatar } from '../../../../tools/avatars/test-avatar';
import { openGame } from '../../main/scene';
import type { Human } from '../human/human';

/**
 * One game serves all the tests below, so settings and imported avatars carry over from one to the
 * next. The game's modules are imported dynamically after it has opened; static imports would be
 * evaluated before this await.
 */
const { game, play, playLoading, press, screen } = await openGame();
const { equipArmor } = await import('../armor/wear');
const { VRM_DBG } = await import('./drive');
const { yoxiMaskSwap } = await import('../design/mask');
const { isPerson } = await import('../human/person');
const { B } = await import('../skeleton/bones');
const { S } = await import('../../core/settings');

const lib = game.vrmLib!;

/** Newest first. There is no database, so they have to last: more than are kept in memory otherwise. */
async function imported() {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The list has the newest first, so its first entry is the second elf-0 and its last one elf-1.
  // Tests that take it apart by position rely on this order.
  for (const version of ['1', '0', '0'] as const) {
    await lib.importFile(new File([new Uint8Array(await testAvatar(version))], `elf-${version}.vrm`));
  }
  return lib.list;
}

/** Resolves while the avatar is being fitted: the build gives the thread back when it has worked for a while. */
async function fitting(h: Human): Promise<void> {
  const { now } = performance;
  let ms = now();
  // Each reading is 10 ms after the one before, more than the 6 ms slice in VRMSkin._yield. So
  // every such check gives the thread back, and the polling gets its turn in mid-build.
  performance.now = () => (ms += 10);
  try {
    await vi.waitFor(() => expect(h.vrmBinding).toBe(true), { interval: 1 });
  } finally {
    // Put back even if the wait fails, or later tests would run on a clock that counts calls.
    performance.now = now;
  }
}

const someone = () => game.creatures.filter(isPerson)[0];

test('the face blinks, shows fear and pain, and goes slack in death', async () => {
  await playLoading('person 0,3 avatar; wait 0.1');
  // fx is one object that the skin keeps and changes in place, so this reference shows each later
  // state.
  const { fx, meshes } = someone().vrm!;
  let blinks = 0;
  for (let t = 0, shut = false; t < 12; t += 0.1) {
    play('wait 0.1');
    // Counts only the step in which the lids close: a blink that spans several steps of 0.1 s
    // still counts once.
    if (fx.blink > 0.8 && !shut) blinks++;
    shut = fx.blink > 0.8;
  }
  expect(blinks).toBeGreaterThanOrEqual(2);
  expect(blinks).toBeLessThanOrEqual(4);
  expect([fx.sad, fx.surprised]).toEqual([0, 0]);
  game.onGunshot(someone().pelvis, 1);
  play('wait 0.5');
  expect(fx.surprised).toBeGreaterThan(0.2);
  play('shoot belly; wait 1');
  expect(fx.sad).toBeGreaterThan(0.6);
  someone().phys.kill('debug');
  play('wait 2');
  expect(fx).toEqual({ blink: 0.55, aa: 0.3, sad: 0, angry: 0, surprised: 0 });
  const face = meshes.find(({ name }) => name.startsWith('Face'));
  // Object.values follows the order in which VRMSkin declares fx: blink, aa, sad, angry,
  // surprised. Reordering those fields breaks this.
  expect(face?.morphTargetInfluences).toEqual(Object.values(fx)); // in the order of its targets
});

test('through a hole in the belly one sees the far side of the clothes from within', async () => {
  await playLoading('person 0,3 avatar; wait 0.1; shoot belly; wait 0.1');
  const { vrm, wounds } = someone();
  const suit = () => [vrm!.meshes.find(({ name }) => name.startsWith('Suit'))!.material].flat()[0];
  // The shot alone must not have made the suit two-sided, or the check after addCavity would prove
  // nothing.
  expect(suit().side).not.toBe(DoubleSide);
  someone().addCavity(wounds[0], false, 0.05);
  play('wait 0.1');
  expect(suit().side).toBe(DoubleSide);
});

test('hair hangs still from the first moment on until its wearer is shoved; shadows are thrown as by everybody', async () => {
  await playLoading('person 0,3 avatar; wait 0.05');
  const { vrm, mesh } = someone();
  const hair = vrm!.meshes.find(({ name }) => name.startsWith('Hair'))!;
  const tip = lowest(hair);
  const hangs = () => {
    game.world.scene.updateMatrixWorld();
    const at = hair.getVertexPosition(tip, new Vector3()).applyMatrix4(hair.matrixWorld);
    // In the head's frame the head's own movement cancels out, and only the swing of the hair is
    // left. The clone is needed because invert works in place and would spoil the bone's matrix.
    return at.applyMatrix4(mesh.skeleton.bones[B.HEAD].matrixWorld.clone().invert());
  };
  const before = hangs();
  play('wait 1');
  expect(hangs().distanceTo(before)).toBeLessThan(0.03); // m
  play('push 0,3; wait 0.2');
  expect(hangs().distanceTo(before)).toBeGreaterThan(0.1);

  const throwsShadow = () => {
    play('wait 0.1');
    return vrm!.meshes.map(({ castShadow }) => castShadow);
  };
  expect(throwsShadow()).not.toContain(true);
  S.fx.npcShadows = true;
  expect(throwsShadow()).not.toContain(false);
  // The shadow setting is still on here, so it is the x-ray view that takes the shadows away.
  play('key KeyX; wait 0.2');
  expect(throwsShadow()).not.toContain(true);
});

/**
 * Goes by the stored positions, before any bone moves them. It returns an index, so that the same
 * vertex can be followed through every pose.
 */
function lowest({ geometry: { attributes } }: SkinnedMesh): number {
  const { position } = attributes;
  let low = 0;
  for (let v = 0; v < position.count; v++) if (position.getY(v) < position.getY(low)) low = v;
  return low;
}

test('hair and glasses are gone with the head that the player looks out of, and come back', async () => {
  await playLoading('person 0,3 avatar; wait 0.1');
  const { vrm } = someone();
  const glasses = vrm!.vrm.scene.getObjectByName('Glasses')!;
  const sizes = () => {
    play('wait 0.1');
    game.world.scene.updateMatrixWorld();
    const hair = vrm!.meshes.find(({ name }) => name.startsWith('Hair'))!;
    return [reach(hair), new Box3().setFromObject(glasses).getSize(new Vector3()).length()];
  };
  const before = sizes();
  // Both must have a real size first; otherwise the check for less than 0.001 could pass without
  // anything being hidden.
  expect(Math.min(...before)).toBeGreaterThan(0.1); // m
  someone().fpHide = true;
  expect(Math.max(...sizes())).toBeLessThan(0.001);
  someone().fpHide = false;
  // One digit means within 0.05 m, which leaves room for hair that has swung a little.
  expect(sizes()).toEqual(before.map((size) => expect.closeTo(size, 1)));
});

test('X sees through an avatar and back, also while time is frozen', async () => {
  await playLoading('person 0,3 avatar; wait 0.1; key KeyP; wait 2');
  // The shell's material is taken once, before X is pressed, and compared by identity. It has to
  // exist by now and stay the same object.
  const { meshes, ghost } = someone().vrm!;
  /** Once: outlines would be a second shell. */
  const seenThrough = () =>
    meshes.every(({ material }) => [material].flat().filter((each) => each === ghost).length === 1);
  const { time } = someone();
  play('key KeyX; wait 0.2');
  expect(seenThrough()).toBe(true);
  play('key KeyX; wait 0.2');
  expect(seenThrough()).toBe(false);
  expect(someone().time).toBe(time);
});

/**
 * Diagonal of the box around the vertices as bones and morphs place them, in the mesh's own space.
 * The corner vector is scratch: expandByPoint takes over its numbers, so it can be refilled each
 * time.
 */
function reach(mesh: SkinnedMesh): number {
  const box = new Box3();
  const corner = new Vector3();
  for (let v = 0; v < mesh.geometry.attributes.position.count; v++) {
    box.expandByPoint(mesh.getVertexPosition(v, corner));
  }
  return box.getSize(corner).length();
}

test('the avatar asked for last is worn, nothing of the other stays, and armour waits for neither', async () => {
  const [elf, , oldest] = await imported();
  play('person 0,3 woman; wait 0.1');
  const h = someone();
  yoxiMaskSwap(h, new MeshBasicMaterial());
  const { children } = game.world.scene;
  // Counted before any avatar is put on, so that the last check can tell whether one left
  // something in the scene.
  const before = children.length;
  equipArmor(h, 'none', 'police');
  const first = lib.apply(h, elf, false);
  await fitting(h);
  // Comes while the first avatar is still being fitted: the head must stay without the steel
  // helmet.
  equipArmor(h, 'steel', 'police');
  expect(h.armor?.head).toBe('none');
  const second = lib.apply(h, oldest, false);
  // The first request was overtaken in mid-build, so it resolves to null instead of a skin.
  expect(await first).toBeNull();
  expect(await second).toBe(h.vrm);
  await lib.apply(h, elf, false);
  expect([h.vrmBinding, h.armor ?? null, h.yoxiHair, h.yoxiMask]).toEqual([false, null, null, null]);
  for (const [mode, avatar, own] of [
    ['native', false, true],
    ['both', true, true],
    ['vrm', true, false],
  ] as const) {
    // Stays set after the loop, so the rest of the test runs in the last mode, 'vrm'.
    VRM_DBG.mode = mode;
    play('wait 0.1');
    expect([h.vrm?.root.visible, h.mats.normal.visible]).toEqual([avatar, own]);
  }

  play('menu debug vrm; wait 0.1');
  expect(screen()).toMatch(/elf-0\.vrm\s+0\.4MB\s+\(3\)/);
  expect(screen()).toMatch(/#\d+ .* Test avatar\s+x\d\.\d\d/);
  press('Remove', 'Remove VRM from all');
  const own = [h.mats.normal.visible, h.yoxiHair, h.yoxiMask].every(Boolean);
  expect([h.vrm, own, children.length]).toEqual([null, true, before]);
});

test('who is put up at the crosshair faces the player, and may leave before the avatar fits', async () => {
  await imported();
  play('player 0,-9,0,-10; menu debug vrm; wait 0.1');
  press('Spawn', 'VRM NPC at crosshair');
  const h = someone();
  const { position } = game.player;
  // A heading of 0 looks along +z: for a player straight ahead on that axis atan2(0, 3) is 0, for
  // one along +x atan2(3, 0) is π/2.
  expect(h.loco.heading).toBeCloseTo(Math.atan2(position.x - h.rag.x[0], position.z - h.rag.x[2]), 1);
  const before = game.world.scene.children.length;
  await fitting(h);
  game.remove(h);
  // A build learns that its skin is dead only when _yield resumes and throws, so the flag may fall
  // some time after the removal. That error must not show up in lib.err.
  await vi.waitFor(() => expect(h.vrmBinding).toBe(false));
  expect([h.vrm, lib.err, game.world.scene.children.length < before]).toEqual([null, '', true]);
});

test('a marked avatar turns up for its role half of the time, on three people at most', async () => {
  const [elf] = await imported();
  elf.cqb = true;
  const drawn = (role: 'cqb' | 'map') =>
    Array.from({ length: 200 }, () => lib.pickFor(role)).filter((entry) => entry === elf).length;
  expect(drawn('map')).toBe(0);
  // Half of 200 draws is 100, with a standard deviation of about 7. A margin of 30 is over four of
  // those, so chance alone hardly ever fails this.
  expect(Math.abs(drawn('cqb') - 100)).toBeLessThan(30);
  play('person 0,3; person 1,3; person 2,3; wait 0.1');
  // Not awaited, so that the next draws happen while the three are still being fitted: requests
  // have to count towards the limit, too.
  const worn = game.creatures.map((c) => lib.apply(c, elf));
  expect(drawn('cqb')).toBe(0); // though none of them is dressed yet
  game.remove(game.creatures[0]);
  expect(drawn('cqb')).toBeGreaterThan(50);
  // Lets the remaining builds end within this test, including that of the person who was removed.
  await Promise.all(worn);
});
