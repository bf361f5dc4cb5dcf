// graph.ts: the small parts from which events wire sounds of their own.

import type { Audio } from './audio';
import type { Spot } from './chain';

export function filter(
  ctx: BaseAudioContext,
  type: BiquadFilterType,
  frequency: number,
  Q = 1,
  gain = 0, // dB, of a peak
): BiquadFilterNode {
  return new BiquadFilterNode(ctx, { type, frequency, Q, gain });
}

export const level = (ctx: BaseAudioContext, gain: number): GainNode => new GainNode(ctx, { gain });

/** Connects the stages one after another. */
export function wire(...stages: AudioNode[]): void {
  for (let i = 1; i < stages.length; i++) stages[i - 1].connect(stages[i]);
}

/** An oscillator that sounds from `t` until `end`. */
export function tone(
  ctx: BaseAudioContext,
  type: OscillatorType,
  frequency: number,
  t: number,
  end: number,
): OscillatorNode {
  const source = new OscillatorNode(ctx, { type, frequency });
  source.start(t);
  source.stop(end);
  return source;
}

/** The engine's white noise from `t` until `end`, beginning up to `scatter` s into the buffer. */
export function hiss(
  { noise }: Audio,
  ctx: BaseAudioContext,
  t: number,
  end: number,
  { scatter = 0, rate = 1, loop = false }: { scatter?: number; rate?: number; loop?: boolean } = {},
): AudioBufferSourceNode {
  const source = new AudioBufferSourceNode(ctx, { buffer: noise, playbackRate: rate, loop });
  source.start(t, Math.random() * scatter);
  source.stop(end);
  return source;
}

/** Gives direction alone: it takes nothing away with the distance. */
export function panner(ctx: BaseAudioContext, panningModel: PanningModelType): PannerNode {
  return new PannerNode(ctx, {
    panningModel,
    distanceModel: 'linear',
    rolloffFactor: 0,
    refDistance: 1,
    maxDistance: 10_000,
  });
}

/**
 * As plain values, never scheduled: a scheduled place makes the panner work anew for every sample, and a few moving
 * sources would overload the audio thread.
 */
export function setPos(pan: PannerNode, x: number, y: number, z: number): void {
  if (pan.positionX) {
    pan.positionX.value = x;
    pan.positionY.value = y;
    pan.positionZ.value = z;
  } else pan.setPosition(x, y, z);
}

export const movePanner = (pan: PannerNode | null, { x, y, z }: Spot): void => {
  if (pan) setPos(pan, x, y, z);
};

/** Drops what was planned from `t` on and keeps the value that the parameter has then. */
export function hold(param: AudioParam, t: number): AudioParam {
  if (param.cancelAndHoldAtTime) return param.cancelAndHoldAtTime(t);
  const { value } = param;
  return param.cancelScheduledValues(t).setValueAtTime(value, t);
}

/** A sound that runs on until it is taken apart. */
export interface Running {
  readonly sources: AudioScheduledSourceNode[];
  readonly stages: AudioNode[];
}

export function takeApart({ sources, stages }: Running): null {
  for (const source of sources) source.stop();
  for (const stage of [...sources, ...stages]) stage.disconnect();
  return null;
}
