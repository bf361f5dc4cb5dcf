// Sharks in a small open sea: whom they hunt, and what becomes of them.

import { Vector3 } from 'three';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { WOUND } from '../body/creature/wound-kind';
import type { TrialBox } from '../body/ragdoll/trial';
import { P } from '../body/skeleton/particles';
import { addCar } from '../cars/trial';
import { S } from '../core/settings';
import type { Game } from '../game';
import { JAW_END, JAW_T, zOf } from './profile';
import { sharkGeometry } from './shape';
import type { Shark } from './shark';
import { addSwimmer, cutArm, hunt, openSea } from './trial';

/**
 * Plays short scenes in a simulated sea and checks what the sharks and their prey have become. A
 * scene places swimmers, cars or solid boxes, lets sharks in by the same press as the button, then
 * either calls a shark's methods directly or lets hunt run the game until a condition holds or its
 * seconds are up. The game is built anew before each test, and some tests replace it again with a
 * sea of their own.
 */
let game: Game;
/**
 * Scratch vector shared by the helpers and tests: its value lasts just until the next of them
 * writes to it.
 */
const at = new Vector3();

beforeEach(() => {
  game = openSea();
});
// The setting is global and outlives the game, so a test that switches it off would otherwise
// change those after it.
afterEach(() => {
  S.fx.dismember = true;
});

/**
 * With three sharks out, a press empties the list instead of adding to it, and this throws.
 */
function release(): Shark {
  game.shark?.cycle();
  const shark = game.shark?.list.at(-1);
  if (!shark) throw new Error('There is no room for another.');
  return shark;
}

/**
 * Gives 0 without prey, which would flatter an average, so callers sample it in mode 'hold'.
 */
const inJaws = (s: Shark): number => (s.prey ? at.fromArray(s.prey.rag.x, 3 * s.pi).distanceTo(s.mouth) : 0);

test('an unhurt swimmer is left alone; one who bleeds is held in the jaws, and loses an arm', () => {
  const well = addSwimmer(game, 12, -18);
  const shark = release();
  hunt(game, 30);
  expect([shark.mode, well.h.wounds.length]).toEqual(['patrol', 0]);

  const { h, ...rest } = addSwimmer(game, 5, -5);
  cutArm({ h, ...rest });
  // A result below the limit means that the condition came true before the time ran out.
  expect(hunt(game, 40, () => shark.mode === 'hold')).toBeLessThan(40);
  expect(shark.prey).toBe(h);
  expect(shark.jaw).toBeGreaterThan(0.3); // rad
  const away: number[] = []; // m from the teeth to what they hold
  const held = hunt(game, 5, () => {
    if (shark.mode === 'hold') away.push(inJaws(shark));
    return shark.mode !== 'hold';
  });
  expect(held).toBeGreaterThan(1.5);
  expect(held).toBeLessThan(3);
  // Without a single sample this is 0 / 0, and NaN fails the comparison too.
  expect(away.reduce((sum, d) => sum + d, 0) / away.length).toBeLessThan(0.4);
  expect(h.rag.severed).toContain(1);
  expect(h.sharkEaten).toContain(1);
  // The cut may leave a stump on the lost piece as well; this one must be on the body. Its rate is
  // read half a second later.
  const stump = h.wounds.find(({ kind, detached }) => kind === WOUND.STUMP && !detached);
  hunt(game, 0.5);
  expect(stump?.rate).toBeGreaterThan(1); // ml/s
  expect(game.water.clouds.list.length).toBeGreaterThan(5);
});

interface Scent {
  who: string;
  away: number; // m
  found: boolean;
  hurt?: boolean;
  dead?: boolean;
  y?: number; // m, of the feet
}

