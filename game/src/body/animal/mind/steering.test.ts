/*
 * Sends animals past walls, vehicles and drops and checks that they arrive, keep from harm or come
 * down. Most tests let the whole brain run for some seconds; one calls `steer` directly and looks
 * only at the velocity it asks for. `runsTo` holds the brain to one goal, so that its time
 * measures the way taken and not a change of mind.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Game } from '../../../game';
import { live, standPlayer } from '../../mind/trial';
import { parkedCar } from '../../mind/trial-car';
import type { TrialBox } from '../../ragdoll/trial';
import type { Animal } from '../animal';
import { steer } from './steering';
import { addWild, wildHub } from './trial';

/**
 * Each box is its middle, then its size, along x, y and z: four walls 2 m high around a yard of
 * about 20 m, and a short one inside it.
 */
const YARD: TrialBox[] = [
  [0, 1, 10, 21, 2, 0.4],
  [0, 1, -10, 21, 2, 0.4],
  [10, 1, 0, 0.4, 2, 21],
  [-10, 1, 0, 0.4, 2, 21],
  [3, 1, 3, 3, 2, 0.4],
];

test('in a walled yard it gallops without running into a wall', () => {
  const game = wildHub(YARD);
  standPlayer(game, 0, -8, { x: 0, z: 0 });
  for (const heading of [0, 2, 4]) {
    const a = addWild(game, 'animal_l', { x: heading - 2, heading });
    let top = 0;
    a.brain.onHit(game.player.position);
    a.setState('flee');
    live(game, 12, () => {
      expect(a.state).not.toBe('fallen');
      top = Math.max(top, Math.hypot(a.loco.vel.x, a.loco.vel.z));
    });
    // One that stood still would pass the other checks too.
    expect(top).toBeGreaterThan(4);
    expect(a.phys.pain).toBeLessThan(0.1);
    // The next one has the yard to itself.
    game.creatures.length = 0;
  }
});

/** s until it has come to z m ahead; 0: not within 8. */
function runsTo(game: Game, a: Animal, z: number): number {
  let t = 0;
  live(game, 8, (now) => {
    if (t === 0 && Math.hypot(a.loco.root.x, a.loco.root.z - z) < 1.5) t = now;
    // Written again in each frame, so that the brain can't pick another goal, calm down or change
    // state on the way.
    a.brain.dest.set(0, 0, z);
    a.brain.hasDest = true;
    a.brain.fear = 1;
    a.brain.repath = 9;
    a.setState('flee');
  });
  return t;
}

test('shut in, it does not press against the wall before it', () => {
  const game = wildHub(
    [-0.5, 0.5].flatMap((d) => [
      [0, 1, d, 1.2, 2, 0.2],
      [d, 1, 0, 0.2, 2, 1.2],
    ]),
  );
  game.nav.off = true;
  const a = addWild(game, 'animal_s');
  steer(a.brain, new Vector3(0, 0, 6), 2, 0.3, false);
  // No side is freer by the 0.2 m that `avoid` asks for, so `slide` takes 1.15 of the part into
  // the wall off the way: 1 - 1.15 is below 0, away from it. Without this it would press on at 0.7
  // m/s or more.
  expect(a.want.z).toBeLessThan(0.1);
});

test('it goes round a wall to get to its prey', () => {
  const game = wildHub([[0, 1, 4, 6, 2, 0.4]]);
  const a = addWild(game, 'animal_s');
  const t = runsTo(game, a, 8);
  // Also rules out 0, which stands for not having come there.
  expect(t).toBeGreaterThan(1);
  expect(t).toBeLessThan(5);
});

test.each(['animal_l', 'animal_s'] as const)('%s goes round a bus that stands across its way', (kind) => {
  const game = wildHub();
  standPlayer(game, 0, -30, { x: 0, z: 0 });
  const bus = parkedCar(0, 4, Math.PI / 2);
  // Turned by a quarter, its 12 m lie across the way, so it has to go about 6 m to one side.
  Object.assign(bus.spec, { len: 12, wid: 2.5, y1: 3 });
  game.cars.push(bus);
  const a = addWild(game, kind);
  expect(runsTo(game, a, 9)).toBeGreaterThan(1);
});

test('left alone, it grazes with the muzzle on the ground, and strolls on', () => {
  const game = wildHub();
  for (const kind of ['animal_l', 'animal_s'] as const) {
    const a = addWild(game, kind);
    // Leaves time for both within the 9 s: it grazes for 3 s, then picks a place to stroll to.
    a.brain.idle = 3;
    let muzzle = 9; // m over the ground
    let far = 0; // m from where it stood
    live(game, 9, () => {
      muzzle = Math.min(muzzle, a.rag.x[3 * a.def.MOUTH + 1]);
      far = Math.max(far, Math.hypot(a.loco.root.x, a.loco.root.z));
    });
    expect(a.state).toBe('calm');
    expect(muzzle).toBeLessThan(0.25 * a.size.H);
    expect(far).toBeGreaterThan(1);
    game.creatures.length = 0;
  }
});

test('from a crate beside a parked car it jumps down', () => {
  const game = wildHub([[0, 0.35, 0, 2.4, 0.7, 4]]);
  standPlayer(game, 0, -30, { x: 0, z: 0 });
  game.cars.push(parkedCar(2.4, 0, 0));
  // Starts on top of the crate, whose middle is at 0.35 m and whose height is 0.7 m.
  const a = addWild(game, 'animal_s', { y: 0.7 });
  a.brain.idle = 0;
  live(game, 8);
  expect(a.loco.root.y).toBe(0);
});
