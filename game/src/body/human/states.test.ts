/*
 * Asks a person for a new state through setState and checks which one they end in, because a
 * request may be refused or turned into another by the ground, the air, a vehicle or an order to
 * stay put. Most tests first bring the body into position by hand, by writing its particles or
 * seating it, and then ask, often without playing a frame. Others check what carries over into the
 * new state, such as place and speed, or how a free way is found and a seat holds its sitter.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Car } from '../../cars/car';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import { addPerson, play, testHub } from './test-hub';

afterEach(() => {
  vi.restoreAllMocks();
});

/** Puts the whole body d m higher, at rest. */
function lift(h: ReturnType<typeof addPerson>, d: number): void {
  for (let o = 1; o < h.rag.x.length; o += 3) h.rag.x[o] += d;
  // px holds the previous positions: equal to x, they mean no speed. Left behind, they would turn
  // the lift into a violent jerk.
  h.rag.px.set(h.rag.x);
}

/** Lays it on its belly, the head toward +Z. */
function lay({ rag: { x, px } }: ReturnType<typeof addPerson>, z: number, y: number): void {
  // Height becomes z and the old z points down. Both are read before either is written. The 1.5
  // suits somebody standing on a 0.5 m bench: their pelvis, 1 m above the feet, comes to about z.
  for (let o = 0; o < x.length; o += 3) [x[o + 1], x[o + 2]] = [y - x[o + 2], z + x[o + 1] - 1.5];
  px.set(x);
}

test('death is final, and whoever must stay put cowers instead of fleeing', () => {
  const h = addPerson(testHub());
  h.stayPut = true;
  h.setState('flee');
  expect(h.state).toBe('cower');
  expect(h.brain.cowerT).toBeGreaterThanOrEqual(2);
  h.setState('dead');
  h.setState('calm');
  expect(h.state).toBe('dead');
});

test('a walker who turns alert walks on', () => {
  const game = testHub();
  const h = addPerson(game, {}, () => h.want.set(0, 0, 1.3));
  play(game, 1);
  const { z } = h.loco.root;
  h.setState('alert');
  expect(h.loco.root.z).toBe(z);
  expect(h.loco.vel.z).toBeCloseTo(1.3);
});

test('nobody gets up in the air, unless the air has carried them for three seconds', () => {
  const h = addPerson(testHub());
  h.setState('fallen');
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1000);
  h.setState('getup'); // the pelvis is still 1 m up
  expect(h.state).toBe('fallen');
  // 2999 ms after the first refused request is still too early; the full 3000 ms are enough.
  clock.mockReturnValue(3999);
  h.setState('getup');
  expect(h.state).toBe('fallen');
  clock.mockReturnValue(4000);
  h.setState('getup');
  expect(h.state).toBe('getup');
});

test('without gravity nobody gets up in the air at all, however long it carries them', () => {
  const h = addPerson(testHub());
  h.setState('fallen');
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1000);
  // The minute without weight doesn't count toward the three seconds: the first request after
  // gravity returns is refused as well, and the one 4 s later succeeds.
  S.debug.gravity = 0;
  h.setState('getup');
  clock.mockReturnValue(60_000);
  h.setState('getup');
  expect(h.state).toBe('fallen');
  S.debug.gravity = 1; // from now on they fall
  h.setState('getup');
  expect(h.state).toBe('fallen');
  clock.mockReturnValue(64_000);
  h.setState('getup');
  expect(h.state).toBe('getup');
});

test('who gets up past the edge of a bench steps down at once, and does not stand in the air', () => {
  const game = testHub([[0, 0.25, 0, 3, 0.5, 1]]);
  // The get-up is a sequence, and here the callback ends it by asking for calm once it is done.
  const h = addPerson(game, { y: 0.5 }, ({ loco, state }) => {
    if (state === 'getup' && loco.seqDone) h.setState('calm');
  });
  // The pelvis lies over the bench, which ends at z = -0.5, but the feet reach to about -0.95,
  // past its edge.
  lay(h, 0.05, 0.66);
  h.setState('fallen');
  play(game, 1);
  h.setState('getup');
  play(game, 5);
  expect(h.state).toBe('calm');
  // Standing at the bench's height would keep the pelvis near 1.5 m, so this proves that the feet
  // came down to the floor.
  expect(h.pelvis.y).toBeLessThan(1.1);
});

