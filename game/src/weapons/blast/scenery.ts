// scenery.ts: what an explosion does to everything but bodies: fire, light and sound, soot and dust, and all things of
// the map that move or break.

import { Vector3 } from 'three';
import { DROP } from '../../body/health/fluids';
import { clamp } from '../../core/maths';
import type { Game } from '../../game';
import type { BlastTarget } from '../../ports';
import type { Blast } from './explosion';
import { putOff } from './put-off';

const point = new Vector3();
const normal = new Vector3();
const way = new Vector3();
const UP = new Vector3(0, 1, 0);

// ---- what is seen and heard

const SHAKE_AT_1M = 9; // of a hand grenade
const MOST_SHAKE = 3;
const A_SHOT = 0.02; // kg: less flashes like a muzzle

export function showBlast(game: Game, blast: Blast): void {
  const { centre, wet, tnt, big } = blast;
  if (wet) {
    game.water.blast(centre.x, centre.y, centre.z, tnt);
    game.effects.flash(centre, 0.35);
  } else burst(game, blast);
  const d = game.camera.position.distanceTo(centre);
  game.audio.boom(d, centre, { size: big ** 3, water: wet });
  game.player.addShake(Math.min(MOST_SHAKE, (SHAKE_AT_1M * blast.felt) / Math.max(1, d)));
  game.haze?.add(centre, 2.2 * big, 1, 1.6);
}

function burst(game: Game, { centre, big, tnt }: Blast): void {
  const { x, y, z } = centre;
  game.fire.fireball(centre, 0.9 * big);
  const pool = game.world.nearestPool(x, z);
  if (y - pool.water < 2.5) game.oil.ignite(x, z, 1.6 * big);
  game.fuel?.ignite(x, z, 1.4 * big);
  game.effects.flash(centre, tnt < A_SHOT ? 0 : 1);

  const wx = clamp(x, pool.x0 + 0.05, pool.x1 - 0.05);
  const wz = clamp(z, pool.z0 + 0.05, pool.z1 - 0.05);
  const s = Math.hypot(wx - x, wz - z);
  if (s < 1.2 * big) game.water.blast(wx, y + 0.7 * s, wz, tnt);
}

// ---- soot and dust

const WALL_RAYS = 8;
const WALL_REACH = 1.6; // m
const DUST = 60; // grains

export function markSurfaces({ world, blood }: Game, { centre, big }: Blast): void {
  const { x, y, z } = centre;
  const ground = world.groundAt(x, z, y + 0.1);
  const inAir = y - ground;
  const reach = 1.1 * big;
  if (inAir < reach) {
    const k = 1 - Math.max(0, inAir - 0.15) / reach;
    blood.scorch(point.set(x, ground + 0.002, z), UP, 0.55 * big * (0.4 + 0.6 * k));
  }
  for (let k = 0; k < WALL_RAYS; k++) {
    const a = (k * 2 * Math.PI) / WALL_RAYS;
    way.set(Math.cos(a), 0.15, Math.sin(a)).normalize();
    const t = world.rayInFlight(x, y + 0.2, z, way.x, way.y, way.z, WALL_REACH, normal);
    if (t > WALL_REACH) continue;
    point.set(x, y + 0.2, z).addScaledVector(way, t);
    blood.scorch(point, normal, 0.45 * (1 - t / 2), world.machine);
  }
  if (inAir < 1.5 * reach) blood.spray(centre, UP, DUST, 1.5, 9, 1.2, 0.006, 0.02, 0, DROP.DUST);
}

// ---- things of the map

/** In this order. */
export function strikeObjects(game: Game, { centre, OP }: Blast): void {
  game.grenades.blast(centre, OP);
  game.armsBlast?.(game, centre, OP);
  const things: (Partial<BlastTarget> | null | undefined)[] = [
    game.containers,
    game.crane,
    game.cooler,
    game.plane,
    game.backrooms,
  ];
  for (const thing of things) thing?.blast?.(centre, OP);
}

/** In the next frames, one by one. */
export function strikeDoors(game: Game, { centre, OP }: Blast): void {
  if (game.doors) putOff(game, game.doors.blastInTurns(centre, OP));
}

/** In the next frames, the nearest first: a car park would stop the game. */
export function strikeCars(game: Game, { centre, OP, opts }: Blast): void {
  const { cars } = game;
  const struck = cars.filter((car) => car !== opts.noCar);
  struck.sort((a, b) => a.pos.distanceToSquared(centre) - b.pos.distanceToSquared(centre));
  const jobs = struck.flatMap((car) => {
    const beside = centre.clone().sub(car.pos); // and it stays there if the car drives on
    return [
      () => {
        if (cars.includes(car)) car.blast(beside.add(car.pos), OP); // a wreck may leave the list
      },
      () => car.deform?.settle(), // or all of them would do so in one frame
    ];
  });
  putOff(game, jobs);
}
