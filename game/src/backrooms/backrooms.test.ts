// The maze as it is played: its border, its walls, its holes and what stands about in it.

import { Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import { openGame } from '../main/scene';
import { CELL } from '../world/maps/backrooms/hash';
import { pitAt } from '../world/maps/backrooms/pits';
import type { Fragment } from './walls/remnants';

/**
 * One game is opened for all tests of this file, so state that a test leaves in it can reach the
 * next one.
 */
const { game, play, until, heard, lookAt } = await openGame('?test=scenes&npc=0&map=backrooms');
const { placeAed } = await import('../aid/defibrillator');
const { displace } = await import('../body/creature/carried');
const { bodyEnd } = await import('../handling/rope/ends');
const { player, creatures, cars, world } = game;
const run = game.backrooms;
// The check also narrows the type: `run` is a const, so the functions and tests below can use it
// without asking for null again.
if (!run) throw new Error('There is no maze.');

beforeEach(() => {
  Object.assign(run.intro, { over: true, time: 9 }); // the player is awake
  // A fall darkens this sheet and does not clear it again, so it is cleared here.
  run.intro.sheet.set(0);
  game.noHands = false;
});

/**
 * `rag.x` is a flat array with three numbers for each point. The result is a new vector, so a
 * place noted before a crossing does not move with the body.
 */
const root = (i = 0) => new Vector3().fromArray(creatures[i].rag.x, 3 * creatures[i].def.ROOT);

/** m/s of the trunk. */
function speed(i = 0): number {
  // The body keeps its speed as the difference between the present and the last place of a point,
  // here over a step of 1/120 s. A body moved by 64 m without its last place would show 64 * 120 =
  // 7680 m/s, which is how the tests below notice a jump.
  const { rag, def } = creatures[i];
  const o = 3 * def.ROOT;
  return 120 * Math.hypot(rag.x[o] - rag.px[o], rag.x[o + 1] - rag.px[o + 1], rag.x[o + 2] - rag.px[o + 2]);
}

/** Plays on; returns the greatest of a value on the way. */
function most(value: () => number, seconds: number): number {
  // The value is read once a frame of 1/60 s, so a peak between two frames is missed. The result
  // is at least 0.
  let found = 0;
  for (let t = 0; t < seconds; t += 1 / 60) {
    play('wait 0.0167');
    found = Math.max(found, value());
  }
  return found;
}

test('the player wakes up on the carpet, can do nothing for a while, and stands up', () => {
  // Undoes what `beforeEach` has set: this test needs the intro from its first moment.
  Object.assign(run.intro, { over: false, time: 0 });
  play('key KeyW 4; wait 0.5');
  expect(heard).toContain('thud');
  // Shooting, the spawner and the free camera are tried while the player still lies there; none of
  // them may answer.
  play('key KeyE 0.1; click; key Quote 0.1; wait 1.5');
  expect([heard.has('gunshot'), game.spawner.active, game.freecam.on]).toEqual([false, false, false]);
  expect(game.camera.position.y).toBeLessThan(0.2);
  // Rolled by a quarter turn, as the head lies on its side.
  expect(game.camera.rotation.z).toBeCloseTo(Math.PI / 2);
  play('wait 3');
  expect(run.intro.over).toBe(true);
  expect(player.position.x).toBeLessThan(7);
  expect(game.noHands).toBe(false);
});

// ---- the border at x = 32, which is open at z = 10

test.each(['person', 'animal large'])('over the border with somebody near (%s): both go on', (who) => {
  // The first one stands 1 m from the player and has to come along, from x = 30 to -34. The second
  // one stands at -3, which is 34 m away before the crossing but about 28 m after it, so they must
  // stay where they are.
  play(`${who} 30,11,90; ${who} -3,9,90; player 31,9.5,90; wait 1.5`);
  const [near, far] = [root(0), root(1)];
  const before = player.position.x;
  play('key KeyW 0.6');
  const fastest = most(speed, 1.2);
  // About 31 + 2.2 - 64 = -30.8. A precision of -0.5 allows a difference of 10^0.5 / 2, about 1.6
  // m, since the length of the walk is not exact.
  expect(player.position.x).toBeCloseTo(before + 2.2 - 64, -0.5);
  expect(game.camera.position.distanceTo(player.position)).toBeLessThan(2);
  expect(root(0).distanceTo(near.setX(near.x - 64))).toBeLessThan(2);
  expect(root(1).distanceTo(far)).toBeLessThan(3);
  expect(fastest).toBeLessThan(3);
});

test('somebody who hangs on a nail, and the ball on their foot, come along with it', () => {
  play('person 30,10.5,90; player 31,9.5,90; wait 0.5');
  const [c] = creatures;
  // The rope gets this very vector as its end, and the test looks at it again after the crossing:
  // it must have been moved in place, from 30 to -34.
  const nail = new Vector3(30, 2.6, 10.5);
  game.ropes.add(bodyEnd(c, c.def.CHEST), { k: 'world', p: nail, n: new Vector3(0, -1, 0) }, 0.6);
  game.restraints.addWeight(c, c.def.CHEST);
  play('wait 2; key KeyW 0.6');
  expect(most(speed, 1.5)).toBeLessThan(3);
  expect(player.position.x).toBeLessThan(-30);
  expect(nail.x).toBeCloseTo(-34);
  expect(root(0).distanceTo(nail)).toBeLessThan(2.5);
  const [{ nodes }] = game.ropes.list;
  // Three numbers for each node, of which only x is compared. A single node left behind would be
  // 64 m off and stretch the rope.
  for (let o = 0; o < nodes.length; o += 3) expect(nodes[o]).toBeCloseTo(-34, -0.5);
  expect(game.restraints.weights[0].p[0]).toBeCloseTo(root(0).x, -0.5);
});

test('whoever the taser holds stays on its wires, and what was thrown comes along', () => {
  const { grenades, taser } = game;
  // The target stands at x = 34, already beyond the border, so the wires span it when the player
  // crosses.
  play('person 34,9.5,-90; player 31,9.5,90; tool taser; wait 0.8; click; wait 0.4');
  const stone = grenades.spawn(new Vector3(31, 0.1, 11), new Vector3(), Number.POSITIVE_INFINITY, 'rock');
  // Both probes have to hold before the walk begins, or the rest would prove nothing about the
  // wires.
  expect(taser.live?.probes.map(({ state }) => state)).toEqual(['stuck', 'stuck']);
  const aed = placeAed(game.firstAid, creatures[0], 'player').model.group;
  play('key KeyW 0.6');
  expect(until(() => player.position.x < 0, 1)).toBe(true);
  // Without a live shot the loop has nothing to check, but then the comparison of `broken` below
  // fails.
  const x = taser.live?.wires[0].x ?? [];
  for (let o = 0; o < x.length; o += 3) expect(Math.abs(x[o] - player.position.x)).toBeLessThan(5);
  play('wait 0.3');
  // 31 - 64 = -33.
  expect(stone.p.x).toBeCloseTo(-33, -0.5);
  expect(aed.position.distanceTo(root(0))).toBeLessThan(2);
  expect(taser.live?.wires.map(({ broken }) => broken)).toEqual([false, false]);
  for (const { pos } of taser.live?.probes ?? []) expect(pos.distanceTo(root(0))).toBeLessThan(1);
});

test('what burns on the floor burns on beside the player, and what flies in slow motion flies on', () => {
  const { fire, fuel, bullets, launcher } = game;
  // Slow motion keeps the rocket and the bullet in the air until the player has crossed.
  play(
    'player 31,9.5,90; tool rocket; slow 0.005; wait 1; click; wait 0.1; tool pistol; wait 0.8; click; wait 0.1',
  );
  const patch = fire.addPatch(29, 0, 10.5, 0, 1, 0, 20);
  const puddle = fuel.add(30, 0, 8.6, 1);
  const [[bullet], [rocket]] = [bullets.list, launcher.missiles];
  // Measured from the player, the 64 m cancel out when both are moved; what is left is how far
  // each has gone meanwhile. The start of the bullet's path has to move with the bullet.
  const ahead = () => [bullet.st.o.x, bullet.start.x, rocket.p.x].map((x) => x - player.position.x);
  const before = ahead();
  play('key KeyW 0.6');
  expect(until(() => player.position.x < 0, 1)).toBe(true);
  play('wait 0.1');
  for (const [i, x] of ahead().entries()) expect(Math.abs(x - before[i])).toBeLessThan(4);
  // Exact equality works because a shift by the whole number 64 leaves no rounding error in these
  // values. Both objects are moved in place.
  expect([patch.x, puddle?.x]).toEqual([29 - 64, 30 - 64]);
  const { pos, n } = fire.flames;
  // With no flame the loop below would pass without having looked at one.
  expect(n).toBeGreaterThan(0);
  for (let i = 0; i < n; i++) expect(pos[3 * i]).toBeLessThan(0);
});

test('a car drives over it with everybody aboard', () => {
  play('person 27,8.6; car sedan 27.2,10,90,8; board 1; wait 0.3; drive; key KeyW 3');
  const [car] = cars;
  expect(car.riders).toHaveLength(1);
  let least = 99;
  // Stops in the first frame in which the player is over, or after 1.5 s, so that the distances
  // below are taken right at the crossing.
  for (let t = 0; t < 90 && player.position.x > 0; t++) {
    play('wait 0.0167');
    least = Math.min(least, car.speed);
  }
  expect(player.position.x).toBeLessThan(-30);
  // The least speed on the way shows whether the car was stopped or jolted at the border, which
  // its final place alone would not tell.
  expect(least).toBeGreaterThan(4);
  for (const p of [player.position, root(0), game.camera.position])
    expect(p.distanceTo(car.pos)).toBeLessThan(8);
  play('wait 0.2');
  expect(root(0).distanceTo(car.pos)).toBeLessThan(2);
  expect(car.riders).toHaveLength(1);
});

test('so does one that rolls over, with the player in it', () => {
  play('car sedan 27.5,10,90,10; drive; wait 0.1');
  const [car] = cars;
  // Set rolling by hand, at 10 m/s towards the border and 3 m/s upwards. A rolling car normally
  // waits for rest before it changes its copy; the one the player sits in is the exception tested
  // here.
  car.tumble = car._tumbleInit();
  car.tumble.V.set(10, 3, 0);
  car.tumble.w.set(3, 0, -3);
  let apart = 0;
  for (let t = 0; t < 90; t++) {
    play('wait 0.0167');
    // The camera may be 6 m further from the car than the player: with the limit of 4 m below,
    // that is up to 10 m.
    apart = Math.max(
      apart,
      player.position.distanceTo(car.pos),
      game.camera.position.distanceTo(car.pos) - 6,
    );
  }
  expect(car.pos.x).toBeLessThan(0);
  expect(apart).toBeLessThan(4);
});

test('the car and the computers are always in the copy that is nearest', () => {
  for (const [x, z] of [
    [6, 6],
    [-20, 30],
    [-31, -31],
    [31, -1],
  ]) {
    play(`player ${x},${z},0; wait 0.1`);
    const places = [
      cars[0].pos,
      ...run.items.groups.map((g) => new Vector3().setFromMatrixPosition(g.matrix)),
    ];
    // The car and two computers. One that has fallen out of the world is missing from `groups` and
    // would show here.
    expect(places).toHaveLength(3);
    for (const p of places) {
      // The nearest copy is at most half a period of 64 m away on each axis, with 0.1 m to spare.
      // For a player at x = 6 that means from about -26 to 38.
      expect(Math.abs(p.x - x)).toBeLessThanOrEqual(32.1);
      expect(Math.abs(p.z - z)).toBeLessThanOrEqual(32.1);
    }
  }
});

// ---- the holes

const pits = () => {
  const found: { x0: number; x1: number; z0: number; z1: number }[] = [];
  // Asks for 16 by 16 places; `pitAt` gives null where there is no pit.
  for (let wi = -8; wi < 8; wi++)
    for (let wj = -8; wj < 8; wj++) found.push(...[pitAt(wi, wj)].filter((p) => p !== null));
  return found;
};

test('whoever walks into a hole falls, also with W pressed, and the dead do, too', () => {
  const all = pits();
  // The number belongs to the present layout, so a change to where the pits lie shows up here and
  // has to be entered.
  expect(all).toHaveLength(17);
  for (const { x0, x1, z0, z1 } of all) {
    // A fall that has begun goes on counting and would end in the menu during a later pit.
    // `Object.assign` also reaches the fields that are private in `Fall`.
    Object.assign(run.fall, { begun: false, t: 0, landed: false, wentMenu: false });
    play(`player ${x0 - 0.35},${(z0 + z1) / 2},90; key KeyW 2; wait 1.2`);
    expect(player.position.y, `${x0} ${z0}`).toBeLessThan(-2);
    // Still short of the far edge: the player fell in and was not carried across by W.
    expect(player.position.x).toBeLessThan(x1);
  }
  const [{ x0, x1, z0, z1 }] = all;
  play(`player ${x0 - 2},${z0},90; person ${(x0 + x1) / 2},${(z0 + z1) / 2}`);
  const [c] = creatures;
  c.phys.kill('debug');
  // A body that has dropped far enough is taken off the list.
  expect(until(() => !creatures.includes(c), 6)).toBe(true);
});

test('people and animals who are at ease and want to get past a hole walk round it', () => {
  for (const { x0, x1, z0, z1 } of pits().slice(0, 8)) {
    const x = (x0 + x1) / 2;
    // A pit without free floor on both sides is left out, as nobody could stand at the start or
    // reach the goal there.
    if (world.blocked(x, z0 - 0.8, 0.3) || world.blocked(x, z1 + 1.2, 0.3)) continue;
    game.resetScene();
    play(`person ${x},${z0 - 0.8}; animal small ${x},${z1 + 1.2}; wait 0.1`);
    const [person, animal] = creatures;
    // The two swap sides, so the straight way of each leads through the hole.
    Object.assign(person.brain ?? {}, { hasDest: true, dest: new Vector3(x, 0, z1 + 1.2) });
    Object.assign(animal.brain ?? {}, { hasDest: true, dest: new Vector3(x, 0, z0 - 1.2) });
    play('wait 5');
    for (const c of [person, animal])
      expect([creatures.includes(c), c.state], `${x} ${z0}`).toEqual([true, 'calm']);
  }
});

test('nobody can be put up in a hole', () => {
  const [{ x0, x1, z0, z1 }] = pits();
  play(`player ${x1 + 1},${(z0 + z1) / 2},270; wait 0.1`);
  lookAt(x0, -0.5, (z0 + z1) / 2); // at its far wall
  play('key KeyE 0.1; wait 0.3; click; wait 0.2');
  // The spawner must still be active, which shows that the click met an open spawner and was
  // refused.
  expect([game.spawner.active, creatures.length]).toEqual([true, 0]);
});

test('whoever hangs down the atrium on a rope is not thrown out by its wall', () => {
  play('person 3,-6,90; person 3,-8,90; wait 0.1');
  const [above, below] = creatures;
  game.ropes.add(bodyEnd(above, above.def.CHEST), bodyEnd(below, below.def.CHEST), 6);
  below.setState('fallen');
  displace(below, new Vector3(4, 0.5, 0));
  // Gives the rope time to catch the fall; only the speed after that counts, in which a push out
  // of the wall would appear as a burst.
  play('wait 1.4');
  expect(most(() => speed(1), 1.5)).toBeLessThan(8);
});

test('a fall: black, a thud, and the menu', () => {
  const standUp = () => Object.assign(run.fall, { begun: false, t: 0, landed: false, wentMenu: false });
  standUp();
  const [{ x0, z0, z1 }] = pits();
  play(`set debug.noClip true; player ${x0 + 0.5},${(z0 + z1) / 2},90`);
  // Below -0.7 m, where a fall begins for somebody on foot, but above the -25 m that hold for one
  // who flies through floors. At -26 m it begins for them, too.
  player.position.y = -2;
  play('wait 0.1');
  expect(run.fall.begun).toBe(false); // whoever flies only looks around there,
  player.position.y = -26;
  play('wait 0.1');
  expect(run.fall.begun).toBe(true); // and gets out, too
  standUp();
  play(`set debug.noClip false; player ${x0 - 0.35},${(z0 + z1) / 2},90; key KeyW 1`);
  // The times below count from the frame in which the fall begins: black at 1.1 s, the landing at
  // 2.3 s, the menu at 4 s. The waits add up to 1.15, 2.15, 2.45 and 4.05 s, just before or after
  // each of them.
  until(() => run.fall.begun, 2);
  heard.clear();
  play('wait 1.15');
  expect(run.intro.sheet.el?.style.opacity).toBe('1.000');
  play('wait 1');
  expect([...heard]).not.toContain('bodyFall');
  play('wait 0.3');
  expect([...heard]).toContain('bodyFall');
  expect(run.wentMenu).toBe(false);
  play('wait 1.6');
  expect(run.wentMenu).toBe(true);
});

// ---- the walls

const shoot = (times: number) => {
  for (let n = 0; n < times; n++) play('shoot 6.5,1.35,11.92; wait 0.3');
};
/**
 * The ray runs along z from 1 m before the place to 0.5 m behind it. Infinity means that it met
 * nothing.
 */
const isSolid = (x: number, z: number) =>
  world.raycast(x, 1.35, z - 1, 0, 0, 1, 1.5, new Vector3()) < Number.POSITIVE_INFINITY;

test('four shots of the pistol break a block, and its copies with it', () => {
  play('player 6,6,0; wait 0.1');
  shoot(3);
  expect(isSolid(6.5, 12)).toBe(true);
  shoot(1);
  // The second place is the first one a period away on both axes: 6.5 - 64 = -57.5 and 12 - 64 =
  // -52. The third is the neighbour, which has to stay.
  expect([isSolid(6.5, 12), isSolid(-57.5, -52), isSolid(5.5, 12)]).toEqual([false, false, true]);
  const places: string[] = [];
  for (const { p } of run.walls.remnants.fragments) {
    // Brings all copies into one period. `%` keeps the sign in JavaScript, hence the added 64:
    // -57.5 becomes 6.5. The digits after the third are cut off, so that tiny rounding differences
    // do not make copies look different.
    places.push(`${((p.x % 64) + 64) % 64} ${p.y} ${((p.z % 64) + 64) % 64}`.replace(/(\.\d{3})\d*/g, '$1'));
  }
  expect(places.length).toBeGreaterThan(8);
  expect(new Set(places).size).toBe(places.length / 4); // four copies, alike
});

test('what nothing holds comes down after it, and who slept against it falls', () => {
  play('player 6,6,0; wait 0.1');
  const pillar =
    run.walls.blocks.copiesOf('8,12,p,0,0')[0] ??
    [...run.walls.blocks.byBox.values()].find(({ edge }) => edge === 2);
  run.walls.break(pillar.key, { dir: new Vector3(1, 0, 0), v: 4 });
  // The last character of a key is the row, so the rest of it with another number names a block of
  // the same pillar.
  const above = pillar.key.slice(0, -1);
  // Breaking a block does not take the next one away at once; that happens as the game plays on.
  expect(run.walls.blocks.stands(`${above}1`)).toBe(true);
  play('wait 0.1');
  expect([1, 2].map((row) => run.walls.blocks.stands(above + row))).toEqual([false, false]);
});

test('a grenade blows a hole into a wall', () => {
  play('player 6,-2,0; wait 0.1');
  const blocks = [...run.walls.blocks.byBox.values()].filter(
    ({ ref }) => Math.abs(ref.min[0] - 22) < 4 && Math.abs(ref.min[2] - 2) < 4,
  );
  const standing = () => blocks.filter(({ key }) => run.walls.blocks.stands(key)).length;
  const before = standing();
  const [{ ref }] = blocks;
  game.explode(new Vector3(ref.min[0] - 0.8, 0.5, ref.min[2] + 0.4));
  // More than two blocks have to go, but not all of them: a hole, and not a missing wall.
  expect(standing()).toBeLessThan(before - 2);
  expect(standing()).toBeGreaterThan(0);
  // A fragment hangs on the floor, the ceiling or the block named by its `own`. One whose block is
  // gone would float in the air.
  const held = ({ own }: Fragment) => own === 'floor' || own === 'ceiling' || run.walls.blocks.stands(own);
  expect(run.walls.remnants.fragments.every(held)).toBe(true);
});

// ---- what stands about

test('the car is the same wreck after every reset, also when it is gone down the atrium', () => {
  const state = () => {
    const [{ lights, dmg, bumpers, glass }] = cars;
    return [
      lights.map(({ broken }) => broken),
      dmg.w.map(({ flat }) => flat),
      bumpers.map(({ part }) => part.deb !== null),
      glass.map(({ sheet }) => sheet.alive.every((cell) => cell)),
    ];
  };
  play('wait 0.1');
  const first = state();
  expect(first.flat()).toContain(true);
  cars[0].repair(true);
  // Shows that `state` does see the difference between a wreck and a repaired car; otherwise the
  // comparison after the reset would say little.
  expect(state()).not.toEqual(first);
  cars[0].placeAt({ x: 8, y: 0, z: -8 }, 0);
  play('player 2,-2; wait 5');
  expect(cars[0].pos.y).toBeLessThan(-30);
  game.resetScene();
  play('wait 0.1');
  expect(state()).toEqual(first);
  expect(cars[0].pos.y).toBeCloseTo(0, 1);
});

test('the dead lie in their cells as long as somebody may see them', () => {
  const [number, { x, z }] = [...run.corpses.cells][0];
  // The number holds both indices of the cell as 16 * i + j: 83 gives 5 and 3.
  const [i, j] = [Math.floor(number / 16), number % 16];
  // The indices run from 0 to 15, while the maze lies around zero: a j of 12 stands for -4. For x
  // the copy on the negative side is taken.
  const at = new Vector3(CELL * (i - 16) + x, 0, CELL * (j < 8 ? j : j - 16) + z);
  play(`player ${at.x + 4},${at.z},0; wait 1.5`);
  for (const i of creatures.keys()) expect(root(i).distanceTo(player.position)).toBeGreaterThan(7); // nobody pops up
  play(`set debug.godMode true; player ${at.x + 12},${at.z},0; wait 2`);
  expect(creatures).toEqual([]); // where nobody can die they would get up
  play('set debug.godMode false; wait 1');
  // Only those whom the maze itself has laid there, told by their cause of death.
  const dead = () => creatures.filter(({ phys }) => phys.deathCause === 'backrooms');
  expect(until(() => dead().length > 0, 2)).toBe(true);
  const [c] = dead();
  play('wait 3');
  const { rag, def } = c;
  expect(Math.hypot(rag.x[3 * def.ROOT] - at.x, rag.x[3 * def.ROOT + 2] - at.z)).toBeLessThan(1.5);
  // Head and hips are both near the floor, so the body lies and does not sit or lean.
  expect(rag.x[3 * def.HEAD + 1]).toBeLessThan(0.3);
  expect(rag.x[3 * def.ROOT + 1]).toBeLessThan(0.3);
  // 12 m and 31 m away on the two axes, about 33 m in all: out of sight, so the body is taken
  // away.
  play(`player ${at.x + 12},${at.z + 31},0; wait 1.1`);
  expect(creatures).not.toContain(c);
});

test.each([
  { where: 'near the player', by: [10, 1, 0], signal: 1 },
  { where: 'far away', by: [19, 1, 0], signal: 0.5 },
  { where: 'up an atrium', by: [0, 3.45, 0], signal: 0.5 },
  { where: 'down a hole', by: [0, -2, 0], signal: 0 },
])("a drone's signal $where", ({ by, signal }) => {
  // `setY` comes after the addition, so the y of a case is a height in the world, while x and z
  // are measured from the player.
  expect(run.droneSignal(new Vector3(...by).add(player.position).setY(by[1]))).toBeCloseTo(signal);
});

test('a tablet falls over with the wall that it leans on, and can be shot, struck and carried', () => {
  const [laptop] = run.items.groups;
  const at = new Vector3().setFromMatrixPosition(laptop.matrix);
  play(`player ${at.x},${at.z + 1.2},180,-40; wait 0.5`);
  const before = new Vector3().setFromMatrixPosition(laptop.matrix);
  const eye = game.camera.position;
  const d = before.clone().setY(0.1).sub(eye).normalize();
  const hit = run.dragPick(eye, d, 3);
  if (!hit) throw new Error('The laptop is not there.');
  // 0.4 is the share of its speed that a bullet keeps behind a laptop; for a tablet it would be
  // 0.7.
  expect(run.shot(hit, hit.it.p, d, 500)).toBe(0.4);
  for (let n = 0; n < 60; n++) {
    // The pull only bends the speed towards the target, by 12 / 60 = 0.2 of the difference each
    // frame, so it has to be repeated to lift the thing.
    run.dragPull(hit, eye.clone().addScaledVector(d, 0.8), 1 / 60);
    play('wait 0.0167');
  }
  expect(hit.it.p.y).toBeGreaterThan(0.5);
  play('wait 2');
  // Let go, it has to come to rest on the floor again.
  expect(hit.it.sleep).toBe(true);
  expect(new Vector3().setFromMatrixPosition(laptop.matrix).y).toBeLessThan(0.25);
});

test('in a dark zone it is dim; in the long dark no lamp of the maze shines, and then all do again', () => {
  // The light gets 4 s to settle before it is read, here and after each change below.
  play('player -24,24,0; wait 4');
  const dim = world.hemi.intensity;
  play('player 6,6,0; wait 4');
  const bright = world.hemi.intensity;
  expect(dim).toBeLessThan(0.2 * bright);
  const flick = world.course.backrooms?.flick;
  // The comparison becomes 0 or 1, so `most` returns 1 as soon as one frame within the 4 s has the
  // lamps out.
  expect(most(() => Number(flick?.emissiveIntensity === 0.05), 4)).toBe(1); // some lamps go out for a moment,
  expect(until(() => flick?.emissiveIntensity === 1.2)).toBe(true); // and on again
  play('fun longDark true; wait 4');
  expect(world.hemi.intensity).toBeLessThan(0.1 * bright);
  play('fun longDark false; wait 4');
  expect(world.hemi.intensity).toBeCloseTo(bright, 1);
});
