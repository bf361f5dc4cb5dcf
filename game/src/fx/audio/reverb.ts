// reverb.ts: the rooms that answer every sound, and the echoes of distant walls. room.ts decides how much of each is heard.

import type { Audio } from './audio';
import { filter, level, panner, wire } from './graph';
import { type RoomShape, roomResponse } from './room-response';

export interface Reverb {
  readonly convolver: ConvolverNode; // silent until it has its response
  readonly shape: RoomShape;
}

/** How much of a kind of room is heard. */
export interface RoomLevel {
  readonly stage: GainNode;
  readonly _lvl: number; // at its full share
}

/** The echo of the wall in one direction. */
export interface EchoTap {
  readonly delay: DelayNode;
  readonly lp: BiquadFilterNode;
  readonly gain: GainNode;
  readonly pan: PannerNode;
}

const ROOM: RoomShape = { rt: 0.75, pre: 0.004, damp: 0.9, er: 14 };
const HALL: RoomShape = { rt: 2.3, pre: 0.018, damp: 0.55, er: 10 };
const OUTDOORS: RoomShape = { rt: 1.4, pre: 0.03, damp: 0.35, er: 3 };
const SHARED: RoomShape = { rt: 0.9, pre: 0.01, damp: 0.7, er: 8 }; // light audio has one for all

const LEVELS = { rvRoom: 0.85, rvHall: 0.75, rvOut: 0.35 };
const LIGHT_LEVELS = { rvRoom: 0.85, rvHall: 0.9, rvOut: 0.35 };

const TAPS = 8;

export function buildReverb(a: Audio, ctx: BaseAudioContext): void {
  const levels = a.lite ? LIGHT_LEVELS : LEVELS;
  const room = (_lvl: number, gain = 0): RoomLevel => ({ stage: level(ctx, gain), _lvl });
  a.rvRoom = room(levels.rvRoom);
  a.rvHall = room(levels.rvHall);
  a.rvOut = room(levels.rvOut, levels.rvOut); // outdoors until the first look around
  const stages = [a.rvRoom.stage, a.rvHall.stage, a.rvOut.stage];
  if (a.lite) {
    const shared = reverb(a, ctx, SHARED);
    for (const stage of stages) wire(a.revIn, stage, shared);
    wire(shared, a.envLP);
    return;
  }
  [ROOM, HALL, OUTDOORS].forEach((shape, i) => {
    wire(a.revIn, reverb(a, ctx, shape), stages[i], a.envLP);
  });
}

function reverb({ reverbs }: Audio, ctx: BaseAudioContext, shape: RoomShape): ConvolverNode {
  const convolver = new ConvolverNode(ctx, { disableNormalization: true });
  reverbs.push({ convolver, shape });
  return convolver;
}

export function buildEcho(a: Audio, ctx: BaseAudioContext): void {
  if (a.lite) return;
  for (let k = 0; k < TAPS; k++) {
    const tap: EchoTap = {
      delay: new DelayNode(ctx, { maxDelayTime: 1 }),
      lp: filter(ctx, 'lowpass', 3500),
      gain: level(ctx, 0),
      pan: panner(ctx, 'equalpower'),
    };
    wire(a.echoIn, tap.delay, tap.lp, tap.gain, tap.pan, a.envLP);
    a.taps.push(tap);
  }
}

/** Stereo. */
function makeIR(ctx: BaseAudioContext, rt: number, pre: number, damp: number, er: number): AudioBuffer {
  return stereo(ctx, roomResponse(ctx.sampleRate, { rt, pre, damp, er }));
}

export function stereo(ctx: BaseAudioContext, channels: [Float32Array, Float32Array]): AudioBuffer {
  const buffer = ctx.createBuffer(2, channels[0].length, ctx.sampleRate);
  channels.forEach((data, c) => {
    buffer.getChannelData(c).set(data);
  });
  return buffer;
}

/** Computes on the spot what no worker has delivered. */
export function fillReverbs({ reverbs }: Audio, ctx: BaseAudioContext): void {
  for (const { convolver, shape } of reverbs) {
    convolver.buffer ??= makeIR(ctx, shape.rt, shape.pre, shape.damp, shape.er);
  }
}
