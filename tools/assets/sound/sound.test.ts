/*
 * Makes recordings from their recipes and measures the samples themselves, before anything is
 * packed. `play` finds and runs a recipe; `peak` and `pitchOf` then work on the samples directly,
 * while `buffer` dresses them as an `AudioBuffer` for the game's own slicing functions. The limits
 * in the tests are thus tied both to the recipes and to how the game cuts and times these sounds.
 */
import { expect, test } from 'vitest';
import { FILES } from '../../../game/src/fx/audio/recordings';
import { contentEnd, type SoundCut, sliceGaps } from '../../../game/src/fx/audio/slicing';
import { FAMILIES, SOUNDS } from './list';
import { fallTime, loudness } from './measure';
import { MOMENTS } from './moments';
import { fileOf, type Recording, record } from './recording';

/** A recording before it is packed. */
function play(key: string): Recording {
  const recipe = Object.values(FAMILIES).find((family) => key in family)?.[key];
  if (!recipe) throw new Error(`There is no recipe for ${key}.`);
  return record(key, recipe);
}

/**
 * A window that would begin before the recording is cut off at 0, since `subarray` counts a
 * negative start from the end. An empty window gives 0.
 */
const peak = ({ samples, rate }: Recording, from: number, to: number) =>
  samples
    .subarray(Math.max(0, Math.round(from * rate)), Math.round(to * rate))
    .reduce((most, x) => Math.max(most, Math.abs(x)), 0);

test('every recording that the game asks for has a recipe', () => {
  const missing = [...FILES.keys()].filter((key) => !(`sound/${fileOf(key)}` in SOUNDS));
  // Comparing the list, not its length, makes a failure name the keys that lack a recipe.
  expect(missing).toEqual([]);
});

test('what hands do is heard within 20 ms of what they are seen doing', () => {
  for (const [key, moments] of Object.entries(MOMENTS)) {
    const recording = play(key);
    for (const t of moments) {
      const click = peak(recording, t - 0.02, t + 0.02);
      // A click of 0.3 passes only if the 30 ms before its window stay below 0.1875; the 30 ms
      // after it need only be quieter than the click.
      expect(click, `${key} at ${t} s`).toBeGreaterThan(1.6 * peak(recording, t - 0.05, t - 0.02));
      expect(click, `${key} after ${t} s`).toBeGreaterThan(peak(recording, t + 0.02, t + 0.05));
    }
  }
});

test('the bolt is heard until its recording ends: the game times it by that', () => {
  for (const key of ['ak_done', 'barrett_done', 'shotgun_done']) {
    const b = buffer(play(key));
    expect(b.duration - contentEnd(b), key).toBeLessThan(0.03);
  }
});

test.each([
  { key: 'glock_fire', loud: -20.5 },
  { key: 'ak_fire', loud: -20 },
  { key: 'shotgun_fire', loud: -21 },
  { key: 'barrett_fire', loud: -19.5 },
])('$key snaps, falls within 20 ms, and is over soon', ({ key, loud }) => {
  const recording = play(key);
  const { samples, rate } = recording;
  // One digit allows 0.05 to either side; the loudness below, with no digits, allows 0.5.
  expect(peak(recording, 0, 0.002)).toBeCloseTo(0.9, 1);
  expect(peak(recording, 0.02, 0.04)).toBeLessThan(0.55);
  expect(loudness(samples, rate)).toBeCloseTo(loud, 0);
  const bang = samples.subarray(0, 0.3 * rate); // before the pump
  expect(fallTime(bang, 20, rate)).toBeGreaterThan(0.03);
  expect(fallTime(bang, 20, rate)).toBeLessThan(0.16);
});

test.each([
  { who: 'man', files: 3, low: 300, high: 680 },
  { who: 'woman', files: 4, low: 550, high: 1150 },
])(
  'each $who screams as an adult does, in every file three times, half of them briefly',
  ({ who, files, low, high }) => {
    const lengths: number[] = [];
    for (let k = 1; k <= files; k++) {
      const recording = play(`scream_${who}_0${k}.${who === 'man' ? 'mp3' : 'wav'}`);
      const cuts = sliceGaps(buffer(recording), 0.25, 3.6);
      expect(cuts).toHaveLength(3);
      for (const cut of cuts) {
        lengths.push(cut.dur);
        expect(pitchOf(recording, cut)).toBeGreaterThan(low);
        expect(pitchOf(recording, cut)).toBeLessThan(high);
      }
    }
    expect(Math.min(...lengths)).toBeGreaterThan(0.3);
    // Counted over all files of a voice, not in each: of a man's nine screams at least five must
    // be shorter than 1.3 s.
    expect(lengths.filter((s) => s < 1.3).length).toBeGreaterThanOrEqual(lengths.length / 2);
  },
);

/** Hz of the voice 0.15 s after its start: the shortest time after which the sound is like itself again. */
function pitchOf({ samples, rate }: Recording, { at }: SoundCut): number {
  const from = Math.round((at + 0.15) * rate);
  const n = Math.round(0.03 * rate);
  // Delays run from a 1300 Hz period to a 250 Hz one, a little wider than the pitches the test
  // accepts. At 48,000 samples/s that is 36 to 191 samples.
  const shortest = Math.floor(rate / 1300);
  const likeness: number[] = [];
  for (let late = shortest; late < rate / 250; late++) {
    // The tiny start keeps silence from dividing 0 by 0.
    let [alike, power] = [0, 1e-9];
    for (let i = from; i < from + n; i++) {
      alike += samples[i] * samples[i + late];
      power += (samples[i] ** 2 + samples[i + late] ** 2) / 2;
    }
    likeness.push(alike / power);
  }
  const most = Math.max(...likeness);
  // A voice of 600 Hz is also like itself after two periods, which would read as 300 Hz. So the
  // first local peak within 7 % of the best wins, not the best itself.
  const first = likeness.findIndex((x, i) => x > 0.93 * most && x >= (likeness[i + 1] ?? 0));
  return rate / (shortest + first);
}

function buffer({ samples, rate }: Recording): AudioBuffer {
  return {
    sampleRate: rate,
    length: samples.length,
    duration: samples.length / rate,
    numberOfChannels: 1,
    // A fresh copy at each call, so that whoever writes into it leaves the recording as it was.
    getChannelData: () => new Float32Array(samples),
    copyFromChannel: () => {},
    copyToChannel: () => {},
  };
}
