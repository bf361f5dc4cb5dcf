/*
 * Steps a bare Locomotion over one shared floor and checks the two ways of moving while lying
 * down. Each check builds its own body in its start pose, advances it by fixed frames, and reads
 * the root, the hands or the written pose after each update or at the end. Distances are read from
 * root.z alone, which relies on a fresh body starting at zero and heading along +z.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { trialWorld } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { Locomotion } from './locomotion';
import { POSES } from './poses';
import { FRAME } from './trial';

const floor = trialWorld();

function lying(mode: 'crawl' | 'scoot', set: Partial<Locomotion> = {}): Locomotion {
  const loco = Object.assign(new Locomotion(), { crawlMove: true }, set);
  if (mode === 'crawl') loco.startCrawl(POSES.prone);
  else loco.startScoot(POSES.scoot);
  return loco;
}

function run(loco: Locomotion, seconds: number, each?: (time: number) => void): void {
  for (let n = 1; n <= Math.round(seconds / FRAME); n++) {
    loco.update(FRAME, floor);
    each?.(n * FRAME);
  }
}

/** m/s over the first cycles. */
function pace(loco: Locomotion): number {
  run(loco, 5);
  return loco.root.z / 5;
}

describe('crawling', () => {
  test('planted hands stay where they are while the body passes', () => {
    const loco = lying('crawl');
    const { hand, reaching } = loco.cr;
    const planted = [new Vector3(), new Vector3()];
    const events: number[] = [];
    run(loco, 6, () => {
      if (loco.handPlant >= 0) events.push(loco.handPlant);
      for (let i = 0; i < 2; i++) {
        if (reaching[i] || loco.handPlant === i) planted[i].copy(hand[i]);
        else if (events.includes(i)) {
          // Compared only after a first landing: hand 1 starts half a cycle on, already pulling,
          // so nothing has been recorded for it yet. Height is left out because a planted hand may
          // still sink to the ground.
          expect(hand[i].x).toBe(planted[i].x);
          expect(hand[i].z).toBe(planted[i].z);
        }
      }
    });
    expect(events.slice(0, 6)).toEqual([0, 1, 0, 1, 0, 1]);
    expect(loco.root.z).toBeGreaterThan(1);
  });

  test('one arm or weak legs make it slow, without arms there is no way', () => {
    const sound = pace(lying('crawl'));
    // A single arm leaves a gap in the drive whenever it reaches, and its cycle takes 1.7 s
    // instead of 1.25 s. Below, dead legs lose the factor 1.3, and arms at 0.2 are under the 0.25
    // that makes them usable.
    expect(pace(lying('crawl', { crawlArm: [0, 1] }))).toBeLessThan(0.8 * sound);
    expect(pace(lying('crawl', { crawlLeg: [0, 0] }))).toBeLessThan(0.9 * sound);
    expect(pace(lying('crawl', { crawlArm: [0.2, 0.2] }))).toBe(0);
  });
});

describe('scooting', () => {
  test('goes toward the head with both knees up and apart, by the strength of the legs', () => {
    const loco = lying('scoot');
    run(loco, 1, () => {
      const apart = loco.out[3 * P.KNEE_R] - loco.out[3 * P.KNEE_L]; // on the back, the left is at -X
      expect(apart).toBeGreaterThan(0.15);
    });
    expect(loco.root.z).toBeGreaterThan(0.05);
    expect(pace(lying('scoot', { crawlLeg: [0.3, 0.3] }))).toBeLessThan(0.05);
  });

  test.each([
    { where: 'beyond the feet', x: 0, turned: 0 },
    { where: 'beside', x: 9, turned: 0.9 },
  ])('eyes stay on a threat $where', ({ x, turned }) => {
    const loco = lying('scoot', { crawlMove: false, lookActive: true });
    // Straight beyond the feet the bearing is pi, which counts as 0 for somebody on the back. At
    // the side it is pi/2 - pi, about -1.57, cut to -0.9.
    loco.look.set(x, 1, x === 0 ? -5 : 0);
    run(loco, 3);
    expect(Math.abs(loco.headYaw)).toBeCloseTo(turned, 2);
  });
});

test.each(['crawl', 'scoot'] as const)('a %s stops at once and goes on without a jerk', (mode) => {
  const loco = lying(mode);
  run(loco, 1);
  let before = loco.out.slice();
  let z = 0;
  run(loco, 20, (time) => {
    loco.crawlMove = time % 1.3 < 0.8;
    for (let o = 0; o < 72; o++) expect(Math.abs(loco.out[o] - before[o])).toBeLessThan(0.08); // 4.8 m/s
    before = loco.out.slice();
    // The flag is set after the update and so works from the next frame; 0.05 s of grace covers
    // that, then the root must stand exactly still.
    if (!loco.crawlMove && time % 1.3 > 0.85) expect(loco.root.z).toBe(z);
    z = loco.root.z;
  });
});
