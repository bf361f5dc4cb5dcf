// Weapons in other people's hands: who lets go when, and how what they drop comes to rest.

import { Vector3 } from 'three';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { isPerson } from '../../body/human/person';
import { addPerson, play } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import { P } from '../../body/skeleton/particles';
import type { Game } from '../../game';
import { LongGunView } from '../long-guns/long-gun-view';
import { rangeHub } from '../trial';
import { Viewmodel } from '../viewmodel';
import { dropNow } from './drop';
import { equip } from './equip';
import { muzzleOf } from './fire';
import { placeWeapon } from './holding';
import type { ArmKind } from './record';

beforeAll(() => {
  const pen = { createRadialGradient: () => ({ addColorStop() {} }), fillRect() {} };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
});
afterAll(() => {
  vi.unstubAllGlobals();
});

function hub(boxes: readonly TrialBox[] = []): Game {
  const game = rangeHub(boxes);
  game.vm = new Viewmodel();
  game.longGuns = new LongGunView(game.vm);
  return game;
}

function armed(game: Game, kind: ArmKind, at: { x?: number; z?: number } = {}) {
  const h = addPerson(game, at);
  return { h, W: equip(h, kind) };
}

function run(game: Game, seconds: number, each?: (t: number) => void): void {
  play(game, seconds, (t) => {
    for (const c of game.creatures) if (isPerson(c)) placeWeapon(c, 1 / 60);
    each?.(t);
  });
}

test('most of the dead let go within 0.7 s', () => {
  const game = hub();
  const people = Array.from({ length: 100 }, (_, i) =>
    armed(game, 'glock', { x: 2 * (i % 10), z: 2 * Math.floor(i / 10) }),
  );
  run(game, 0.1);
  for (const { h } of people) h.phys.kill('brain');
  run(game, 0.8);
  const dropped = people.filter(({ W }) => W.dropped).length;
  expect(dropped).toBeGreaterThan(82);
  expect(dropped).toBeLessThan(100);
});

test.each<[ArmKind]>([['glock'], ['ak'], ['shotgun'], ['knife'], ['bat']])(
  '%s falls, settles on its flank and lies still',
  (kind) => {
    const game = hub();
    const { h, W } = armed(game, kind);
    run(game, 0.2);
    dropNow(h, new Vector3(0, 0.3, 1.5)); // clear of the feet
    let slept = -1;
    run(game, 4, (t) => {
      if (W.loose?.rest && slept < 0) slept = t;
    });
    expect(slept).toBeGreaterThan(0);
    expect(W.dropAt.y).toBeLessThan(0.05);
    const lay = W.dropAt.clone();
    run(game, 3);
    expect(lay.distanceTo(W.dropAt)).toBeLessThan(0.001);
  },
);

test.each<[ArmKind]>([['glock'], ['ak']])('%s points where the arms aim', (kind) => {
  const game = hub();
  const at = new Vector3(2, 1.4, 8);
  const h = addPerson(game, {}, ({ loco }) => {
    loco.armMode[0] = loco.armMode[1] = 'aim';
    loco.aimRifle = kind === 'ak';
    loco.aimPt.copy(at);
  });
  const W = equip(h, kind);
  run(game, 1);
  const mesh = W.mesh ?? h.mesh;
  const way = new Vector3(0, 0, -1).applyQuaternion(mesh.quaternion);
  expect(way.angleTo(at.sub(muzzleOf(W)))).toBeLessThan(0.1);
  expect(mesh.position.distanceTo(at.fromArray(h.rag.x, 3 * P.HAND_R))).toBeLessThan(0.12);
});
