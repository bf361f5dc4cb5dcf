// pose.ts: the bat before the eye, and the fists, which nobody draws: they lead the hands of the player's own body.

import { MathUtils } from 'three';
import { approach, clamp01, smooth } from '../../core/maths';
import { S } from '../../core/settings';
import type { Player } from '../../player/player';
import type { Melee } from './melee';

/** m, then rad about X, Y and Z. */
type Pose = readonly [x: number, y: number, z: number, rx: number, ry: number, rz: number];

const ease = (u: number) => smooth(clamp01(u));

export function poseHands(melee: Melee, dt: number, tool: string, { speedRatio, stride }: Player): void {
  const { show } = melee;
  const k = approach(10, dt);
  show.fists += ((tool === 'fists' ? 1 : 0) - show.fists) * k;
  show.bat += ((tool === 'bat' ? 1 : 0) - show.bat) * k;
  melee.bob += dt * (6 + 7 * speedRatio);
  const bob = 0.012 * Math.min(1, stride);
  const bx = Math.cos(melee.bob) * bob;
  const by = -Math.abs(Math.sin(melee.bob)) * bob;
  const { t, move } = melee;
  const swing = t < 0 ? 0 : t / move.hit; // 0..1 up to the blow,
  const back = t < 0 ? 0 : (t - move.hit) / (move.total - move.hit); // and after it
  melee.fistOn = S.player.body && show.fists > 0.02;
  if (melee.fistOn) for (const side of [-1, 1]) poseFist(melee, side, swing, back, bx, by);
  melee.bat.visible = melee.visible;
  if (melee.visible) poseBat(melee, swing, back, bx, by);
}

function poseFist(melee: Melee, side: number, swing: number, back: number, bx: number, by: number): void {
  const { position, rotation } = side < 0 ? melee.fistL : melee.fistR;
  const strikes = melee.kind === 'fists' && melee.busy && melee.side === side;
  const u = strikes ? (swing < 1 ? ease(swing) : 1 - ease(back)) : 0;
  const y = -0.13 - 0.35 * (1 - melee.show.fists);
  position.set(0.13 * side - 0.1 * side * u + bx, y + 0.05 * u + by, -0.3 - 0.3 * u);
  rotation.set(0.15, -0.2 * side + 0.25 * side * u, 0);
}

const POKE: Pose = [0.12, -0.2, -0.5, -1.45, 0.05, 0.05];

function poseBat(melee: Melee, swing: number, back: number, bx: number, by: number): void {
  const { bat, kind, busy, style, side } = melee;
  const idle: Pose = [0.2, -0.4 - 0.4 * (1 - melee.show.bat), -0.45, 0.3, -0.15, -0.22];
  let pose = idle;
  if (kind === 'bat' && busy) {
    if (style === 'heavy') pose = mix(idle, POKE, swing < 1 ? ease(swing) : 1 - ease(back));
    else pose = swingPose(idle, side, swing, back);
  }
  const [x, y, z, rx, ry, rz] = pose;
  bat.position.set(x + bx, y + by, z);
  bat.rotation.set(rx, ry, rz);
}

/** Backhand, it is the same in a mirror. */
function swingPose(idle: Pose, m: number, swing: number, back: number): Pose {
  const windUp: Pose = [0.34 * m, -0.22, -0.28, 0.9, -0.6 * m, 0.9 * m];
  const contact: Pose = [0.02 * m, -0.2, -0.42, 0.05, 1.35 * m, 1.52 * m];
  const through: Pose = [-0.22 * m, -0.32, -0.3, 0.2, 2.2 * m, 1.9 * m];
  if (swing < 0.45) return mix(idle, windUp, ease(swing / 0.45));
  if (swing < 1) return mix(windUp, contact, ease((swing - 0.45) / 0.55));
  if (back < 0.35) return mix(contact, through, ease(back / 0.35));
  return mix(through, idle, ease((back - 0.35) / 0.65));
}

const { lerp } = MathUtils;
const mix = (a: Pose, b: Pose, k: number): Pose => [
  lerp(a[0], b[0], k),
  lerp(a[1], b[1], k),
  lerp(a[2], b[2], k),
  lerp(a[3], b[3], k),
  lerp(a[4], b[4], k),
  lerp(a[5], b[5], k),
];
