// fires.ts: everything that burns, as one sound, and the flamethrower.

import type { Creature } from '../../../body/creature/creature';
import { FRACTION, flat } from '../../../core/maths';
import type { Game } from '../../../game';
import type { FirePatch } from '../../fire/patches';
import type { Audio } from '../audio';
import { filter, level, movePanner, panner, type Running, wire } from '../graph';

/** What sound needs to know of the fires. */
export interface Flames {
  readonly patches: readonly Pick<FirePatch, 'x' | 'y' | 'z' | 'r'>[];
  readonly game: Pick<Game, 'cars'>;
}

export interface FireVoice extends Running {
  readonly pan: PannerNode;
  readonly lp: BiquadFilterNode;
  readonly roar: GainNode;
  readonly crackle: GainNode;
  /**
   * Zero also serves as the flag for burning: fireTick fades the voice only while this is 0, and
   * burn sets it back.
   */
  off: number; // s of the context's clock when it went quiet, 0 while it burns
  next: number; // s, when it is tuned again
}

export interface FlameVoice extends Running {
  readonly g: GainNode;
  on: number; // s, when the trigger was last held
}

/** All flames together: their loudness at the ear, and where they burn on the whole. */
const blaze = { roar: FRACTION, crackle: FRACTION, weight: FRACTION, x: FRACTION, y: FRACTION, z: FRACTION };

/** Each frame. */
export function fireTick(a: Audio, fire: Flames | null, creatures: readonly Creature[]): void {
  const { ctx } = a;
  if (!ctx || !fire) return;
  const now = ctx.currentTime;
  // A burning voice is tuned about ten times a second. One that is fading skips this wait, so new
  // flames bring it back in the same frame.
  if (a._fire?.off === 0 && now < a._fire.next) return;
  sumUp(a, fire, creatures);
  if (blaze.weight === 0) {
    // The check on `off` lets the fade be scheduled once, not anew in each frame without fire.
    if (a._fire && a._fire.off === 0) die(a._fire, now);
    return;
  }
  // Without its buffers build gives null, so it is tried again in the next frame that has flames.
  a._fire ??= build(a, ctx);
  if (a._fire) burn(a, a._fire, now);
}

function sumUp(a: Audio, fire: Flames, creatures: readonly Creature[]): void {
  // The sums live in one shared object that is reused, so they must be cleared before anything is
  // added.
  blaze.roar = blaze.crackle = blaze.weight = blaze.x = blaze.y = blaze.z = 0;
  const { patches, game } = fire;
  for (let n = 0; n < patches.length; n++) {
    const { x, y, z, r } = patches[n];
    add(a, x, y + 0.3, z, r);
  }
  for (let n = 0; n < game.cars.length; n++) {
    const { burn, pos } = game.cars[n];
    if (burn) add(a, pos.x, pos.y + 1, pos.z, 1.6 * burn.level);
  }
  for (let n = 0; n < creatures.length; n++) {
    const { burning, rag, def } = creatures[n];
    if (burning <= 0) continue;
    // The ragdoll keeps x, y and z of each point side by side in one array, so a point's index is
    // multiplied by three.
    const i = 3 * def.CHEST;
    add(a, rag.x[i], rag.x[i + 1], rag.x[i + 2], 0.12 * burning);
  }
  // With no flames the division would turn the position into NaN. fireTick reads the same zero as
  // silence.
  if (blaze.weight === 0) return;
  blaze.x /= blaze.weight;
  blaze.y /= blaze.weight;
  blaze.z /= blaze.weight;
}

/** A fire with the radius r. */
function add({ lis }: Audio, x: number, y: number, z: number, r: number): void {
  // Nearer than 1 m counts as 1 m, which keeps the loudness and the weight finite when the
  // listener stands in the fire.
  const d = Math.max(1, Math.sqrt((x - lis.x) ** 2 + (y - lis.y) ** 2 + (z - lis.z) ** 2));
  // Near fires pull the common position towards them. Two of radius 1, at 2 m and 4 m in one
  // direction, weigh 0.25 and 0.0625, which puts the sound at 2.4 m.
  const weight = r / (d * d);
  blaze.roar += (2.2 * r * r) / d;
  blaze.crackle += r / d;
  blaze.weight += weight;
  blaze.x += weight * x;
  blaze.y += weight * y;
  blaze.z += weight * z;
}

