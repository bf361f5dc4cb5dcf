// flashbang.ts: a flash and a bang that dazzle and stun, and do no other harm.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf } from '../../body/creature/points';
import { chance } from '../../core/random';
import type { Game } from '../../game';
import { wallBefore } from '../../world/sight';

/**
 * Sets off one burst at p: light, sound and noise first, then the player, then the creatures whose
 * heads are within REACH. Sight picks the outcome: a clear line to the head dazzles, a wall
 * between leaves only the weaker stun. The vectors below are scratch shared by these steps, so
 * `from` must hold the burst and `to` the current head or camera before isSeen or facing runs.
 */
const LOUD = 2.5; // x a pistol
const PLAYER_REACH = 22; // m
const REACH = 14; // m
const LONGEST = 5; // s of white

const from = new Vector3();
const to = new Vector3();
const ahead = new Vector3();
const bang = new Vector3();
const way = new Vector3();

export function flashbang(game: Game, p: Readonly<Vector3>): void {
  from.copy(p);
  game.effects.flash(from, 3);
  game.audio.boom(game.camera.position.distanceTo(p), from, { size: 0.7 });
  // A clone goes out, because `from` is scratch and is moved on the next line.
  game.onGunshot(from.clone(), LOUD);
  from.copy(p).y += 0.05;
  dazzlePlayer(game, p);
  for (const c of game.creatures) {
    if (c.invuln) continue;
    headOf(c, to);
    const d = to.distanceTo(p);
    if (d > REACH) continue;
    if (isSeen(game)) dazzle(c, p, d);
    else stun(c, p, d);
  }
}

/** Between `from` and `to`. Doors, cars and bodies don't hide a light so bright. */
function isSeen({ world }: Game): boolean {
  const d = way.subVectors(to, from).length();
  way.divideScalar(d || 1);
  return !wallBefore(world, from, way, d);
}

function dazzlePlayer(game: Game, p: Readonly<Vector3>): void {
  const { camera, player } = game;
  to.copy(camera.position);
  const d = to.distanceTo(p);
  if (d > PLAYER_REACH || !isSeen(game)) return;
  camera.getWorldDirection(ahead);
  const face = d > 0 ? ahead.dot(bang.copy(p).sub(to)) / d : 1;
  // Full within 4 m (12 / 16 + 0.25 = 1); at 10 m it is 0.37, so 1.85 s of white, or 0.83 s with
  // the face turned away.
  const k = Math.min(1, 12 / Math.max(1, d * d) + 0.25) * (face > 0.2 ? 1 : 0.45); // walls throw it back
  player.addShake(0.8);
  game.blind = Math.max(game.blind, LONGEST * k);
}

function stun({ brain }: Creature, p: Readonly<Vector3>, d: number): void {
  if (!brain) return;
  brain.onHeard(bang.copy(p), d, 2);
  if (d < 4) brain.blindT = Math.max(brain.blindT ?? 0, 1.6 - 0.3 * d);
}

/** `to` is the head. */
function dazzle(c: Creature, p: Readonly<Vector3>, d: number): void {
  c.phys.scare(1);
  if (c.brain) {
    c.brain.onHeard(bang.copy(p), d, 2);
    // 6.4 s up to 5 m, 4.1 s at 10 m.
    const strong = 1.8 + 4.6 * Math.min(1, 5 / Math.max(1, d));
    c.brain.blindT = Math.max(c.brain.blindT ?? 0, strong * (facing(c, p) > 0.2 ? 1 : 0.55));
  }
  if (d < 5 && c.alive && chance(0.75)) c.setState('fallen');
  if (d < 1) c.phys.addPlain('burn', 'a.burn', 0.3);
}

function facing(c: Creature, p: Readonly<Vector3>): number {
  const h = c.loco?.heading ?? 0;
  const [x, z] = [p.x - to.x, p.z - to.z];
  // Cosine between heading and burst, on the ground plane. The least divisor of 0.3 m prevents a
  // division by zero and makes a burst right overhead count as not faced.
  return (x * Math.sin(h) + z * Math.cos(h)) / Math.max(0.3, Math.hypot(x, z));
}
