// chain.ts: the way of one sound to the ear: distance, travel time, air, walls, water, direction, and what the room
// gives back of it. To build one costs up to twenty times as much as the rest of a short sound, so their stages are kept.

import type { Audio } from './audio';
import { acrossSurface, behindWall, distanceTo } from './between';
import { movePanner, panner, wire } from './graph';
import type { Entrance } from './lasting';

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
  lasts?: boolean; // long enough to be cut off when the world stands still; loops always are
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
  readonly g: number; // level at which it began
  readonly pan: PannerNode | null;
  /** More than a source that ends is wired to its input: its stages serve nobody else. */
  own(): void;
  /** Once, after the caller's last source has ended. */
  free(): void;
}

const C_SOUND = 343; // m/s
const HRTF_MAX = 14; // panners with the filters of real ears: each costs as much as twenty other stages
const INAUDIBLE = 0.0016; // 60 dB below a rifle in the hand, 33 below one's own steps: less than a quiet room itself
const OPEN = 22_000; // Hz
const UNFILTERED = 16_000; // Hz from which a low-pass would change nothing that is heard
const UNPANNED = 0.25; // m within which a sound has no direction

/** What the way does to a sound. */
const way = { d: 0, lost: 1, lp: OPEN, occluded: false };

/** None when nothing would be heard, or less than `least`. `share`: of its gain. */
export function chain(a: Audio, o: SoundOptions, least = INAUDIBLE, share = 1): SoundChain | null {
  const { ctx, master } = a;
  if (!ctx) return null;
  const { pos, at = 0, delay = true, hp = 0, bus = master } = o;
  const gain = share * (o.gain ?? 1);
  const quietest = Math.max(INAUDIBLE, least);
  travel(a, o);
  if (!(gain * way.lost >= quietest)) return null; // before it looks for walls
  if (pos) meetObstacles(a, pos);
  const { d } = way;
  const g = gain * way.lost;
  const lp = Math.min(way.lp, o.lp ?? OPEN);
  if (g < quietest) return null;

  const heard = bus === a.ui ? SILENT : sends(a, o);
  const placed = pos && d > UNPANNED ? pos : null;
  const ears = Boolean(placed) && o.hrtf !== false && !a.lite && a._hrtf < HRTF_MAX;
  if (ears) a._hrtf++;
  const kind =
    (hp ? HIGH : 0) |
    (ears
      ? WITH_EARS
      : placed && !a.lite
        ? ANYWHERE
        : (lp < UNFILTERED ? LOW : 0) |
          (placed ? PLACED : 0) |
          (heard.room > 0 ? ROOM : 0) |
          (heard.echo > 0 ? ECHO : 0));
  const kept = bus === master ? a._kept[kind]?.pop() : undefined;
  const stages = kept ?? build(a, ctx, kind, bus);
  const lasts = bus === master && (o.loop || o.lasts);
  if (lasts) redirect(stages, a, a.lasting);
  tune(stages, g, hp, lp < UNFILTERED ? lp : ctx.sampleRate / 2, placed);
  if (kept?.pan && ears) turnAtOnce(kept.pan);
  if (stages.room) stages.room.gain.value = heard.room;
  if (stages.echo) stages.echo.gain.value = heard.echo;
  const isShort = o.max !== undefined && !lasts && bus === master;
  return new Way(a, ctx, stages, isShort, g, d, ctx.currentTime + at + (delay ? d / C_SOUND : 0));
}

// ---- stages

// What a way consists of
const HIGH = 1;
const LOW = 2;
const PLACED = 4;
const EARS = 8;
const ROOM = 16;
const ECHO = 32;
/** With stages that it may not need, a way serves every sound that has a place: they cost less than another way. */
const ANYWHERE = PLACED | LOW | ROOM | ECHO;
const WITH_EARS = ANYWHERE | EARS;

const KEPT = 24; // of each kind

/** Wired to one another and to the world. */
export interface Stages {
  readonly kind: number;
  readonly input: GainNode;
  readonly hp: BiquadFilterNode | null;
  readonly lp: BiquadFilterNode | null;
  readonly vg: GainNode;
  readonly pan: PannerNode | null;
  readonly room: GainNode | null;
  readonly echo: GainNode | null;
}

function build(a: Audio, ctx: BaseAudioContext, kind: number, bus: AudioNode): Stages {
  const input = new GainNode(ctx);
  const hp = kind & HIGH ? new BiquadFilterNode(ctx, { type: 'highpass', Q: 0.7 }) : null;
  const lp = kind & LOW ? new BiquadFilterNode(ctx, { type: 'lowpass', Q: 0.5 }) : null;
  const vg = new GainNode(ctx);
  const pan = kind & PLACED ? panner(ctx, kind & EARS ? 'HRTF' : 'equalpower') : null;
  const room = kind & ROOM ? new GainNode(ctx) : null;
  const echo = kind & ECHO ? new GainNode(ctx) : null;
  wire(...[input, hp, lp, vg, pan, bus].filter((stage) => stage !== null));
  if (room) wire(vg, room, a.revIn);
  if (echo) wire(vg, echo, a.echoIn);
  return { kind, input, hp, lp, vg, pan, room, echo };
}

