// Weapons in other people's hands: who lets go when, and how what they drop comes to rest.

import { Box3, Group, Quaternion, Vector3 } from 'three';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Creature } from '../../body/creature/creature';
import { clearGoals } from '../../body/human/goals';
import { isPerson } from '../../body/human/person';
import { addPerson, play } from '../../body/human/test-hub';
import { addMind } from '../../body/mind/trial';
import type { TrialBox } from '../../body/ragdoll/trial';
import { LONG, P } from '../../body/skeleton/particles';
import { newFx } from '../../factions/fighter';
import { aimAt, gunTick } from '../../factions/gunfight';
import { FILES } from '../../fx/audio/recordings';
import type { Game } from '../../game';
import { LongGunView } from '../long-guns/long-gun-view';
import { rangeHub } from '../trial';
import { Viewmodel } from '../viewmodel';
import { equip } from './equip';
import { muzzleOf } from './fire';
import { GUN } from './gun-table';
import { placeWeapon } from './holding';
import { armEnds } from './loose';
import type { ArmKind, NpcWeapon } from './record';

// A canvas that accepts a gradient and a filled rectangle and draws nothing, as much of a browser
// as these tests call for.
beforeAll(() => {
  const pen = { createRadialGradient: () => ({ addColorStop() {} }), fillRect() {} };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
});
afterAll(() => {
  vi.unstubAllGlobals();
});

/**
 * The view of the long guns is built on the viewmodel, which therefore has to exist first.
 */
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

/**
 * In each frame the weapons are placed after the bodies have moved, and then the bullets fly.
 * `each` comes last, so it sees the weapons where this frame has left them.
 */
function run(game: Game, seconds: number, each?: (t: number) => void): void {
  play(game, seconds, (t) => {
    for (const c of game.creatures) if (isPerson(c)) placeWeapon(c, 1 / 60);
    game.bullets.update(1 / 60, game.camera);
    each?.(t);
  });
}

/** From the front, into its middle. */
function shootAt({ weapon, bullets }: Game, { mesh }: NpcWeapon, by: Creature): void {
  // Aims at where the mesh is now, so the weapon must have been placed by a `run` before; without
  // a mesh the box is empty and its centre is the origin.
  const from = new Box3().setFromObject(mesh ?? new Group()).getCenter(new Vector3());
  from.z += 3;
  bullets.add(weapon, Object.assign(weapon.shot(from, new Vector3(0, 0, -1)), { by }), from);
}

test('most of the dead let go within 0.7 s, and so does a limp arm', () => {
  const game = hub();
  // A grid of ten by ten, 2 m apart, so that nobody falls onto a neighbour's weapon: number 57
  // stands at x = 14, z = 10.
  const people = Array.from({ length: 100 }, (_, i) =>
    armed(game, 'glock', { x: 2 * (i % 10), z: 2 * Math.floor(i / 10) }),
  );
  const limp = armed(game, 'glock', { x: -4 });
  run(game, 0.1);
  expect(limp.W.dropped).toBe(false);
  limp.h.phys.nerve.plexus[1] = 0;
  for (const { h } of people) h.phys.kill('brain');
  run(game, 0.8);
  const dropped = people.filter(({ W }) => W.dropped).length;
  // Letting go is a matter of chance, hence a range over a hundred people: most have done so, but
  // some still hold on.
  expect(dropped).toBeGreaterThan(82);
  expect(dropped).toBeLessThan(100);
  expect(limp.W.dropped).toBe(true);

  // What is given to somebody who can't take it falls there.
  const oneArmed = addPerson(game, { x: -8 });
  oneArmed.sever(LONG.HUMERUS_R, null);
  // The place is copied before the body can move on.
  const given = [people[99].h, oneArmed].map((h) => ({ h, at: h.pelvis.clone(), W: equip(h, 'ak') }));
  // Checked in every frame, so that the weapon may not turn up somewhere else even for a moment.
  run(game, 1.5, () => {
    for (const { at, W } of given) expect(W.mesh?.position.distanceTo(at)).toBeLessThan(1.5);
  });
});

test.each<[ArmKind]>([['glock'], ['ak'], ['shotgun'], ['knife'], ['bat']])(
  '%s is shot out of a hand, settles on its flank and lies still',
  (kind) => {
    const game = hub();
    const { h, W } = armed(game, kind);
    // Stands aside from the line of fire and serves as the one to whom the shot is credited.
    const gunman = addPerson(game, { x: 5 });
    const hit = vi.spyOn(h.brain, 'onHit');
    run(game, 0.2);
    shootAt(game, W, gunman);
    let slept = -1;
    run(game, 4, (t) => {
      // Keeps the first moment of rest; -1 means that it hasn't come yet.
      if (W.loose?.rest && slept < 0) slept = t;
    });
    expect(hit).toHaveBeenCalledWith(expect.anything(), false, gunman); // whom its holder fears
    expect(slept).toBeGreaterThan(0);
    expect(W.dropAt.y).toBeLessThan(0.05);
    // A copy, for comparison with `dropAt` 3 s later: a weapon that still crept or trembled would
    // be off by more than a millimetre.
    const lay = W.dropAt.clone();
    run(game, 3);
    expect(lay.distanceTo(W.dropAt)).toBeLessThan(0.001);
  },
);

