/*
 * Sets off explosions in a small trial game and checks what they leave behind on bodies, the
 * player, cars, doors and ground. Nearly everything goes in through `game.explode`. Part of the
 * result is there when it returns; the rest waits as jobs in `game.later`, which a test either
 * drains by hand or lets `watch` work through as the game runs. Much of the outcome is drawn by
 * chance, so many tests repeat a scene and ask for loose bounds. Some replace the clock or
 * `Math.random`, and must put them back for the tests that follow.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { addAnimal } from '../../body/animal/trial';
import { equipArmor } from '../../body/armor/wear';
import { addPerson } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import type { Car } from '../../cars/car';
import { beginFrame } from '../../core/frame-time';
import { randomizer } from '../../core/random';
import type { Doors } from '../../doors/doors';
import type { ExplodeOpts, Game } from '../../game';
import { overpressure } from './overpressure';
import { blastHub, watch } from './trial';

const FEET = new Vector3(0, 0, 0);
/**
 * Centre, then full size: it fills z from 0.4 to 0.6 m and stands 3 m high, between a charge at
 * the origin and somebody at 0.9 m.
 */
const WALL: TrialBox = [0, 1.5, 0.5, 4, 3, 0.2];

/** Somebody `far` m from a charge on the ground. */
function beside(far: number, opts: ExplodeOpts = {}, boxes: TrialBox[] = []) {
  // No time passes after the explosion here, so a caller sees only what was done at once; the jobs
  // put off still lie in `game.later`.
  const game = blastHub(boxes);
  const h = addPerson(game, { z: far, heading: Math.PI });
  game.explode(FEET, opts);
  return { game, h };
}

/**
 * `px` holds the position one step earlier. The factor 120 turns that gap into m/s: 0.01 m reads
 * as 1.2 m/s.
 */
const speed = ({ rag }: ReturnType<typeof beside>['h'], i: number) =>
  Math.hypot(...[0, 1, 2].map((k) => 120 * (rag.x[3 * i + k] - rag.px[3 * i + k])));

// The first row asks for the same pressure at 0.05 m as at 0.12 m: closer in it no longer rises.
test.each([
  { m: 0.05, kPa: overpressure(0.12) },
  { m: 0.5, kPa: 3500 },
  { m: 1, kPa: 466 },
  { m: 4, kPa: 21 },
  { m: 20, kPa: 3.3 },
])('the pressure of a hand grenade at $m m', ({ m, kPa }) => {
  // One digit means within 0.05 of 1, so 21 kPa may come out between about 20 and 22.
  expect(overpressure(m) / kPa).toBeCloseTo(1, 1);
});

describe('the blast', () => {
  test('throws, burns and blackens the side of a body that faced it; a wall takes nearly all of that', () => {
    const open = beside(0.9, { frags: 0 }).h;
    const behind = beside(0.9, { frags: 0 }, [WALL]).h;
    expect(open.phys.concuss).toBeGreaterThan(0.1);
    expect(behind.phys.concuss).toBeLessThan(0.05);
    expect(Math.max(...open.marks.soot)).toBeGreaterThan(0.3);
    // Exactly 0, since a shielded body skips `scorch` altogether. In the open, a particle 0.9 m
    // away gets 0.9 * (1 - 0.9 / 2.2) = 0.53.
    expect(Math.max(...behind.marks.soot)).toBe(0);
    expect(speed(open, P.ANK_L)).toBeGreaterThan(4 * speed(behind, P.ANK_L));
  });

  test('pushes every joint as hard as its distance asks, whole bones included', () => {
    const { h } = beside(1.2, { frags: 0, pushK: 1 });
    const { rag, def } = h;
    for (const { prox, dist } of def.LONG_BONES) {
      for (const i of [prox, dist]) {
        // The charge was lifted 0.04 m off the ground, so distances count from there.
        const r = Math.hypot(rag.x[3 * i], rag.x[3 * i + 1] - 0.04, rag.x[3 * i + 2]);
        // 16 and 0.012 repeat FASTEST and PUSH of bodies.ts and must change with them. At 1 m the
        // push is 0.012 * 466 = 5.6 m/s, which allows 8.6. The added lift alone can make it about
        // 1.11 times as strong.
        expect(speed(h, i)).toBeLessThan(1.5 * Math.min(16, 0.012 * overpressure(r)) + 0.2);
      }
    }
  });

  test.each([
    { far: 1, falls: true },
    { far: 1.4, falls: false },
  ])('makes a large animal stagger, and throws it from $far m: $falls', ({ far, falls }) => {
    const game = blastHub();
    const a = addAnimal(game, 'animal_l', { heading: Math.PI / 2 });
    watch(game, 0.5);
    // The charge lies on the negative side, so being thrown away from it shows as a growing z.
    game.explode(new Vector3(0, 0, -far), { frags: 0 });
    const from = a.rag.x[3 * a.def.CORE + 2];
    watch(game, 0.8);
    expect(a.loco.mode !== 'stand').toBe(falls);
    expect(a.rag.x[3 * a.def.CORE + 2] - from).toBeGreaterThan(0.25);
  });

  test('leaves who is invulnerable, or more than 20 m away, as they were', () => {
    const game = blastHub();
    const near = addPerson(game, { z: 1 });
    near.invuln = true;
    const far = addPerson(game, { z: 21 });
    // Fragments fly too, 350 by default. At 21 m their budget is 16 * exp(-42 / 6.5) = 0.025 cm,
    // far below the 0.4 that breaks skin.
    game.explode(FEET, { tnt: 2.5, rubber: 300 });
    for (const h of [near, far]) {
      expect(h.wounds).toHaveLength(0);
      expect(h.phys.pain).toBe(0);
      expect(speed(h, P.CHEST)).toBeLessThan(0.05);
    }
  });
});

