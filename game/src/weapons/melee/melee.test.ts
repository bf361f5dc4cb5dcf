/*
 * Plays blows frame by frame, at 60 a second, with a scripted input, then reads what they left on
 * a body: wounds, pain, speed or a severed limb. `hands` builds a fresh game for each case, and
 * `blow` presses, holds and releases one button and lets the move run out. That advances only the
 * weapon; the body's physics moves on just where a test calls `live`. Aiming goes through the
 * player's pitch, and `syncCamera` has to follow it, because the weapons are handed the camera.
 */
import { Scene, Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { KIND } from '../../body/anatomy/structures';
import { chestOf } from '../../body/creature/points';
import { addPerson } from '../../body/human/test-hub';
import { addMind, live } from '../../body/mind/trial';
import type { TrialBox } from '../../body/ragdoll/trial';
import { CUT_NECK } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { TrialInput } from '../../core/trial';
import type { Doors } from '../../doors/doors';
import { rangeHub, shooter } from '../trial';
import { Knife } from './knife';
import { Melee } from './melee';

function hands(distance: number, boxes: readonly TrialBox[] = []) {
  const game = rangeHub(boxes);
  game.knife = new Knife(game);
  game.melee = new Melee(game, { scene: new Scene() });
  shooter(game, -distance);
  return game;
}

const fingers = new TrialInput();

/** Presses a button for `hold` s and lets the move run out. */
function blow(
  game: ReturnType<typeof hands>,
  tool: 'knife' | 'fists' | 'bat',
  button = 0,
  hold = 0.02,
): void {
  const frame = (input: TrialInput) => {
    if (tool === 'knife') game.knife.update(1 / 60, input, game.camera, true);
    else game.melee.update(1 / 60, input, game.camera, true, tool);
  };
  frame(fingers.press(button));
  // At 0.02 s this runs for two frames, and the frame of the release counts too: 3/60 s of 1.2 s
  // is a charge of 0.042, under the 0.05 from which a blow is strengthened. At 1.3 s the charge is
  // full.
  for (let n = 60 * hold; n > 0; n--) frame(fingers.hold(button));
  // One second outlasts the longest of the `Melee` moves, a fully charged kick of 0.6 * 1.3 = 0.78
  // s.
  for (let n = 0; n < 60; n++) frame(fingers.hold());
}

/**
 * An endless plane across Z, so no ray gets round its sides. A plane behind the eye gives a
 * negative `t` and counts as a miss, like one beyond `maxT`.
 */
const STEEL_DOOR = (z: number) =>
  ({
    raycast: (o: Vector3, d: Vector3, maxT: number) => {
      const t = (z - o.z) / d.z;
      return t > 0 && t <= maxT
        ? { t, t1: t + 0.04, door: { kind: 'steel' }, mat: 0, wn: new Vector3(0, 0, -1) }
        : null;
    },
    occludes: () => true,
    _zone: () => -1,
    bash: vi.fn(),
    impulse: vi.fn(),
  }) as unknown as Doors;

describe('the knife', () => {
  test('slashes one cut into each bone that it crosses, the second time from the other side', () => {
    const game = hands(0.7);
    const h = addPerson(game, { heading: Math.PI });
    const cut = vi.spyOn(h, 'applyBlade');
    blow(game, 'knife');
    const first = game.knife.side;
    expect(cut.mock.calls.length).toBeGreaterThan(0);
    // `note` gathers all rays that meet one bone into one segment, and `cut` makes one wound of
    // it. A bone listed twice would mean that a single sweep was split.
    const bones = h.wounds.map((w) => w.bone);
    expect(new Set(bones).size).toBe(bones.length);
    game.player.pitch = Math.atan2(1.08 - game.player.eyePos.y, 0.7); // across the belly
    game.player.syncCamera(0);
    blow(game, 'knife');
    expect(game.knife.side).toBe(-first);
    expect(game.knife.blood).toBeGreaterThan(0.3);
  });

  test('slashes a finger deep, wherever it crosses the body', () => {
    const depths: number[] = [];
    for (let height = 0.9; height < 1.5; height += 0.05) {
      const game = hands(0.7);
      const h = addPerson(game, { heading: Math.PI });
      const cut = vi.spyOn(h, 'applyBlade');
      game.player.pitch = Math.atan2(height - game.player.eyePos.y, 0.7);
      game.player.syncCamera(0);
      blow(game, 'knife');
      // The spy still lets the cut happen; it only records the rays, which are the first argument.
      // Depth is counted along the ray from `t0`, not from the eye.
      const traces = cut.mock.calls.flatMap(([rays]) => rays.map(({ res }) => res));
      for (const { hits, t0 } of traces) depths.push(...hits.map(({ t }) => t - t0));
    }
    // The deepest hit of all heights has to lie between 2 and 2.6 cm. If nothing was hit, the
    // maximum is -Infinity and this line fails.
    expect(Math.max(...depths)).toBeGreaterThan(0.02);
    expect(Math.max(...depths)).toBeLessThan(0.026);
  });

  test.each([0.5, 1])('stabs into the organs from %f m', (far) => {
    const game = hands(far + 0.12);
    const h = addPerson(game, { heading: Math.PI });
    game.player.pitch = Math.atan2(1.08 - game.player.eyePos.y, far + 0.12); // under the ribs
    game.player.syncCamera(0);
    blow(game, 'knife', 2);
    expect([...h.hitStructs].some((i) => h.def.STRUCTS[i].kind === KIND.ORGAN)).toBe(true);
  });

  test('wounds where somebody is when the cut is made, not where they were', () => {
    const game = hands(0.7);
    const h = addPerson(game);
    game.knife.update(1 / 60, fingers.press(0), game.camera, true);
    for (let n = 0; n < 30; n++) {
      game.knife.update(1 / 60, fingers.hold(), game.camera, true);
      // Element 12 of a bone's matrix is its X position. At 0.025 m a frame the body ends 0.75 m
      // away, so a cut left at the place where the edge met it could lie too far from its bone.
      for (let b = 0; b < h.def.NB; b++) h.rag.frames[16 * b + 12] += 1.5 / 60; // walks to the side
    }
    const [w] = h.wounds;
    const at = h.woundWorld(w, new Vector3());
    expect(at.distanceTo(new Vector3().fromArray(h.rag.frames, 16 * w.bone + 12))).toBeLessThan(0.45);
  });

  test.each([0, 2])('stops at a closed door, with button %i', (button) => {
    const game = hands(1);
    // The door stands between the knife and the body. A ray that meets a door first returns before
    // it notes a bone, so the slash has nothing to cut.
    game.doors = STEEL_DOOR(-0.6);
    const h = addPerson(game);
    blow(game, 'knife', button);
    expect(h.wounds).toHaveLength(0);
  });
});

describe.each([0, 1])('beside somebody on the ground, crouched %i', (crouch) => {
  const TABLE: TrialBox = [6, 0.7, 0, 3, 0.06, 3];
  test.each([
    ['knife', 0],
    ['knife', 2],
    ['fists', 0],
    ['fists', 2],
    ['bat', 0],
  ] as const)('%s, button %i: reaches him, but not through a table', (tool, button) => {
    for (const under of [false, true]) {
      const game = hands(0, [TABLE]);
      const { h } = addMind(game);
      h.phys.conscious = 0;
      h.setState('unconscious');
      live(game, 2);
      // Position and previous position move together, since their difference is the speed: 6 m in
      // `x` alone would be 720 m/s at 120 steps a second.
      for (let o = 0; under && o < h.rag.x.length; o += 3) {
        h.rag.x[o] += 6;
        h.rag.px[o] += 6;
      }
      live(game, 0.1);
      const { player } = game;
      const chest = chestOf(h, new Vector3());
      // Level direction from chest to head. Turned by a right angle, it puts the player half a
      // metre beside the body, however it fell.
      const side = new Vector3()
        .fromArray(h.rag.x, 3 * P.HEAD)
        .sub(chest)
        .setY(0)
        .normalize();
      player.placeAt({ x: chest.x - 0.5 * side.z, y: 0, z: chest.z + 0.5 * side.x });
      player.crouch = crouch;
      player.yaw = Math.atan2(player.position.x - chest.x, player.position.z - chest.z);
      // Twice, because the pitch needs the eye's height, which has to follow the crouch first.
      player.syncCamera(0);
      player.pitch = Math.atan2(chest.y - player.eyePos.y, 0.5);
      player.syncCamera(0);
      // A landed blow stamps this with the creature's time, so a change shows a hit without asking
      // what harm it did.
      const before = h.playerHitT;
      blow(game, tool, button);
      expect(h.playerHitT !== before).toBe(!under);
    }
  });
});

test('the axe takes an arm off in a few chops on one spot, not in one', () => {
  const game = hands(0.6);
  const h = addPerson(game, { heading: Math.PI });
  const arm = new Vector3().fromArray(h.rag.x, 3 * P.ELB_L);
  const chops = (count: number) => {
    for (let n = 0; n < 60 * count; n++) {
      // Aimed anew each frame at the spot where the elbow was at the start, so that all chops fall
      // on one place. There is one press a second.
      game.camera.lookAt(arm);
      game.axeMelee.update(1 / 60, n % 60 === 0 ? fingers.press(0) : fingers.hold(), game.camera, true);
    }
  };
  chops(1);
  expect(h.cutMask).toBe(0);
  chops(5);
  expect(h.cutMask).not.toBe(0);
});

describe('fists and the bat', () => {
  test('a click hurts and fells nobody; a kick held back throws the whole body', () => {
    for (const hold of [0.02, 1.3]) {
      const game = hands(0.75);
      const h = addPerson(game);
      const { px, x } = h.rag;
      blow(game, 'fists', hold > 1 ? 2 : 0, hold);
      expect(h.phys.pain).toBeGreaterThan(0);
      expect(h.state === 'fallen').toBe(hold > 1);
      // Distance per physics step times 120 steps a second. Nothing has stepped the body since the
      // blow, so this is the speed that the push left in it.
      const speed = 120 * (x[3 * P.PELVIS + 2] - px[3 * P.PELVIS + 2]);
      if (hold > 1) expect(speed).toBeGreaterThan(4);
      else expect(speed).toBeLessThan(1);
      expect(game.melee.hitStop > 0.1).toBe(hold > 1);
    }
  });

  test('each swing of the bat that lands on a bare head cracks the skull', () => {
    for (let n = 0; n < 20; n++) {
      const game = hands(0.9);
      const h = addPerson(game);
      game.player.pitch = Math.atan2(1.66 - game.player.eyePos.y, 0.9);
      game.player.syncCamera(0);
      blow(game, 'bat');
      expect(h.phys.injuries.some(({ key }) => key === 'a.skull')).toBe(true);
    }
  });

  test('no particle is shot away, not even a fingertip', () => {
    const game = hands(0.9);
    const h = addPerson(game);
    // Whatever the aim, the body answers with the hand. `pushPart` gives so light a particle 15
    // m/s at most and spreads the rest by mass: 120 N s over 75 kg would add 1.6 m/s, which stays
    // under the limit of 20.
    vi.spyOn(h, 'pick').mockReturnValue({ t: 0.5, particle: P.HAND_L });
    blow(game, 'bat');
    const { px, x } = h.rag;
    const i = 3 * P.HAND_L;
    expect(120 * Math.hypot(x[i] - px[i], x[i + 1] - px[i + 1], x[i + 2] - px[i + 2])).toBeLessThan(20);
  });

  test.each([
    { what: 'arm', cut: 0, i: P.WRI_L },
    { what: 'head', cut: CUT_NECK, i: P.HEAD },
  ])('a severed $what skids off when it is kicked, and never flies higher than a man', ({ cut, i }) => {
    const game = hands(0.6);
    const { h } = addMind(game);
    h.sever(cut, new Vector3(0, 0, 1), 3, null);
    live(game, 2);
    const lies = new Vector3().fromArray(h.rag.x, 3 * i);
    const { player } = game;
    player.position.set(lies.x, 0, lies.z - 0.6);
    player.pitch = Math.atan2(lies.y - player.eyePos.y, 0.6);
    player.syncCamera(0);
    blow(game, 'fists', 2, 1.3);
    let highest = 0;
    for (let n = 0; n < 90; n++) {
      live(game, 1 / 60);
      highest = Math.max(highest, h.rag.x[3 * i + 1]);
    }
    // `knockAway` keeps a piece's speed below 6 m/s, the struck particle goes twice as fast, and a
    // fifth of that points up: less than 2.4 m/s, a hop of about 0.3 m.
    expect(highest).toBeLessThan(1.8);
    expect(h.rag.x[3 * i + 2] - lies.z).toBeGreaterThan(3);
  });

  test('what is put away while it is held back strikes nobody', () => {
    const game = hands(0.75);
    const h = addPerson(game);
    game.melee.update(1 / 60, fingers.press(0), game.camera, true, 'fists');
    // Being inactive drops the charge. Otherwise the next active frame would find the button up
    // and take that for the release that strikes.
    game.melee.update(1 / 60, fingers.hold(0), game.camera, false, 'pistol');
    for (let n = 0; n < 60; n++) game.melee.update(1 / 60, fingers.hold(), game.camera, true, 'fists');
    expect(h.phys.pain).toBe(0);
  });
});