function build(a: Audio, ctx: BaseAudioContext): FireVoice | null {
  const roaring = a.samples.get('fire') ?? a._pick('fireRoar');
  const crackling = a._pick('fireCrackle');
  // Both loops are needed, even with the recorded fire, whose crackle is only turned down in burn.
  if (!roaring || !crackling) return null;
  const pan = panner(ctx, a.lite ? 'equalpower' : 'HRTF');
  const lp = filter(ctx, 'lowpass', 12_000);
  const room = level(ctx, 0.35);
  const roar = level(ctx, 0);
  const crackle = level(ctx, 0);
  const sources = [loop(ctx, roaring), loop(ctx, crackling)];
  wire(sources[0], roar, lp);
  wire(sources[1], crackle, lp);
  wire(lp, pan, a.lasting.master);
  // The reverb is fed from before the panner, so the room's share has no direction, but it does
  // lose treble with distance.
  wire(lp, room, a.lasting.revIn);
  return { sources, stages: [roar, crackle, lp, pan, room], pan, lp, roar, crackle, off: 0, next: 0 };
}

/** From a random point on. */
function loop(ctx: BaseAudioContext, buffer: AudioBuffer, playbackRate = 1): AudioBufferSourceNode {
  const source = new AudioBufferSourceNode(ctx, { buffer, loop: true, playbackRate });
  source.start(ctx.currentTime, Math.random() * buffer.duration);
  return source;
}

const TUNED = 0.1; // s: its levels glide for longer

function burn({ lis, samples }: Audio, voice: FireVoice, now: number): void {
  const recorded = samples.has('fire'); // it crackles by itself
  const { roar, crackle } = blaze;
  voice.off = 0;
  voice.next = now + TUNED;
  movePanner(voice.pan, blaze);
  const far = flat(blaze.x - lis.x, blaze.z - lis.z);
  // Distance dulls the fire: the cutoff is 20 kHz at the listener, 10 kHz at 28 m and 5 kHz at 84
  // m. Height is left out here.
  voice.lp.frequency.setTargetAtTime(20_000 / (1 + far / 28), now, 0.2);
  // The square root keeps many fires from swamping the mix: four times the sum is only twice the
  // gain. The recording carries both parts, so the crackle counts towards its level too.
  const roars = recorded ? 0.5 * Math.sqrt(roar + 0.6 * crackle) : 0.55 * Math.sqrt(roar);
  voice.roar.gain.setTargetAtTime(Math.min(1.4, roars), now, 0.25);
  voice.crackle.gain.setTargetAtTime(Math.min(1, (recorded ? 0.25 : 0.6) * Math.sqrt(crackle)), now, 0.25);
}

function die(voice: FireVoice, now: number): void {
  // Only the gains fall here. The loops run on, so burn can raise them again without a new start.
  voice.off = now;
  voice.roar.gain.setTargetAtTime(0, now, 0.3);
  voice.crackle.gain.setTargetAtTime(0, now, 0.3);
}

/** Each frame with the flamethrower's trigger, 0..1. */
export function flame(a: Audio, on: number): void {
  const { ctx } = a;
  if (!ctx) return;
  const held = on > 0.5;
  // `_flOn` still holds the previous frame's state here, so ignition and tail each sound once per
  // change. It must be updated only after both checks.
  if (held && !a._flOn) a.sfx('flameIgnite', { gain: 0.7, send: 0.35, echo: 0.3 });
  if (held) a._flame ??= buildFlame(a, ctx);
  if (!held && a._flOn) a.sfx('flameTail', { gain: 0.5, send: 0.3 });
  a._flOn = held;
  if (!a._flame) return;
  const now = ctx.currentTime;
  // The jet is not stopped on release, only turned down within a fraction of a second, and the
  // next pull reuses it.
  a._flame.g.gain.setTargetAtTime(held ? 0.55 : 0, now, held ? 0.05 : 0.04);
  if (held) a._flame.on = now;
}

function buildFlame(a: Audio, ctx: BaseAudioContext): FlameVoice | null {
  const jet = a._pick('flameJet');
  // The ignition and the tail don't depend on this voice, so they are still requested without a
  // jet.
  if (!jet) return null;
  const g = level(ctx, 0);
  const room = level(ctx, 0.45);
  const sources = [loop(ctx, jet)];
  const stages = [g, room];
  wire(sources[0], g, a.master);
  wire(g, room, a.revIn);
  const recorded = a.samples.get('fire');
  if (recorded) {
    const under = level(ctx, 0.9);
    sources.push(loop(ctx, recorded, 1.15));
    stages.push(under);
    // The recorded fire, slightly sped up, passes through the same gain as the jet, so the trigger
    // controls both, and their reverb as well.
    wire(sources[1], under, g);
  }
  return { sources, stages, g, on: ctx.currentTime };
}