// The distances lie on both sides of what rangeOf yields. At 2 ml/s a living swimmer is smelled
// from 25 + 12 * 2 = 49 m, so 45 is found and 55 is not; a clean corpse has 15 m, between 14 and
// 17.
test.each<Scent>([
  { who: 'an unhurt swimmer', away: 5, found: false },
  { who: 'somebody who bleeds 2 ml/s', hurt: true, away: 45, found: true },
  { who: 'somebody who bleeds 2 ml/s', hurt: true, away: 55, found: false },
  { who: 'a clean corpse', dead: true, away: 14, found: true },
  { who: 'a clean corpse', dead: true, away: 17, found: false },
  { who: 'a wounded corpse', dead: true, hurt: true, away: 60, found: true },
  { who: 'a wounded man who stands over the water', hurt: true, away: 5, y: 0, found: false },
])('$who at $away m is smelled: $found', ({ away, found, hurt = false, dead = false, y }) => {
  const shark = release();
  const minded = addSwimmer(game, shark.p.x - away, shark.p.z);
  const { h } = minded;
  if (y !== undefined) h.rag.reset(h.rag.x[0], y, h.rag.x[2], 0);
  if (hurt) cutArm(minded);
  // The wounded corpse at 60 m depends on a bleeding rate that outlasts death: without it the
  // range would end at 25 + 20 = 45 m, and it takes 1.25 ml/s to reach 60.
  h.phys.update(1 / 60);
  if (dead) h.phys.kill('brain');
  expect(shark._smell()).toBe(found ? h : null);
});

// One bite in the belly severs nothing, the second parts the torso. No case has more than one cut,
// so off.length also serves as the expected 0 or 1 in sharkEaten.
test.each<{ bitten: string; part: number; off: string[]; times?: number }>([
  { bitten: 'the hand', part: P.HAND_L, off: ['forearm_l'] },
  { bitten: 'the elbow', part: P.ELB_R, off: ['humerus_r'] },
  { bitten: 'the head', part: P.HEAD, off: ['neck'] },
  { bitten: 'the belly', part: P.SPINE, off: [] },
  { bitten: 'the belly twice', part: P.SPINE, times: 2, off: ['torso'] },
])('bitten at $bitten, $off comes off and is gone', ({ part, off, times = 1 }) => {
  const shark = release();
  const { h } = addSwimmer(game, 0, 0);
  for (let n = 0; n < times; n++) shark._tear(h, part);
  const cuts = h.def.CUTS.filter((_, ci) => h.rag.severed[ci]).map(({ id }) => id);
  expect(cuts).toEqual(off);
  expect(h.sharkEaten?.[part] ?? 0).toBe(off.length);
  expect(h.alive).toBe(!off.includes('neck') && !off.includes('torso'));
});

test('both halves of a body are swallowed, and nobody is left', () => {
  const shark = release();
  const { h } = addSwimmer(game, 0, 0);
  shark._tear(h, P.SPINE);
  shark._tear(h, P.SPINE);
  expect(game.creatures).toEqual([h]);
  // Either half may have gone with the second bite, so the third is aimed at the one that is left.
  // Until then the creature stays in the game's list.
  shark._tear(h, h.sharkEaten?.[P.CHEST] ? P.PELVIS : P.CHEST);
  expect(game.creatures).toEqual([]);
});

test.each([{ what: 'a swimmer' }, { what: 'half a body', half: true }])(
  '$what is shoved out of its way',
  ({ half }) => {
    const shark = release();
    const { h } = addSwimmer(game, 0, 0);
    if (half) {
      // Cuts the body at the waist and has the piece with the pelvis swallowed, so that the chest
      // belongs to what remains.
      h.sever(h.def.CUT_TORSO ?? -1, null);
      shark._eat(h, h.rag.detached[P.PELVIS]);
    }
    const [x, y, z] = h.rag.x.subarray(3 * P.CHEST);
    shark.p.set(x + 0.1, y, z);
    // Setting p does not move the mouth or the mesh; outside update, _sync has to be called by
    // hand.
    shark._sync();
    shark.step();
    expect(at.fromArray(h.rag.x, 3 * P.CHEST).distanceTo(shark.p)).toBeGreaterThan(0.4);
  },
);

