// output.ts: the audio context, and the buses that every sound passes on its way to the ears.

import { S } from '../../core/settings';
import type { Audio } from './audio';
import { filter, level, panner, wire } from './graph';
import { buildEntrance } from './lasting';
import { decodeAll } from './loading';
import { buildEcho, buildReverb } from './reverb';
import { pump } from './variants';

const OPEN = 22_000; // Hz

/** Browsers allow sound only from the player's first gesture on, and fall silent again as they please. */
export function unlock(a: Audio): void {
  if (a.ctx) {
    resume(a.ctx);
    return;
  }
  if (typeof AudioContext === 'undefined') return;
  a.lite = S.fx.audioLite;
  const ctx = new AudioContext({ latencyHint: a.lite ? 'playback' : 'interactive' });
  a._open(ctx);
  resume(ctx);
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) suspend(ctx);
    else resume(ctx);
  });
  decodeAll(a, ctx);
  pump(a, ctx);
  if (S.fx.screams) a._voiceLoad();
}

/** Does nothing to one that renders offline. */
function resume(ctx: BaseAudioContext): void {
  if (ctx instanceof AudioContext && ctx.state !== 'running' && ctx.state !== 'closed')
    ctx.resume().catch(ignore);
}

function suspend(ctx: AudioContext): void {
  if (ctx.state !== 'closed') ctx.suspend().catch(ignore);
}

const ignore = () => {}; // the next gesture tries again

/** The buses stand on any context, one that renders a test offline included. */
export function open(a: Audio, ctx: BaseAudioContext): void {
  const { volume, uiVolume } = S.fx;
  a.ctx = ctx;
  const limiter = new DynamicsCompressorNode(ctx, {
    threshold: -4,
    knee: 4,
    ratio: 12,
    attack: 0.002,
    release: 0.22,
  });
  a.limiter = limiter;
  a.out = level(ctx, volume);
  a.muffle = filter(ctx, 'lowpass', OPEN, 0.5);
  a.envLP = filter(ctx, 'lowpass', OPEN, 0.6);
  a.freezeLP = filter(ctx, 'lowpass', OPEN, 0.7);
  a.freezeG = level(ctx, 1);
  a.master = level(ctx, 1);
  a.ui = level(ctx, uiVolume);
  wire(a.master, a.envLP, a.freezeLP, a.freezeG, a.muffle, a.out, limiter, ctx.destination);
  wire(a.ui, ctx.destination);
  a.noise = whiteNoise(ctx);
  a.revIn = level(ctx, S.fx.reverb ?? 1);
  a.echoIn = level(ctx, S.fx.echo ?? 1);
  a.lasting = buildEntrance(a, ctx);
  buildReverb(a, ctx);
  buildEcho(a, ctx);
  panner(ctx, 'HRTF'); // the browser loads its filters with the first one, which stays silent until then
}

function whiteNoise(ctx: BaseAudioContext): AudioBuffer {
  const buffer = ctx.createBuffer(1, ctx.sampleRate / 2, ctx.sampleRate);
  const data = buffer.getChannelData(0);
  for (let i = 0; i < data.length; i++) data[i] = 2 * Math.random() - 1;
  return buffer;
}

/** After the settings have changed. */
export function syncVolume(a: Audio): void {
  if (!a.ctx) return;
  const { volume, uiVolume, reverb = 1, echo = 1, screams, coughs } = S.fx;
  a.out.gain.value = volume;
  a.ui.gain.value = uiVolume;
  a.revIn.gain.value = reverb;
  a.echoIn.gain.value = echo;
  if (screams) a._voiceLoad();
  if (coughs) a._coughLoad();
}