/** To where sounds that last enter. */
function redirect({ pan, vg, room, echo }: Stages, from: Entrance, to: Entrance): void {
  const move = (stage: AudioNode, bus: 'master' | 'revIn' | 'echoIn') => {
    stage.disconnect(from[bus]);
    stage.connect(to[bus]);
  };
  move(pan ?? vg, 'master');
  if (room) move(room, 'revIn');
  if (echo) move(echo, 'echoIn');
}

/** Each frame: ways are made one by one before they are needed, for a blast or a volley wants all of them at once. */
export function makeWays(a: Audio, ctx: BaseAudioContext): void {
  if (a.lite) return;
  a._kept[WITH_EARS] ??= [];
  a._kept[ANYWHERE] ??= [];
  const ears = a._kept[WITH_EARS];
  const others = a._kept[ANYWHERE];
  if (ears.length + a._hrtf < HRTF_MAX) ears.push(build(a, ctx, WITH_EARS, a.master));
  else if (others.length + a.voices.length < KEPT) others.push(build(a, ctx, ANYWHERE, a.master));
}

/** Real ears glide from one direction to the next within 45 ms. New filters, a quarter of a new panner, begin there. */
function turnAtOnce(pan: PannerNode): void {
  pan.panningModel = 'equalpower';
  pan.panningModel = 'HRTF';
}

/** All that a sound before may have left is set anew. */
function tune({ hp, lp, vg, pan }: Stages, g: number, high: number, low: number, pos: Spot | null): void {
  vg.gain.cancelScheduledValues(0).value = g;
  if (hp) hp.frequency.value = high;
  if (lp) lp.frequency.value = low;
  if (pos) movePanner(pan, pos);
}

class Way implements SoundChain {
  input: GainNode;
  vg: GainNode;
  pan: PannerNode | null;
  private stages: Stages | null;

  constructor(
    private readonly a: Audio,
    private readonly ctx: BaseAudioContext,
    stages: Stages,
    private isKept: boolean,
    readonly g: number,
    readonly d: number,
    readonly t: number,
  ) {
    this.stages = stages;
    this.input = stages.input;
    this.vg = stages.vg;
    this.pan = stages.pan;
  }

  own(): void {
    this.isKept = false;
  }

  readonly free = (): void => {
    const { a, stages } = this;
    if (!stages) return;
    this.stages = null;
    if (stages.kind & EARS) a._hrtf--;
    a._kept[stages.kind] ??= [];
    const kept = a._kept[stages.kind];
    if (!this.isKept || kept.length >= KEPT) {
      for (const stage of Object.values(stages)) if (stage instanceof AudioNode) stage.disconnect();
      return;
    }
    kept.push(stages);
    // Whoever still holds this sound must not turn the next one down
    this.input = this.vg = a._nobody ??= new GainNode(this.ctx);
    this.pan = null;
  };
}

// ---- what happens on the way

/** Writes `way`: what distance and air do. */
function travel(a: Audio, { pos, dist = 0, ref = 1.5, roll = 1 }: SoundOptions): void {
  const d = pos ? distanceTo(a, pos) : Math.max(0, dist);
  way.d = d;
  way.lost = d > ref ? (ref / d) ** roll : 1;
  way.lp = d > 0 ? 20_000 / (1 + d / 28) : OPEN; // air swallows the treble
  way.occluded = false;
}

/** Adds what a wall and the water's surface do. */
function meetObstacles(a: Audio, pos: Spot): void {
  const { d } = way;
  way.occluded = behindWall(a, pos, d);
  if (way.occluded) {
    way.lost *= 0.4;
    way.lp = Math.min(way.lp, 750 + 1500 / (1 + d / 10));
  }
  if (acrossSurface(a, pos)) {
    way.lost *= 0.14;
    way.lp = Math.min(way.lp, 650);
  }
}

interface Sends {
  room: number;
  echo: number;
}

const SILENT: Readonly<Sends> = { room: 0, echo: 0 };
const given: Sends = { room: 0, echo: 0 };

/** To reverb and echo: the weaker a sound arrives, the more of it is what the room gives back. */
function sends(a: Audio, o: SoundOptions): Readonly<Sends> {
  const { send = 0.22, echo = 0 } = o;
  const far = Boolean(o.pos) || way.d > 0;
  const wet = send * (far ? Math.min(3.5, 1 / Math.sqrt(Math.max(0.02, way.lost))) : 1);
  const room = way.occluded ? 1.8 * wet : wet;
  given.room = room > 0.005 ? room : 0;
  given.echo = 0;
  if (echo && !a.lis.under && a.taps.length > 0)
    given.echo = echo * (far ? Math.min(2.5, 1 / Math.sqrt(Math.max(0.04, way.lost))) : 1);
  return given;
}
