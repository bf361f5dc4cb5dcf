import { beforeEach, expect, test } from 'vitest';
import { isPerson } from '../body/human/person';
import { openGame } from '../main/scene';
import type { Airbus } from './airliner';

const { game, play, until } = await openGame('?test=scenes&npc=0&map=airbus');

let plane: Airbus;
beforeEach(() => {
  if (!game.plane) throw new Error('The airliner did not open.');
  plane = game.plane;
});

const people = () => game.creatures.filter(isPerson);

test('everybody who boards has a place of their own, and a second call adds only who is missing', () => {
  play('people; wait 0.5');
  const passengers = people().filter(({ noFlee }) => noFlee);
  expect(passengers).toHaveLength(26);
  expect(new Set(people().map(({ _abHome }) => _abHome)).size).toBe(26 + 2 + 1); // the cabin's crew has none yet
  for (const h of people()) if (h._abHome) expect(h.state).toBe('sitchair');

  const [gone] = passengers;
  game.remove(gone);
  plane.populate();
  expect(people().filter(({ noFlee }) => noFlee)).toHaveLength(26);
  expect(people().filter(({ pilot }) => pilot === 1)).toHaveLength(1);
  expect(people().filter(({ crew }) => crew)).toHaveLength(4);
});

test('beyond the skin there is nothing to stand on, and no water anywhere', () => {
  const { world } = game;
  const inside = [
    [0, 0],
    [-12.7, 0],
    [0, 1.7],
  ];
  const outside = [
    [0, 1.99],
    [0, -5.75],
    [-12.81, 0],
    [14.5, 0],
  ];
  const ground = ([x, z]: number[]) => world.groundAt(x, z, 0.1);
  expect([...inside, ...outside].map(ground)).toEqual([0, 0, 0, -1000, -1000, -1000, -1000]);
  expect(world.waterDepth(2, -50, 5)).toBe(-1);
});

test('a reset flies on with everything whole and in its place', () => {
  game.resetScene(); // as play begins
  const { boxes } = game.world;
  const [window] = plane.windows;
  const glass = plane.panesList.find(({ id }) => id === 'FL')!;
  const closed = boxes.slice(6 * window.bi, 6 * window.bi + 6);
  const bags = plane.bins.map((bin) => bin.bags.length);
  expect(Math.max(...bags)).toBeGreaterThan(0);

  boxes.fill(1e5, 6 * window.bi, 6 * window.bi + 6);
  Object.assign(window, { broken: true, layers: 0 });
  glass.node.visible = false;
  Object.assign(plane, { alt: 0, crashT: 3, ap: false });
  plane.eng[1].state = 'destroyed';
  plane.levers[0].ang = 0;
  plane.bins[0].bags.length = 0;
  plane.loose.remove(plane.cart!);
  game.resetScene();

  expect(boxes.slice(6 * window.bi, 6 * window.bi + 6)).toEqual(closed);
  expect([window.broken, window.layers, glass.node.visible]).toEqual([false, 3, true]);
  expect([plane.alt, plane.crashT, plane.ap, plane.eng[1].state]).toEqual([10670, -1, true, 'run']);
  expect(plane.levers[0].ang).toBe(0.32);
  expect(plane.bins.map((bin) => bin.bags.length)).toEqual(bags);
  expect(plane.loose.list).toContain(plane.cart);
});

test("from 3 m up the aisle each of a row's six seats is reached in time, on foot", () => {
  const row = plane.seats.filter((seat) => seat.row === 12);
  expect(row).toHaveLength(6);
  for (const seat of row) {
    game.clearHumans();
    const h = game.spawn(seat.x + 3, 0, -Math.PI / 2);
    play('wait 0.1');
    seat.by = h;
    Object.assign(h.brain, { seat, seatT: 0 });
    h.setState('tochair');
    let highest = 0;
    until(() => {
      highest = Math.max(highest, h.loco.root.y);
      return h.state !== 'tochair';
    }, 6);
    expect([seat.id, h.state]).toEqual([seat.id, 'sitchair']);
    expect(highest).toBeLessThan(0.1); // over no cushions
  }
});

test('glass shows its latest 160 cracks, and loses them when it breaks', () => {
  const [first, second] = plane.windows;
  const cracks = plane.cracks!;
  const sizeOf = (i: number) =>
    cracks.instanceMatrix.array[16 * i + 15] *
    Math.hypot(...cracks.instanceMatrix.array.slice(16 * i, 16 * i + 3));
  for (let i = 0; i < 160; i++) plane._crack(first, 0, first.pc, 0.1);
  expect([cracks.count, sizeOf(0)]).toEqual([160, expect.closeTo(0.1)]);
  plane._crack(second, 2, second.pc, 0.2);
  expect([cracks.count, sizeOf(0), second.crackIdx]).toEqual([160, expect.closeTo(0.2), [0]]);
  expect(Math.abs(cracks.instanceMatrix.array[14])).toBeCloseTo(1.967); // on the outer layer, towards the cabin
  plane._clearCracks(second);
  expect([sizeOf(0), sizeOf(1)]).toEqual([0, expect.closeTo(0.1)]);
});
