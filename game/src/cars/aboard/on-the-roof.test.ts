/*
 * Lays limp people and animals on the roof of a vehicle, or has them walk on a bridge above one,
 * and checks that the roof carries them as ground does without hurting, catching or throwing them.
 * `park` sets up the road, the player and the vehicle, `layOn` the fallen body; `live` then runs
 * the world while callbacks keep a mood or a goal in place or record extremes. Heights are
 * compared with `spec.y1`, the top of the roof.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Animal } from '../../body/animal/animal';
import { addWild } from '../../body/animal/mind/trial';
import type { Human } from '../../body/human/human';
import { STAND_STATES } from '../../body/human/states';
import { addMind, live, standPlayer } from '../../body/mind/trial';
import { limpBody, type Pose } from '../../body/ragdoll/trial';
import type { Game } from '../../game';
import type { VehicleKind } from '../../world/course';
import type { Car } from '../car';
import { addCar, roadHub } from '../trial';

function park(kind: VehicleKind): { game: Game; car: Car } {
  const game = roadHub([]);
  standPlayer(game, 0, 30, { x: 0, z: 0 });
  return { game, car: addCar(game, kind) };
}

/** Drops the body onto the roof. */
function layOn({ spec }: Car, body: Human | Animal, pose: Pose): void {
  // The previous positions are set equal to the new ones, so the body starts at rest; otherwise
  // the jump onto the roof would count as a huge velocity. A pose may override the height and z
  // given here.
  const { def, rag, world } = body;
  rag.x.set(limpBody(world, { height: spec.y1 + 0.05, z: -0.7, ...pose }, def).x);
  rag.px.set(rag.x);
  body.setState('fallen');
}

test.each([
  { kind: 'bus', stays: true },
  { kind: 'sedan', stays: false },
] as const)('who has landed on a parked $kind gets up there unhurt', ({ kind, stays }) => {
  const { game, car } = park(kind);
  const { h, b } = addMind(game);
  layOn(car, h, { heading: 1.3, tilt: -Math.PI / 2 }); // the hands that he puts out must not push him off
  let stood = 0; // m, over the ground
  live(game, 9, () => {
    // Only heights in a standing state count, so a body tossed up while it is limp can't pass for
    // one that stood.
    if (STAND_STATES.has(h.state)) stood = Math.max(stood, h.pelvis.y);
  });
  expect(stood).toBeGreaterThan(car.spec.y1 + 0.9);
  expect(h.dmgLog).toEqual([]);
  b.idle = 0; // and goes for a walk
  live(game, 7);
  // Nine seconds are for getting up, these seven for the walk: a bus' roof is long enough to stay
  // on, while a sedan's leads down to the road.
  expect(h.pelvis.y > car.spec.y1).toBe(stays);
});

test('whoever is afraid on a car climbs down on the far side and runs', () => {
  const { game, car } = park('ev');
  const { h, b } = addMind(game);
  layOn(car, h, { tilt: Math.PI / 2 });
  b.idle = 20; // in no hurry
  live(game, 7);
  expect(h.loco.root.y).toBeCloseTo(car.spec.y1, 1);
  standPlayer(game, 4, 6, { x: 0, z: 0 });
  b.knowsThreat = true;
  live(game, 6, () => {
    // Fear is renewed throughout, so that it can't fade before the climb down is over.
    b.fear = 1.2;
  });
  expect(h.loco.root.y).toBe(0);
  // The player is about 7.2 m from the origin, so more than 11 m takes a real flight, not just a
  // step off the car.
  expect(h.loco.root.distanceTo(game.player.position)).toBeGreaterThan(11);
});

const ANIMALS = ['animal_s', 'animal_l'] as const;

test.each(ANIMALS)('an %s on a parked car gets up, too, and jumps down again', (kind) => {
  const { game, car } = park('sedan');
  const a = addWild(game, kind);
  layOn(car, a, { roll: Math.PI / 2 });
  live(game, 4);
  expect(a.loco.root.y).toBeCloseTo(car.spec.y1, 1);
  a.brain.idle = 0;
  live(game, 7);
  expect([a.loco.root.y, a.state]).toEqual([0, 'calm']);
  expect(a.dmgLog).toEqual([]);
});

test.each(['person', ...ANIMALS] as const)('a bus below a bridge does not hold up a %s on it', (who) => {
  // The deck is 0.2 m thick around a height of 4.9 m, so its top is at 5 m, where the walker
  // starts. The goal lies beyond the bus, and whoever is caught by the roof below would not get
  // past z = -5.
  const game = roadHub([[0, 4.9, 0, 4, 0.2, 40]]);
  standPlayer(game, 0, -30, { x: 0, z: 0 });
  addCar(game, 'bus');
  const at = { y: 5, z: -7 };
  const { brain, loco } = who === 'person' ? addMind(game, at).h : addWild(game, who, at);
  live(game, 5, () => {
    brain.dest.set(0, 0, 15);
    brain.hasDest = true;
  });
  expect(loco.root.z).toBeGreaterThan(-5);
});

test.each(['person', ...ANIMALS] as const)(
  'a roof that is gone while a %s gets up on it throws nobody',
  (who) => {
    const { game, car } = park('bus');
    const body = who === 'person' ? addMind(game).h : addWild(game, who);
    layOn(car, body, { roll: Math.PI / 2 });
    live(game, 0.5);
    body.setState('getup');
    live(game, 0.4);
    // The car goes away 0.4 s into getting up, while the body still counts on the roof. Only
    // upward speed is recorded, as the fall to the road is expected.
    car.placeAt({ x: 20, y: 0, z: 0 }, 0);
    const v = new Vector3();
    let fastest = 0; // m/s
    live(game, 3, () => {
      fastest = Math.max(fastest, body.rag.comVel(v).y);
    });
    expect(fastest).toBeLessThan(2.5);
  },
);