describe('what comes off', () => {
  /** How many of `n` people lose a leg who stand so far from the charge. */
  function legsLost(far: number, n: number): number {
    let lost = 0;
    for (let i = 0; i < n; i++) {
      const { game, h } = beside(far, { frags: 0 });
      // A job may put another at the head of the queue, as `tearOff` does after a cut, so this
      // runs until the queue is empty.
      while (game.later.length > 0) game.later.shift()?.();
      if (h.cutMask) lost++;
    }
    return lost;
  }

  test('a leg half a metre from a grenade, often; none at a metre', () => {
    // Chance decides here: 3500 kPa gives (3500 - 1800) / 3750 + 0.35 = 0.8 for a limb. At 1 m,
    // 466 kPa stays under the 1800 needed, so the 0 below is exact.
    expect(legsLost(0.5, 12)).toBeGreaterThan(4);
    expect(legsLost(1, 12)).toBe(0);
  });

  test('a belly opens before a charge at its height, now and then', () => {
    const opened = Array.from({ length: 12 }, () => {
      const game = blastHub();
      const h = addPerson(game, { z: 0.35, heading: Math.PI });
      const slit = vi.spyOn(h, 'gash');
      game.explode(new Vector3(0, 1.05, 0), { frags: 0 });
      while (game.later.length > 0) game.later.shift()?.();
      return slit.mock.calls.length;
    });
    // With the core 0.35 m away the chance is 0.65 * 0.65 = 0.42, or about five in twelve.
    expect(opened.reduce((sum, n) => sum + n)).toBeGreaterThan(1);
  });

  test('as much of everybody who stands equally near, however slowly the cuts follow', () => {
    const lost = [0, 0, 0];
    for (let n = 0; n < 20; n++) {
      const game = blastHub();
      const people = lost.map((_, i) => {
        const a = (2 * Math.PI * i) / 3;
        return addPerson(game, { x: 0.5 * Math.sin(a), z: 0.5 * Math.cos(a), heading: a + Math.PI });
      });
      game.explode(FEET, { frags: 0 });
      // The cuts come one to a job while the bodies are already flying. What comes off was settled
      // at the explosion, so whoever is late in the queue must not lose less.
      watch(game, 0.3);
      people.forEach((h, i) => {
        lost[i] += h.rag.severed.reduce((sum, cut) => sum + cut, 0);
      });
    }
    expect(Math.min(...lost)).toBeGreaterThan(0.5 * Math.max(...lost));
  });

  test('all limbs before anything else, and nothing of who has gone', () => {
    const game = blastHub();
    const two = [addPerson(game, { z: 0.4 }), addPerson(game, { z: -0.4 })];
    const other = vi.fn();
    game.later.push(other);
    game.explode(FEET, { frags: 0 });
    const cuts = game.later.map((job) => Boolean(job.cut));
    // A body queues a single cut job however many limbs it will lose. Those two must come before
    // `other`, though that was queued first.
    expect(cuts.indexOf(false)).toBe(2);
    expect(cuts.lastIndexOf(true)).toBe(1);
    game.creatures.length = 0;
    while (game.later.length > 0) game.later.shift()?.();
    expect(other).toHaveBeenCalledOnce();
    for (const h of two) expect(h.cutMask).toBe(0);
  });
});