test('jaws that shake a leg do not lose it', () => {
  const away: number[] = []; // m
  // Six headings, 0 to 5 rad, go most of the way round. The shark's middle is set 1.9 m behind the
  // toe along its heading: for 0 that is straight back along Z. Samples of all six runs are
  // pooled, and fewer than 5 % may exceed 0.6 m.
  for (let heading = 0; heading < 6; heading++) {
    game = openSea();
    const shark = release();
    const { h } = addSwimmer(game, 0, 0);
    const [x, y, z] = h.rag.x.subarray(3 * P.TOE_L);
    shark.yaw = heading;
    shark.p.set(x - 1.9 * Math.sin(heading), y + 0.1, z - 1.9 * Math.cos(heading));
    shark._sync();
    shark._bite(h, P.TOE_L);
    hunt(game, 3, () => {
      if (shark.mode === 'hold') away.push(inJaws(shark));
      return shark.mode !== 'hold';
    });
  }
  expect(away.filter((d) => d > 0.6).length / away.length).toBeLessThan(0.05);
});

test('the drag tool is stronger than the jaws; when it lets go, they hold again', () => {
  const shark = release();
  const { h } = addSwimmer(game, 0, 0);
  shark._bite(h, P.HAND_L);
  // A ragdoll has one grab, named by grabI. The jaws use it too, and a substep must not take it
  // from the tool.
  h.rag.setGrab(P.HEAD, 0, 1, 0);
  shark.step();
  expect(h.rag.grabI).toBe(P.HEAD);
  hunt(game, 0.1);
  shark.step();
  expect(h.rag.grabI).toBe(P.HAND_L);
});

test('nobody is torn apart with that switched off, and who is invulnerable stays whole', () => {
  const shark = release();
  const { h } = addSwimmer(game, 0, 0);
  S.fx.dismember = false;
  shark._bite(h, P.HAND_L);
  shark._tear(h, P.HAND_L);
  expect(h.wounds.length).toBeGreaterThan(2);
  expect(h.rag.anyCut).toBe(false);

  // Switched on again, so that here it is invulnerability alone that keeps the swimmer whole.
  S.fx.dismember = true;
  const { h: safe } = addSwimmer(game, 5, 0);
  safe.invuln = true;
  shark._bite(safe, P.HAND_L);
  shark._tear(safe, P.HAND_L);
  expect([safe.wounds.length, safe.phys.bleedRate, safe.rag.anyCut]).toEqual([0, 0, false]);
});

test('a shark rams the door of a flooded car until it opens, and drags out the dead driver', () => {
  const car = addCar(game, 'sedan', 10, -15);
  const { h } = addSwimmer(game, 10, -19);
  h.sitInCar(car, car.seats[0]);
  // A corpse has scent even without a wound, so the driver needs no cut.
  h.phys.kill('brain');
  h.setState('dead');
  const door = car._exitDoor(car.seats[0]);
  if (!door) throw new Error('The driver has a door.');
  const shark = release();
  let inside = 0; // m, its middle in the car
  // In the car's own frame, how far the shark's middle is past the nearer side. It stays 0 if the
  // middle never enters the body.
  const seen = () => {
    at.copy(shark.p).applyMatrix4(car.inv);
    const isIn = Math.abs(at.z) < car.spec.len / 2 && at.y > car.spec.y0 && at.y < car.spec.y1;
    if (isIn) inside = Math.max(inside, car.spec.wid / 2 - Math.abs(at.x));
  };
  const opened = hunt(game, 30, () => {
    seen();
    return car.doorIsOpen(door) && shark.mode === 'hold';
  });
  expect(opened).toBeLessThan(30);
  expect(car.crashV).toBeGreaterThan(5);
  const out = hunt(game, 30, () => {
    seen();
    return !h.ride && !h.inCab;
  });
  expect(out).toBeLessThan(30);
  expect(inside).toBe(0);
});

