// The dock's containers among cars, people and water.

import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { openGame } from '../../main/scene';

/**
 * One game is opened for all the tests, so they work on the same boxes, the same sedan and the
 * same player.
 */
const { game, play, heard, painted: marks, until, lookAt } = await openGame('?test=scenes&npc=0&map=dock');
const { containers: C, cars, creatures, player, world } = game;
const sedan = cars.find(({ kind }) => kind === 'sedan');
const last = C?.list.findLast(({ kind }) => kind === 'c20');
// Narrows the three constants for the closures below, which then need no checks for undefined.
if (!C || !sedan || !last) throw new Error('The dock has them all.');

const H = 1 / 120;
const HIGH = 2.591; // m
/**
 * From the water's level down to the underside, for a box that lies level: with its middle at the
 * surface that is 2.591 / 2 = 1.30 m.
 */
const depth = () => world.pool.water - last.pos.y + HIGH / 2;

test.each([
  { what: 'across its middle', car: '-10,3,0' },
  { what: 'beside its middle', car: '-10,3.4,90' },
])('a container that falls on a car $what flattens it, and falls on when it is gone', ({ car }) => {
  play(`car sedan ${car}; container c20 -10,8,3; wait 3`);
  expect(sedan.roofCrush).toBeCloseTo(0.68, 1);
  const top = sedan.spec.y1 - sedan.roofCrush;
  // P is a flat list of x, y, z, so every third number from index 1 is a height. No point of the
  // body may stick out above the crushed roof.
  expect(Math.max(...sedan.deform.P.filter((_, i) => i % 3 === 1))).toBeLessThan(top + 0.01);
  expect(last.pos.y - HIGH / 2).toBeCloseTo(top, 1);
  expect([...heard]).toContain('crash');
  // A sleeping box keeps in carAt where the roof was. The crush going from about 0.68 m back to 0
  // shifts that point by far more than the 0.02 m that wakeNeighbours lets pass, so the box wakes
  // and falls on.
  sedan.respawn(false, true);
  expect(sedan.roofCrush).toBe(0);
  play('wait 3');
  expect(last.pos.y).toBeCloseTo(HIGH / 2, 1);
});

test('a car that runs into a stack moves it a little, and both are dented', () => {
  const [below, above] = C.list.slice(-2);
  play(`car sedan 2,-5,0,14; wait 3`);
  expect(below.pos.z).toBeGreaterThan(below.home.z);
  // A lower box that moves wakes the one touching it, so the upper one must have had time to lie
  // still for 0.6 s again.
  expect([below.own, above.asleep]).toEqual([true, true]);
  expect(sedan.crashV).toBeGreaterThan(8);
});

test('who stands below is killed at once and pinned until the container is lifted', () => {
  play('person -10,3; container c20 -10,4.2,3; wait 1.5');
  const [c] = creatures;
  expect(c.phys.dead).toBe(true);
  // The count matters for the loops below, too: without pins they would check nothing.
  const pins = C.crushed.get(c);
  expect(pins?.length).toBeGreaterThan(5);
  const { x } = c.rag;
  // A copy, because the pull below changes the live array in place.
  const before = x.slice();
  for (const { i } of pins ?? []) x[3 * i + 2] += 0.4; // somebody pulls
  play('wait 0.3');
  for (const { i } of pins ?? []) expect(Math.abs(x[3 * i + 2] - before[3 * i + 2])).toBeLessThan(0.1);
  play('container c20 -10,4.2,20; wait 0.1');
  expect(C.crushed.size).toBe(0);
});

test('whoever sees it coming runs out from under it', () => {
  play('person -10,1.2,180; wait 0.5; container c20 -10,26,3; wait 4');
  expect(creatures[0].phys.dead).toBe(false);
  expect(Math.abs(creatures[0].rag.x[2] - 3)).toBeGreaterThan(1.3);
});

test('who falls a metre onto one is as unhurt as on the ground', () => {
  const top = 2 * HIGH; // of the two on each other there
  const h = game.spawn(2, 4, 0, top + 1);
  h.setState('fallen');
  play('wait 2');
  expect(h.pelvis.y).toBeGreaterThan(top);
  expect(h.dmgLog).toEqual([]);
});

