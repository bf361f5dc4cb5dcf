// Small things by themselves: how they fall, roll and lie, and what rays, feet and doors do to them.

import { BufferGeometry, Euler, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addMind, live, mindHub } from '../../body/mind/trial';
import { H, type TrialBox } from '../../body/ragdoll/trial';
import { P } from '../../body/skeleton/particles';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { Loose, type LooseItem } from './loose';

/**
 * Half sizes in m along x, y and z. The keys also serve as the list of kinds under test. Round
 * kinds need equal x and z, because lowest() takes x as their radius.
 */
const HALF = {
  cup: [0.036, 0.043, 0.036],
  can: [0.033, 0.06, 0.033],
  bottle: [0.036, 0.12, 0.036],
  tray: [0.2, 0.03, 0.14],
  bag: [0.285, 0.108, 0.2],
  cart: [0.425, 0.52, 0.16],
  laptop: [0.18, 0.01, 0.12],
} as const;
const KINDS = Object.keys(HALF);
const CALM = new Vector3();
const STILL_AIR = () => false;

/**
 * With no geometry the constructor makes no mesh, so these tests run without drawing. One template
 * per kind leaves add() nothing to choose at random.
 */
const lay = (game: Game) =>
  new Loose(
    game,
    Object.entries(HALF).map(([kind, half]) => ({ kind, geo: null, half: new Vector3(...half) })),
  );

function run(L: Loose, seconds: number, a = CALM): void {
  // The count rounds up to whole substeps, so even run(L, H / 2) makes exactly one.
  for (let t = 0; t < seconds; t += H) L.step(H, a, STILL_AIR);
}

/** Plays on until all sleep; returns the seconds. */
function settle(L: Loose, a = CALM): number {
  let t = 0;
  // Something that never falls asleep ends the loop at 20 s, so the caller's limit fails instead
  // of the test hanging.
  for (; t < 20 && L.list.some(({ sleep }) => !sleep); t += H) L.step(H, a, STILL_AIR);
  return t;
}

/** m, the height of its lowest point. */
function lowest({ p, q, half: { x, y, z }, K }: LooseItem): number {
  // World up, seen in the thing's own frame, tells how much each half size adds to its reach
  // downwards. A can on its side has up along its z, so y adds nothing and the lowest point is
  // 0.033 m under its middle.
  const up = new Vector3(0, 1, 0).applyQuaternion(q.clone().conjugate());
  const wide = K.round ? Math.hypot(up.x, up.z) * x : Math.abs(up.x) * x + Math.abs(up.z) * z;
  return p.y - Math.abs(up.y) * y - wide;
}

/**
 * Middle first, then full sizes: the top is at 0.5 + 1 / 2 = 1 m, and the sides at x = -0.3 and
 * 0.3.
 */
const COUNTER: TrialBox = [0, 0.5, 0, 0.6, 1, 0.5]; // it stands on the floor
const SHELF: TrialBox = [0, 1, 0, 4, 0.06, 0.5];
const RAIL: TrialBox = [0, 0.6, 0, 4, 0.04, 0.04];

test.each([
  { on: 'the floor', place: [] },
  { on: 'a counter', place: [COUNTER] },
  { on: 'a thin shelf', place: [SHELF] },
  { on: 'a rail', place: [RAIL] },
])('forty of each kind, thrown anyhow onto $on, come to lie still on something', ({ place }) => {
  const L = lay(mindHub(place));
  const tops = [0, ...place.map(([, y, , , sy]) => y + sy / 2)];
  for (const kind of KINDS) {
    let odd = 0; // a few hang over an edge
    for (let n = 0; n < 40; n++) {
      L.clear();
      const it = L.add(kind, uniform(-0.3, 0.3), 1.8, uniform(-0.3, 0.3))!;
      it.q.setFromEuler(new Euler(uniform(0, 6), uniform(0, 6), uniform(0, 6)));
      it.v.set(uniform(-1, 1), uniform(-4, 2), uniform(-1, 1));
      it.w.randomDirection().multiplyScalar(uniform(0, 8));
      // add() returns things asleep, and a sleeper would hang at 1.8 m whatever its speed.
      L.wake(it);
      expect(settle(L)).toBeLessThan(9);
      const low = lowest(it);
      expect(low).toBeGreaterThan(-0.008);
      // Within 2 mm of a top counts as lying on it; anything else leans or hangs.
      if (!tops.some((top) => Math.abs(low - top) < 0.002)) odd++;
    }
    if (kind !== 'cart') expect(odd).toBeLessThan(6);
  }
});

