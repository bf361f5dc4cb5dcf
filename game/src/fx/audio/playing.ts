// playing.ts: buffers that sound as voices: how many at once, how they move and how they stop.

import { uniform } from '../../core/random';
import type { Audio } from './audio';
import type { SoundChain, SoundOptions, Spot } from './chain';
import { hold, setPos } from './graph';

export interface Voice {
  src: AudioBufferSourceNode;
  readonly ch: SoundChain;
  readonly key: string | undefined;
  t0: number; // s of the context's clock, when it is first heard
  readonly born: number; // s
  stopped: boolean;
  /** Fades out within `fade` s. */
  stop(fade?: number): void;
  _fp?: { x: number; y: number; z: number }; // where its panner was last put

  // Of a loop
  last: number; // s, its owner's last call
  occT: number; // s, when walls and water are looked for again
  occ: boolean; // a wall lies between
  wat: boolean; // one of source and listener is under water
}

const VOICE_MAX = 56;
const BURST = 0.03; // s in which sounds of one kind count as one event
const BANGS: ReadonlySet<string> = new Set(['gun', 'crash']);
const FADED = 0.3; // s after which a bang has lost most of its level, and gives way to any other. A scream goes on
const STEP = 0.15; // m that a source moves before its panner follows

/** None when there is nothing to play, or nobody would hear it. */
export function play(a: Audio, buffer: AudioBuffer | null | undefined, o: SoundOptions): Voice | null {
  const { ctx } = a;
  if (!ctx || !buffer) return null;
  const { key, max, rate = 1, jit = 0.04, loop = false } = o;
  const born = ctx.currentTime;
  const least = key && max ? quietest(a, key, max, born) : 0;
  const ch = a._chain(o, least, key ? 1 / (1 + 0.7 * burst(a, key, born)) : 1);
  if (!ch) return null;

  const src = ctx.createBufferSource(); // its constructor takes a tenth longer to read the same three values
  src.buffer = buffer;
  src.loop = loop;
  src.playbackRate.value = rate * (1 + uniform(-jit, jit));
  src.connect(ch.input);
  start(src, ch, o);
  const voice: Voice = {
    src,
    ch,
    key,
    t0: ch.t,
    born,
    stopped: false,
    stop: (fade = 0.04) => a._stop(voice, fade),
    last: born,
    occT: born,
    occ: false,
    wat: false,
  };
  src.onended = () => {
    ch.free();
    const i = a.voices.indexOf(voice);
    if (i >= 0) a.voices.splice(i, 1);
  };
  a.voices.push(voice);
  if (key && max) capKind(a, key, max);
  if (a.voices.length > VOICE_MAX) a.voices.find(({ stopped }) => !stopped)?.stop(0.03);
  return voice;
}

/** Sounds of one kind that have begun just now. Nine pellets in one wall would sum up to an absurd level. */
export function burst({ voices }: Audio, key: string, now: number): number {
  let n = 0;
  for (const v of voices) if (v.key === key && now - v.born < BURST) n++;
  return n;
}

/** When as many of one kind sound as may, only one that is louder than the weakest of them takes the oldest one's place. */
function quietest({ voices }: Audio, key: string, max: number, now: number): number {
  const faded = BANGS.has(key) ? now - FADED : 0;
  let n = 0;
  let g = Number.POSITIVE_INFINITY;
  for (const { key: kind, ch, t0 } of voices) {
    if (kind !== key) continue;
    n++;
    g = t0 < faded ? 0 : Math.min(g, ch.g);
  }
  return n >= max ? g : 0;
}

function start(src: AudioBufferSourceNode, ch: SoundChain, { offset = 0, dur, fade }: SoundOptions): void {
  if (dur === undefined) {
    src.start(ch.t, offset);
    return;
  }
  src.start(ch.t, offset, dur);
  const end = ch.t + dur / src.playbackRate.value;
  const out = fade ?? Math.min(0.04, dur / 4);
  const { gain } = ch.vg;
  gain.setValueAtTime(gain.value, Math.max(ch.t, end - out)).linearRampToValueAtTime(0, end);
}

/** Those that fade already count. */
function capKind({ voices }: Audio, key: string, max: number): void {
  let n = 0;
  for (let i = voices.length - 1; i >= 0; i--) if (voices[i].key === key && ++n > max) voices[i].stop(0.05);
}

export function stop({ ctx }: Audio, v: Voice, fade: number): void {
  if (v.stopped || !ctx) return;
  v.stopped = true;
  const now = ctx.currentTime;
  hold(v.ch.vg.gain, now).setTargetAtTime(0, now, fade / 3); // held first: a planned fade would lift it again
  v.src.stop(now + fade + 0.02);
}

/** Moves the sound along with its source. */
export function follow(v: Voice | null, { x, y, z }: Spot): void {
  if (!v?.ch.pan || v.stopped) return;
  const at = v._fp;
  if (!at) {
    v._fp = { x, y, z };
    return;
  }
  if (Math.abs(x - at.x) + Math.abs(y - at.y) + Math.abs(z - at.z) < STEP) return;
  setPos(v.ch.pan, x, y, z);
  at.x = x;
  at.y = y;
  at.z = z;
}