test('from 25 m it dents, shakes the view, hops less than half a metre and sleeps', () => {
  play('player -16,3,90; container c20 -10,25,3');
  // Counted only once the box is dented, or the height from which it falls would pass for a hop.
  let hop = 0;
  let shake = 0;
  until(() => {
    const low = last.pos.y - HIGH / 2;
    if (last.own) hop = Math.max(hop, low);
    shake = Math.max(shake, player.shake);
    return last.asleep;
  }, 6);
  expect([last.own, last.asleep]).toEqual([true, true]);
  expect(shake).toBeGreaterThan(0.02);
  // A bounce at 0.12 of the speed returns 0.12² of the height: the underside falls about 23.7 m,
  // which gives 0.34 m.
  expect(hop).toBeLessThan(0.5);
});

test('in the sea it splashes, floats by its weight, fills and sinks within ten minutes', () => {
  play('container c20 20,3,0; wait 6');
  expect([...heard]).toContain('splash');
  // It sinks in until it displaces its own weight: 3000 kg on 6.058 x 2.438 m would lie 0.20 m
  // deep. In 6 s at most 0.004 x 1.3 x 6, or 3 %, of the flooding is done, which hardly shows.
  expect(depth()).toBeCloseTo(last.mass / (1000 * 6.058 * 2.438), 1);
  expect(last.asleep).toBe(false);
  // Steps the boxes alone, which spares the rest of the game up to 72000 steps. While wet, a box
  // can't sleep before flood reaches 1; it fills by 0.002 a second when a fifth is under water,
  // and by 0.0052 when all of it is.
  for (let t = 0; t < 600 && !last.asleep; t += H) C.step(H);
  expect(last.asleep).toBe(true);
  expect(last.pos.y - HIGH / 2).toBeCloseTo(-9, 1);
});

test('a container that rushes against the quay under water stays in the sea', () => {
  for (let n = 0; n < 10; n++) {
    // Its end begins 11.2 - 3.03 - 8 = 0.17 m from the quay and covers 0.1 m in a step. Shifting
    // the start by 2 cm each time makes it meet the wall at different moments within a step, and
    // at different depths.
    C.drop('c20', { x: 11.2 + 0.02 * n, y: -1.5 - 0.3 * n, z: 0 });
    last.flood = 0.7;
    last.vel.x = -12;
    for (let k = 0; k < 1 / H; k++) C.step(H);
    expect(last.pos.x).toBeGreaterThan(8 + last.half.x - 0.1);
    // The upward part of its own y axis: above 0.95 it leans by less than about 18 degrees.
    expect(last.R.elements[4]).toBeGreaterThan(0.95);
  }
});

test('the reset puts people, cars and the player beside the places to which boxes come back', () => {
  const alone = C.list[14]; // the others stand two high
  const [{ x, z }, place] = [last.home, alone.home];
  // Clears the home places, so that people, a car and the player can stand where the boxes will
  // return.
  for (const b of C.list.slice(14)) b.placeAt({ x: -12, y: b.home.y, z: 3 * b.home.y });
  play(`person ${x},${z}; person ${x + 2},${z}; wait 0.2; push 0,9; wait 1; player ${x - 2},${z}`);
  play(`car sedan ${place.x},${place.z},20; wait 0.1`);
  C.reset();
  play('wait 1');
  for (const c of creatures) expect([c.phys.dead, c.dmgLog.length]).toEqual([false, 0]);
  expect(C.crushed.size).toBe(0);
  // Exactly 0: the boxes have to be put back and stay asleep, as settling would shift them
  // slightly.
  expect(C.list.every(({ asleep, pos, home }) => asleep && pos.distanceTo(home) === 0)).toBe(true);
  expect(Math.hypot(sedan.pos.x - place.x, sedan.pos.z - place.z)).toBeGreaterThan(3.4);
  const { position } = player;
  expect(world.blocked(position.x, position.z, 0.2)).toBe(false);
  expect(position.distanceTo(new Vector3(x, 0, z))).toBeLessThan(6);
});