test('when the floor leans by 10 degrees a can rolls off, and all that stands or lies flat stays', () => {
  const L = lay(mindHub([]));
  const lying = ['can', 'bottle'].map((kind, z) => L.add(kind, 0, 0.04, z)!);
  // A quarter turn about x lays their axes along z, so that they roll along x.
  for (const it of lying) it.q.setFromEuler(new Euler(Math.PI / 2, 0, 0));
  const standing = KINDS.filter((kind) => kind !== 'cart').map((kind, i) => {
    return L.add(kind, 3, HALF[kind as keyof typeof HALF][1], i)!;
  });
  // 9.81 x tan 10° is 1.73 m/s2. That exceeds the 0.8 that stirs sleepers, so nobody has to wake
  // them. Friction of 0.4 holds up to about 3.9 m/s2, but a free trolley's 0.05 only 0.5, which is
  // why it isn't among the standing.
  run(L, 3, new Vector3(1.73, 0, 0));
  for (const { p } of lying) expect(p.x).toBeGreaterThan(0.5);
  for (const { p, sleep } of standing) expect([sleep, Math.abs(p.x - 3) < 0.01]).toEqual([true, true]);
});

test.each([
  { kind: 'can', hop: 0.04 },
  { kind: 'bag', hop: 0.01 },
] as const)('a $kind that falls flat from 1 m hops', ({ kind, hop }) => {
  const L = lay(mindHub([]));
  const [, low] = HALF[kind];
  const it = L.add(kind, 0, low + 1, 0)!;
  L.wake(it);
  let highest = 0; // once it has landed
  let landed = false;
  for (let t = 0; t < 1; t += H) {
    L.step(H, CALM, STILL_AIR);
    // It starts at rest and only falls, so the first upward speed means that it has bounced.
    landed ||= it.v.y > 0;
    if (landed) highest = Math.max(highest, it.p.y - low);
  }
  // The hop should be near the bounce squared times the 1 m drop: 0.09 m for the can (0.3) and
  // 0.0225 m for the bag (0.15).
  expect(highest).toBeGreaterThan(hop);
  expect(highest).toBeLessThan(3 * hop);
});

test('what slides against the foot of a counter stays on its side', () => {
  const L = lay(mindHub([COUNTER]));
  for (const kind of KINDS) {
    const [x, y] = HALF[kind as keyof typeof HALF];
    for (let n = 0; n < 20; n++) {
      L.clear();
      // Its near side starts 5 cm from the counter. At 12 m/s it would cover about 10 cm in one
      // substep, so the contact has to be found before it gets there.
      const it = L.add(kind, -0.35 - x, y + 0.001, uniform(-0.1, 0.1))!;
      it.q.setFromEuler(new Euler(0, uniform(-0.2, 0.2), 0));
      it.v.set(uniform(2, 12), uniform(-6, 0), 0);
      L.wake(it);
      run(L, 0.5);
      expect(it.p.x).toBeLessThan(-0.3);
    }
  }
});

test('a door that opens takes along what sleeps in its way', () => {
  const game = mindHub([]);
  const L = lay(game);
  const bag = L.add('bag', 0, 0.109, 0)!;
  const door = game.world.movers.add({ half: [0.02, 1, 0.5], mass: 40 });
  door.pos.set(-0.6, 1, 0);
  run(L, 0.5);
  expect(bag.sleep).toBe(true);
  // Sleepers are woken by a collider's velocity, not by its change of place, so this must agree
  // with the steps by which the loop moves it.
  door.vel.x = 1;
  for (let t = 0; t < 1; t += H) {
    door.pos.x += H;
    run(L, H / 2);
  }
  // The door's middle ends near 0.4 and its face near 0.42; with the bag's half length of 0.285
  // that puts the bag at about 0.7.
  expect(bag.p.x).toBeGreaterThan(0.6);
  expect(lowest(bag)).toBeCloseTo(0, 2);
});

test('between two substeps a thing is drawn between its places', () => {
  const game = mindHub([]);
  const L = new Loose(game, [{ kind: 'can', geo: new BufferGeometry(), half: new Vector3(...HALF.can) }]);
  const it = L.add('can', 0, 1, 0)!;
  const drawnAt = () => {
    L.update();
    // Element 12 of the first instance's matrix is its x position.
    return it.T.im!.instanceMatrix.array[12];
  };
  it.v.x = 12;
  L.wake(it);
  L.step(H, CALM, STILL_AIR);
  game.physAlpha = 0.25;
  // One substep took it from 0 to about 0.1 m, and a quarter of that is 0.025.
  expect(drawnAt()).toBeCloseTo(0.025);
  it.out = true; // its owner moves it once a frame
  expect(drawnAt()).toBeCloseTo(0.1);
});

test('a braked trolley stays where a free one rolls', () => {
  const L = lay(mindHub([]));
  const [free, braked] = [false, true].map((brake) => L.add('cart', 0, 0.52, brake ? 2 : 0, { brake })!);
  run(L, 2, new Vector3(1.5, 0, 0));
  expect(free.p.x).toBeGreaterThan(1);
  expect(Math.abs(braked.p.x)).toBeLessThan(0.01);
});