test('feet on a low wall beside the pelvis are ground enough to stand on', () => {
  const h = addPerson(testHub([[0, 0.25, 0.22, 1, 0.5, 0.3]])); // under heels and toes, not under the pelvis
  lift(h, 0.5);
  h.setState('fallen');
  h.setState('calm');
  expect(h.state).toBe('calm');
  // The root takes the height of the wall under the feet, not the 0 under the pelvis.
  expect(h.loco.root.y).toBeCloseTo(0.5);
});

test.each([
  { door: 'closed', bus: false, answer: false, asked: 'flee', becomes: 'sitchair' },
  { door: 'open', bus: false, answer: true, asked: 'getup', becomes: 'calm' },
  { door: 'open', bus: false, answer: true, asked: 'crawl', becomes: 'sitchair' },
  { door: 'closed', bus: false, answer: false, asked: 'unconscious', becomes: 'unconscious' },
  { door: 'along the aisle', bus: true, answer: 'walk', asked: 'flee', becomes: 'getup' },
] as const)('in a vehicle with the door $door, "$asked" becomes "$becomes"', (o) => {
  const h = addPerson(testHub());
  const ws = { x: 0, y: 0.45, z: 0, fx: 0, fz: 1, by: null };
  // Seated like this the state is already sitchair, so where the table expects that, the request
  // was turned down.
  h.sitAt(ws);
  // A bare object without a prototype stands for the car: it has just the two members given here,
  // and exitRider returns the row's answer.
  const car: Car = Object.assign(Object.create(null), {
    spec: { bus: o.bus },
    exitRider: () => o.answer,
  });
  h.ride = { car, ws, sl: ws };
  h.setState(o.asked);
  expect(h.state).toBe(o.becomes);
});

test('a panicked runner takes the first free way, and none between walls', () => {
  const ahead = addPerson(testHub([[0, 1, 1.2, 1, 2, 0.2]]));
  // Yaw 0 looks along +Z, straight at the wall, so the way found is 0.7 rad to the side.
  expect(ahead._openYaw(0)).toBeCloseTo(0.7);
  const box = (x: number, z: number, sx: number, sz: number) => [x, 1, z, sx, 2, sz] as const;
  const shut = [box(0, 1, 2.2, 0.1), box(0, -1, 2.2, 0.1), box(1, 0, 0.1, 2.2), box(-1, 0, 0.1, 2.2)];
  // False and not 0, because 0 is a valid direction.
  expect(addPerson(testHub(shut))._openYaw(0)).toBe(false);
});

test('the run after a panicked get-up starts with the speed of the body', () => {
  const h = addPerson(testHub());
  h.loco.mode = 'seq';
  h.loco.seqLaunch = 3.2;
  h.loco.seqHeading = 0;
  h.state = 'getup';
  // Moving the previous positions back by 1/120 of 0.5 m gives the body that speed at 120 physics
  // steps a second.
  for (let o = 2; o < h.rag.x.length; o += 3) h.rag.px[o] -= 0.5 / 120; // 0.5 m/s forward
  h.setState('flee');
  // The run starts neither with the 3.2 of seqLaunch nor with the bare 0.5 of the body.
  expect(h.loco.vel.z).toBeCloseTo(1.3);
  expect(h.loco.launched).toBe(true);
});

test('a seat holds its sitter by the buttocks, whatever their size', () => {
  const game = testHub();
  const h = addPerson(game);
  h.sitAt({ x: 2, y: 0.45, z: 1, fx: 1, fz: 0, by: null });
  const { x, y, z } = h.pelvis;
  // Zero digits allow half a metre either way, as the pelvis needn't be exactly over the seat's
  // point.
  expect([x, z]).toEqual([expect.closeTo(2, 0), expect.closeTo(1, 0)]);
  expect(y).toBeGreaterThan(0.45);
  play(game, 3);
  expect(h.state).toBe('sitchair');
  expect(h.pelvis.y).toBeCloseTo(y, 1);
  // The seat faces +X, so knees in front of the pelvis have the larger x.
  expect(h.rag.x[3 * P.KNEE_L]).toBeGreaterThan(x + 0.2); // knees ahead
});
