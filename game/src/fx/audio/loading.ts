// loading.ts: fetches the recordings while the game starts, and decodes them one by one once there is sound: all at once
// would be too much for the memory of weak phones.

import type { Audio } from './audio';
import type { SoundOptions } from './chain';
import type { Voice } from './playing';
import { FILES, fetchSound, GUN_SFX } from './recordings';
import {
  contentEnd,
  contentStart,
  loudStart,
  normalizeBuf,
  type SoundCut,
  sliceGaps,
  sliceOnsets,
  trimHit,
} from './slicing';

const PATIENCE = 6000; // ms for one recording

export function prefetch({ _raw }: Audio): void {
  for (const [key, file] of FILES) _raw.set(key, fetchSound(file));
}

/** Shots first: the very click that allows sound may be answered with one. */
export function decodeAll(a: Audio, ctx: BaseAudioContext): void {
  const keys = [...a._raw.keys()];
  const shots = keys.filter((key) => key.endsWith('_fire'));
  const others = keys.filter((key) => !key.endsWith('_fire'));
  let step = Promise.resolve();
  for (const key of [...shots, ...others]) {
    step = step.then(() => decodeOne(a, ctx, key)).catch(() => {}); // one bad file holds up no other
    a._dec.set(key, step);
  }
  step.then(() => {
    if (a.decodeFail.length > 0) console.warn('audio: decode failed', a.decodeFail.join(','));
  });
}

async function decodeOne(a: Audio, ctx: BaseAudioContext, key: string): Promise<void> {
  const bytes = await a._raw.get(key);
  a._raw.delete(key);
  const buffer = bytes ? await decode(ctx, bytes) : null;
  if (!buffer) {
    a.decodeFail.push(key);
    return;
  }
  a.samples.set(key, buffer);
  a.sampleEnd.set(key, contentEnd(buffer));
  a.sampleStart.set(key, contentStart(buffer));
  for (const [kind, prefix] of Object.entries(GUN_SFX)) {
    if (key === `${prefix}_fire`) a._measure(kind, buffer);
  }
  TREATMENT[key]?.(a, buffer, key);
}

/** What comes too late is dropped. */
async function decode(ctx: BaseAudioContext, bytes: ArrayBuffer): Promise<AudioBuffer | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<null>((resolve) => {
    timer = setTimeout(() => {
      console.warn('audio: decode timeout');
      resolve(null);
    }, PATIENCE);
  });
  try {
    return await Promise.race([ctx.decodeAudioData(bytes), late]);
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

/** Plays a recording without the silence before it. */
export function sample(a: Audio, key: string, o: SoundOptions): Voice | null {
  const offset = (o.offset ?? 0) + (a.sampleStart.get(key) ?? 0);
  return a.play(a.samples.get(key), { ...o, offset });
}

const longer = (least: number) => (cut: SoundCut) => cut.dur > least;

const bubbles = (a: Audio, b: AudioBuffer) => a.bubbleCuts.push(...sliceOnsets(b, 0.45));

function bone(a: Audio, b: AudioBuffer): void {
  normalizeBuf(b, 0.9);
  a.boneCuts.push(trimHit({ b, at: 0, dur: b.duration, g: 1 }, 0.8));
}

/** Recordings that hold several sounds, or need a word before they are played. */
const TREATMENT: Readonly<Record<string, (a: Audio, b: AudioBuffer, key: string) => void>> = {
  water_02: bubbles,
  water_bubble: bubbles,
  bone_01: bone,
  bone_02: bone,
  shells(a, b) {
    a.shellCuts = sliceGaps(b, 0.3, 1.2);
  },
  car_door_open(a, b) {
    a.carDoorCuts = sliceGaps(b, 0.25, 1.5);
  },
  glass_cracked(a, b) {
    a.crackCuts = sliceGaps(b, 0.12, 1.2);
  },
  aeb(a, b, key) {
    a.sampleStart.set(key, loudStart(b));
    normalizeBuf(b, 0.9);
  },
  stab_allinone(a, b) {
    a.stabCuts = sliceOnsets(b, 0.9).filter(longer(0.12));
  },
  taser_use(a, b) {
    a.taserCuts = sliceGaps(b, 0.8, 9).filter(longer(3));
  },
  taser_load(a, b) {
    a.taserLoadCuts = sliceGaps(b, 0.3, 0.6);
  },
  body_fall_01(a, b) {
    a.fallCuts = sliceGaps(b, 0.3, 1.2)
      .filter(longer(0.15))
      .map((cut) => trimHit(cut, 0.9));
  },
  body_fall_02(a, b) {
    a.fallHeavyCuts = sliceGaps(b, 0.8, 3)
      .filter(longer(0.2))
      .map((cut) => trimHit(cut, 1.4));
  },
  bullet_hit_body(a, b) {
    a.hitCuts = sliceGaps(b, 0.15, 0.8)
      .filter(longer(0.08))
      .map((cut) => trimHit(cut, 0.6));
  },
};
