/*
 * Runs whole animals in a game world and checks how they cope with broken legs, a pin, failed
 * rises, water and fire. Some tests let the game run for seconds and look at where the animal ends
 * up; others call the brain's update by hand and set timers or support in between. The expected
 * waits follow from constants in down.ts and change with them.
 */
import { expect, test } from 'vitest';
import { newPossessInput } from '../../../player/chip/host-keys';
import { dock } from '../../../world/maps/dock/dock';
import { World } from '../../../world/world';
import { live, mindHub, standPlayer } from '../../mind/trial';
import type { Animal } from '../animal';
import { addWild, wildHub } from './trial';

const HIND_THIGHS = [4, 5];

test('a broken thigh leaves it a quarter of its speed, two let it only drag itself away', () => {
  for (const { broken, state, least, most } of [
    { broken: 0, state: 'flee', least: 6, most: 11.1 },
    { broken: 1, state: 'flee', least: 1.5, most: 2.9 },
    { broken: 2, state: 'drag', least: 0.25, most: 0.55 },
  ]) {
    const game = wildHub();
    standPlayer(game, 0, -9, { x: 0, z: 0 });
    const a = addWild(game, 'animal_l');
    // Breaks none, one or both. canDrag asks for exactly two useless legs and two strong ones, so
    // only the last case drags.
    for (const thigh of HIND_THIGHS.slice(0, broken)) a.rag.fracture(thigh, 0.5);
    a.brain.onHit(game.player.position);
    live(game, 6);
    const { x, z } = a.loco.root.clone();
    // Fear stays at 1, as flee scales its speed by it and pullAlong stops when it sinks. Over 1 s,
    // metres covered equal m/s.
    live(game, 1, () => {
      a.brain.fear = 1;
    });
    const speed = Math.hypot(a.loco.root.x - x, a.loco.root.z - z);
    expect([broken, a.state]).toEqual([broken, state]);
    expect(speed).toBeGreaterThan(least);
    expect(speed).toBeLessThan(most);
    expect(a.loco.root.z).toBeGreaterThan(0);
  }
});

test('what comes first has the body: sleep, then the pin, then the player, then its own wishes', () => {
  const game = wildHub();
  const a = addWild(game, 'animal_s');
  const input = Object.assign(newPossessInput(), { mx: 1, mag: 1 });
  const wish = (): [string, number] => {
    a.brain.update(1 / 60);
    return [a.state, a.want.x];
  };
  a.brain.onHit(game.player.position);
  a.possessed = input;
  expect(wish()).toEqual(['calm', expect.closeTo(1.3 * Math.sqrt(0.56), 5)]);
  // The player's input stays on and still asks for about 0.97 m/s along x, so a want.x of 0 shows
  // that the pin outranks it.
  a.pinned = { x: 0, y: 0, z: 0 };
  a.brain.fear = 1;
  expect(wish()).toEqual(['calm', 0]);
  expect(a.loco.crouch).toBeGreaterThan(0); // it writhes
  a.phys.sedation = 1;
  expect(wish()).toEqual(['fallen', 0]);
  expect(a.brain.fear).toBe(0);
});

test('each failed rise makes it wait longer, and after five it stays down', () => {
  const game = wildHub();
  const a = addWild(game, 'animal_s');
  const waits: number[] = [];
  // Moves stateT on by 0.1 s until the brain tries to rise, then takes the support away in the
  // stand stage, which getUp counts as a failure.
  const fail = (b: Animal['brain']) => {
    a.setState('fallen');
    for (let t = 0; t < 120; t++) {
      a.stateT = t / 10;
      b.update(1 / 60);
      if (a.state !== 'getup') continue;
      waits.push(t / 10);
      a.loco.seqStage = 'stand';
      a.support = 0;
      b.update(1 / 60);
      return;
    }
  };
  for (let n = 0; n < 7; n++) fail(a.brain);
  // 1.2 s plus 1.5 s for each failure, so 7.2 s after four. The last two of the seven calls find
  // no tries left and add nothing.
  expect(waits).toEqual([1.2, 2.7, 4.2, 5.7, 7.2]);
});

test('from the corner of a harbour it climbs out onto the quay, past a bollard', () => {
  const game = mindHub(new World(null, null, dock));
  const { x0, z0, water } = game.world.pool;
  const bears = [z0 + 1.8, -36].map((z) => addWild(game, 'animal_l', { x: x0 + 2.5, z, y: water }));
  live(game, 16);
  for (const { loco } of bears) expect(loco.root.x).toBeLessThan(x0);
});

test('on fire it runs to the pool, jumps in, swims and climbs out', () => {
  const game = mindHub();
  const { x0, z0, z1 } = game.world.pool;
  const a = addWild(game, 'animal_l', { x: x0 - 5, z: (z0 + z1) / 2 });
  const seen = new Set<string>();
  live(game, 16, () => {
    a.burning = a.inWater || seen.has('paddle') ? 0 : 4;
    if (a.state === 'aclimb' && !seen.has('aclimb')) a.swimmer.climbT = 5; // the first climb fails
    seen.add(a.state);
  });
  // A Set keeps the order of first sightings, so going back to paddle after the failed climb
  // doesn't show. The starting state is cut off.
  expect([...seen].slice(1)).toEqual(['burning', 'fallen', 'paddle', 'aclimb', 'getup', 'flee']);
  expect(game.world.inHole(a.loco.root.x, a.loco.root.z)).toBe(false);
  expect(a.brain.stamina).toBeGreaterThan(0.5);
});
