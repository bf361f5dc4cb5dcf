/*
 * Lays people on the ground or pins them to the spot, lets simulated seconds pass and checks
 * whether they get up, crawl or lie still. The tests write injuries, fear and danger straight into
 * body and mind, then `live` runs the game and calls back with the time, so that states and
 * positions can be sampled on the way. Pauses are partly random, so times are held against bounds.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { randomizer } from '../../core/random';
import type { TrialBox } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { addMind, live, type Minded, mindHub } from './trial';

/**
 * On the negative z side, so whoever starts at the origin flees towards positive z.
 */
const THREAT = new Vector3(0, 0, -4);

function frighten({ b }: Minded, fear = 1): void {
  b.threat.copy(THREAT);
  b.knowsThreat = true;
  b.fear = fear;
}

describe('whether a body can stand up', () => {
  const shins = (h: Minded['h'], s: number) => h.rag.fracture(6 + s, 0.5);
  // One broken shin leaves a good leg and the arms to rise on; a broken thigh rules that out, and
  // with both shins broken no leg is strong enough. A `map` of 48 is just under the 50 that
  // `canStand` asks for.
  test.each<[string, (who: Minded) => void, boolean]>([
    ['whole', () => {}, true],
    ['one shin broken', ({ h }) => shins(h, 0), true],
    ['one thigh broken', ({ h }) => h.rag.fracture(4, 0.5), false],
    ['both shins broken', ({ h }) => [0, 1].map((s) => shins(h, s)), false],
    ['the blood pressure gone', ({ h }) => Object.assign(h.phys, { map: 48 }), false],
  ])('%s', (_, hurt, able) => {
    const who = addMind(mindHub([]));
    hurt(who);
    // `canStand` reads `caps`, and no frame runs here that would bring them up to date after the
    // injury.
    who.h._caps();
    expect(who.b.canStand()).toBe(able);
  });
});