test('a trolley that is knocked stays on its wheels; tipped far enough, it falls over', () => {
  const L = lay(mindHub([]));
  const [knocked, tipped] = [0, 3].map((x) => L.add('cart', x, 0.52, 0)!);
  // The blow lands 0.48 m above the middle, so it tips the trolley as well as shoving it: 80 N s
  // on 55 kg gives about 1.5 m/s.
  L.impulse(knocked, new Vector3(0, 1, 0.16), 0, 0, 80);
  // cos 0.8 is about 0.70, below the 0.8 that still counts as upright, so nothing rights it.
  tipped.q.setFromEuler(new Euler(0.8, 0, 0));
  L.wake(tipped);
  let least = 1;
  const up = ({ q }: LooseItem) => new Vector3(0, 1, 0).applyQuaternion(q).y;
  for (let t = 0; t < 2; t += H) {
    L.step(H, CALM, STILL_AIR);
    least = Math.min(least, up(knocked));
  }
  expect(least).toBeGreaterThan(0.95);
  expect(up(knocked)).toBeCloseTo(1, 3);
  expect(up(tipped)).toBeCloseTo(0, 1);
});

test('what hangs in the air sleeps until the aircraft jolts, or air pulls at it', () => {
  const L = lay(mindHub([]));
  const it = L.add('bag', 0, 1, 0)!;
  // 0.7 m/s2 stays under the threshold of 0.8, and a sleeper isn't moved at all; hence the exact
  // comparison below.
  run(L, 0.5, new Vector3(0.7, 0, 0));
  expect(it.p.y).toBe(1);
  L.step(H, CALM, (_p, out) => Boolean(out.set(50, 0, 0)));
  expect(it).toMatchObject({ sleep: false });
  expect(it.v.x).toBeCloseTo(50 * H);
  settle(L);
  expect(it.p.y).toBeCloseTo(0.108, 2);
  // It fell asleep under no acceleration, so 0.9 is change enough.
  L.step(H, new Vector3(0, 0.9, 0), STILL_AIR);
  expect(it.sleep).toBe(false);
});

test('feet push a can aside and a cup not, and a trolley gives way to the player', () => {
  const game = mindHub([]);
  const L = lay(game);
  game.onSubstep = (h) => L.step(h, CALM, STILL_AIR);
  const { h } = addMind(game);
  const foot = new Vector3().fromArray(h.rag.x, 3 * P.TOE_L);
  // Both start at the same spot, so any distance between them later comes from the can being
  // pushed. The cup's 0.03 kg is below the limit for meeting people.
  const [can, cup] = ['can', 'cup'].map((kind) => L.add(kind, foot.x + 0.05, 0.06, foot.z)!);
  L.wake(can);
  L.wake(cup);
  live(game, 1);
  expect(can.p.distanceTo(cup.p)).toBeGreaterThan(0.02);

  const cart = L.add('cart', 0, 0.52, -3)!;
  const feet = { x: 0, y: 0, z: -2.55 };
  for (let t = 0; t < 1; t += H) {
    const v = new Vector3(0, 0, -1.4);
    feet.z += v.z * H;
    L.step(H, CALM, STILL_AIR);
    // The step has just copied the trolley's new pose into its collider, so syncing comes after it
    // and before the player is pushed.
    game.world.movers.sync();
    game.world.movers.pushPlayer(feet, v, 0.3, 1.8, H);
  }
  expect(cart.p.z).toBeLessThan(-3.8);
  expect(feet.z).toBeGreaterThan(cart.p.z + 0.4);
});

test('colliders of things that are gone serve the next ones', () => {
  const game = mindHub([]);
  const L = lay(game);
  const all = () => game.world.movers.list.filter(({ loose }) => loose);
  const fill = () => {
    // Both kinds are heavy enough for a collider. Calls beyond the 72nd return null.
    for (let i = 0; i < 100; i++) L.add(i % 2 ? 'bag' : 'cart', i, 0.6, 0);
  };
  fill();
  expect([L.list.length, all().length]).toEqual([72, 72]);
  L.clear();
  expect(all().some(({ active }) => active)).toBe(false);
  fill();
  expect(all().map(({ owner }) => owner)).toEqual(expect.arrayContaining([...L.list]));
  // The world's list never shrinks, so an unchanged length shows that the second filling took its
  // colliders from the spares.
  expect(all()).toHaveLength(72);
});

// Rays meet the box grown by 0.01 m, so its top is at 0.226: 1 - 0.226 = 0.774 from above, and a
// ray at 0.225 still hits where one at 0.23 misses. Starting inside gives 0, which is a hit, so a
// miss is written as undefined.
test.each([
  { what: 'from above', from: [0, 1, 0], way: [0, -1, 0], t: 0.774 },
  { what: 'from inside', from: [0, 0.108, 0], way: [1, 0, 0], t: 0 },
  { what: 'a hair above it', from: [-1, 0.225, 0], way: [1, 0, 0], t: 0.705 },
  { what: 'past it', from: [-1, 0.23, 0], way: [1, 0, 0], t: undefined },
  { what: 'behind it', from: [0, 1, 0], way: [0, 1, 0], t: undefined },
])('a ray $what', ({ from, way, t }) => {
  const L = lay(mindHub([]));
  L.add('bag', 0, 0.108, 0);
  L.add('bag', 0, -3, 0);
  const hit = L.ray(new Vector3(...from), new Vector3(...way), 2);
  if (t === undefined) expect(hit).toBeNull();
  else expect(hit?.t).toBeCloseTo(t);
});
