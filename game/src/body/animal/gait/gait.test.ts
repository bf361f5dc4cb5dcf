/*
 * Plays two kinds of animal through the simulation and measures how they move: paws that stay put,
 * the order of steps, turning, grazing, getting up, stairs. A test builds a world and adds an
 * animal whose callback keeps writing its goals while `play` lets time run. What is measured is
 * mostly the ragdoll's own particles in `rag.x`, so gait and muscles are tested together. Most
 * tests let some time pass before they measure, because the gait smooths its period and share in
 * the air.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Game } from '../../../game';
import { play, trialGame } from '../../creature/trial';
import { type TrialBox, trialWorld } from '../../ragdoll/trial';
import type { Animal, AnimalKind } from '../animal';
import { Q } from '../quadruped/particles';
import { addAnimal } from '../trial';
import type { Leg } from './quad-loco';

/**
 * Indices into `loco.feet`, in the order that OFFSETS uses too: left legs are even, forelegs come
 * first.
 */
const FL = 0;
const FR = 1;
const HL = 2;
const HR = 3;

/**
 * With the root of the height, H cancels out of the Froude number, so both sizes choose the same
 * gait.
 */
const speedUp = (a: Animal, v: number) => v * Math.sqrt(a.size.H);

/** Runs north at the speed of an animal 1 m high. */
function runner(kind: AnimalKind, v: number): { game: Game; a: Animal } {
  const game = trialGame();
  const a = addAnimal(game, kind, {}, () => {
    a.setState(v > 2 ? 'flee' : 'calm');
    a.want.set(0, 0, speedUp(a, v));
  });
  return { game, a };
}

/**
 * Height is left out, so only movement along the ground counts as sliding.
 */
const pawAt = ({ rag }: Animal, leg: Leg) => {
  const o = 3 * leg.joints[3];
  return [rag.x[o], rag.x[o + 2]] as const;
};

interface Steps {
  slides: number[]; // m, of each paw that stood
  lifts: number[]; // legs in the order in which they left the ground
  most: number; // paws in the air at once
  least: number;
}

function watchSteps(game: Game, a: Animal, seconds: number, frame: number): Steps {
  const steps: Steps = { slides: [], lifts: [], most: 0, least: 4 };
  // For each leg the smallest and largest x, then z, since it came down; null while it swings.
  const stood = a.loco.feet.map(() => null as null | [number, number, number, number]);
  play(game, 1.5, undefined, frame);
  const watch = () => {
    const up = a.loco.feet.filter(({ swing }) => swing).length;
    steps.most = Math.max(steps.most, up);
    steps.least = Math.min(steps.least, up);
    a.loco.feet.forEach((leg, i) => {
      const [x, z] = pawAt(a, leg);
      const box = stood[i];
      if (leg.swing) {
        // A paw already in the air when watching begins has no box, and a swing is counted only in
        // its first frame.
        if (!box) return;
        steps.lifts.push(i);
        // The box's diagonal also catches a paw that slid and came back: 3 cm by 4 cm gives 0.05
        // m, too much for a walk.
        steps.slides.push(Math.hypot(box[1] - box[0], box[3] - box[2]));
        stood[i] = null;
      } else if (box) {
        stood[i] = [Math.min(box[0], x), Math.max(box[1], x), Math.min(box[2], z), Math.max(box[3], z)];
      } else stood[i] = [x, x, z, z];
    });
  };
  play(game, seconds, watch, frame);
  return steps;
}

