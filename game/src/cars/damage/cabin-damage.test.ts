/*
 * Strikes parked cars by hand and reads from their state what gets through to the cabin: doors,
 * the people in the seats, the driver's view, the inner mirror and the battery. Most blows go
 * straight into `car.crash`, as a point and a push in the car's own frame, then the depth in
 * metres and the speed of impact, so no wall is needed. What needs time, such as a door that
 * swings or a mirror that drops, is followed by `roll`, which lets the game run on before the
 * result is read.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addMind } from '../../body/mind/trial';
import { Doors } from '../../doors/doors';
import { Shards } from '../../fx/splinters';
import { overpressure } from '../../weapons/blast/overpressure';
import type { Car } from '../car';
import { addCar, driven, roadHub, roll } from '../trial';

/**
 * Doors pop and jam by chance, so only sums over many blows can be tested. At 14 m/s a near door
 * pops with clamp((14 - 6) / 14, 0, 0.6) = 0.57, one across with a fifth of that.
 */
const TIMES = 60;

/** How many of the doors on each side jam, fly open or come off, when the left one is struck in its middle. */
function strikeSide(impact: number, depth: number) {
  const car = addCar(roadHub([]), 'sedan');
  const count = { jam: [0, 0], open: [0, 0] };
  for (let n = 0; n < TIMES; n++) {
    // The bend of a frame adds up from blow to blow, so each must begin with whole doors.
    car.repair(true);
    car.crash(car.spec.wid / 2, 0.6, 0.4, -1, 0, 0, depth, impact);
    for (const { d, jam, latched } of car.doorSt) {
      // Leaves out doors whose middle is more than 0.9 m from the blow along the car; `crashDoors`
      // counts those within 1 m on the struck side as near.
      if (Math.abs(d.zc - 0.4) > 0.9) continue;
      const side = d.sg > 0 ? 0 : 1;
      if (jam) count.jam[side]++;
      if (!latched) count.open[side]++;
    }
  }
  return count;
}

test('a blow at its side jams a door or throws it open; those across mostly hold', () => {
  const { jam, open } = strikeSide(14, 0.3);
  expect(jam[0]).toBeGreaterThan(0.2 * TIMES);
  // Exactly 0, not merely few: a jam needs a bent frame, and a blow amidships bends none across
  // the car.
  expect(jam[1]).toBe(0);
  expect(open[0]).toBeGreaterThan(0.4 * TIMES);
  expect(open[1]).toBeLessThan(0.5 * open[0]);
  // Below both thresholds: at 5 m/s the chance to pop is clamped to 0, and a bend of 0.05 m is
  // less than the 0.06 m from which a door jams.
  expect(strikeSide(5, 0.05)).toEqual({ jam: [0, 0], open: [0, 0] });
});

test('an open door whose frame was bent never shuts again, and hard blows tear it off', () => {
  const car = addCar(roadHub([]), 'sedan');
  const [door] = car.doorSt;
  // It has to be unlatched before the blow, because a latched door takes the other branch, in
  // which it pops or jams and gets no least angle.
  door.latched = false;
  door.a = 0.5;
  // The bend of 0.1 m exceeds 0.07 m, so the least angle becomes min(0.3, 0.08 + 0.1) = 0.18, and
  // the door stays above 0.1 though its target is 0.
  car.crash(0.9 * door.d.sg, 0.6, door.d.zc, -door.d.sg, 0, 0, 0.1, 4);
  door.target = 0;
  roll(car.game, 2);
  expect(door.a).toBeGreaterThan(0.1);
  expect(door.off).toBeNull();
  for (let n = 0; n < 2; n++) car.crash(0.9 * door.d.sg, 0.6, door.d.zc, -door.d.sg, 0, 0, 0.1, 9);
  expect(door.off).not.toBeNull();
  car.repair(true);
  expect([door.off, door.latched, door.crush]).toEqual([null, true, 0]);
});

test('a side that is pushed in strikes who sits behind it, and nobody else', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const blows = car.seats.slice(0, 4).map((seat, i) => {
    const { h } = addMind(game, { x: 9 + i });
    h.sitInCar(car, seat);
    // The spy still calls the real method. It is set only after the seat is taken, so nothing from
    // sitting down is counted.
    return { seat, struck: vi.spyOn(h, '_applyImpact') };
  });
  const [{ seat }] = blows;
  car.crash(Math.sign(seat.x) * 0.9, 0.6, seat.z, -Math.sign(seat.x), 0, 0, 0.25, 8);
  expect(blows.map(({ struck }) => struck.mock.calls.length > 0)).toEqual([true, false, false, false]);
  expect(blows[0].struck.mock.calls[0][0]).toBeGreaterThan(15);
});

