// laser-zero.ts: a laser sight is adjusted once, as on a real gun: while the player aims and holds still, its beam is set
// to cross the line of sight at 15 m. From then on it is rigid with the gun.

import { type Object3D, Quaternion, Vector3 } from 'three';
import type { Game } from '../../game';

/** One gun's adjustment. */
export interface Zero {
  housing: Object3D; // another one has to be adjusted anew
  readonly v: Vector3; // the beam, in the housing's frame
  ok: boolean;
  ads: boolean; // adjusted while aiming: done for good
  t: number; // s of holding still
}

const FAR = 15; // m
/** Where it then points, seen from the eye: no laser is adjusted without an error. */
const POINT = new Vector3(0.0022 * FAR, -0.0016 * FAR, -FAR);
const STILL = 0.25; // s

const aim = new Quaternion();
const q = new Quaternion();
const p = new Vector3();

export const newZero = (housing: Object3D): Zero => ({
  housing,
  v: new Vector3(0, 0, -1),
  ok: false,
  ads: false,
  t: 0,
});

/** `at`: the housing's window in the world, `turn`: the housing's. */
export function adjust(game: Game, zero: Zero, dt: number, at: Vector3, turn: Quaternion): void {
  if (zero.ads) return;
  const held = isHeld(game);
  zero.t = held && isStill(game) ? zero.t + dt : 0;
  const done = zero.t > STILL;
  if (!done && (zero.ok || !held)) return; // a gun that is turned aside would be adjusted askew
  game.player.aimQuat(aim);
  p.copy(POINT).applyQuaternion(aim).add(game.camera.position).sub(at).normalize();
  zero.v.copy(p).applyQuaternion(q.copy(turn).invert());
  zero.ok = true;
  zero.ads = done;
}

/** Neither at a run nor shown around, put away, reloaded or used as a launcher. */
function isHeld({ player, tool, vm, longGuns, ugl }: Game): boolean {
  if (player.sprintK > 0.04 || ugl.mode || ugl.busy) return false;
  const view = tool === 'pistol' ? vm : longGuns;
  if (view.inspect || view.insp > 0.02 || (view.look?.w ?? 0) > 0.02 || view.reloadT >= 0) return false;
  return tool !== 'pistol' || vm.lowerBlend <= 0.02;
}

const QUIET = 0.001; // m, rad

function isStill({ player, tool, vm, longGuns }: Game): boolean {
  const { adsBlend, velocity, peekK } = player;
  if (adsBlend < 0.985 || Math.abs(peekK) > 0.01 || Math.hypot(velocity.x, velocity.z) > 0.2) return false;
  if (tool === 'pistol') return Math.abs(vm.kickRot.off) < QUIET && vm.swayPos.length() < QUIET;
  const { kick, rot, swX, swY } = longGuns;
  return Math.abs(kick.off) < QUIET && Math.abs(rot.off) < QUIET && Math.abs(swX) + Math.abs(swY) < QUIET;
}