// `order` follows from OFFSETS, as a leg lifts at phase 1 - offset: in a walk hind left at 0,
// front left at 0.25, hind right at 0.5, front right at 0.75. `up` holds the fewest and the most
// paws in the air.
test.each([
  { what: 'walks', gait: 'walk', v: 0.9, order: [HL, FL, HR, FR], up: [1, 2], slide: 0.05 },
  { what: 'trots', gait: 'trot', v: 2.6, order: null, up: [0, 2], slide: 0.05 },
  { what: 'gallops', gait: 'gallop', v: 7, order: [HR, HL, FR, FL], up: [2, 4], slide: 0.1 },
] as const)('who $what sets each paw down where it stays, in the order of that gait', (c) => {
  for (const [kind, rate] of [
    ['animal_l', 60],
    ['animal_l', 144],
    ['animal_s', 240],
  ] as const) {
    const { game, a } = runner(kind, c.v);
    const { slides, lifts, least, most } = watchSteps(game, a, 2, 1 / rate);
    expect(a.loco.gait).toBe(c.gait);
    expect(a.loco.vel.z).toBeCloseTo(speedUp(a, c.v), 1);
    // Without steps the maximum below would be -Infinity and pass.
    expect(slides.length).toBeGreaterThan(6);
    expect(Math.max(...slides)).toBeLessThan(c.slide);
    expect([least, most]).toEqual(c.up);
    if (c.order) {
      // Watching may begin anywhere in the cycle, so the order is read from the first lift of its
      // first leg.
      const from = lifts.indexOf(c.order[0]);
      expect(lifts.slice(from, from + 4)).toEqual(c.order);
    } else
      for (const [one, other] of [
        [FL, HR],
        [FR, HL],
      ])
        expect(Math.abs(lifts.indexOf(one) - lifts.indexOf(other))).toBe(1);
  }
});

test.each(['animal_l', 'animal_s'] as const)(
  '%s turns round on the spot in small steps, and its legs never cross',
  (kind) => {
    const game = trialGame();
    const a = addAnimal(game, kind, {}, () => {
      a.face = 3;
    });
    let narrowest = 1;
    let farthest = 0;
    play(game, 2.5, () => {
      const { feet, heading, root } = a.loco;
      for (const [left, right] of [
        [FL, FR],
        [HL, HR],
      ]) {
        const [lx, lz] = pawAt(a, feet[left]);
        const [rx, rz] = pawAt(a, feet[right]);
        // Distance from right paw to left along the body's own left, (cos h, -sin h) in x and z;
        // it falls below 0 when the legs cross.
        narrowest = Math.min(narrowest, (lx - rx) * Math.cos(heading) - (lz - rz) * Math.sin(heading));
        farthest = Math.max(
          farthest,
          Math.hypot(lx - root.x, lz - root.z),
          Math.hypot(rx - root.x, rz - root.z),
        );
      }
    });
    expect(a.loco.heading).toBeCloseTo(3, 1);
    expect(narrowest).toBeGreaterThan(0);
    expect(farthest).toBeLessThan(a.size.H);
  },
);

test('a grazing muzzle reaches the ground, and a body at rest keeps its paws where they are', () => {
  for (const kind of ['animal_l', 'animal_s'] as const) {
    const game = trialGame();
    const a = addAnimal(game, kind, {}, ({ loco }) => {
      // A goal of each frame, so the callback has to write it again and again.
      loco.headDown = 0.85;
    });
    play(game, 3);
    const gap = a.rag.x[3 * Q.SNOUT + 1] - a.def.RADIUS[Q.SNOUT];
    expect(gap).toBeGreaterThan(-0.01);
    expect(gap).toBeLessThan(0.05);
    const { phase } = a.loco;
    play(game, 1);
    // The phase stands still only while no paw swings or is too far from its place, so exact
    // equality means that no step was taken.
    expect(a.loco.phase).toBe(phase);
  }
});

test('thrown on its back in a gallop, it rolls onto its chest, rises, and stands as it will go on standing', () => {
  const game = trialGame();
  // Once false, the callback no longer overwrites the states that the test sets itself.
  let runs = true;
  const a = addAnimal(game, 'animal_l', {}, () => {
    if (!runs) return;
    a.setState('flee');
    a.want.set(0, 0, 7);
  });
  const { rag } = a;
  play(game, 1);
  runs = false;
  a.setState('fallen');
  // Mirrors the heights about 0.55 m: loins at 0.9 m come to 0.2 m.
  for (let o = 1; o < rag.x.length; o += 3) rag.x[o] = 1.1 - rag.x[o]; // legs up
  // Mirroring height alone would swap left and right; with x negated as well, it is a half turn
  // about the z axis.
  for (let o = 0; o < rag.x.length; o += 3) rag.x[o] *= -1;
  // Equal old and new positions leave the body without speed, so the jump is not taken for motion.
  rag.px.set(rag.x);
  play(game, 1.5);
  const backDown = rag.x[3 * Q.LUMBAR + 1];
  a.setState('getup');
  play(game, 1.7);
  expect([backDown < 0.5, a.state]).toEqual([true, 'calm']);
  expect(rag.x[3 * Q.LUMBAR + 1]).toBeCloseTo(0.9, 1);
  const paws = a.loco.feet.map((leg) => pawAt(a, leg));
  play(game, 1);
  a.loco.feet.forEach((leg, i) => {
    const [x, z] = pawAt(a, leg);
    expect(Math.hypot(x - paws[i][0], z - paws[i][1])).toBeLessThan(0.04);
  });
  expect(rag.x[3 * Q.LUMBAR + 1]).toBeCloseTo(0.9, 1);
});

