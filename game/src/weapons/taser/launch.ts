// launch.ts: two probes leave the cartridge: one along the line of sight, the other eight degrees lower.

import { MathUtils, type PerspectiveCamera, Vector3 } from 'three';
import { uniform } from '../../core/random';
import { firstHit } from '../../world/first-hit';
import { NODES, type TaserShot } from './cartridge';
import type { Taser } from './taser';

const PROBE_V = 57; // m/s
export const SPREAD = MathUtils.degToRad(8);
export const LOUD = 0.65; // x a pistol
const SEEN = 30; // m that the lasers reach
const MEETS = 15; // m within which the upper probe meets what is aimed at

const f = new Vector3();
const right = new Vector3();
const up = new Vector3();
const way = new Vector3();

/** Where both probes start and go, and where their lasers fall. Shared: copy what you keep. */
export interface Aim {
  readonly starts: readonly [Vector3, Vector3];
  readonly dirs: readonly [Vector3, Vector3];
  readonly dots: readonly [Vector3, Vector3];
  readonly shown: [boolean, boolean]; // something is there within reach
}

const aimed: Aim = {
  starts: [new Vector3(), new Vector3()],
  dirs: [new Vector3(), new Vector3()],
  dots: [new Vector3(), new Vector3()],
  shown: [false, false],
};

function reach({ game }: Taser, o: Vector3, d: Vector3, most = SEEN): number {
  return firstHit(game, o, d, most, true, game.player.vehicle ?? null).t;
}

export function aimProbes(taser: Taser, camera: PerspectiveCamera): Readonly<Aim> {
  const { starts, dirs, dots, shown } = aimed;
  camera.updateMatrixWorld();
  camera.getWorldDirection(f);
  right.setFromMatrixColumn(camera.matrixWorld, 0);
  const t0 = reach(taser, camera.position, f);
  for (const i of [0, 1] as const) startBefore(taser, camera.position, t0, taser.anchor[i], starts[i]);
  shown[0] = t0 < SEEN;
  dots[0].copy(camera.position).addScaledVector(f, Math.min(t0, SEEN));
  if (t0 < MEETS) dirs[0].subVectors(dots[0], starts[0]).normalize();
  else dirs[0].copy(f);
  dirs[1].copy(dirs[0]).applyAxisAngle(right, -SPREAD);
  const t1 = reach(taser, starts[1], dirs[1]);
  shown[1] = t1 < SEEN;
  dots[1].copy(starts[1]).addScaledVector(dirs[1], Math.min(t1, SEEN));
  return aimed;
}

/**
 * The ports are seen 0.95 m ahead: beyond a closed door, or behind somebody close, at whom the probe would then fly back.
 * So it starts on the way there, before whatever stands in it and no farther than half-way to what is aimed at.
 */
function startBefore(taser: Taser, eye: Vector3, t0: number, port: Vector3, out: Vector3): void {
  const far = way.subVectors(port, eye).length();
  way.divideScalar(far);
  const ahead = way.dot(f);
  const half = ahead > 0 ? t0 / 2 / ahead : far;
  const clear = reach(taser, eye, way, far) - 0.02;
  out.copy(eye).addScaledVector(way, Math.max(0, Math.min(far, half, clear)));
}

export function fireProbes(taser: Taser, camera: PerspectiveCamera): void {
  const { game, anchor, view, debris } = taser;
  view.placePorts(anchor, camera); // last frame's lie behind a turning player
  game.audio.taserShot(anchor[0]);
  taser.cart = 'spent';
  view.kicked();
  game.player.addRecoil(0.35, 0, 0.02);
  const { starts, dirs } = aimProbes(taser, camera);
  up.setFromMatrixColumn(camera.matrixWorld, 1);
  const shot = taser.addShot();
  for (const i of [0, 1] as const) launch(shot, i, starts[i], dirs[i], right, up, 0.004);
  taser.live = shot;
  debris.burst(starts, f, right, up);
  game.onGunshot(camera.position, LOUD);
}

/** `off`: by how much it strays to each side, as a slope. */
export function launch(
  { probes, wires }: TaserShot,
  i: 0 | 1,
  at: Vector3,
  dir: Vector3,
  across: Vector3,
  above: Vector3,
  off: number,
): void {
  const probe = probes[i];
  probe.dir
    .copy(dir)
    .addScaledVector(across, uniform(-off, off))
    .addScaledVector(above, uniform(-off, off))
    .normalize();
  probe.pos.copy(at);
  probe.vel.copy(probe.dir).multiplyScalar(PROBE_V);
  const wire = wires[i];
  wire.len = 0.05;
  for (let n = 0; n < NODES; n++) at.toArray(wire.x, 3 * n);
  wire.px.set(wire.x);
}

/** Off the player's gun, still wired. */
export function dropCartridge({ anchor }: Taser, shot: TaserShot, camera: PerspectiveCamera): void {
  camera.getWorldDirection(f);
  right.setFromMatrixColumn(camera.matrixWorld, 0);
  const spin = () => uniform(-4, 4);
  shot.drop = {
    p: new Vector3().addVectors(anchor[0], anchor[1]).multiplyScalar(0.5),
    v: new Vector3(0, 0.6, 0).addScaledVector(f, 0.6).addScaledVector(right, 0.25),
    q: camera.quaternion.clone(),
    w: new Vector3(spin(), spin(), spin()),
    rest: false,
  };
}