test.each([
  { what: 'drawn in before a high wall', high: 2.4, crouch: 0 },
  { what: 'lifted over a low one', high: 1.25, crouch: 0 },
  { what: 'held upright behind a crate', high: 1.4, crouch: 1 },
  { what: 'not lifted into the face of who comes up behind it', high: 1.15, crouch: 0.62 },
])('a gun that aims at the other side is $what', ({ high, crouch }) => {
  // The wall's near face is at z = 0.5, its far one at 1. A muzzle below the top must stay in
  // front of it, with 3 cm to spare; one above the top may reach across.
  const game = hub([[0, high / 2, 0.75, 4, high, 0.5]]);
  const { h, b } = addMind(game);
  const W = equip(h, 'ak');
  // Replaces the mind, so that nothing but this aim steers the body. Goals are set anew in each
  // frame, and the crouch is held against any change.
  h.brain.update = () => {
    clearGoals(h);
    aimAt(h, GUN.ak, new Vector3(0, 1.3, 8));
    h.loco.crouch = b.lastCrouch = crouch;
  };
  run(game, 1.5);
  const { y, z } = muzzleOf(W);
  expect(y).toBeGreaterThan(0);
  if (y < high) expect(z).toBeLessThan(0.53);
  const { x } = h.rag;
  // The rear end of the gun, turned and moved with its mesh, for comparison with the height of the
  // right shoulder.
  const butt = new Vector3(0, 0, armEnds(W)?.a.z).applyQuaternion(W.mesh?.quaternion ?? new Quaternion());
  if (W.mesh) butt.add(W.mesh.position);
  expect(butt.y - x[3 * P.SHO_R + 1]).toBeLessThan(0.12); // else it lies in the face
  expect(h.loco.supportPt.distanceTo(new Vector3().fromArray(x, 3 * P.HAND_L))).toBeLessThan(0.16);
});

test.each(['glock', 'ak'] as const)('%s fired blindly round a corner points there, past the wall', (kind) => {
  // The wall ends at x = 0 and its holder stands 0.2 m behind that corner, so a muzzle with x
  // above 0 is out past it.
  const game = hub([[-2, 1.2, 0.6, 4, 2.4, 0.5]]);
  const { h } = addMind(game, { x: -0.2, heading: Math.PI / 2 });
  const W = equip(h, kind);
  h.brain.update = () => {
    clearGoals(h);
    aimAt(h, GUN[kind], new Vector3(3, 1.3, 8));
    h.loco.blind = 'side';
  };
  run(game, 1.5);
  const muzzle = muzzleOf(W);
  expect(muzzle.x).toBeGreaterThan(0);
  expect(muzzle.y).toBeGreaterThan(1.2);
  // The barrel points along the mesh's -Z. Above 0.8 it is within 37° of straight ahead; the way
  // to the target itself gives about 0.94.
  expect(new Vector3(0, 0, -1).applyQuaternion(W.mesh?.quaternion ?? new Quaternion()).z).toBeGreaterThan(
    0.8,
  );
});

test.each<[ArmKind]>([['glock'], ['ak'], ['revolver']])(
  '%s points at the foe, fires until it is empty, and is heard when it is reloaded',
  (kind) => {
    const game = hub();
    const { h, b } = addMind(game);
    const foe = addPerson(game, { z: 8, heading: Math.PI });
    // The foe has to outlast a whole magazine.
    foe.invuln = true;
    const W = equip(h, kind);
    const full = W.ammo;
    const fx = Object.assign(newFx(), { finish: true }); // it stands still for that
    h.brain.update = (dt) => {
      clearGoals(h);
      gunTick(h, b, fx, foe, 8, dt, 3);
    };
    // Set before the first `run`, so that the shots fired while the aim is still being checked
    // count too.
    const fire = vi.spyOn(game.bullets, 'add');
    run(game, 0.9);
    const mesh = W.mesh ?? h.mesh;
    const way = new Vector3(0, 0, -1).applyQuaternion(mesh.quaternion);
    const at = new Vector3();
    // 0.1 rad, not quite 6°, between the barrel and the line from the muzzle to the aim point.
    expect(way.angleTo(at.copy(h.loco.aimPt).sub(muzzleOf(W)))).toBeLessThan(0.1);
    expect(mesh.position.distanceTo(at.fromArray(h.rag.x, 3 * P.HAND_R))).toBeLessThan(0.12);
    const reload = vi.spyOn(game.audio, 'reload');
    // Waits up to 30 s for the reload to begin. Exactly `full` shots by then mean that it neither
    // started early nor fired from an empty gun.
    for (let t = 0; t < 60 && W.reload <= 0; t++) run(game, 0.5);
    expect(fire).toHaveBeenCalledTimes(full);
    run(game, W.reload + 0.05);
    // Firing may have begun again in the last moments, so up to two rounds can be gone already.
    expect(W.ammo).toBeGreaterThan(full - 3);
    expect(reload).toHaveBeenCalledTimes(2);
    // Each of the two sounds needs a recording under its gun's and part's name.
    for (const [gun, part] of reload.mock.calls) expect(FILES.has(`${gun}_${part}`)).toBe(true);
  },
);
