// explosion.ts: the one explosion of the game. Whatever bursts calls it: grenades, rockets, vests, tanks, drones.

import { Vector3 } from 'three';
import type { ExplodeOpts, Game } from '../../game';
import { shakeBodies } from './bodies';
import { burstFragments } from './fragments';
import { type Overpressure, overpressure, W_TNT } from './overpressure';
import { hurtPlayer } from './player-hurt';
import { putOff } from './put-off';
import { markSurfaces, showBlast, strikeCars, strikeDoors, strikeObjects } from './scenery';

/** One explosion while it is worked through. Another may go off in the middle of it, with a record of its own. */
export interface Blast {
  readonly centre: Vector3;
  readonly wet: boolean; // under water
  readonly tnt: number; // kg
  readonly big: number; // x the size of a hand grenade's
  readonly felt: number; // x the push of its air far away
  readonly OP: Overpressure;
  readonly opts: Readonly<ExplodeOpts>;
}

const ALARM = 4; // x as loud as a pistol: a hand grenade

export function explode(game: Game, pos: Readonly<Vector3>, opts: Readonly<ExplodeOpts> = {}): void {
  const tnt = opts.tnt ?? W_TNT;
  const wr = Math.cbrt(tnt);
  const big = Math.cbrt(tnt / W_TNT);
  const wet = isUnderWater(game, pos);
  const blast: Blast = {
    centre: liftOffGround(game, pos, wet),
    wet,
    tnt,
    big,
    felt: big ** 2,
    OP: (r) => overpressure(r, wr),
    opts,
  };
  showBlast(game, blast);
  hurtPlayer(game, blast);
  shakeBodies(game, blast);
  strikeObjects(game, blast);
  const towardsPeople = burstFragments(game, blast);
  if (!wet) {
    // From under water it reaches neither cars nor doors
    strikeCars(game, blast);
    putOff(game, [() => markSurfaces(game, blast)]); // behind the fireball
  }
  putOff(game, towardsPeople); // what is put off last comes first
  if (!wet) strikeDoors(game, blast);
  game.onGunshot(blast.centre, ALARM * blast.felt);
}

const isUnderWater = ({ water, world }: Game, { x, y, z }: Readonly<Vector3>): boolean =>
  Boolean(water) && y < world.openWater(x, z);

const CLEAR = 0.04; // m
const CLEAR_OF_BED = 0.05;
const STEP = 0.1; // m above the centre from which the ground is looked for

/** A charge that lies half in the ground would throw its fragments into it. */
function liftOffGround({ world }: Game, pos: Readonly<Vector3>, wet: boolean): Vector3 {
  const { x, y, z } = pos;
  const ground = world.inHole(x, z) ? world.nearestPool(x, z).floor : 0;
  const under = Math.max(ground, world.groundAt(x, z, y + STEP));
  return new Vector3(x, Math.max(y, under + (wet ? CLEAR_OF_BED : CLEAR)), z);
}
