// breath.ts: what the shooter's body does to the aim: breath, heartbeat, and the scope's tube that lags behind the hand.

import { approach, clamp } from '../../core/maths';
import type { Player } from '../../player/player';
import type { Sniper } from './sniper';

const AIR = 6; // s for which a full breath is held
const REFILL = 3.5; // s from empty to full
const REFILL_GASPING = 7; // s
const GASP = 2.2; // s

const STANDING = 0.004; // rad of sway
const CROUCHED = 0.0024;
const HELD = 0.12; // x
const GASPING = 2; // x
const QUICKENED = 1.6; // x, breath and heart while gasping
const SETTLE = 3; // 1/s, of the amplitude
const FOLLOW = 12; // 1/s, of the aim after the sway

const LAG_PER_PIXEL = 1.2; // px
const LAG_MOST = 30; // px
const LAG_FRAME = 1 / 60; // s of the mouse's way that count: in a shorter frame the mouse gets less far
const LAG = 6; // 1/s

/** `wants`: the player asks for it, and aims through the scope. */
export function breathe(sn: Sniper, wants: boolean, dt: number): void {
  const gasping = sn.gasp > 0;
  sn.holding = wants && !gasping && sn.breath > 0;
  if (!sn.holding) {
    sn.breath = Math.min(1, sn.breath + dt / (gasping ? REFILL_GASPING : REFILL));
  } else {
    sn.breath = Math.max(0, sn.breath - dt / AIR);
    if (sn.breath === 0) {
      sn.holding = false;
      sn.gasp = GASP;
      return;
    }
  }
  sn.gasp = Math.max(0, sn.gasp - dt);
}

/** The camera sways, and the bullet flies along it: this is no decoration. */
export function sway(sn: Sniper, player: Player, aiming: boolean, dt: number): void {
  const gasping = sn.gasp > 0;
  const still = player.crouch > 0.5 ? CROUCHED : STANDING;
  const moved = 1 + Math.min(2.5, 0.8 * player.speed2D);
  const wanted = still * moved * (sn.holding ? HELD : 1) * (gasping ? GASPING : 1);
  sn.swayA += (wanted - sn.swayA) * approach(SETTLE, dt);
  sn.swT += dt;
  sn.beatT += dt * (gasping ? QUICKENED : 1);
  const { swT: s, beatT } = sn;
  const beat = 0.25 * Math.max(0, Math.sin(7.3 * beatT)) ** 12;
  const a = aiming ? sn.swayA * player.adsBlend : 0;
  const pitch = a * (0.62 * Math.sin(1.1 * beatT) + 0.38 * Math.sin(2.37 * s + 1.3) + beat);
  const yaw = a * (0.7 * Math.sin(0.83 * s + 2.1) + 0.3 * Math.sin(1.91 * s));
  const follow = approach(FOLLOW, dt);
  player.swayP += (pitch - player.swayP) * follow;
  player.swayY += (yaw - player.swayY) * follow;
}

export function lagTube({ shadow, swT }: Sniper, player: Player, dx: number, dy: number, dt: number): void {
  const reach = dt > 0 ? (LAG_PER_PIXEL * LAG_FRAME) / dt : 0;
  const step = 4 * player.speed2D * Math.sin(9 * swT);
  const follow = approach(LAG, dt);
  shadow.x += (clamp(-reach * dx, -LAG_MOST, LAG_MOST) - shadow.x) * follow;
  shadow.y += (clamp(step - reach * dy, -LAG_MOST, LAG_MOST) - shadow.y) * follow;
}
