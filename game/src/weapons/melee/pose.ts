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
  // The phase runs on at rest too, at 6 rad/s and up to 13 at a speed ratio of 1; `stride` decides
  // how much of it shows, 1.2 cm at most.
  melee.bob += dt * (6 + 7 * speedRatio);
  const bob = 0.012 * Math.min(1, stride);
  const bx = Math.cos(melee.bob) * bob;
  const by = -Math.abs(Math.sin(melee.bob)) * bob;
  const { t, move } = melee;
  // Neither is clamped: after the blow `swing` passes 1, and before it `back` is negative. So the
  // poses ask for `swing < 1` first, and `ease` clamps the rest.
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
  // Out until the blow, then back the same way. At 1 the fist is 0.6 m ahead instead of 0.3, and 3
  // cm from the middle instead of 13.
  const u = strikes ? (swing < 1 ? ease(swing) : 1 - ease(back)) : 0;
  const y = -0.13 - 0.35 * (1 - melee.show.fists);
  position.set(0.13 * side - 0.1 * side * u + bx, y + 0.05 * u + by, -0.3 - 0.3 * u);
  rotation.set(0.15, -0.2 * side + 0.25 * side * u, 0);
}

// ---- the bat

const POKE: Pose = [0.12, -0.2, -0.5, -1.45, 0.05, 0.05];
const FOREHAND = {
  windUp: [0.34, -0.22, -0.28, 0.9, -0.6, -0.9], // over the right shoulder
  contact: [0.02, -0.2, -0.42, 0.05, 1.35, -1.52],
  through: [-0.22, -0.32, -0.3, 0.2, 2.2, -1.9],
} satisfies Record<string, Pose>;
/**
 * Reflected left to right: X and the turns about Y and Z change sign, while the turn about X
 * stays.
 */
const mirrored = ([x, y, z, rx, ry, rz]: Pose): Pose => [-x, y, z, rx, -ry, -rz];
const BACKHAND = {
  windUp: mirrored(FOREHAND.windUp),
  contact: mirrored(FOREHAND.contact),
  through: mirrored(FOREHAND.through),
};

const idle: [...Pose] = [0.2, 0, -0.45, 0.3, -0.15, -0.22];
/**
 * `mix` writes here and `poseBat` reads it at once, so no frame allocates a pose.
 */
const pose: [...Pose] = [0, 0, 0, 0, 0, 0];

function poseBat(melee: Melee, swing: number, back: number, bx: number, by: number): void {
  const { bat, kind, busy, style, side } = melee;
  // Put away, the bat sinks from -0.4 to -0.8 m.
  idle[1] = -0.4 - 0.4 * (1 - melee.show.bat);
  if (kind !== 'bat' || !busy) mix(idle, idle, 0);
  else if (style === 'heavy') mix(idle, POKE, swing < 1 ? ease(swing) : 1 - ease(back));
  else swingIt(side > 0 ? FOREHAND : BACKHAND, swing, back);
  const [x, y, z, rx, ry, rz] = pose;
  bat.position.set(x + bx, y + by, z);
  bat.rotation.set(rx, ry, rz);
}

/**
 * Each leg starts from the pose in which the last one ended, so the bat never jumps, and `contact`
 * falls on the moment of the strike. With a hit at 0.2 s and a total of 0.7 s, the wind-up lasts
 * until 0.09 s, contact comes at 0.2, the follow-through ends at 0.375, and the rest leads back to
 * idle.
 */
function swingIt({ windUp, contact, through }: Record<string, Pose>, swing: number, back: number): void {
  if (swing < 0.45) mix(idle, windUp, ease(swing / 0.45));
  else if (swing < 1) mix(windUp, contact, ease((swing - 0.45) / 0.55));
  else if (back < 0.35) mix(contact, through, ease(back / 0.35));
  else mix(through, idle, ease((back - 0.35) / 0.65));
}

function mix(a: Pose, b: Pose, k: number): void {
  for (let i = 0; i < pose.length; i++) pose[i] = MathUtils.lerp(a[i], b[i], k);
}
