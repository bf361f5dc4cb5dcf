// Whatever flies ends at a machine's skin. Each thing of the game has one row here: it is sent at somebody who stands
// behind a passing train.

import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { openGame } from '../main/scene';

const { game, play, until, heard } = await openGame();
const { train, pendulum, windmill, bullets, fire, taser, ext, grenades } = game;
if (!train || !pendulum || !windmill) throw new Error('The lab has them all.');

const FACE = train.z - 1.5; // m: the train's side, as the player sees it

/**
 * One row of the table. `at` is called anew for each sample and gives one flat list, so every
 * third number, from index 2 on, is a z.
 */
interface Thing {
  what: string;
  from?: number; // m before the train's side
  ready: string; // puts it in the hand
  fire: string;
  at: () => ArrayLike<number>; // where it is, or all that fly: x, y, z of each
  lasts?: number; // s until it must have arrived; its engine is there for 0.5
}

const bulletsAt = () => bullets.list.flatMap(({ st }) => st.o.toArray());
const thrownAt = () => grenades.live.flatMap(({ p }) => p.toArray());

test.each<Thing>([
  { what: 'a bullet', ready: 'tool pistol', fire: 'click 0.05', at: bulletsAt },
  { what: 'buckshot', ready: 'tool shotgun', fire: 'click 0.05', at: bulletsAt },
  {
    what: 'a taser dart',
    ready: 'tool taser',
    fire: 'click 0.3',
    at: () => taser.groups.flatMap(({ probes }) => probes.flatMap(({ pos }) => pos.toArray())),
  },
  {
    what: 'burning fuel',
    ready: 'tool flamer',
    fire: 'click 0.2',
    // The array is longer than what is in use, so it is cut at `dn`. This is a view and not a
    // copy, hence the fresh call for each sample.
    at: () => fire.dp.subarray(0, 3 * fire.dn),
  },
  {
    what: 'powder',
    from: 1.5,
    ready: 'tool extinguisher',
    fire: 'click 0.2',
    at: () => ext.powder.p.subarray(0, 3 * ext.powder.n),
  },
  { what: 'a grenade', ready: 'tool grenade', fire: 'click 0.05', at: thrownAt },
  { what: 'an axe', ready: 'tool axe', fire: 'aim; wait 0.05; aim off', at: thrownAt },
])('$what comes as far as the train, and no farther', (thing) => {
  const { ready, at, from = 4, lasts = 0.45 } = thing;
  play(`player 0,${FACE - from}; person 0,39.4; ${ready}; wait 0.7`);
  train.call();
  // Put beside the player by hand, so that nobody has to wait for it to come.
  train.x = 1;
  play(`wait 0.05; ${thing.fire}`);
  // The greatest z of all samples, as a thing may bounce back or vanish after it has struck. With
  // 0.45 s and steps of 0.015 s that makes about 30 looks.
  let farthest = 0;
  for (let t = 0; t < lasts; t += 0.015) {
    play('wait 0.015');
    const all = at();
    for (let n = 2; n < all.length; n += 3) farthest = Math.max(farthest, all[n]);
  }
  // The lower bound shows that something flew at all: with nothing in the list `farthest` would
  // still be 0. The upper one leaves 1 cm for going into the skin.
  expect(farthest).toBeGreaterThan(FACE - 0.4);
  expect(farthest).toBeLessThan(FACE + 0.01);
  expect(game.creatures[0].lastHitT).toBeLessThan(0);
});

test.each([
  { machine: 'ball', stand: 'player -32,-35; person -32,-26', hit: -30.65 },
  { machine: 'windmill', stand: 'player 39.5,29,180; person 39.5,21.2', hit: 21.95 },
])('the $machine stops a bullet, with a clang', ({ stand, hit }) => {
  Object.assign(pendulum, { latched: false, th: 0, om: 0 }); // hangs still
  play(`${stand}; tool pistol; wait 0.7; click 0.05; wait 0.1`);
  // The z of the first bullet, to within 5 cm. Both values lie between the player and the person:
  // the windmill's 21.95 is reached on the way from 29 to 21.2.
  expect(bulletsAt()[2]).toBeCloseTo(hit, 1);
  expect([...heard]).toContain('impact metal');
  expect(game.creatures[0].lastHitT).toBeLessThan(0);
});

test.each([
  { who: 'somebody in the open', cover: false },
  { who: 'nobody behind a train', cover: true },
])('an explosion on the other side of the rails hurts $who', ({ cover }) => {
  play('player 0,20; person 0,39.4; wait 0.1');
  if (cover) train.call();
  train.x = 5;
  play('wait 0.05');
  game.explode(new Vector3(0, 1.6, 33.4), { rubber: 200 });
  play('wait 0.4');
  const [{ phys, wounds }] = game.creatures;
  // Pain and wounds must agree: both there in the open, neither behind the train.
  expect([phys.pain > 0, wounds.length > 0]).toEqual([!cover, !cover]);
});

test('a grenade that flies at the train, or lies in its way, goes off with its speed; a bottle breaks on it', () => {
  play('player 0,20; wait 0.1');
  train.call();
  train.x = 1;
  const toss = (kind: 'frag' | 'molotov', x: number, z: number, vz: number) =>
    grenades.spawn(new Vector3(x, 1.8, z), new Vector3(0, 1, vz), Number.POSITIVE_INFINITY, kind);
  const aside = toss('frag', -4, FACE - 3, 12);
  const ahead = toss('frag', 4, train.z, 0);
  const bottle = toss('molotov', -4, FACE - 3, 12);
  play('wait 0.4');
  // It was thrown with no speed along x, so what it has now came from the train.
  expect(aside.v.x).toBeGreaterThan(3);
  expect(aside.p.z).toBeLessThan(FACE);
  expect(ahead.v.x).toBeGreaterThan(train.speed);
  expect(ahead.p.x).toBeGreaterThan(train.x);
  expect(grenades.live).not.toContain(bottle);
  const [{ x }] = fire.patches;
  play('wait 0.2');
  // The fire must ride along with the train on which the bottle broke: its way in 0.2 s is
  // compared with the train's, to within 0.5 m.
  expect(fire.patches[0].x - x).toBeCloseTo(0.2 * train.speed, 0);
});

