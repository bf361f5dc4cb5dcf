// other-targets.ts: a blow that finds nobody: things of the map, a car's screen, doors, walls.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import type { Blow } from './strike';

/**
 * Scratch for all functions here, overwritten by each next use. As `normal` it only gives the
 * raycast somewhere to write; nobody reads it.
 */
const at = new Vector3();

/** Along the crosshair, up to `reach` m. The first that answers takes it. */
export function strikeThings(game: Game, eye: Vector3, f: Vector3, blow: Blow, reach: number): void {
  const normal = at;
  // Capped, so that no later test looks past the wall or the reach.
  const tWorld = Math.min(reach, game.world.raycast(eye.x, eye.y, eye.z, f.x, f.y, f.z, reach, normal));
  // Things of the map may lie 5 cm behind the surface that the ray meets, but never beyond the
  // reach: a wall at 0.83 m and a reach of 0.85 m give 0.85, not 0.88.
  if (mapTarget(game, eye, f, blow.bat, Math.min(reach, tWorld + 0.05)) || screen(game, eye, f, blow, tWorld))
    return;
  if (door(game, eye, f, blow, tWorld)) return;
  const { t } = firstHit(game, eye, f, reach, false, game.player.vehicle ?? null);
  // Nothing within reach: the blow makes no sound and shakes nothing.
  if (t > reach) return;
  sound(game, at.copy(eye).addScaledVector(f, t), blow.bat, 0.4);
  game.player.addShake(0.12);
}

function sound({ audio }: Game, p: Vector3, bat: boolean, strength: number): void {
  if (bat) audio.bat(p, false);
  else audio.punch(p, strength);
}

function felt(game: Game, eye: Vector3, f: Vector3, bat: boolean): void {
  // Half a metre before the eye stands in for the point of contact, as `punch` is only asked
  // whether it was hit.
  sound(game, at.copy(eye).addScaledVector(f, 0.5), bat, 0.3);
  game.player.addShake(bat ? 0.15 : 0.08);
}

function mapTarget(game: Game, eye: Vector3, f: Vector3, bat: boolean, reach: number): boolean {
  const place = game.plane ?? game.backrooms;
  if (!place?.punch?.(eye, f, reach, bat)) return false;
  felt(game, eye, f, bat);
  return true;
}

function screen(game: Game, eye: Vector3, f: Vector3, { bat }: Blow, tWorld: number): boolean {
  for (const car of game.cars) {
    const { tech } = car;
    const t = car.screenRay(eye, f, tWorld);
    // A door nearer than the screen shields it.
    if (!tech || t < 0 || game.doors?.raycast(eye, f, t)) continue;
    // Cars in the way shield it too, except for the player's own, as he strikes from inside it.
    if (car !== game.player.vehicle && game.rayVehicles?.(game.cars, eye, f, t)) continue;
    tech.hit(tech._hu, tech._hv, 'blunt', bat ? uniform(0.8, 1.2) : uniform(0.25, 0.45));
    felt(game, eye, f, bat);
    return true;
  }
  return false;
}

function door({ doors, audio, player }: Game, eye: Vector3, f: Vector3, blow: Blow, tWorld: number): boolean {
  const hit = doors?.raycast(eye, f, tWorld);
  if (!doors || !hit) return false;
  const { bat, move } = blow;
  const { door: piece, mat } = hit;
  const zone = doors._zone(piece, hit.lp);
  const { x, y, z } = at.copy(eye).addScaledVector(f, hit.t);
  // A plain punch gives 26 * 0.06 = 1.56 N s, a full swing of the bat 120 * 0.12 = 14.4.
  const J = move.push * (bat ? 0.12 : 0.06);
  doors.impulse(piece, x, y, z, J * f.x, J * f.y, J * f.z);
  doors.bash(hit, at, f, bat ? uniform(900, 1200) : 60); // before the harm, which may take the piece apart
  if (zone >= 0) doors.damage(piece, zone, bat ? uniform(18, 26) : 1.5);
  if (mat !== doors.GLASS_MAT) {
    if (bat) audio.bat(at, false);
    else audio.door(piece.kind === 'steel' ? 'rattle' : 'hitWood', at, piece.kind, 0.3);
  }
  player.addShake(bat ? 0.15 : 0.08);
  return true;
}