test('who has fallen into the harbour climbs a ladder of the pier and walks back to the land', () => {
  play('swimmer 30,12.5');
  const [c] = creatures;
  expect(until(() => c.rag.x[0] < 7, 50)).toBe(true);
  expect([c.state, c.dmgLog.length]).toEqual(['calm', 0]);
});

test.each([
  { who: 'swimmer 55,17', does: 'off its end swims round it to a ladder', within: 100 },
  { who: 'swimmer 42,21', does: 'on its other side wades out at the beach', within: 70 },
  { who: 'set sim.timeScale 2; swimmer 42,21', does: 'does so in frames of 33 ms, too', within: 35 },
  { who: 'animal small 40,22', does: 'there wades out, too', within: 70 },
  { who: 'animal large 12,-7', does: 'before the quay climbs it', within: 30 },
  { who: 'animal large 48,10', does: 'beside the pier swims round it', within: 250 },
])('who is in the sea at $who $does', ({ who, within }) => {
  play(who);
  const [c] = creatures;
  // A creature without a brain is left as it is; the skill then lands in a throwaway object.
  Object.assign(c.brain ?? {}, { skill: 0.8 });
  expect(until(() => !c.inWater && c.rag.x[0] < 24, within)).toBe(true); // beyond that there is only the pier
});

test('three who swim off the end of the pier take turns at its ladder', () => {
  play('set sim.timeScale 3; swimmer 56,13; swimmer 56,16; swimmer 56,19'); // frames of 50 ms
  for (const { brain } of creatures) Object.assign(brain ?? {}, { skill: 0.9 });
  // All must be out at the same moment. Whoever is still on the ladder may be out of the water
  // already, hence the second condition.
  expect(until(() => creatures.every((c) => !c.inWater && c.state !== 'climb'), 50)).toBe(true);
});

test.each([{ z: -20 }, { z: -22 }])('the player climbs onto the quay at $z, bollard or not', ({ z }) => {
  play(`player 9,${z},270; wait 1.5; key KeyW 4; wait 1; key Space 2; wait 2.5`);
  expect(player.position.y).toBeGreaterThan(-0.01);
  expect(player.position.x).toBeLessThan(8);
});

test('who stops on top, over the gap between two rows, does not sink into it', () => {
  const row = C.list.filter(({ kind, home }) => kind === 'c40' && home.y < 2 && home.x === -20);
  const [a, b] = row.map(({ home }) => home.z).sort((p, q) => p - q);
  // Takes the upper layer away, so that the lower roofs are free to stand on. The homes stay as
  // they were, and the rows were picked by them.
  for (const each of C.list) if (each.home.x === -20 && each.home.y > 2) each.placeAt({ x: 0, y: 40, z: 0 });
  player.placeAt({ x: -20, y: HIGH, z: (a + b) / 2 });
  play('wait 2');
  expect(player.position.y).toBeCloseTo(HIGH, 1);
  // Checks the premise: there really is a gap of about 0.26 m under the player's middle.
  expect(b - a - 2.438).toBeCloseTo(0.26, 1);
});

test('a bullet leaves a hole in the paint, and sparks', () => {
  const [painted] = C.list;
  painted.placeAt({ x: -10, y: HIGH / 2, z: 3 });
  play('player -10,-2,0; wait 0.6');
  lookAt(-10, 1.3, 3);
  const sparks = vi.spyOn(game.fire, 'sparks');
  play('click 0.05; wait 0.2');
  expect([...marks]).toContain('HOLE');
  expect([...heard]).toContain('impact metal');
  expect(sparks).toHaveBeenCalledOnce();
});

test('a charge of shot dents the steel, whose light is reckoned once', () => {
  play('player -10,-2,0; container c20 -10,1.31,3; tool shotgun; wait 1');
  lookAt(-10, 1.3, 3);
  // Watches the prototype, because the first dent may give the box a geometry that doesn't exist
  // yet. The contexts tell on which geometry each call was made, so those of other meshes can be
  // left out below.
  const light = vi.spyOn(last.mesh.geometry.constructor.prototype, 'computeVertexNormals');
  play('click 0.05; wait 0.5');
  expect(last.own).toBe(true);
  expect(light.mock.contexts.filter((g) => g === last.mesh.geometry)).toHaveLength(1);
});