test('the fourth press takes them all away, and lets go of whom they hold', () => {
  const car = addCar(game, 'sedan', 10, -15);
  const { h } = addSwimmer(game, 10, -19);
  h.sitInCar(car, car.seats[0]);
  const sharks = [release(), release(), release()];
  for (const shark of sharks) {
    shark.p.set(10, -2, -15);
    shark._bite(h, P.HAND_L);
  }
  // The pull out of the car shows only after some frames. The local array keeps the sharks at hand
  // once the fourth press has emptied the list.
  hunt(game, 0.2);
  expect(h.extractPull).toBeTruthy();
  game.shark?.cycle();
  hunt(game, 0.1);
  expect([h.extractPull, h.rag.grabI, game.shark?.list.length]).toEqual([null, -1, 0]);
  expect(sharks.map(({ mesh }) => mesh.parent)).toEqual([null, null, null]);
});

test('of two sharks at one arm, the second lets go once the first has swallowed it', () => {
  const { h } = addSwimmer(game, 0, 0);
  const [one, two] = [release(), release()];
  for (const shark of [one, two]) shark._bite(h, P.HAND_L);
  one._tear(h, P.HAND_L);
  two.update(1 / 60);
  expect([two.mode, two.prey]).toEqual(['patrol', null]);
  // Smell passes over whoever is in ignore before it looks at scent or range, so bleeding does not
  // help.
  expect(two._smell()).toBe(null); // for 3 s
});

test('prey beside a pier: the shark strikes there, and is never in the concrete', () => {
  // A box is given by its centre and sizes: z runs from -29 to -19, which leaves the swimmer 0.4 m
  // of water before the face.
  game = openSea([[10, -4, -24, 30, 10, 10]]); // its south face at z -19
  const minded = addSwimmer(game, 10, -18.6);
  cutArm(minded);
  minded.h.phys.kill('brain');
  minded.h.setState('dead');
  const shark = release();
  shark.p.set(20, -2, -10);
  let inside = 0; // m
  let bites = 0;
  hunt(game, 40, () => {
    inside = Math.max(inside, game.world.sphere(shark.p.x, shark.p.y, shark.p.z, 0.1, at));
    // Counts frames in which it holds on, not separate bites.
    if (shark.mode === 'hold') bites++;
    return false;
  });
  expect(inside).toBe(0);
  expect(bites).toBeGreaterThan(0);
});

test('a shark whose way leads over a beach turns back before it', () => {
  // Slabs half a metre wide form a slope. Their tops lie at -0.05 * i: 0 at x = -35, and -2.95 at
  // x = -5.5.
  const sand = Array.from({ length: 60 }, (_, i): TrialBox => [i / 2 - 35, -5 - 0.05 * i, 0, 0.5, 10, 80]);
  game = openSea(sand);
  const shark = release();
  shark.p.set(5, -2, 0);
  let highest = Number.NEGATIVE_INFINITY;
  hunt(game, 40, () => {
    // Set anew each time, so that the shark keeps being drawn to a point beyond the beach.
    shark.goal.set(-38, -2, 0);
    highest = Math.max(highest, shark.p.y);
    return false;
  });
  expect(highest).toBeLessThan(game.world.pool.water);
});

test('a mouth that opens stretches no skin but that of its corners', () => {
  const { index, attributes } = sharkGeometry();
  const { aJaw, position } = attributes;
  const stretched = new Set<number>(); // m along the body
  for (let i = 0; index && i < index.count; i += 3) {
    const corners = [0, 1, 2].map((k) => index.getX(i + k));
    const moving = corners.filter((c) => aJaw.getX(c) === 1).length;
    // A triangle with no corner or all three on the jaw moves as a whole; with one or two it is
    // stretched.
    if (moving % 3 !== 0) for (const c of corners) stretched.add(position.getZ(c));
  }
  expect(stretched.size).toBeGreaterThan(0);
  expect(Math.max(...stretched)).toBeLessThan((zOf(JAW_T) + zOf(JAW_END)) / 2);
});
