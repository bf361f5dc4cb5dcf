// throwing.ts: what leaves the player's hand, from where, how fast and how it turns.

import { type PerspectiveCamera, Vector3 } from 'three';
import { nearestBody } from '../../body/creature/picking';
import { grenadeStats } from '../../core/custom-stats';
import { G } from '../../core/gravity';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import { dryness } from '../melee/blade-look';
import { ownVelocity } from '../own-velocity';
import type { GrenadeTool } from './grenade-tool';
import { KINDS, type LiveThrowable, type ThrownKind } from './kinds';

const REST = 0.7; // s between two throws
const OVER = { speed: 14, up: 2.2, low: 0.05 }; // m/s, m/s, m below the eye
const UNDER = { speed: 5, up: 1, low: 0.6 };
const SLOWER: Partial<Record<ThrownKind, number>> = { molotov: 0.85, axe: 0.9 };
const AHEAD = 0.35; // m
const ASIDE = 0.2; // m to the right

const AIMED = 25; // m
const NEAREST = 1; // m

const forward = new Vector3();
const way = new Vector3(); // of the throw: from the hand to what the crosshair covers
const right = new Vector3();
const from = new Vector3();
const velocity = new Vector3();
const carried = new Vector3();

export function throwHeld(tool: GrenadeTool, camera: PerspectiveCamera, under: boolean): void {
  const { game, kind } = tool;
  const { speed, up, low } = under ? UNDER : OVER;
  tool.cooldown = REST;
  camera.updateMatrixWorld();
  camera.getWorldDirection(forward);
  right.setFromMatrixColumn(camera.matrixWorld, 0);
  from.copy(camera.position).addScaledVector(right, ASIDE).addScaledVector(forward, AHEAD).y -= low;
  keepInReach(game, camera.position, from, KINDS[kind].r);

  const aim = aimedAt(game, camera.position);
  const far = Math.max(NEAREST, aim - AHEAD);
  way.copy(forward).multiplyScalar(far).addScaledVector(right, -ASIDE).normalize();
  const fast = speed * (SLOWER[kind] ?? 1);
  ownVelocity(game, carried);
  velocity.copy(way).multiplyScalar(fast).add(carried).y += up;
  if (kind === 'c4') game.audio.click(0.3);
  if (kind === 'chip') game.audio.click(0.2);
  const custom = kind === 'frag' && game.mods?.gren === 'custom' ? grenadeStats() : null;
  const g = tool.spawn(from, velocity, fuseOf(kind), kind, { custom });
  if (kind === 'axe') aimAxe(game, g, camera, aim, fast);
  if (tool.hasPin) game.audio.lever();
  game.viewTool?.throwAnim(under, g.mesh);
}

function fuseOf(kind: ThrownKind): number {
  if (kind === 'frag') return uniform(3.9, 4.5);
  if (kind === 'flash') return uniform(1.4, 1.6);
  return Number.POSITIVE_INFINITY;
}

const stretch = new Vector3();

/** Beside a closed door, or with somebody close, the hand doesn't reach so far. */
function keepInReach(game: Game, eye: Vector3, p: Vector3, r: number): void {
  const far = stretch.subVectors(p, eye).length();
  stretch.divideScalar(far);
  const { t } = firstHit(game, eye, stretch, far + r, true, game.player.vehicle ?? null);
  if (t < far + r) p.copy(eye).addScaledVector(stretch, Math.max(0, t - r - 0.01));
}

/** Metres to what the crosshair covers. */
function aimedAt({ world, creatures }: Game, eye: Vector3): number {
  const { x, y, z } = forward;
  const reach = Math.min(AIMED, world.rayInFlight(eye.x, eye.y, eye.z, x, y, z, AIMED, stretch));
  return nearestBody(creatures, eye, forward, reach)?.t ?? reach;
}

const TURN_EVERY = 4; // m

/** It flies flat at the crosshair, and turns a whole number of times on its way, so that its edge arrives first. */
function aimAxe(game: Game, g: LiveThrowable, camera: PerspectiveCamera, aim: number, speed: number): void {
  const time = Math.max(0.12, (aim - AHEAD) / speed);
  const turns = Math.max(1, Math.round(aim / TURN_EVERY));
  g.mesh.quaternion.copy(camera.quaternion);
  g.w.copy(right).multiplyScalar((-2 * Math.PI * turns) / time);
  g.v.copy(way).multiplyScalar(speed).add(carried).y += 0.5 * G * time;
  game.audio.swing('heavy');
  const { axeMelee } = game;
  if (!g.mesh.blood) return;
  g.mesh.blood.uBlood.value = axeMelee.blood;
  g.mesh.blood.uDry.value = dryness(axeMelee.bloodAge);
  axeMelee.blood = axeMelee.bloodAge = 0;
}
