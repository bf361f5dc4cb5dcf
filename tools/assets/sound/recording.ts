// recording.ts: from a recipe to a file: played once, picked up by the microphone, brought to its level, stored.

import { basename } from 'node:path';
import { hash } from '../../../game/src/fx/audio/computing';
import { FILES } from '../../../game/src/fx/audio/recordings';
import { normalize, type Random, rng, softClip } from '../../../game/src/fx/audio/synthesis/blocks';
import type { Make } from '../list';
import { flac } from './flac';
import { loudness as loudest } from './measure';
import { microphone, microphoneOnLoop } from './microphone';
import { mp3 } from './mp3';
import { decimate, STUDIO } from './studio';
import { wav } from './wav';

export interface Recipe {
  /** The sound as it is made, STUDIO samples/s, at any level. */
  play(rnd: Random): Float32Array;
  rate?: 24_000 | 32_000 | 48_000; // samples/s of the file
  loudness?: number; // dBFS of the loudest 0.3 s
  loop?: boolean; // its end runs on into its beginning
  clean?: boolean; // rings whose decay would bare the hiss of 8 bits
  peak?: number; // its highest sample, 0..1
}

export type Recipes = Readonly<Record<string, Recipe>>;

export interface Recording {
  readonly samples: Float32Array;
  readonly rate: number; // samples/s
}

const PEAK = 0.9;

export function record(key: string, recipe: Recipe): Recording {
  const { rate = 32_000, loudness, loop = false, peak = PEAK } = recipe;
  const rnd = rng(hash(key));
  const dry = recipe.play(rnd);
  const heard = loop ? microphoneOnLoop(dry, rnd) : microphone(dry, rnd);
  const stored = (x: Float32Array) => normalize(decimate(x, STUDIO / rate, loop), peak);
  return {
    samples: loudness === undefined ? stored(heard) : overloaded(heard, stored, loudness, rate),
    rate,
  };
}

/** A microphone beside a gun is overloaded: as much as it takes for the given loudness at the same peak. */
function overloaded(
  heard: Float32Array,
  stored: (x: Float32Array) => Float32Array,
  target: number,
  rate: number,
): Float32Array {
  let [low, high] = [0.1, 200];
  let best = stored(heard);
  for (let k = 0; k < 12; k++) {
    const drive = Math.sqrt(low * high);
    best = stored(softClip(heard.slice(), drive));
    if (loudest(best, rate) < target) low = drive;
    else high = drive;
  }
  return best;
}

/** What a family's module exports as `make`. */
export function makerOf(recipes: Recipes): Make {
  return async (file) => {
    const name = basename(file);
    const recipe = recipes[keyOf(name)];
    if (!recipe) throw new Error(`There is no recipe for ${file}.`);
    const recording = record(keyOf(name), recipe);
    if (name.endsWith('.mp3')) return mp3(recording, recipe.loop);
    return name.endsWith('.flac') ? flac(recording) : wav(recording, recipe.clean);
  };
}

/** Recordings outside the game's table are called after their files. */
export const fileOf = (key: string): string => FILES.get(key) ?? key;

const KEYS = new Map(Array.from(FILES, ([key, file]) => [file, key]));

const keyOf = (file: string) => KEYS.get(file) ?? file;