describe('fragments', () => {
  test('wound up to 12 m away, at most 18 times', () => {
    const wounds = (far: number, n: number) => {
      let sum = 0;
      for (let i = 0; i < n; i++) {
        const { game, h } = beside(far);
        while (game.later.length > 0) game.later.shift()?.(); // those far off are hit in the next frames
        const hits = h.channels.length;
        expect(hits).toBeLessThanOrEqual(18);
        sum += hits;
      }
      return sum / n;
    };
    expect(wounds(1, 4)).toBeGreaterThan(4);
    expect(wounds(5, 30)).toBeGreaterThan(0.2);
    expect(wounds(7, 40)).toBeGreaterThan(0);
    // The budget falls below 0.4 cm at 6.5 / 2 * ln(40) = 11.99 m, so at 13 m no luck can help.
    expect(wounds(13, 8)).toBe(0);

    const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
    beginFrame();
    clock.mockReturnValue(20); // ms: the frame is full, so all of them come later
    expect(wounds(1, 4)).toBeGreaterThan(4);
    clock.mockReturnValue(Number.POSITIVE_INFINITY);
    // Begins a frame before the real clock returns, so that the one begun at the mocked 0 doesn't
    // stay behind for later tests.
    beginFrame();
    clock.mockRestore();
  });

  test('wound a crowd as often when the frame is full', () => {
    const clock = vi.spyOn(performance, 'now');
    const wounds = (ms: number) => {
      let sum = 0;
      for (let seed = 1; seed <= 3; seed++) {
        // Both runs draw from the same seeds, so the full frame is the only difference put in. The
        // crowd stands 1.5 to 3.6 m off, within the 4 m where fragments are followed at once.
        vi.spyOn(Math, 'random').mockImplementation(randomizer(seed));
        const game = blastHub();
        const crowd = Array.from({ length: 8 }, (_, n) => {
          const far = 1.5 + 0.3 * n;
          return addPerson(game, { x: far * Math.sin(2.4 * n), z: far * Math.cos(2.4 * n) });
        });
        clock.mockReturnValue(0);
        beginFrame();
        clock.mockReturnValue(ms);
        game.explode(new Vector3(0, 1, 0), { tnt: 1, frags: 300 });
        watch(game, 1.5);
        sum += crowd.reduce((hits, { channels }) => hits + channels.length, 0);
      }
      return sum;
    };
    const atOnce = wounds(0);
    const inFullFrame = wounds(20);
    clock.mockReturnValue(Number.POSITIVE_INFINITY);
    beginFrame();
    vi.restoreAllMocks();
    expect(Math.abs(inFullFrame - atOnce)).toBeLessThan(0.1 * atOnce);
  });

  test('stop at a door that holds and at mail, and pass a thin door', () => {
    const door = (left: number) => {
      const shot = vi.fn(() => left);
      const raycast = (o: Vector3, d: Vector3, maxT: number) => {
        // A door in the plane z = 0.5, 4 cm thick. A ray from z = 0 with d.z = 0.5 enters at 1 m
        // and leaves at 1.08.
        const t = d.z > 0.01 ? (0.5 - o.z) / d.z : -1;
        return t > 0 && t < maxT ? { t, t1: t + 0.04 / d.z } : null;
      };
      return { raycast, shot, occludes: () => false, blastInTurns: () => [] } as unknown as Doors;
    };
    const hitsBehind = (left: number, vest = 'none') => {
      const game = blastHub();
      game.doors = door(left);
      const h = addPerson(game, { z: 1 });
      equipArmor(h, 'none', vest);
      game.explode(new Vector3(0, 1.2, 0));
      return h.channels.map(({ b0 }) => b0);
    };
    // `throughDoor` only asks whether the speed left is above 0, so 0 stops the fragment and 300
    // lets it pass.
    expect(hitsBehind(0)).toEqual([]);
    expect(hitsBehind(300).length).toBeGreaterThan(3);
    expect(hitsBehind(300, 'chainmail')).not.toContain(B.CHEST);
  });

  test('rubber balls hurt and fell, but enter nobody', () => {
    const { h } = beside(1.5, { tnt: 0.04, frags: 0, rubber: 400, rubberV: 200 });
    expect(h.phys.pain).toBeGreaterThan(0.5);
    expect(h.channels).toHaveLength(0);
    expect(h.state).toBe('fallen');
  });
});

