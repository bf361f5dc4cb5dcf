// chain.ts: the way of one sound to the ear: distance, travel time, air, walls, water, direction, and what the room
// gives back of it.

import type { Audio } from './audio';
import { acrossSurface, behindWall, distanceTo } from './between';
import { filter, level, panner, setPos, wire } from './graph';

/** A point of the world in m. */
export interface Spot {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/** How a sound is played; everything may be left out. */
export interface SoundOptions {
  pos?: Spot | null; // source; none = at the listener
  dist?: number; // m, of a source that has a distance but no place
  gain?: number; // before attenuation
  ref?: number; // m within which nothing is lost
  roll?: number; // exponent of the distance law
  send?: number; // share for the reverb
  echo?: number; // share for the echo of distant walls
  delay?: boolean; // false = no travel time
  hrtf?: boolean; // false = plain left and right
  bus?: AudioNode; // in place of the world's
  lp?: number; // Hz, low-pass
  hp?: number; // Hz, high-pass
  at?: number; // s until it starts

  // Of a buffer that is played
  rate?: number;
  jit?: number; // random spread of the rate
  loop?: boolean;
  offset?: number; // s
  dur?: number; // s of the buffer, faded out at the end
  fade?: number; // s, length of that fade
  key?: string; // sounds of one kind
  max?: number; // so many of them at once
}

export interface SoundChain {
  readonly input: GainNode; // for the caller's sources
  readonly vg: GainNode; // level of the voice
  readonly t: number; // s of the context's clock, when the sound must start
  readonly d: number; // m to the listener
  readonly pan: PannerNode | null;
  /** Once, after the caller's last source has ended. */
  free(): void;
}

const C_SOUND = 343; // m/s
const HRTF_MAX = 14; // panners with the filters of real ears, the dearest stage of all
const INAUDIBLE = 0.0008;
const OPEN = 22_000; // Hz
const UNFILTERED = 16_000; // Hz from which a low-pass would change nothing that is heard
const UNPANNED = 0.25; // m within which a sound has no direction

/** What the way does to a sound. */
const way = { d: 0, lost: 1, lp: OPEN, occluded: false };

/** None when nothing would be heard. */
export function chain(a: Audio, o: SoundOptions): SoundChain | null {
  const { ctx, master } = a;
  if (!ctx) return null;
  const { pos, gain = 1, at = 0, delay = true, hp, bus = master } = o;
  measure(a, o);
  const { d } = way;
  const g = gain * way.lost;
  const lp = Math.min(way.lp, o.lp ?? OPEN);
  if (!(g >= INAUDIBLE)) return null;

  const input = level(ctx, 1);
  const vg = level(ctx, g);
  const stages: AudioNode[] = [input];
  if (hp) stages.push(filter(ctx, 'highpass', hp, 0.7));
  if (lp < UNFILTERED) stages.push(filter(ctx, 'lowpass', lp, 0.5));
  stages.push(vg);
  const pan = pos && d > UNPANNED ? placed(a, ctx, pos, o.hrtf !== false) : null;
  if (pan) stages.push(pan);
  wire(...stages, bus);
  if (bus !== a.ui) stages.push(...sends(a, ctx, o, vg));

  let sounding = true;
  return {
    input,
    vg,
    t: ctx.currentTime + at + (delay ? d / C_SOUND : 0),
    d,
    pan,
    free() {
      if (!sounding) return;
      sounding = false;
      for (const stage of stages) stage.disconnect();
      if (pan?.panningModel === 'HRTF') a._hrtf--;
    },
  };
}

/** Writes `way`. */
function measure(a: Audio, { pos, dist = 0, ref = 1.5, roll = 1 }: SoundOptions): void {
  const d = pos ? distanceTo(a, pos) : Math.max(0, dist);
  way.d = d;
  way.lost = d > ref ? (ref / d) ** roll : 1;
  way.lp = d > 0 ? 20_000 / (1 + d / 28) : OPEN; // air swallows the treble
  way.occluded = pos ? behindWall(a, pos, d) : false;
  if (way.occluded) {
    way.lost *= 0.4;
    way.lp = Math.min(way.lp, 750 + 1500 / (1 + d / 10));
  }
  if (pos && acrossSurface(a, pos)) {
    way.lost *= 0.14;
    way.lp = Math.min(way.lp, 650);
  }
}

function placed(a: Audio, ctx: BaseAudioContext, pos: Spot, hrtf: boolean): PannerNode {
  const ears = hrtf && !a.lite && a._hrtf < HRTF_MAX;
  if (ears) a._hrtf++;
  const pan = panner(ctx, ears ? 'HRTF' : 'equalpower');
  setPos(pan, pos.x, pos.y, pos.z);
  return pan;
}

/** To reverb and echo: the weaker a sound arrives, the more of it is what the room gives back. */
function sends(a: Audio, ctx: BaseAudioContext, o: SoundOptions, vg: GainNode): AudioNode[] {
  const { send = 0.22, echo = 0 } = o;
  const far = Boolean(o.pos) || way.d > 0;
  const nodes: AudioNode[] = [];
  const give = (share: number, to: AudioNode) => {
    const stage = level(ctx, share);
    wire(vg, stage, to);
    nodes.push(stage);
  };
  const wet = send * (far ? Math.min(3.5, 1 / Math.sqrt(Math.max(0.02, way.lost))) : 1);
  const reverb = way.occluded ? 1.8 * wet : wet;
  if (reverb > 0.005) give(reverb, a.revIn);
  if (echo && !a.lis.under && a.taps.length > 0) {
    give(echo * (far ? Math.min(2.5, 1 / Math.sqrt(Math.max(0.04, way.lost))) : 1), a.echoIn);
  }
  return nodes;
}