describe('somebody who lies', () => {
  test('gets up and walks on, sooner when hunted', () => {
    const upAfter = (hunted: boolean): number => {
      const game = mindHub([]);
      const who = addMind(game);
      // Without pain the wait is 1.4 s plus up to 1.5 s; fear of a known threat multiplies it by
      // 0.4, which gives 0.56 to 1.16 s.
      if (hunted) frighten(who);
      who.h.setState('fallen');
      let up = Number.POSITIVE_INFINITY;
      live(game, 9, (t) => {
        if (who.h.loco.mode === 'stand' && up > t) up = t;
      });
      return up;
    };
    const calm = upAfter(false);
    expect(calm).toBeLessThan(8);
    expect(upAfter(true)).toBeLessThan(calm - 1);
  });

  test('rises when it is ready: of 30 not two at once, and without a pause while a danger comes', () => {
    const game = mindHub([]);
    const people = Array.from({ length: 30 }, (_, n) => addMind(game, { x: 3 * n }));
    for (const { h } of people) h.setState('fallen');
    // At 20 m it is outside the 6 m within which people stay down, so it only takes away the
    // random pause: 1.4 s for this one, up to 2.9 s for the others.
    people[0].b.danger.set(0, 0, 20);
    people[0].b.dangerT = 3;
    const up: number[] = [];
    live(game, 4, (t) => {
      for (const [n, { h }] of people.entries()) if (h.state !== 'fallen') up[n] ??= t;
    });
    expect(up[0]).toBe(Math.min(...up));
    expect(Math.max(...up) - Math.min(...up)).toBeGreaterThan(1); // s
    expect(Math.max(...up)).toBeLessThan(3.2);
  });

  test('stays down beside a grenade, and while it slides', () => {
    const game = mindHub([]);
    const { h, b } = addMind(game);
    h.setState('fallen');
    b.danger.set(2, 0, 0);
    // Outlasts the longest painless wait of 2.9 s, so at 3.5 s only the grenade, 2 m away, still
    // holds it down. Once the danger is over it has waited long enough and rises at once.
    b.dangerT = 4;
    live(game, 3.5);
    expect(h.state).toBe('fallen');
    live(game, 1);
    expect(h.state).toBe('getup');
  });

  test('falls and crawls with paralysed legs that stay near the ground', () => {
    const heights = Array.from({ length: 16 }, (_, n) => {
      vi.spyOn(Math, 'random').mockImplementation(randomizer(n + 1));
      const who = addMind(mindHub([]));
      const { phys, rag } = who.h;
      frighten(who);
      live(who.h.game, 0.2);
      phys.cord.l = 0;
      const highest = { falling: 0, lying: 0 };
      live(who.h.game, 5, (t) => {
        const phase = t < 1.3 ? 'falling' : 'lying';
        highest[phase] = Math.max(highest[phase], rag.x[3 * P.ANK_L + 1], rag.x[3 * P.ANK_R + 1]);
      });
      return highest;
    });
    vi.restoreAllMocks();
    expect(heights.reduce((sum, { falling }) => sum + falling, 0) / heights.length).toBeLessThan(0.35); // m
    expect(Math.max(...heights.map(({ lying }) => lying))).toBeLessThan(0.5);
  });

  test('crawls away from the threat on broken legs, round a wall', () => {
    const game = mindHub([[0, 0.5, 2, 1.6, 1, 0.2]]);
    const who = addMind(game);
    frighten(who);
    for (const li of [4, 5]) who.h.rag.fracture(li, 0.5);
    // Fear is renewed in each frame, or it could sink to what pain alone keeps up, and the crawl
    // would stop.
    live(game, 24, () => {
      who.b.fear = 1;
    });
    expect(who.h.state).toBe('crawl');
    expect(who.h.pelvis.z).toBeGreaterThan(2.5);
  });

  // A back wall and two side walls, open towards the threat: straight away and sideways are both
  // blocked, so the wish to move becomes zero.
  const NICHE: TrialBox[] = [[0, 1, 2, 4, 2, 0.2], ...[-1.3, 1.3].map((x): TrialBox => [x, 1, 0, 0.2, 2, 4])];

  test.each([
    { where: 'in a niche, as afraid as ever', walls: NICHE, fear: 1 },
    { where: 'when only pain is left of its fear', walls: [], fear: 0 },
  ])('crawls no farther $where', ({ walls, fear }) => {
    const game = mindHub(walls);
    const who = addMind(game);
    frighten(who);
    const { h, b } = who;
    for (const li of [4, 5]) h.rag.fracture(li, 0.5);
    for (const bone of ['a.femur_l', 'a.femur_r']) h.phys.addPlain('fracture', bone, 1.1);
    let crawls = 0; // s, after so long
    live(game, 45, (t) => {
      b.fear = Math.max(b.fear, fear);
      if (t > 35 && h.want.length() > 0) crawls += 1 / 60;
    });
    // Pain holds fear above the 0.2 that counts as calm, so it is the comparison with `fearOfPain`
    // that has to end the crawl.
    expect(b.fear).toBeGreaterThan(0.2);
    expect(crawls).toBe(0);
  });

  test.each<[string, (h: Minded['h']) => void]>([
    ['on broken legs, if it fears nothing', (h) => [4, 5].map((li) => h.rag.fracture(li, 0.5))],
    ['under a sedative', (h) => Object.assign(h.phys, { sedation: 1 })],
    ['while an officer holds it', (h) => Object.assign(h, { holdDown: 60 })],
    ['while somebody bites it', pin],
  ])('lies still %s', (_, keepDown) => {
    const game = mindHub([]);
    const { h } = addMind(game);
    h.setState('fallen');
    keepDown(h);
    live(game, 6, () => expect(h.state).toBe('fallen'));
  });
});

test('somebody pinned strains in bouts and stays where it is', () => {
  const game = mindHub([]);
  const who = addMind(game);
  frighten(who);
  who.h.pinned = { x: 0, y: 0, z: 0 };
  const arms = new Set<string>();
  // A bout and its pause take 2π / 1.7, about 3.7 s, so six seconds show both: `struggle` while it
  // pulls, `swing` in between.
  live(game, 6, () => arms.add(who.h.loco.armMode[0]));
  expect(arms).toEqual(new Set(['struggle', 'swing']));
  expect(who.h.loco.root.length()).toBeLessThan(0.1);
});

/**
 * The biter's `update` is emptied, so that it stays in `zbite` with this victim for the whole
 * test.
 */
function pin(h: Minded['h']): void {
  const by = addMind(h.game, { x: 5 }).h;
  h.grabbedBy = Object.assign(by, { update() {}, state: 'zbite', zombie: { victim: h } });
}
