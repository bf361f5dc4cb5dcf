// operator.ts: who sits in the crane's cab: the eyes, the view, and the way out to the deck.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Player } from '../../player/player';
import type { Point } from '../../world/course';
import type { Crane } from './crane';

const EYE = [2.1, 3.2, -2.05] as const; // in the crane's frame
const EXIT = [1, 0, -3.65] as const; // beside the ladder,
const LADDER = [1.47, 0, -3.42] as const; // whose foot one looks at

/** From the crane's frame, turned by `theta`. Changes the point. */
export function toWorld(axis: Readonly<Vector3>, theta: number, p: Vector3): Vector3 {
  const [s, c] = [Math.sin(theta), Math.cos(theta)];
  return p.set(axis.x + p.x * c + p.z * s, axis.y + p.y, axis.z - p.x * s + p.z * c);
}

/** The eyes, as the cab is drawn. */
export const seatWorld = ({ axis, shown }: Crane, out: Vector3): Vector3 =>
  toWorld(axis, shown.theta, out.set(...EYE));

/** The mouse turns the head, the crane turns all of it. */
export function camera(C: Crane, eye: PerspectiveCamera, player: Player): void {
  const { theta } = C.shown;
  player.yaw += theta - (player._crTh ?? theta);
  player._crTh = theta;
  seatWorld(C, eye.position);
  eye.rotation.set(player.pitch, player.yaw, 0, 'YXZ');
}

const foot = new Vector3();

export function exitPose({ axis, now }: Crane): Point & { yaw: number } {
  const { x, y, z } = toWorld(axis, now.theta, new Vector3(...EXIT));
  toWorld(axis, now.theta, foot.set(...LADDER));
  return { x, y, z, yaw: Math.atan2(x - foot.x, z - foot.z) };
}
