/*
 * Plays the highway by script commands in simulated time and checks what becomes of vehicles and
 * people. One game and one `Highway` serve nearly all the tests, so flow, wrecks and people carry
 * over unless a test sets the road up anew. Two helpers replace the random traffic by one known
 * vehicle; the tests then let time pass and read the state of its slot.
 */
import { expect, test } from 'vitest';
import type { Human } from '../../body/human/human';
import { openGame } from '../../main/scene';

const { game, play, until } = await openGame('?test=scenes&npc=0&map=highway');
const { Highway } = await import('./highway');
const { able } = await import('./driver');
const { newTraveller } = await import('./people');
const { rootOf } = await import('../../body/creature/points');
const { setScenOpt } = await import('../../core/scenario-options');
const { Vector3 } = await import('three');

const { scenario } = game;
if (!(scenario instanceof Highway)) throw new Error('This is no highway.');
const hw = scenario;
const underWay = () => hw.cars.filter(({ st }) => st === 'drive');
const at = new Vector3();

/** An empty road, and one car on it. */
function oneCar(kind: string, z: number) {
  hw.clearRoad();
  hw.flow = 'low';
  play('wait 0.5');
  // The first clearing lets traffic in again after 0.5 s, just as long as the wait. Whatever has
  // joined by now goes, and the road has another 0.5 s to itself.
  hw.clearRoad();
  const T = hw.cars.find(({ car }) => car.kind === kind)!;
  while (!hw._launch(T, z));
  return T;
}

/** Northbound in the middle lane, with an ordinary driver. */
function northbound(z: number) {
  const T = oneCar('sedan', 0);
  const lane = -hw.lanes[1];
  // `launch` draws side, lane and reaction time at random, so they are overwritten together:
  // `lane` must stay `side * laneAbs`, and heading 0 below must agree with `dir` 1.
  Object.assign(T, { dir: 1, side: -1, laneAbs: hw.lanes[1], lane, react: 1, v: 28 });
  T.car.placeAt({ x: lane, y: 0, z }, 0, 28);
  return T;
}

test('dense traffic keeps its lanes out of the fog and into it, each vehicle with a driver, and nobody has an accident', () => {
  play('road high');
  const came = new Set(underWay());
  for (let s = 0; s < 16; s++) {
    play('wait 1');
    for (const T of underWay()) {
      const { car, side, dir, drv } = T;
      came.add(T);
      expect(able(drv, car) && car.group.visible && car.speed > 15).toBe(true);
      expect([side, Math.sign(car.pos.x)]).toEqual([-dir, -dir]);
      // A driver changes only to a lane less than 4 m away, so even halfway between two he is
      // within 2 m of one.
      expect(Math.min(...hw.lanes.map((x) => Math.abs(x - Math.abs(car.pos.x))))).toBeLessThan(2);
    }
    for (const { st, car } of hw.cars) expect(st).toBe(car.group.visible ? 'drive' : 'idle');
    // `launch` fills a vehicle up to 40 people: with 30 about, it takes a driver and at most 9
    // others.
    expect(game.creatures.length).toBeLessThanOrEqual(40);
  }
  expect(came.size).toBeGreaterThan(12);
  expect(underWay().length).toBeGreaterThan(8);
  for (const { car } of hw.cars) expect(car.mover.blood).toBeTruthy();
});

test('when the page opens before the vehicles have bodies, the road fills as soon as they have', () => {
  for (const { car } of hw.cars) car.bare = true;
  game.resetScene();
  play('wait 1');
  expect(underWay()).toEqual([]);
  // A start that finds a bare vehicle owes its traffic: at mid flow round(0.6 * 8) = 5 vehicles,
  // let in about 0.25 s apart instead of the usual 1.2 to 2.6 s.
  for (const { car } of hw.cars) car.bare = false;
  play('wait 3');
  expect(underWay().length).toBeGreaterThan(4);
});

test('with a burst tyre most limp to the hard shoulder, stop there and get out', () => {
  play('road mid; wait 0.5');
  // `z * dir` is how far a car has come past the middle. Those beyond 20 m are left out, as they
  // might reach the fog before they stop.
  const hit = underWay().filter(({ car, dir }) => car.spec.car && car.pos.z * dir < 20);
  for (const [i, { car }] of hit.entries()) car._blowout(i % 4);
  play('wait 15');
  const aside = hit.filter(({ st, car }) => st === 'wreck' && Math.abs(Math.abs(car.pos.x) - 13.6) < 1);
  expect(aside.length).toBeGreaterThan(hit.length / 2);
  expect(game.creatures.some((c) => !c.rag.rideCar)).toBe(true);
});

