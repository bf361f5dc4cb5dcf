/*
 * Fires bullets on a small range and steps `Bullets.update` by hand, so that each test knows how
 * much world time has passed. The shots come from the gun itself or from `shoot`, which hands them
 * to `game.bullets`, and `fly` then moves them frame by frame. The tests keep hold of the
 * `ShotState`, because it still tells where a bullet ended after its entry has left the list.
 * Spies on the game, the blood and the minds show what was struck or startled.
 */
import { Mesh, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import type { Game } from '../../game';
import { NpcWeapon } from '../carried/record';
import { rangeHub } from '../trial';
import type { Weapon } from '../weapon';
import { MAX } from './drawing';
import type { ShotState } from './shot-state';

const FRAME = 1 / 60; // s
const AHEAD = new Vector3(0, 0, 1);

/**
 * The muzzle is given as `st.o` itself, so nothing is shifted between the drawn and the true path.
 */
function shoot(game: Game, from: readonly [number, number, number], gun = 'pistol'): ShotState {
  const w = game.guns.get(gun) as Weapon;
  const st = w.shot(new Vector3(...from), AHEAD);
  game.bullets.add(w, st, st.o);
  return st;
}

function fly({ bullets, camera }: Game, frames: number, dt = FRAME): void {
  for (let n = 0; n < frames; n++) bullets.update(dt, camera);
}

/** Corners of the trails that are drawn. */
const trails = ({ world }: Game) =>
  world.scene.children.flatMap((thing) =>
    thing instanceof Mesh && thing.geometry.attributes.across ? [thing.geometry.drawRange.count] : [],
  );

test('a shot flies in world time, goes through somebody and stays in the wall behind', () => {
  const game = rangeHub([[0, 1.5, 3, 4, 3, 0.3]]);
  const { h, b } = addMind(game, { heading: Math.PI });
  live(game, 0.1);
  const gun = game.weapon;
  const hit = vi.spyOn(game, 'onHumanHit');
  const hole = vi.spyOn(game.blood, 'bulletImpact');
  const push = vi.spyOn(h.rag, 'impulse');
  gun.spread = 0;
  gun.fire(game.camera);
  // Nothing is flying when the gun fires, so the entry is in the list at once, before any update.
  const [{ st }] = game.bullets.list;

  fly(game, 1);
  expect(st.o.z).toBeCloseTo(-10 + 375 * FRAME, 1);
  expect(h.wounds).toHaveLength(0);
  expect(trails(game)[0]).toBeGreaterThan(0);
  // Frames of no length must move nothing, however many there are.
  fly(game, 10, 0);
  expect(st.o.z).toBeCloseTo(-10 + 375 * FRAME, 1); // hangs in the air

  // At 375 m/s a frame is 6.25 m: two frames end near z = 2.5, just short of the wall's face at 3
  // - 0.15 = 2.85, so a third is needed.
  fly(game, 2);
  expect(hit).toHaveBeenCalledOnce();
  expect(h.wounds.length).toBeGreaterThanOrEqual(2);
  expect(push).toHaveBeenCalled();
  expect(b.fear).toBeGreaterThan(0.5);
  expect(hole.mock.calls[0][0].z).toBeCloseTo(2.85);
  expect(st).toMatchObject({ alive: false });
  expect(st.speed).toBeLessThan(340);

  const { blood } = h.phys;
  live(game, 3);
  expect(h.phys.blood).toBeLessThan(blood - 20);
  // 20 frames are 0.33 s, longer than TRAIL_LIFE, so the entry goes and the strips are emptied.
  fly(game, 20);
  expect(game.bullets.list).toHaveLength(0);
  expect(trails(game)).toEqual([0]);
});

test.each([30, 60, 144, 2000])('at %i frames/s the long gun hits as low as it is zeroed for', (fps) => {
  const game = rangeHub();
  const gun = game.guns.get('barrett')!;
  const { player, camera } = game;
  player.pitch = 0;
  player.syncCamera(0);
  camera.position.set(0, 50, 0);
  gun.spread = 0;
  gun.fire(camera);
  const [{ st, prev }] = game.bullets.list;
  // The bullet only flies onward, so heights must be asked for in rising z; integer keys of an
  // object come in that order. The height is interpolated between the last two frames, since a
  // frame seldom ends exactly at z.
  const height = (z: number) => {
    while (st.o.z < z) game.bullets.update(1 / fps, camera);
    const way = (z - prev.z) / (st.o.z - prev.z);
    return prev.y + way * (st.o.y - prev.y) - 50;
  };
  const lows = { 30: 0, 60: -0.087, 100: -0.341, 150: -0.884 }; // m
  for (const [z, low] of Object.entries(lows)) expect(Math.abs(height(Number(z)) - low)).toBeLessThan(0.01);
});

test('a bullet startles whom it just misses, once, and never its shooter', () => {
  const game = rangeHub();
  const near = addMind(game, { x: 1 });
  const far = addMind(game, { x: 2 });
  // About 0.6 m from the start, within OWN_HEAD, so this one counts as the shooter and isn't told.
  const shooter = addMind(game, { x: 0.3, z: -5.5 });
  const calls = [near, far, shooter].map(({ b }) => vi.spyOn(b, 'onNearMiss'));
  shoot(game, [0, 1.6, -5]);
  fly(game, 4);
  expect(calls.map((call) => call.mock.calls.length)).toEqual([1, 0, 0]);
  expect(calls[0].mock.calls[0][1]).toBeCloseTo(1, 1);
});

test('with the air full, the oldest bullet strikes at once', () => {
  const game = rangeHub();
  const { h } = addMind(game);
  shoot(game, [0, 1.3, -5]);
  // Together with the first shot this makes exactly MAX. No frame is run here: the wounds must
  // come from `add` alone, which flies the oldest bullet to its end to make room.
  for (let n = 1; n < MAX; n++) shoot(game, [20, 1.3, 0]);
  expect(h.wounds).toHaveLength(0);
  shoot(game, [20, 1.3, 0]);
  expect(h.wounds.length).toBeGreaterThan(0);
  expect(game.bullets.list).toHaveLength(MAX);
});

test('a gun that a bullet sets off disturbs no bullet in the air', () => {
  const game = rangeHub([[0, 1.5, 3, 60, 3, 0.3]]);
  const shots = Array.from({ length: MAX }, (_, n) => shoot(game, [n / 4 - 12, 1.3, 0]));
  let more = 5;
  game.armsRay = () =>
    more > 0 ? { t: 0.5, h: addMind(game, { z: 30 }).h, W: new NpcWeapon('ak', 'ak'), s: 0 } : null;
  game.armsShot = () => {
    // Counted down when struck, not when looked for, because a look may be repeated and must
    // change nothing.
    more--;
    // This runs while another bullet is in its step, so the new one has to wait until the list has
    // been gone through.
    shots.push(shoot(game, [13, 1.3, 0]));
    return true;
  };
  fly(game, 1);
  const { list } = game.bullets;
  expect(shots).toHaveLength(MAX + 5);
  expect(list).toHaveLength(MAX);
  expect(list.at(-1)?.st).toBe(shots.at(-1));
  for (const st of shots.slice(0, MAX)) expect(st.o.z).toBeCloseTo(2.85);
});
