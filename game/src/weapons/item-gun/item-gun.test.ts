/*
 * Plays short scripts in one opened game and looks at what the item launcher has put into it:
 * bodies, vehicles, sounds and where things end up. The seconds in a script have to fit the
 * launcher's own waits, for the expected counts follow from them: 0.4 s after a person or an
 * animal, 0.9 s after a vehicle, 0.35 s after a launch that failed. Where a count must not hang on
 * time, a test calls `fire` itself.
 */
import { expect, test } from 'vitest';
import { openGame } from '../../main/scene';
import type { MakeVehicle } from './vehicle-pool';

const { game, play, heard, lookAt } = await openGame();
/**
 * Imported here because a static import would be evaluated before `openGame` has run.
 */
const { ItemGun } = await import('./item-gun');

/**
 * Measures the first point of the body alone: a gap of 0.185 m, times 120, is 22.2 m/s.
 */
const speedOf = ({ rag: { x, px } }: (typeof game.creatures)[number]) =>
  Math.hypot(x[0] - px[0], x[1] - px[1], x[2] - px[2]) * 120;

test('held, it throws five people in two seconds, as fast as it says; they come down and the shots were heard', () => {
  play('player 0,-9,0,-2; tool itemgun; payload human; wait 0.5; click 0.02; wait 0.02');
  expect(speedOf(game.creatures[0])).toBeCloseTo(80 / 3.6, 0);
  // The wait uses up the first shot's 0.4 s. Then 1.5 s of holding the button have room for shots
  // at 0, 0.4, 0.8 and 1.2 s, which makes five.
  play('wait 0.4; click 1.5; wait 1.5');
  expect(game.creatures).toHaveLength(5);
  expect([...heard]).toContain('itemLaunch human');
  play('wait 2');
  for (const { rag } of game.creatures) {
    expect(rag.x[2]).toBeGreaterThan(-4);
    expect(rag.x[1]).toBeLessThan(1.2);
  }
});

// The limits lie on either side of what `launchBody` needs free: 1.35 + 0.5 = 1.85 m for a person,
// 1.9 + 0.5 = 2.4 m for an animal.
test.each([
  { payload: 'human', near: 1.6, far: 2.2 },
  { payload: 'animal', near: 2.2, far: 2.8 },
])(
  'with a wall $near m ahead it clicks, and no $payload comes; from $far m one does',
  ({ payload, near, far }) => {
    const normal = { set() {} };
    play('player 0,-9,0; wait 0.1');
    const { x, y, z } = game.camera.position;
    const wall = x + game.world.raycast(x, y, z, 1, 0, 0, 50, normal);
    play(`player ${wall - near},-9,90; tool itemgun; payload ${payload}; wait 0.3; click 0.1; wait 0.2`);
    expect(heard).toContain('dryFire');
    expect(game.creatures).toHaveLength(0);
    play(`player ${wall - far},-9,90; wait 0.4; click 0.1; wait 0.2`);
    expect(game.creatures).toHaveLength(1);
    play(`${'wait 0.45; click 0.02; '.repeat(6)}wait 0.1`); // also while the last ones come back from the wall
    expect(game.creatures).toHaveLength(7);
  },
);

test('vehicles fly one a second, never more than twelve: then the oldest that nobody uses flies again', () => {
  const { itemGun, cars } = game;
  const parked = cars.length;
  const stand = 'player -17.5,-20,0,4'; // again and again: what bounces back pushes the player before a wall
  play(`${stand}; tool itemgun; payload vehicle; wait 0.3; click 0.05; wait 0.05`);
  const [first] = itemGun.pool.cars;
  expect(first.vel(first.pos.clone()).length()).toBeCloseTo(80 / 3.6, 0);
  // With 0.9 s between launches, 9.8 s have room for those at 0, 0.9 and so on up to 9.0 s.
  play(`wait 0.9; click 9.8${`; ${stand}; wait 0.98`.repeat(10)}`); // eleven more
  expect(itemGun.pool.cars).toHaveLength(12);
  const [, second, third] = itemGun.pool.cars;
  const { kind } = third;
  // Either mark makes a vehicle count as used, so the pool has to pass over the two oldest and
  // take the third.
  first.driver = game.player;
  second.npcDrive = true;
  play(`${stand}; wait 0.9; click 0.05; wait 0.05`);
  first.driver = null;
  expect(itemGun.pool.cars.at(-1)).toBe(third);
  expect(third.kind).toBe(kind);
  expect(third.pos.distanceTo(game.player.position)).toBeLessThan(12);
  // A vehicle that flies again is already in `cars` and must not be added twice.
  expect(cars).toHaveLength(parked + 12);
  game.resetScene(); // all have flown from one spot: each stands on its own
  play('wait 0.5');
  for (const [n, { pos }] of itemGun.pool.cars.entries()) {
    for (const other of itemGun.pool.cars.slice(0, n)) expect(pos.distanceTo(other.pos)).toBeGreaterThan(0.9);
  }
});

test('who is fired while time stands still flies off like all others when it goes on', () => {
  // The cooldown runs on real time, so four still fly: at 0, 0.4, 0.8 and 1.2 s. As nobody moves
  // away, the later ones start 0.9 m further ahead.
  play('player 0,-55,0,4; tool itemgun; payload human; wait 0.6; key KeyP; wait 1.5; click 1.4; wait 1.5');
  expect(game.creatures).toHaveLength(4);
  play('key KeyP; wait 4');
  for (const { rag } of game.creatures) expect(rag.x[2]).toBeGreaterThan(-40);
});

test('where no vehicle can be made it clicks, and people fly as before', () => {
  // Answers at once with null, which marks the pool as broken; it then counts as ready but has
  // nothing to give.
  const make: MakeVehicle = (_looks, then) => then(null);
  game.itemGun = new ItemGun(game, game.vm, make);
  play('player 0,-9,0; tool itemgun; payload vehicle; wait 0.3; click 0.1; wait 0.4');
  expect(heard).toContain('dryFire');
  play('payload human; click 0.1; wait 0.1');
  expect(game.creatures).toHaveLength(1);
});

test('of forty people and animals the first leave, but for who is possessed', () => {
  const { itemGun, creatures, camera } = game;
  play('player 0,-9,0,20; tool itemgun; payload random; wait 0.3');
  lookAt(0, 6, 0);
  game.mods.il = 'human';
  // Calling `fire` directly passes by the cooldown. Forty in one instant line up 0.9 m apart, the
  // last 1.35 + 39 * 0.9 = 36.45 m from the eye, so the aim needs a long free way.
  for (let n = 0; n < 40; n++) itemGun.fire(camera);
  const [first, second] = creatures;
  Object.assign(first, { possessed: {} });
  itemGun.fire(camera);
  expect(creatures).toHaveLength(40);
  expect(creatures).toContain(first);
  expect(creatures).not.toContain(second);
});