test("a crash throws the driver's head ahead, one from behind throws it back", () => {
  const car = driven(roadHub([]), 'sedan');
  const { player } = car.game;
  // `end` is 1 for the nose and -1 for the tail; the push always points into the car. At 10 m/s
  // this adds 0.3 * 10 * -end, so -3 from ahead and 3 from behind.
  const nod = (end: 1 | -1) => {
    player.punchPitchVel = 0;
    car.crash(0, 0.6, (end * car.spec.len) / 2, 0, 0, -end, 0.1, 10);
    return player.punchPitchVel;
  };
  expect(nod(1)).toBe(0); // the view is from behind the car
  car.fp = true;
  expect(nod(1)).toBeLessThan(-1);
  expect(nod(-1)).toBeGreaterThan(1);
  player.punchPitchVel = 0;
  car.crash(car.spec.wid / 2, 0.6, 1.5, -1, 0, 0, 0.1, 10);
  expect(player.punchPitchVel).toBeCloseTo(0); // into the side
});

test('a charge in the cabin throws the doors open, one beside it only breaks their hinges', () => {
  const opened = (at: Vector3) => {
    const car = addCar(roadHub([]), 'sedan');
    car.blast(at, (r) => overpressure(r, Math.cbrt(0.25)));
    roll(car.game, 0.15);
    // The order of the cases matters: a door that came off or swung wide is open however little
    // life it has left.
    return car.doorSt.map(({ a, off, life }) => (off || a > 0.3 ? 'open' : life < 0.8 ? 'bent' : 'whole'));
  };
  expect(opened(new Vector3(0, 0.8, 0))).toEqual(['open', 'open', 'open', 'open']);
  // Sorted, since only the number of bent doors counts here and not their order in `doorSt`.
  expect(opened(new Vector3(1.7, 0.6, 0)).sort()).toEqual(['bent', 'bent', 'whole', 'whole']);
});

test('the inner mirror falls into the cabin when the glass that holds it cracks, rides along, and a respawn puts it back', () => {
  const game = roadHub([]);
  game.shards = new Shards(game);
  game.doors = new Doors(game, [], []);
  const car = addCar(game, 'ev');
  const { part, root } = mirrorOf(car);
  roll(game, 1);
  expect(part.deb).toBeNull();
  const [{ local, sheet }] = car.glass;
  // The mirror's root in the frame of the pane, so that the crack, a strip 0.4 m wide and 0.01 m
  // high, runs right by it.
  const { x, y } = root.clone().applyMatrix4(local.clone().invert());
  sheet.crack([x - 0.2, y + 0.01, x + 0.2, y + 0.02], 0.1);
  roll(game, 3);
  // A copy, because the mesh's own position goes on changing while the car drives.
  const lies = part.mesh.position.clone();
  expect(lies.y).toBeLessThan(1.1);
  car.setVel(0, 12);
  roll(game, 1);
  const { cab } = car.spec;
  for (const { x, y, z } of [lies, part.mesh.position]) {
    // The fallbacks are values that cannot pass, so a spec without a cabin fails the test instead
    // of slipping through.
    expect(y).toBeGreaterThan(cab?.floor ?? 9);
    expect(Math.abs(x)).toBeLessThan(cab?.hw ?? 0);
    expect(z).toBeGreaterThan(cab?.z0 ?? 9);
  }
  car.respawn(false, true);
  expect(part.mesh.parent).toBe(car.body);
  expect(part.mesh.position.y).toBeGreaterThan(1);
});

function mirrorOf({ mirror }: Car) {
  if (!mirror) throw new Error('no mirror');
  return mirror;
}

test.each<{ what: string; strike(car: Car): void }>([
  { what: 'a hard crash', strike: (car) => car.crash(0, 0.6, 2.3, 0, 0, -1, 0.3, 20) },
  {
    what: 'a bullet from below',
    strike(car) {
      const o = new Vector3(0.3, 0.02, 0);
      const up = new Vector3(0, 1, 0);
      // If the ray misses, no shot is fired and the damage expected below does not come about.
      const hit = car.game.rayVehicles?.([car], o, up, 5);
      if (hit) car.shot(hit, o, up);
    },
  },
  {
    what: 'a charge under it',
    strike: (car) => car.blast(new Vector3(0, 0.1, 0), (r) => overpressure(r, Math.cbrt(0.75))),
  },
])("$what reaches an electric car's battery", ({ strike }) => {
  const car = addCar(roadHub([]), 'ev');
  strike(car);
  expect(car.batt?.dmg).toBeGreaterThan(0);
});
