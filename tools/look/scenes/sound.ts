// sound.ts: waveform and spectrogram of a sound. Without arguments: one of each generated sound.
// --arg gen=boomNear (all its variants)   --arg gen=sh9,sh50   --arg file=ak_fire,stab   --arg loop=pour   --arg event=boom,bodyHit --arg at=50 (m ahead; from=right) --arg for=2

import { PerspectiveCamera } from 'three';
import { S } from '../../../game/src/core/settings';
import { Audio } from '../../../game/src/fx/audio/audio';
import { computeVariant } from '../../../game/src/fx/audio/computing';
import { decodeAll } from '../../../game/src/fx/audio/loading';
import { LOOP_NAMES } from '../../../game/src/fx/audio/loop-buffers';
import { FILES, fetchSound } from '../../../game/src/fx/audio/recordings';
import { fillReverbs } from '../../../game/src/fx/audio/reverb';
import { rms, sliceGaps } from '../../../game/src/fx/audio/slicing';
import { GEN, VARIANTS } from '../../../game/src/fx/audio/synthesis/table';
import { synthesisQueue } from '../../../game/src/fx/audio/variants';
import { MOMENTS } from '../../assets/sound/moments';
import { EVENTS } from '../sound-events';
import { type Area, drawSpectrogram, drawWave, earLevel, powerAbove } from '../spectrogram';
import type { Show } from '../stage';

const RATE = 48_000; // samples/s

/** What both ears hear. */
export interface Heard {
  rate: number;
  ms: number; // that rendering took
  left: Float32Array;
  right: Float32Array;
}

export interface Hearing {
  world?: Audio['world'];
  lite?: boolean;
  recordings?: boolean; // else every sound is generated
  ready?: boolean; // all of them beforehand, as some seconds after the game's start
  voices?: boolean; // those of people are there, too
}

/** Lets events play to the ears for so many seconds. `play` gets the time and is called at each of `moments`. */
async function hear(
  seconds: number,
  play: (audio: Audio, t: number) => void,
  { world = null, lite = false, recordings = false, ready = false, voices = false }: Hearing = {},
  moments: number[] = [0],
): Promise<Heard> {
  const ctx = new OfflineAudioContext(2, Math.ceil(seconds * RATE), RATE);
  const audio = new Audio();
  Object.assign(audio, { world, lite });
  audio._open(ctx);
  fillReverbs(audio, ctx);
  if (recordings) {
    audio.prefetch();
    decodeAll(audio, ctx);
    await Promise.all(audio._dec.values());
  }
  if (voices) {
    S.fx.screams = true;
    audio._voiceLoad();
    while (!audio._screams?.cuts.m.length || !audio._screams.cuts.f.length) {
      await new Promise((done) => setTimeout(done, 20));
    }
  }
  if (ready) for (const [name, v] of synthesisQueue()) audio._gen(name, v);
  const { setTimeout: real } = window;
  const plan = planner(ctx, seconds);
  Object.assign(window, { setTimeout: (act: () => void, ms = 0) => plan(ctx.currentTime + ms / 1000, act) });
  for (const t of moments) {
    if (t === 0) play(audio, 0);
    else plan(t, () => play(audio, t));
  }
  const start = performance.now();
  const buffer = await ctx.startRendering().finally(() => Object.assign(window, { setTimeout: real }));
  const ms = performance.now() - start;
  return { rate: RATE, ms, left: buffer.getChannelData(0), right: buffer.getChannelData(1) };
}

const BLOCK = 128; // samples that are rendered at a time

/** Lets things happen at a time of the rendered sound, events' own timers too: the page's clock knows nothing of it. */
function planner(ctx: OfflineAudioContext, seconds: number): (t: number, act: () => void) => void {
  const planned = new Map<number, (() => void)[]>();
  return (t, act) => {
    const now = Math.round((ctx.currentTime * RATE) / BLOCK);
    const block = Math.max(now + 1, Math.round((t * RATE) / BLOCK));
    const acts = planned.get(block);
    if (acts) acts.push(act);
    else if (block * BLOCK < seconds * RATE) {
      const together = [act];
      planned.set(block, together);
      ctx.suspend((block * BLOCK) / RATE).then(async () => {
        for (const each of together) each();
        await null; // what waits for a promise that they kept plays now too, not when rendering has gone on
        ctx.resume();
      });
    }
  };
}

/** Open ground but for what its rays meet. */
const worldOf = (raycast: NonNullable<Audio['world']>['raycast']): Audio['world'] => ({
  raycast,
  waterDepth: () => -1,
  inHole: () => false,
  nearestPool: () => ({ x0: 900, x1: 901, z0: 900, z1: 901, lip: 0, water: 0, floor: -1 }),
});

const camera = new PerspectiveCamera();
camera.position.y = 1.6;

const soundScene = { hear, events: EVENTS, powerAbove, earLevel, rms, worldOf, camera };

declare global {
  interface Window {
    soundScene?: typeof soundScene; // for tests and measurements
  }
}

interface Strip {
  name: string;
  data: Float32Array;
  rate: number;
  cuts?: { at: number; dur: number }[]; // s
  moments?: readonly number[]; // s at which the game's hands meet something
}

