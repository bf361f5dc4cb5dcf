// debug-aids.ts: what helps to try the game out: its figures, a fight at the crosshair, a shot at a chosen bone.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { inCar } from '../body/mind/obstacles';
import type { SkinBone } from '../body/shape/body-def';
import { uniform } from '../core/random';
import type { Game } from '../game';
import { groundUnder } from '../world/floor';
import type { FrameLoop } from './frame';
import { crossPoint } from './transitions';

export function addDebugAids(game: Game, loop: Pick<FrameLoop, 'fps' | 'frameMs'>): void {
  game.statsText = () => statsText(game, loop);
  game.debugShootBone = (c, bone, lx = 0, ly = 0, lz = 0) => shootBone(game, c, bone, lx, ly, lz);
}

// ---- figures

function statsText(game: Game, { fps, frameMs }: Pick<FrameLoop, 'fps' | 'frameMs'>): string {
  const { creatures, blood, renderer } = game;
  const { calls, triangles } = renderer.info.render;
  const ms = (name: string, value: number) => `${name} ${value.toFixed(2)} ms`;
  const awake = creatures.filter(({ rag }) => !rag.sleeping).length;
  return [
    [`FPS ${fps.toFixed(0)}`, ms('frame', frameMs), ms('logic', game.stepMs)],
    [ms('physics', game.physMs), ms('blood', game.bloodMs), `awake ${awake}/${creatures.length}`],
    [`draw ${calls}`, `tris ${triangles}`],
    [`blood ${blood.n}`, `surface tiles ${blood.surf.tilesText}`, `pools ${blood.pools.length}`],
  ]
    .map((line) => line.join('  '))
    .join('\n');
}

// ---- people

const ROWS_APART = 6; // m
const ELBOW_ROOM = 1.3; // m
const BODY = 0.4; // m, radius that must be free

/** Two rows of `n` people face each other across the line of sight, and fight. */
export function brawl(game: Game, n: number): void {
  const { world, player, factions } = game;
  const p = crossPoint(game);
  const sin = Math.sin(player.yaw);
  const cos = Math.cos(player.yaw);
  for (const [team, side] of [['red', -1] as const, ['blue', 1] as const]) {
    for (let i = 0; i < n; i++) {
      const along = (i - (n - 1) / 2) * ELBOW_ROOM;
      const x = p.x + (cos * side * ROWS_APART) / 2 + sin * along;
      const z = p.z - (sin * side * ROWS_APART) / 2 + cos * along;
      if (world.blocked(x, z, BODY) || inCar(game, x, z, BODY)) continue;
      const heading = Math.atan2(-cos * side, sin * side);
      factions.assign(game.spawn(x, z, heading, groundUnder(world, x, z)), team);
    }
  }
  factions.start();
}

/** An instant shot from the eye at a point in the frame of a bone. */
function shootBone(game: Game, c: Creature, bone: SkinBone, lx: number, ly: number, lz: number): void {
  const m = c.rag.frames.subarray(16 * bone, 16 * bone + 16);
  const target = new Vector3(
    m[0] * lx + m[4] * ly + m[8] * lz + m[12],
    m[1] * lx + m[5] * ly + m[9] * lz + m[13],
    m[2] * lx + m[6] * ly + m[10] * lz + m[14],
  );
  shootAt(game, target);
}

const DROPS = 45; // a second
const SPREAD = 0.03; // rad
const jet = new Vector3();

/** Burning fuel from the eye, as much as a flamethrower throws in dt s. */
export function sprayFire({ camera, fire }: Game, dt: number): void {
  const { x, y, z } = camera.position;
  for (let n = Math.floor(DROPS * dt + Math.random()); n > 0; n--) {
    camera.getWorldDirection(jet);
    jet.x += uniform(-SPREAD, SPREAD);
    jet.y += uniform(-SPREAD, SPREAD);
    jet.z += uniform(-SPREAD, SPREAD);
    jet.setLength(uniform(15, 18));
    fire.fuelDrop(x, y, z, jet.x, jet.y, jet.z, 0.35);
  }
}

export function shootAt({ camera, weapon, onGunshot }: Game, target: Vector3): void {
  const eye = camera.position.clone();
  weapon.trace(eye, target.clone().sub(eye).normalize());
  onGunshot(eye);
}