test('a rocket bursts on the train', () => {
  // This spy lets the real explosion happen; the tests below that pass an empty function hold it
  // back and look only at the place.
  const burst = vi.spyOn(game, 'explode');
  play(`player 0,${FACE - 9}; tool rocket; wait 0.7`);
  train.call();
  train.x = 1;
  play('click 0.05; wait 0.2');
  expect(burst.mock.calls[0][0].z).toBeCloseTo(FACE, 1);
  burst.mockRestore();
});

test.each([
  { on: 'the wrecking ball', at: () => pendulum.ball, from: [4, 0, 0] },
  { on: 'a sail', at: () => windmill.blades[0], from: [0, 0, 4] },
  { on: 'a train', at: () => train.cars[0].m, from: [0, 0, -4] },
])('a charge on $on rides along, and goes off where it is then', ({ at, from }) => {
  const burst = vi.spyOn(game, 'explode').mockImplementation(() => {});
  play('player 0,-9; start ball; start windmill; wait 3');
  train.call();
  train.x = 10;
  play('wait 0.1');
  // These are the machine's own objects, not copies. The test counts on them to change as it
  // moves, since place() reads them again later.
  const { pos, vel, quat } = at();
  const start = pos.clone().add(new Vector3().fromArray(from));
  // 20 m/s towards the middle of the machine, plus the machine's own speed, so that it meets a
  // moving target. The 4 m take 0.2 s at most, within the wait of 0.3 s.
  const way = pos.clone().sub(start).setLength(20).add(vel);
  const charge = grenades.spawn(start, way, Number.POSITIVE_INFINITY, 'c4');
  play('wait 0.3');
  expect(charge.stuck?.to).toBe('machine');
  // The charge as seen from the machine: the offset is turned back by the conjugate, which for a
  // unit quaternion is the inverse. It stays nearly the same while the place in the world moves by
  // more than 1 m.
  const place = () => charge.p.clone().sub(pos).applyQuaternion(quat.clone().conjugate());
  const there = place();
  const was = charge.p.clone();
  play('wait 0.6');
  expect(charge.p.distanceTo(was)).toBeGreaterThan(1);
  expect(place().distanceTo(there)).toBeLessThan(0.25);
  play('key KeyG; wait 0.1');
  expect(burst.mock.calls[0][0].distanceTo(charge.p)).toBeLessThan(0.25);
  burst.mockRestore();
});

test('a train takes a charge along out of sight, where it still goes off', () => {
  play('player 0,20; wait 0.1');
  train.call();
  train.x = 10;
  const charge = grenades.spawn(
    new Vector3(0, 2, FACE - 1),
    new Vector3(0, 0, 20),
    Number.POSITIVE_INFINITY,
    'c4',
  );
  expect(until(() => !train.running, 9)).toBe(true);
  play('wait 0.05');
  expect(charge.mesh.visible).toBe(false);
  // Past the end of the track and hidden, yet still in the list, so the detonator must find
  // exactly this one.
  expect(charge.p.x).toBeGreaterThan(train.track.x1);
  expect(grenades.detonateC4()).toBe(1);
  play('wait 0.1');
  expect(grenades.live).toHaveLength(0);
});

test.each([
  { way: 'flown at it', hover: null, keys: 'key KeyW 1' },
  { way: 'that hovers on the track', hover: new Vector3(4, 2, train.z), keys: '' },
])('a drone $way breaks on the train', ({ hover, keys }) => {
  const { drone } = game;
  play(`player 0,${FACE - 5}; drone fpv; wait 0.9; click; wait 0.1`);
  // copy() returns the vector it wrote to, so one line moves the drone, hands the place to `vel`
  // and then sets `vel` to zero. The order matters: at the end the drone stands still at `hover`.
  if (hover) drone.vel.copy(drone.pos.copy(hover)).setScalar(0);
  train.call();
  train.x = 2;
  play(keys);
  expect(until(() => drone.state === 'lost', 1)).toBe(true);
  const { o, v } = drone.wrecks[0];
  // A hovering drone had no speed, so its wreck's comes from the train; one that flew at the side
  // must stay in front of it.
  if (hover) expect(v.x).toBeGreaterThan(15);
  else expect(o.position.z).toBeLessThan(FACE);
});

test("the bomber's circle lies on the train's roof, where its grenade bursts", () => {
  const { drone } = game;
  const burst = vi.spyOn(game, 'explode').mockImplementation(() => {});
  play('player 0,20; drone bomber; wait 0.9; click; wait 0.1');
  drone.vel.copy(drone.pos.set(0, 9, train.z)).setScalar(0);
  train.call();
  train.x = 5;
  play('wait 0.1; click; wait 0.05');
  // The aim is held to 5 cm of the roof's height, the burst below to 0.5 m.
  expect(drone.impactAt.y).toBeCloseTo(4.4, 1);
  play('wait 1');
  expect(burst.mock.calls[0][0].y).toBeCloseTo(4.4, 0);
  burst.mockRestore();
});
