// wrists.ts: keeps restrained hands behind the back and restrained feet together.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import { wristBehind } from '../body/human/involuntary';
import { isPerson } from '../body/human/person';
import { P } from '../body/skeleton/particles';
import { pull as gravity } from '../core/gravity';
import { S } from '../core/settings';
import { layChain } from './cuff-models';

export const CUFF_MAX = 0.12; // m between the wrists
export const STRAP_MAX = 0.16; // m between the ankles
const TIGHTENS = { cuffs: 0.9, strap: 0.7 }; // m/s
const STRONG = 1.2; // s after which only a light pull is left
const LIGHT = 0.3; // x

/** Hands on somebody's wrists. Seconds of that body's time. */
export class WristPull {
  gain = 0; // 0..1
  until = 0;
  left = STRONG; // of the strong pull, once they are cuffed
}

/** Once a frame for everybody who is restrained, dead or alive. */
export function cuffTick(h: Human, dt: number): void {
  const { _restraint: kind, _tether: tether } = h;
  if (kind && tether) {
    const least = kind === 'cuffs' ? CUFF_MAX : STRAP_MAX;
    if (tether.max > least) tether.max = Math.max(least, tether.max - TIGHTENS[kind] * dt);
  }
  if (kind === 'cuffs') holdBehind(h, dt);
  layChain(h, dt);
}

/** On its knees the gait holds them there. Without any pull the hands would swing anywhere, even over the head. */
function holdBehind(h: Human, dt: number): void {
  h._wristPull ??= new WristPull();
  const pull = h._wristPull;
  pull.left -= dt;
  const { mode } = h.loco;
  if (mode !== 'sit' && mode !== 'seq') pullWrists(h, pull.left > 0 ? 1 : LIGHT);
}

const LASTS = 0.05; // s: the longest frame

/** For one frame: physics pulls in its own steps, alike at every frame rate. */
export function pullWrists(h: Human, gain = 1): void {
  h._wristPull ??= new WristPull();
  h._wristPull.gain = gain;
  h._wristPull.until = h.time + LASTS;
}

const FIRM = 4; // x the wrist's own mass: it draws the arm along
const SPRING = 260; // 1/s2
const DAMPING = 26; // 1/s
const OFF_FLOOR = 0.05; // m

const to = new Vector3();

/** Once per physics substep. Wakes nobody. */
export function applyWristPulls(creatures: readonly Creature[]): void {
  for (const c of creatures) {
    if (!isPerson(c) || !c._wristPull || c._wristPull.until < c.time || c.rag.sleeping) continue;
    const { x } = c.rag;
    const o = 3 * P.PELVIS;
    const ground = c.world.groundAt(x[o], x[o + 2], x[o + 1] + 0.3);
    for (let s = 0; s < 2; s++) drawBehind(c, s, c._wristPull.gain, ground);
  }
}

function drawBehind({ rag, def }: Human, s: number, gain: number, ground: number): void {
  const i = P.WRI_L + s;
  if (rag.detached[i]) return;
  wristBehind(rag, s, to);
  if (Number.isFinite(ground)) to.y = Math.max(to.y, ground + OFF_FLOOR);
  const { x, px, ext } = rag;
  const o = 3 * i;
  const m = FIRM * gain * def.MASS[i];
  const damp = DAMPING * S.sim.physicsHz;
  ext[o] += m * (SPRING * (to.x - x[o]) - damp * (x[o] - px[o]));
  ext[o + 1] += m * (SPRING * (to.y - x[o + 1]) - damp * (x[o + 1] - px[o + 1]) + gravity() / 2);
  ext[o + 2] += m * (SPRING * (to.z - x[o + 2]) - damp * (x[o + 2] - px[o + 2]));
}