export const show: Show = async ({ args }) => {
  window.soundScene = soundScene;
  const strips = args.get('silent') ? [] : await chosen(args);
  draw(strips);
  return { caption: () => strips.map(({ name }) => name).join(' ') };
};

async function chosen(args: URLSearchParams): Promise<Strip[]> {
  const [gen, file, loop, event] = ['gen', 'file', 'loop', 'event'].map((name) => args.get(name));
  if (gen?.includes(',')) return gen.split(',').flatMap((name) => generated(name, 0));
  if (gen) return Array.from({ length: VARIANTS[gen] ?? 1 }, (_, v) => generated(gen, v)).flat();
  if (file) return Promise.all(file.split(',').map(recorded));
  if (loop) return LOOP_NAMES.filter((name) => loop === 'all' || name === loop).map(looped);
  if (event) return heard(event.split(','), args);
  return Object.keys(GEN).flatMap((name) => generated(name, 0));
}

function generated(name: string, v: number): Strip[] {
  const data = computeVariant(name, v, RATE);
  return data ? [{ name: `${name}#${v}`, data, rate: RATE }] : [];
}

async function recorded(key: string): Promise<Strip> {
  const bytes = await fetchSound(FILES.get(key) ?? key);
  if (!bytes) throw new Error(`There is no recording "${key}".`);
  const b = await new OfflineAudioContext(1, 1, RATE).decodeAudioData(bytes);
  return { name: key, data: b.getChannelData(0), rate: RATE, cuts: sliceGaps(b), moments: MOMENTS[key] };
}

function looped(name: (typeof LOOP_NAMES)[number]): Strip {
  const audio = new Audio();
  audio.ctx = new OfflineAudioContext(1, 1, RATE);
  return { name, data: audio._loopBuffer(name)?.getChannelData(0) ?? new Float32Array(1), rate: RATE };
}

const WAKES = 0.1; // s: the limiter swallows the first milliseconds of its life

/** An event as it arrives at both ears, `at` m away; of several the left ear alone. */
async function heard(events: string[], args: URLSearchParams): Promise<Strip[]> {
  const strips: Strip[] = [];
  for (const event of events) strips.push(...(await both(event, args)).slice(0, events.length > 1 ? 1 : 2));
  return strips;
}

async function both(event: string, args: URLSearchParams): Promise<Strip[]> {
  const at = Number(args.get('at') ?? 3);
  const pos = args.get('from') === 'right' ? { x: at, y: 1.6, z: 0 } : { x: 0, y: 1.6, z: -at };
  const play = EVENTS[event];
  if (!play) throw new Error(`There are the events ${Object.keys(EVENTS).join(' ')}.`);
  const recordings = args.has('recordings');
  const length = Number(args.get('for') ?? 2);
  const { left, right, rate } = await hear(length, (a) => play(a, pos), { recordings }, [WAKES]);
  return [
    { name: `${event} left`, data: left, rate },
    { name: `${event} right`, data: right, rate },
  ];
}

/** Under each other while there are few, else as a grid. */
function draw(strips: Strip[]): void {
  const canvas = document.createElement('canvas');
  canvas.width = innerWidth;
  canvas.height = innerHeight;
  canvas.style.cssText = 'position: fixed; inset: 0';
  document.body.append(canvas);
  const ink = canvas.getContext('2d');
  if (!ink) return;
  ink.fillStyle = '#0b0b12';
  ink.fillRect(0, 0, canvas.width, canvas.height);
  const columns = strips.length <= 3 ? 1 : Math.ceil(Math.sqrt(strips.length * 0.9));
  const w = canvas.width / columns;
  const h = canvas.height / Math.ceil(strips.length / columns);
  strips.forEach((strip, i) => {
    drawStrip(ink, strip, { x: (i % columns) * w, y: Math.floor(i / columns) * h, w: w - 6, h: h - 4 });
  });
}

function drawStrip(
  ink: CanvasRenderingContext2D,
  { name, data, rate, cuts, moments }: Strip,
  area: Area,
): void {
  const { x, y, w, h } = area;
  drawWave(ink, data, { x, y: y + 12, w, h: 0.3 * h - 12 });
  drawSpectrogram(ink, data, rate, { x, y: y + 0.3 * h, w, h: 0.7 * h });
  ink.fillStyle = '#fff';
  ink.font = '11px monospace';
  const peak = data.reduce((most, v) => Math.max(most, Math.abs(v)), 0);
  ink.fillText(`${name}  ${(data.length / rate).toFixed(2)} s  peak ${peak.toFixed(2)}`, x + 3, y + 10);
  ink.fillStyle = '#f808';
  const px = (w * rate) / data.length; // a second
  for (const { at, dur } of cuts ?? []) {
    ink.fillRect(x + at * px, y + 12, 1, h - 12);
    ink.fillRect(x + at * px, y + 12, dur * px, 3);
  }
  ink.fillStyle = '#fff';
  for (const t of moments ?? []) ink.fillRect(x + t * px, y + h - 8, 1, 8);
}
