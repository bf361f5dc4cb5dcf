// microphone.ts: what every recording passes: near walls and the ground, a membrane that is deaf to the deepest tones, and
// an amplifier that bends before it breaks. The room is the game's own.

import { normalize, onePole, type Random, softClip, svf } from '../../../game/src/fx/audio/synthesis/blocks';
import { STUDIO } from './studio';

const NEAREST = 0.0009; // s that a reflection comes late
const FARTHEST = 0.015;
const DEAF = 50; // Hz
const SLACK = 0.7; // drive of the amplifier at the loudest sample
const END = 0.02; // s

export function microphone(dry: Float32Array, rnd: Random): Float32Array {
  const out = dry.slice();
  const wall = onePole(dry.slice(), STUDIO, 6000); // swallows some treble
  const count = 6 + Math.floor(5 * rnd());
  for (let k = 0; k < count; k++) {
    const late = Math.round(STUDIO * (NEAREST + (FARTHEST - NEAREST) * rnd()));
    const gain = 10 ** (-(12 + 13 * rnd()) / 20);
    for (let i = late; i < out.length; i++) out[i] += gain * wall[i - late];
  }
  svf(out, STUDIO, DEAF, 0.7, 'high');
  softClip(normalize(out, 1), SLACK);
  const end = Math.round(END * STUDIO);
  for (let i = 1; i <= end && i <= out.length; i++) out[out.length - i] *= i / end;
  return out;
}

/** The second of two rounds: it begins amid the echoes of the first. */
export function microphoneOnLoop(dry: Float32Array, rnd: Random): Float32Array {
  const n = dry.length;
  const rounds = new Float32Array(3 * n);
  for (let k = 0; k < 3; k++) rounds.set(dry, k * n);
  return microphone(rounds, rnd).slice(n, 2 * n);
}
