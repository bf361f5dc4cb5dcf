/*
 * Feeds the slicing functions made-up recordings whose sounds start, end and peak at known values,
 * so each expected cut can be worked out by hand. The functions look at windows of 10 ms, and most
 * of them compare a level with the loudest one, which is why the levels in a recording matter only
 * relative to each other.
 */
import { expect, test } from 'vitest';
import { contentEnd, contentStart, loudStart, sliceGaps, sliceOnsets, trimHit } from './slicing';

const RATE = 48_000; // samples/s

type Part = readonly [from: number, to: number, level: number]; // s

/** A recording with these sounds in it. */
function recording(length: number, ...parts: Part[]): AudioBuffer {
  const data = new Float32Array(length * RATE);
  for (const [from, to, level] of parts) {
    // Flipping the sign at each sample makes both the peak and the rms of a filled window equal to
    // the level.
    for (let i = Math.round(from * RATE); i < to * RATE; i++) data[i] = i % 2 ? level : -level;
  }
  return {
    sampleRate: RATE,
    length: data.length,
    duration: length,
    numberOfChannels: 1,
    getChannelData: () => data,
    copyFromChannel: () => {},
    copyToChannel: () => {},
  };
}

const near = (value: number) => expect.closeTo(value, 6);

test('hits with silence between them are cut apart, and brought to like levels', () => {
  // Loudest is 0.8, so 0.08 would need a gain of 5 and gets 4; 0.04 lies below the 0.064 that a
  // cut must exceed.
  const hits = recording(2, [0.1, 0.2, 0.8], [0.4, 0.5, 0.4], [0.7, 0.8, 0.08], [1.1, 1.2, 0.04]);
  expect(sliceGaps(hits, 0.15, 0.8)).toEqual([
    { b: hits, at: near(0.09), dur: near(0.15), g: near(0.5) },
    { b: hits, at: near(0.39), dur: near(0.15), g: near(1) },
    { b: hits, at: near(0.69), dur: near(0.15), g: 4 }, // not louder than that; the last is too faint
  ]);
});

test('a pause shorter than the gap stays in its sound, a click is none, and long ones are cut short', () => {
  const rattle = recording(3, [0.1, 0.2, 0.5], [0.3, 0.4, 0.5], [1, 1.01, 0.5], [1.5, 2.9, 0.5]);
  expect(sliceGaps(rattle, 0.3, 1.2)).toMatchObject([
    { at: near(0.09), dur: near(0.35) },
    { at: near(1.49), dur: 1.2 },
  ]);
});

test('sounds that start loudly and ring on are cut where the next one starts', () => {
  // The ringing must fall below 0.08 of the peak, or the next onset would not count.
  const bubbles = recording(1, [0.1, 0.15, 1], [0.15, 0.3, 0.06], [0.3, 0.35, 0.5], [0.35, 0.9, 0.05]);
  expect(sliceOnsets(bubbles, 0.45)).toMatchObject([
    { at: near(0.09), dur: near(0.2) },
    { at: near(0.29), dur: 0.45 },
  ]);
});

test('a cut is trimmed to its impact', () => {
  const fall = recording(
    2,
    [0, 0.5, 0.1],
    [0.5, 0.7, 1],
    [0.7, 0.8, 0.04],
    [0.8, 0.85, 0.2],
    [1.2, 1.3, 0.9],
  );
  // The 100 ms at 0.04 are 10 quiet windows and are bridged; the search gives up after 16, before
  // 1.2 s.
  expect(trimHit({ b: fall, at: 0.2, dur: 1.5, g: 2 })).toEqual({
    b: fall,
    at: near(0.485),
    dur: near(0.395), // 40 ms more than it is loud; what comes after a long pause is another sound
    g: 2,
  });
});

test('what is heard of a recording', () => {
  const quietStart = recording(3, [0.2, 1.7, 0.1], [1.7, 2.5, 1]);
  expect(contentStart(quietStart)).toBeCloseTo(0.195, 3);
  expect(loudStart(quietStart)).toBeCloseTo(1.69, 6);
  expect(contentEnd(quietStart)).toBeCloseTo(2.5, 3);
});
