/*
 * Renders the sounds of the table and measures the samples, so a recipe that is changed can fail
 * here without anybody listening. Names come from GEN, counts from VARIANTS, and a helper computes
 * the variants afresh for a test. A new entry in the table thus gets the general checks by itself,
 * while colour, timing and endings are checked only for the names listed with their limits.
 */
import { expect, test } from 'vitest';
import { powerAbove } from '../../../../../tools/look/spectrogram';
import { computeVariant } from '../computing';
import { peakOf, rms } from '../slicing';
import { rng } from './blocks';
import { GEN, VARIANTS } from './table';

const RATE = 44_100; // samples/s
const LOOPS = ['uwBed', 'fireRoar', 'fireCrackle', 'flameJet'];

const sound = (name: string, v = 0) => computeVariant(name, v, RATE)!;
const variants = (name: string) => Array.from({ length: VARIANTS[name] }, (_, v) => sound(name, v));
/**
 * A view into the same samples, not a copy. Fractions of a sample are cut off, and an end beyond
 * the sound stops at its last sample.
 */
const between = (data: Float32Array, from: number, to: number) => data.subarray(from * RATE, to * RATE);

// Pins the first numbers of seed 0: another formula in `rng` would change the generated sounds.
test('chances repeat with their seed', () => {
  const random = rng(0);
  expect([random(), random(), random()]).toEqual([
    0.26642920868471265, 0.0003297457005828619, 0.2232720274478197,
  ]);
  expect(sound('flesh', 3)).toEqual(sound('flesh', 3));
});

test.each(Object.keys(GEN))('%s is heard, never clips nor hangs to one side, and varies', (name) => {
  const all = variants(name);
  for (const data of all) {
    expect(peakOf(data)).toBeGreaterThan(0.45);
    expect(peakOf(data)).toBeLessThan(0.96);
    expect(Math.abs(data.reduce((sum, x) => sum + x, 0) / data.length)).toBeLessThan(0.02);
    // `finish` fades out to zero, but a loop such as `uwBed` ends in `loop` instead and has to
    // meet its own start.
    if (!LOOPS.includes(name)) expect(data.at(-1)).toBeCloseTo(0, 9);
  }
  // Two variants of exactly the same loudness count as one, which reveals a recipe that ignores
  // its chances.
  expect(new Set(all.map(rms)).size).toBe(all.length);
});

test.each(LOOPS)('%s runs on without a click', (name) => {
  const data = sound(name);
  // The first sample has no neighbour before it and is compared with itself, which gives 0.
  const largest = data.reduce((most, x, i) => Math.max(most, Math.abs(x - (data[i - 1] ?? x))), 0);
  // Where the loop starts over, the jump may not exceed the steps found within it.
  expect(Math.abs(data[0] - data[data.length - 1])).toBeLessThan(largest);
});

test.each([
  { name: 'boomFar', hz: 1000, most: 0.001 },
  { name: 'flesh', hz: 1000, most: 0.1 },
  { name: 'punch', hz: 400, most: 0.1 },
  { name: 'bone', hz: 400, least: 0.8 },
  { name: 'hard', hz: 1500, least: 0.7 },
  { name: 'sh9', hz: 4000, least: 0.95 },
  { name: 'sh50', hz: 1000, least: 0.95 },
  { name: 'whBat', hz: 2500, most: 0.15 },
  { name: 'whBlade', hz: 2500, least: 0.5 },
  { name: 'wSmall', hz: 2500, most: 0.2 },
  { name: 'zGroan', hz: 5000, most: 0.01 },
  { name: 'zGroanL', hz: 1000, most: 0.2 },
  { name: 'zGroanS', hz: 1000, least: 0.2 },
  { name: 'fireCrackle', hz: 1500, least: 0.5 },
  { name: 'stepWalk', hz: 1500, most: 0.25 },
])('$name has its own colour', ({ name, hz, least = 0, most = 1 }) => {
  for (const data of variants(name)) {
    const share = powerAbove(data, RATE, hz);
    expect(share).toBeGreaterThanOrEqual(least);
    expect(share).toBeLessThanOrEqual(most);
  }
});

test.each([
  { what: 'rubble falls after the blast', name: 'debris', from: 0, to: 0.18, loud: 0.6 },
  { what: 'a splint plays the velcro alone', name: 'tourniquet', from: 0.45, to: 0.54, loud: 0.1 },
  { what: 'a swing is fastest in its middle', name: 'whFist', from: 0, to: 0.02, loud: 0.09 },
  { what: 'a blast strikes at once', name: 'boomNear', from: 2, to: 4, loud: 0.01 },
  { what: 'so does a bullet', name: 'flesh', from: 0.1, to: 0.3, loud: 0.003 },
  { what: 'steps are short', name: 'stepRun', from: 0.15, to: 0.22, loud: 0.004 },
])('$what', ({ name, from, to, loud }) => {
  for (const data of variants(name)) {
    // For the tourniquet, the velcro ends at 0.42 s and the strap starts at 0.55 s, so 0.45 to
    // 0.54 s has to be quiet.
    expect(peakOf(between(data, from, to))).toBeLessThan(0.3 * peakOf(data));
    expect(peakOf(between(data, loud, loud + 0.1))).toBeGreaterThan(0.25 * peakOf(data));
  }
});

test.each([
  { what: 'the deep thump of a large blast', name: 'boomBig', end: 1.2 },
  { what: 'that of a distant one', name: 'boomFar', end: 1.5 },
  { what: 'the palm on a chest', name: 'cprPush', end: 0.2 },
])('$what dies away without a tick', ({ name, end }) => {
  const at = Math.round(end * RATE);
  for (const data of variants(name)) {
    // How sharply the curve bends: at the end of the layer no more than just before
    const bend = (i: number) => Math.abs(data[i + 1] - 2 * data[i] + data[i - 1]);
    const sharpest = (from: number, n: number) =>
      Math.max(...Array.from({ length: n }, (_, k) => bend(from + k)));
    // Eight samples around the end against 900 that stop 100 samples before it. For `cprPush` the
    // layer ends at 0.2 s, sample 8820, while the sound runs on to 0.25 s.
    expect(sharpest(at - 4, 8)).toBeLessThan(2 * sharpest(at - 1000, 900));
  }
});
