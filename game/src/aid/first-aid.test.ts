/*
 * Puts one patient into a small world and treats them with the first-aid tools, then reads the
 * result from the body, the wound or the device. A test mostly aims the camera at a body particle
 * and holds the button while world and tool advance in step. Devices and tourniquets are also
 * driven directly through step and sync, without any input. Bodies move during play, so positions
 * are read from the ragdoll just before they are used.
 */
import { type Mesh, PerspectiveCamera, Scene, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { WOUND } from '../body/creature/wounds';
import { newBallisticsFrame } from '../body/health/posed-skin';
import { traceSkin } from '../body/health/skin-crossings';
import type { Human } from '../body/human/human';
import { addPerson, play, testHub } from '../body/human/test-hub';
import { P } from '../body/skeleton/particles';
import { Input } from '../core/input';
import { randomizer } from '../core/random';
import type { Game } from '../game';
import { Player } from '../player/player';
import { FirstAid } from './first-aid';

function ward(): { game: Game; h: Human; aid: FirstAid; input: Input } {
  // Restarted for each ward, so a test's random numbers don't depend on how many an earlier one
  // has drawn.
  vi.spyOn(Math, 'random').mockImplementation(randomizer(9));
  const game = testHub();
  Object.assign(game, { vm: { scene: new Scene() } });
  game.player = new Player(new PerspectiveCamera(), game.world);
  // Shared with the player: look() moves this camera, and use() hands the same one to the tool.
  game.camera = game.player.camera;
  const aid = new FirstAid(game);
  game.firstAid = aid;
  const h = addPerson(game, { z: 0 });
  play(game, 0.1);
  const input = new Input({} as HTMLCanvasElement);
  return { game, h, aid, input };
}

/** Looks at particle i from 1.2 m in front. */
function look({ game, h }: { game: Game; h: Human }, i: number, up = 0): void {
  const target = new Vector3().fromArray(h.rag.x, 3 * i);
  target.y += up;
  game.camera.position.copy(target).add(new Vector3(0, 0, 1.2));
  game.camera.lookAt(target);
  game.camera.updateMatrixWorld();
}

/** Runs world and tool together; the button is held for as long. */
function use(ward: { game: Game; aid: FirstAid; input: Input }, tool: string, seconds: number): void {
  const { game, aid, input } = ward;
  input.vmouse(0, true);
  // The callback runs inside play, so the patient goes on bleeding, falling or breathing between
  // two updates of the tool. The press comes before the first frame and the release after the
  // last.
  play(game, seconds, () => {
    aid.update(1 / 60, 1 / 60, input, game.camera, true, tool);
    aid.step(1 / 60);
    input.endFrame();
  });
  input.vmouse(0, false);
  input.endFrame();
}

test('compressions keep 110 a minute and pump only a heart that stands still', () => {
  const w = ward();
  const { h, game } = w;
  h.phys.cardiacArrest = true;
  const pushes = vi.spyOn(game.audio, 'med');
  h.setState('unconscious');
  // Gives the body time to fall before the chest is located; a position taken earlier would aim at
  // empty air.
  play(game, 3);
  const from = new Vector3().fromArray(h.rag.x, 3 * P.CHEST);
  // The 0.02 m sideways keep the view from running exactly along the camera's up axis, where
  // lookAt has no clear roll.
  game.camera.position.copy(from).add(new Vector3(0, 1.2, 0.02));
  game.camera.lookAt(from);
  game.camera.updateMatrixWorld();
  use(w, 'cpr', 6);
  // 110 a minute over 6 s makes 11 pushes; one more or less is allowed for where the first one
  // falls.
  expect(pushes.mock.calls.length).toBeGreaterThanOrEqual(10);
  expect(pushes.mock.calls.length).toBeLessThanOrEqual(12);
  expect(h.phys._cprAcc).toBeGreaterThan(5);
});

// The first two rows differ only in the vessel, and the third has a vein with a stronger flow and
// a wider hole. `left` is the share of the bleeding that the dressing lets through: 0.03 means
// that dress is 0.97.
test.each([
  { bleed: 0.3, type: 'vein' as const, hole: 0.004, kind: 'bandaid', left: 0 },
  { bleed: 0.3, type: 'artery' as const, hole: 0.004, kind: 'gauze', left: 0.03 },
  { bleed: 4, type: 'vein' as const, hole: 0.012, kind: 'gauze', left: 0 },
])('a $type that bleeds $bleed ml/s gets $kind', ({ bleed, type, hole, kind, left }) => {
  const w = ward();
  const { h } = w;
  const at = new Vector3().fromArray(h.rag.x, 3 * P.SPINE);
  // It lies 0.12 m in front of the spine and faces +Z, the side from which look() places the
  // camera.
  const wound = h.addWound(h.def.CHEST_BONE, at.x, at.y, at.z + 0.12, 0, 0, 1, WOUND.ENTRY, hole);
  const injury = h.phys.addBleed(type, 'a.aorta', bleed, false, wound, 0.3);
  look(w, P.SPINE);
  use(w, 'bandage', 0.1);
  expect(wound.dressed).toBe(kind);
  expect(1 - injury.dress).toBeCloseTo(left);
});

test.each([
  { tool: 'painkiller', drug: 'analgesia' },
  { tool: 'hemostat', drug: 'txa' },
  { tool: 'sedative', drug: 'sedation' },
] as const)('the $tool gives $drug and nothing else', ({ tool, drug }) => {
  const w = ward();
  const { phys } = w.h;
  look(w, P.CHEST);
  use(w, tool, 0.1);
  // Collects whichever of the three levels has risen, so a missing drug fails the comparison just
  // as an extra one does.
  const given = (['analgesia', 'txa', 'sedation'] as const).filter((name) => phys[name] > 0);
  expect(given).toEqual([drug]);
});

/** m between each point of a pad and the skin under it. */
function gaps(h: Human, pad: Mesh): number[] {
  pad.updateMatrixWorld();
  newBallisticsFrame();
  // The pad's own -Y points into the body. Its quaternion is taken as the world direction, which
  // holds only while no parent turns the pad.
  const { x, y, z } = new Vector3(0, -1, 0).applyQuaternion(pad.quaternion);
  const { position } = pad.geometry.attributes;
  return Array.from({ length: position.count }, (_, n) => {
    const p = new Vector3().fromBufferAttribute(position, n).applyMatrix4(pad.matrixWorld);
    // The ray starts 0.05 m outside the point and runs 0.1 m, so it finds skin up to 0.05 m on
    // either side. With t = 0.057 the pad floats 7 mm above the skin; a negative gap means that it
    // has sunk in. A ray that misses gives -0.05, which is beyond the 0.01 m allowed below and so
    // shows up as a failure.
    const [skin] = traceSkin(h, p.x - 0.05 * x, p.y - 0.05 * y, p.z - 0.05 * z, x, y, z, 0.1);
    return (skin?.t ?? 0) - 0.05;
  });
}

test('the defibrillator takes 10.4 s to its shock, and only for a heart that it can help', () => {
  for (const helps of [true, false]) {
    const w = ward();
    const { h, aid, game } = w;
    h.phys.cardiacArrest = helps;
    const shock = vi.spyOn(h.phys, 'shock');
    look(w, P.CHEST);
    use(w, 'aed', 0.1);
    expect(aid.devices).toHaveLength(1);
    // Only step runs from here on: once placed, the device works without the button. After 0.1 +
    // 10 s there must be no shock, after 0.6 s more there must be one, which brackets 10.4 s.
    play(game, 10, () => aid.step(1 / 60));
    expect(shock).not.toHaveBeenCalled();
    play(game, 0.6, () => aid.step(1 / 60));
    expect(shock).toHaveBeenCalledTimes(helps ? 1 : 0);
    aid.sync();
    for (const pad of aid.devices[0].pads) {
      const chest = new Vector3().fromArray(h.rag.x, 3 * P.CHEST);
      expect(pad.position.distanceTo(chest)).toBeLessThan(0.25);
      if (!helps) expect(gaps(h, pad).filter((gap) => Math.abs(gap) > 0.01)).toEqual([]); // the other one has fallen
    }
    aid.devices[0].model.group.position.x += 2.2; // as if the patient had left
    aid.step(1 / 60);
    expect(aid.devices[0].phase).toBe('detach');
    aid.clear();
    expect(aid.devices).toHaveLength(0);
  }
});

test('one thing at a time is in the hand, and none once it is put away', () => {
  const { game, aid } = ward();
  for (const [tool, shown] of [
    ['bandage', 1],
    ['painkiller', 1],
    ['ak', 0],
  ] as const) {
    // One second of frames lets the old tool sink out of sight and the new one come up. The same
    // aid goes through the three rows, so a tool that stayed visible would raise the next count.
    for (let n = 0; n < 60; n++) aid.updateView(1 / 60, tool, game.player);
    expect(game.vm.scene.children.filter(({ visible }) => visible)).toHaveLength(shown);
  }
});

test('a tourniquet stops all that bleeds there, sits on the limb and goes with it', () => {
  const { h, aid, game } = ward();
  const [bone] = [15]; // the left thigh
  const { frames } = h.rag;
  // A bone's frame is a 4x4 matrix of 16 numbers; those from 12 on hold its origin.
  const at = new Vector3().fromArray(frames, 16 * bone + 12);
  const wound = h.addWound(bone, at.x, at.y - 0.15, at.z + 0.07, 0, 0, 1, WOUND.ENTRY, 0.005);
  const inner = h.phys.addBleed('artery', 'a.femoral', 8, true, wound, 1);
  aid.tourniquet(h, wound);
  expect([inner.dress, wound.tq]).toEqual([1, true]);
  aid.sync();
  const [strap] = aid.tqs[0].things;
  // The wound is about 0.166 m from the bone's origin (0.15 down, 0.07 forward), so the strap has
  // to sit nearer to it than the wound does.
  expect(strap.position.distanceTo(at)).toBeLessThan(0.16);
  // Emptied in place, so whoever holds this array sees the patient gone; the next sync must then
  // drop the strap.
  game.creatures.length = 0;
  aid.sync();
  expect(aid.tqs).toHaveLength(0);
});
