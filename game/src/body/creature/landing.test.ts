/*
 * Checks when a landing is heard and when sliding costs skin. A bare tracker is fed the heights of
 * a simulated ball, then whole bodies run in a trial game with a spy on its audio, whose arguments
 * are place, speed and size. The scrape tests hold a body in mid-slide and count its wounds.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { H } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { landTick, newTracker } from './landing';
import { play, TrialCreature, trialGame } from './trial';

afterEach(() => vi.restoreAllMocks());

describe('a tracker', () => {
  /** Drops a ball and lets it bounce, keeping a share of its speed. Returns the speeds reported. */
  function drop(height: number, bounce: number, seconds = 3): number[] {
    const f = newTracker();
    const heard: number[] = [];
    const dt = 1 / 60;
    let y = height;
    let v = 0;
    for (let t = 0; t < seconds; t += dt) {
      v -= 9.81 * dt;
      y += v * dt;
      const gnd = y <= 0;
      if (gnd) {
        y = 0;
        v = v < -0.5 ? -bounce * v : 0;
      }
      const landed = landTick(f, y, gnd, dt, t, 1.6);
      if (landed) heard.push(landed);
    }
    return heard;
  }

  test('reports a fall once, however it bounces', () => {
    // The tracker sees heights only. The frame that meets the ground is cut short, so the 4.25 m/s
    // of the frame before is reported. The rebound, 2.2 m/s, is under 0.6 of that and rises less
    // than 25 cm: still a bounce.
    const heard = drop(1, 0.5);
    expect(heard).toHaveLength(1);
    expect(heard[0]).toBeCloseTo(4.4, 0);
  });

  test('stays silent for a step down, and reports a bounce nearly as high', () => {
    // 0.1 m gives 1.4 m/s, under the 1.6 asked for.
    expect(drop(0.1, 0)).toEqual([]);
    expect(drop(2, 0.95).length).toBeGreaterThan(1);
  });
});

test('a limp body that drops is heard, and so is the arm that comes off it', () => {
  const game = trialGame();
  const c = new TrialCreature(game);
  const fall = vi.spyOn(game.audio, 'bodyFall');
  play(game, 0.6);
  expect(fall).not.toHaveBeenCalled();
  c.sever(0, null);
  play(game, 1.5);
  expect(fall).toHaveBeenCalledTimes(1);
  expect(fall.mock.calls[0][2]).toBeLessThan(0.9); // a small thing
  c.setState('fallen');
  play(game, 2);
  expect(fall.mock.calls.at(-1)![2]).toBeCloseTo(1);
});

test('in slow motion, where most frames hold no step of physics, a landing is as fast as ever', () => {
  const game = trialGame();
  const c = new TrialCreature(game);
  const fall = vi.spyOn(game.audio, 'bodyFall');
  c.setState('fallen');
  for (let n = 0; n < 12 * 150; n++) {
    c.update(H / 12);
    // One step of physics in twelve frames: divided by a single frame's time, its movement would
    // seem twelve times too fast.
    if (n % 12 === 0) {
      c.preStep();
      c.rag.step(H);
    }
    c.post(H / 12);
  }
  expect(fall).toHaveBeenCalledTimes(1);
  expect(fall.mock.calls[0][1]).toBeLessThan(3);
});

describe('skin on the road', () => {
  /** Holds a lying body's motion at v m/s with one hand on the ground. */
  function slide(v: number, seconds: number, c = lying()): TrialCreature {
    const { rag } = c;
    rag.contact.fill(0);
    rag.contact[P.HAND_L] = 2;
    rag.contactN[3 * P.HAND_L + 1] = 1;
    rag.px.set(rag.x);
    // Speed is the step from px to x, and x stays put, so it holds for every tick.
    for (let o = 0; o < rag.x.length; o += 3) rag.px[o] -= v / 120;
    for (let n = 0; n < 120 * seconds; n++) c._scrape(1 / 120);
    return c;
  }

  function lying(): TrialCreature {
    const c = new TrialCreature(trialGame());
    const { x } = c.rag;
    // Height moves into z and y becomes 0.1 m throughout, which puts the hips too low to count as
    // upright.
    for (let o = 0; o < x.length; o += 3) [x[o + 1], x[o + 2]] = [0.1, x[o + 1]];
    return c;
  }

  test('wears off after an eighth of a second at 5 m/s', () => {
    // Wear grows by (5 - 1.5) * 1.5 = 5.25 a second and a scrape takes 0.7, so 0.133 s.
    expect(slide(5, 0.12).wounds).toHaveLength(0);
    const c = slide(5, 0.15);
    expect(c.wounds).toHaveLength(1);
    expect(Math.hypot(...c.wounds[0].axis!)).toBeCloseTo(1);
  });

  test('has three scrapes at most, and two deep ones more at speed', () => {
    const c = slide(5, 3);
    expect(c.wounds).toHaveLength(3);
    // The same body again, as scrapes are counted per particle for life; above 8 m/s the limit is
    // 5 instead of 3.
    slide(12, 3, c);
    expect(c.wounds).toHaveLength(5);
    expect(c.wounds.at(-1)!.hole).toBeCloseTo(0.012);
  });

  test('holds at a crawl and under who stands', () => {
    expect(slide(1.9, 3).wounds).toHaveLength(0);
    expect(slide(5, 1, new TrialCreature(trialGame())).wounds).toHaveLength(0);
  });
});
