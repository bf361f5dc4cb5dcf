// drone-motor.ts: the whine of a small drone's propellers, as its pilot hears it over the link.

import type { Audio } from '../audio';
import { filter, level, wire } from '../graph';

/** Lives as long as one flight. */
export interface DroneMotor {
  readonly pair: readonly OscillatorNode[]; // a little apart, so that they beat
  readonly g: GainNode;
}

const LOUD = 0.06;
const APART = 1.013;
const ENDS = 0.2; // s

/** Each frame; 0 Hz ends it. */
export function droneMotor(a: Audio, hz: number): void {
  const { ctx } = a;
  if (!ctx) return;
  if (hz <= 0) {
    if (a._drone) end(ctx, a._drone);
    a._drone = null;
    return;
  }
  a._drone ??= start(ctx, a.master, hz);
  const { pair, g } = a._drone;
  const now = ctx.currentTime;
  pair[0].frequency.setTargetAtTime(hz, now, 0.05);
  pair[1].frequency.setTargetAtTime(APART * hz, now, 0.05);
  g.gain.setTargetAtTime(LOUD, now, 0.1);
}

function start(ctx: BaseAudioContext, master: GainNode, hz: number): DroneMotor {
  const g = level(ctx, 0);
  const band = filter(ctx, 'bandpass', 900, 1.2);
  wire(band, g, master);
  const pair = [hz, APART * hz].map((frequency) => {
    const source = new OscillatorNode(ctx, { type: 'sawtooth', frequency });
    wire(source, band);
    source.start();
    return source;
  });
  return { pair, g };
}

function end({ currentTime }: BaseAudioContext, { pair, g }: DroneMotor): void {
  g.gain.setTargetAtTime(0, currentTime, 0.02);
  for (const source of pair) source.stop(currentTime + ENDS);
}