test('who sees a wreck in time waits behind it, who comes upon it too late crashes, and people climb out', () => {
  // From z = -60 at 28 m/s, a reaction time of 1 s uses up 28 of the 35 m to z = -25.
  const late = northbound(-60);
  for (const h of late.people) h.invuln = true; // at 95 km/h a driver alone may die, and nobody would be left
  play('block -25; wait 1.5');
  expect(late.st).toBe('wreck');
  expect(late.car.crashV).toBeGreaterThan(7);
  hw.flow = 'mid';
  expect(until(() => underWay().some(({ dir, waitT }) => dir === 1 && waitT > 1), 20)).toBe(true);
  expect(until(() => late.people.some((h) => !h.rag.rideCar), 20)).toBe(true);
});

test('nobody joins a jam: the others take the free carriageway, and the jam dissolves with its cause', () => {
  play('road mid; wait 0.5; block -25');
  const bus = hw.cars.find(({ car }) => car.spec.bus)!;
  const waits = () => underWay().some(({ side, waitT }) => side === -1 && waitT > 5);
  expect(until(waits, 30)).toBe(true);
  // Vehicles already on the road may still run into the queue; only those launched after this
  // count as joining.
  const before = new Set(underWay());
  play('wait 12');
  const joined = underWay().filter((T) => !before.has(T));
  expect(joined.length).toBeGreaterThan(2);
  expect(joined.map(({ side }) => side)).not.toContain(-1);
  hw._hide(bus);
  // `_hide` takes only people who still belong in their seats. Those who climbed out would go on
  // blocking the lanes. The list is copied because it is being emptied.
  for (const c of [...game.creatures]) if (!c.rag.rideCar) game.remove(c);
  for (const T of hw.cars) if (T.st === 'wreck') hw._hide(T);
  expect(until(() => !waits())).toBe(true);
});

test('a driver goes round a car that blocks one lane, and stops for people who stand on all of them', () => {
  const T = northbound(-90);
  // At 28 m/s a driver looks 25 + 3.2 * 28 = 114.6 m ahead, so this car, 110 m away, is in view
  // from the start.
  const other = hw.cars.find(({ st, car }) => st === 'idle' && car.kind === 'ev')!;
  other.car.placeAt({ x: T.lane, y: 0, z: 20 }, 0);
  other.car.group.visible = true;
  hw._toWreck(other);
  expect(until(() => T.car.pos.z > 30, 10)).toBe(true);
  expect(T.st).toBe('drive');
  const walker = northbound(-90);
  // With somebody on each lane, `changeLane` finds none free and only braking is left.
  for (const x of hw.lanes) game.spawn(-x, 20, 0).stayPut = true;
  expect(until(() => walker.waitT > 0.5, 10)).toBe(true);
  expect(walker.car.pos.z).toBeLessThan(17);
});

test('when all vehicles are wrecks, old ones behind the player come back as new', () => {
  hw.clearRoad();
  for (const [i, T] of hw.cars.entries()) {
    T.car.placeAt({ x: i % 2 ? 19 : -19, y: 0, z: -60 - 5 * i }, 0);
    T.car.group.visible = true;
    hw._toWreck(T);
    // Recycling asks for a wreck at least 25 s old, 50 m away and unseen. Age and distance are met
    // here, so the player's heading alone decides below.
    Object.assign(T, { wreckT: 30, fresh: true });
  }
  play('player 3,0,180; wait 2');
  expect(hw.cars.every(({ st }) => st === 'wreck')).toBe(true);
  play('player 3,0,0; wait 4');
  expect(underWay().length).toBeGreaterThan(0);
});

test('who is shot at drives in a panic', () => {
  const T = northbound(-40);
  play('wait 0.1');
  const { x, z } = T.car.pos;
  game.placePlayer({ x: x + 5, y: 0, z: z + 12 }, 0);
  // The car covers about 2.8 m during the 0.1 s wait, hence the aim 3 m further on.
  play(`tool pistol; wait 0.1; shoot ${x},0.8,${z + 3}; wait 0.2`);
  expect(T.panicT).toBeGreaterThan(2);
});