test('a runner that something stopped runs on, in slow motion too', () => {
  for (const rate of [60, 400]) {
    const { game, a } = runner('animal_l', 7);
    play(game, 1.2, undefined, 1 / rate);
    a.rag.px.set(a.rag.x);
    play(game, 0.6, undefined, 1 / rate);
    const from = a.rag.x[3 * Q.LUMBAR + 2];
    play(game, 0.3, undefined, 1 / rate);
    expect((a.rag.x[3 * Q.LUMBAR + 2] - from) / 0.3).toBeGreaterThan(6);
  }
});

test('a change of mind neither stops nor throws a runner', () => {
  const game = trialGame();
  const a = addAnimal(game, 'animal_l', {}, () => {
    // Changes state every 0.2 s while the wanted velocity stays the same.
    a.setState(Math.floor(5 * a.time) % 2 === 0 ? 'flee' : 'hunt');
    a.want.set(0, 0, 7);
  });
  play(game, 2);
  const speeds: number[] = [];
  play(game, 2, () => speeds.push(a.rag.comVel(new Vector3()).z));
  expect(Math.min(...speeds)).toBeGreaterThan(6);
  expect(Math.max(...speeds)).toBeLessThan(8);
});

test('it walks up a flight of stairs and down again: no paw slips off, the head is carried evenly', () => {
  const RISE = 0.15; // m
  const TREAD = 0.3; // m
  const stairs = (way: 1 | -1): TrialBox[] =>
    Array.from({ length: 24 }, (_, n) => {
      // Upward, steps 0 to 11 climb from 0.15 to 1.8 m and the rest are a landing; downward, the
      // landing comes first.
      const height = RISE * Math.min(12, way > 0 ? n + 1 : 24 - n);
      return [0, height / 2, 2 + TREAD * n, 4, height, TREAD];
    });
  for (const kind of ['animal_l', 'animal_s'] as const)
    for (const way of [1, -1] as const) {
      const game = trialGame(trialWorld(stairs(way)));
      const y = way > 0 ? 0 : 12 * RISE;
      const a = addAnimal(game, kind, { y, z: way > 0 ? 0 : 3.5 }, () => a.want.set(0, 0, speedUp(a, 0.9)));
      const stood = a.loco.feet.map(() => null as null | readonly [number, number]);
      const head = [0, 0, 0]; // m, in the last frames
      let slips = 0; // m
      let jerk = 0; // m/s2
      play(game, 5, (t) => {
        head.unshift(a.rag.x[3 * Q.HEAD + 1]);
        // Second difference over the square of a 1/60 s frame: a kink of 1 cm counts as 36 m/s2.
        // The first second is skipped, as `head` starts with zeros.
        if (t > 1) jerk = Math.max(jerk, Math.abs(head[0] - 2 * head[1] + head[2]) * 3600);
        a.loco.feet.forEach((leg, i) => {
          const at = pawAt(a, leg);
          // Keeps the place where the paw first stood until it swings again; a swinging paw is
          // compared with itself and adds 0.
          stood[i] = leg.swing ? null : (stood[i] ?? at);
          slips = Math.max(slips, Math.abs(at[1] - (stood[i] ?? at)[1]));
        });
      });
      expect(a.support).toBeGreaterThan(0.9);
      expect(slips).toBeLessThan(0.25);
      expect(jerk).toBeLessThan(50);
    }
});