test('one charge sets off the next, and then goes on with its own', () => {
  const game = blastHub();
  const h = addPerson(game, { z: 1.2 });
  const centres: number[] = [];
  vi.spyOn(game.grenades, 'blast').mockImplementation(({ z }) => {
    centres.push(z);
    // Runs in the middle of the first explosion; the test for 0 keeps the second from setting off
    // a third. That one is 28.8 m from the person, so the wounds below come from the first.
    if (z === 0) game.explode(new Vector3(0, 0, 30), { frags: 5 });
  });
  game.explode(FEET);
  expect(centres).toEqual([0, 30]);
  expect(h.channels.length).toBeGreaterThan(0);
});

test('cars are struck in the next frames, the nearest first and from where it was beside them, but not one that is gone by then', () => {
  const game = blastHub();
  const struck: number[] = [];
  const car = (z: number) => {
    const pos = new Vector3(0, 0, z);
    const blast = (centre: Vector3) => struck.push(pos.z - centre.z);
    return { pos, group: { visible: false }, blast } as unknown as Car;
  };
  const own = car(1);
  game.cars.push(car(6), own, car(2), car(-4), car(3));
  game.explode(FEET, { noCar: own, frags: 0 });
  // Takes away the car at 3 m after it was chosen but before its turn.
  game.cars.pop();
  for (const { pos } of game.cars) pos.z += 0.5; // they drive
  while (game.later.length > 0) game.later.shift()?.();
  // The centre moves along with the car: the farthest now stands at 6.5 and is struck from 0.5,
  // which still makes 6.
  expect(struck).toEqual([2, -4, 6]);
});

test('a charge on a raised floor, or half sunk in it, still bursts above it', () => {
  const game = blastHub([[0, 0.5, 0, 6, 1, 6]]);
  const heard: number[] = [];
  game.onGunshot = (pos) => heard.push(pos.y);
  game.explode(new Vector3(0, 0.98, 0), { frags: 0 });
  game.explode(new Vector3(0, 1.5, 0), { frags: 0 });
  // The floor's top is at 1 m. The ground is looked for from 0.98 + 0.1, so the top is found even
  // from inside, and 0.04 is added.
  expect(heard[0]).toBeCloseTo(1.04);
  expect(heard[1]).toBeCloseTo(1.5);
});

test('a battery cell that bursts is a pop, a burst tank more than a grenade', () => {
  const felt = (tnt: number) => {
    const game = blastHub();
    const heard = vi.spyOn(game, 'onGunshot');
    const flash = vi.spyOn(game.effects, 'flash');
    game.explode(new Vector3(0, 0.1, 2), { tnt, frags: 0 });
    return [game.player.shake, heard.mock.calls[0][1], flash.mock.calls[0][1]];
  };
  const [cell, grenade, tank] = [0.006, 0.25, 1.8].map(felt);
  expect(grenade).toEqual([expect.closeTo(0.75, 1), 4, 1]);
  // Loudness is 4 * (0.006 / 0.25) ** (2 / 3) = 0.33.
  expect(cell).toEqual([expect.closeTo(0.06, 1), expect.closeTo(0.33, 1), 0]);
  expect(tank[0]).toBeGreaterThan(2);
});

test('the player of a scenario is hurt by what bursts within 20 m, less behind a wall', () => {
  const dmg = (z: number, boxes: TrialBox[] = []) => {
    const game: Game = blastHub(boxes);
    const playerHit = vi.fn();
    Object.assign(game, { playerHit, playerTarget: { active: true, eye: new Vector3(0, 1.6, z) } });
    game.explode(FEET, { frags: 0 });
    // Without a call to `playerHit` the damage counts as 0, which is what 21 m expects.
    return playerHit.mock.calls[0]?.[0].dmg ?? 0;
  };
  expect(dmg(2)).toBeGreaterThan(10);
  expect(dmg(2, [WALL])).toBeLessThan(dmg(2) / 3);
  expect(dmg(21)).toBe(0);
});

test('after a grenade people lie, run or are dead within seconds, and the game goes on', () => {
  const game = blastHub();
  const people = [0.6, 2, 4].map((z) => addPerson(game, { z, heading: Math.PI }));
  watch(game, 0.5);
  game.explode(FEET);
  watch(game, 3);
  expect(people[0].alive && people[0].state === 'calm').toBe(false);
  // A single NaN in the physics would spread through a body, so all coordinates are checked.
  for (const { rag } of people) expect(rag.x.every(Number.isFinite)).toBe(true);
});