test('on a one-way road all drive north, on both sides of the median', () => {
  setScenOpt('hwRoad', 'one');
  // `oneWay` is read when a `Highway` is made, so the option needs a second one, and `hw` keeps
  // its two directions.
  const other = new Highway(game, hw.cfg);
  other.begin();
  for (let i = 0; i < 8; i++) other._launch(other._free()!, 12 * i);
  const ways = other.cars.filter(({ st }) => st === 'drive').map(({ dir, side }) => [dir, side].join());
  expect(new Set(ways)).toEqual(new Set(['1,1', '1,-1']));
});

test('without its driver a car rolls on with all others in their seats, and a motorbike falls', () => {
  const car = oneCar('ev', -40);
  // `launch` has seated only the driver so far. Replacing the queue by one empty seat makes sure
  // of exactly one passenger, who boards in a later frame.
  car.waiting = car.car.seats.filter(({ by }) => !by).slice(0, 1);
  play('wait 0.1');
  const [driver, passenger] = car.people;
  driver.phys.kill('brain');
  play('wait 1');
  expect(car.st).toBe('loose');
  expect(car.car.speed).toBeGreaterThan(15);
  expect(passenger.ride?.car).toBe(car.car);
  const bike = oneCar('moto', -40);
  bike.people[0].phys.kill('brain');
  play('wait 1');
  expect(bike.st).toBe('wreck');
  expect(bike.people[0].ride).toBeNull();
});

/** Somebody who got out of a car so many s ago. */
function left(x: number, z: number, since: number): Human {
  const h = game.spawn(x, z, 0);
  // An `out` in the past stands for the time since they got out, without playing it.
  hw.travellers.set(h, { ...newTraveller(), out: game.simTime - since });
  return h;
}

test('people who got out walk off into the fog, and are gone once nobody sees them', () => {
  oneCar('sedan', 90);
  hw.clearRoad();
  play('player 3,-60,0');
  const near = left(-9, -40, 46);
  // Each of the others fails one condition for being removed: `near` is in the player's view,
  // `bound` is cuffed, and `young` got out only 5 s ago.
  const [unseen, bound, young] = [left(-13, -120, 46), left(-14, -120, 46), left(-13, -122, 5)];
  bound.cuffed = true;
  play('wait 2');
  expect([near, unseen, bound, young].map((h) => game.creatures.includes(h))).toEqual([
    true,
    false,
    true,
    true,
  ]);
  expect(hw.travellers.get(near)?.leave).toMatchObject({ x: -13.6, z: 149 });
  const { z } = rootOf(near, at);
  play('wait 4');
  expect(rootOf(near, at).z).toBeGreaterThan(z + 3);
});

test('F at the pillars: more traffic, slower traffic, none; lamps say so', () => {
  const lit = () => {
    const { color } = hw.lamp.geometry.attributes;
    // Each lamp has six vertices, so vertex 6 * n is the first of lamp n: 0 to 2 show the flow, 3
    // and 4 the speed. Red is high only in the lit colour.
    return [0, 1, 2, 3, 4].map((n) => color.getX(6 * n) > 0.5);
  };
  const press = (x: number) => {
    game.placePlayer({ x, y: 6, z: 0.2 }, Math.PI);
    play('wait 0.1; key KeyF; wait 0.2');
  };
  play('road mid; wait 0.1');
  expect(lit()).toEqual([true, true, false, true, true]);
  press(-1.3);
  press(0);
  expect([hw.flow, hw.speed]).toEqual(['high', 'slow']);
  expect(lit()).toEqual([true, true, true, true, false]);
  for (const { v } of underWay()) expect(v).toBeLessThan(20);
  // Somebody who belongs to no vehicle must go as well.
  game.spawn(20, 5);
  press(1.3);
  expect(game.creatures).toEqual([]);
  expect(underWay()).toEqual([]);
  game.player.placeAt({ x: 31, y: 9, z: 0 }); // a jump off the bridge on the moon
  play('wait 0.1');
  expect(game.player.position.x).toBeLessThan(30);
});

test('a menu that puts all vehicles back takes their people off the road', () => {
  play('road mid; wait 0.5');
  expect(game.creatures.length).toBeGreaterThan(4);
  // The cars are moved home from under their people, who no longer ride in them. `isGone` notices
  // a car beyond |x| = 36, and `hide` still knows its people by their unset `out`.
  game.resetCourse();
  play('wait 0.2');
  expect(game.creatures).toEqual([]);
  expect(hw.cars.some(({ car }) => car.group.visible)).toBe(false);
});
