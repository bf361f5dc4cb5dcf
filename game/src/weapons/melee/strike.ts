// strike.ts: the moment in which a fist, a foot or a club lands: on the nearest body, else on whatever stands there.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { nearestBody } from '../../body/creature/picking';
import type { Particle } from '../../body/shape/body-def';
import { smoothstep } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import { reachAlong } from './bending';
import type { HitSound } from './knife';
import type { MeleeMove } from './melee';
import { strikeThings } from './other-targets';
import { pieceOf, pushPart } from './push';

export interface Blow {
  move: MeleeMove;
  bat: boolean; // a club of any kind
  side: number; // 1 or -1
  hitSnd: HitSound | null;
  charge: number; // 0..1, of a fist or a foot
  kick: boolean;
}

const RAYS = 5;
const LAUNCHES = 0.15; // charge

const forward = new Vector3();
const right = new Vector3();
const up = new Vector3();
const d = new Vector3();
const dir = new Vector3();
const at = new Vector3();

/** True when it has struck somebody. */
export function strike(game: Game, camera: PerspectiveCamera, blow: Blow): boolean {
  const eye = camera.position;
  const { arc } = blow.move;
  camera.updateMatrixWorld();
  camera.getWorldDirection(forward);
  right.setFromMatrixColumn(camera.matrixWorld, 0);
  up.setFromMatrixColumn(camera.matrixWorld, 1);
  let c: Creature | null = null;
  let part = 0;
  let least = Number.POSITIVE_INFINITY;
  const low = (blow.move.low ?? 0) * (1 - smoothstep(0.15, 0.5, -forward.y)); // a foot comes down where one looks
  for (let k = 0; k < RAYS; k++) {
    const a = (k / (RAYS - 1) - 0.5) * arc * blow.side;
    d.copy(forward)
      .multiplyScalar(Math.cos(a))
      .addScaledVector(right, Math.sin(a))
      .addScaledVector(up, -0.3 * Math.sin(a) - low)
      .normalize();
    const reach = reachAlong(game, d, blow.move.reach);
    const { t } = firstHit(game, eye, d, reach, false, game.player.vehicle ?? null);
    const met = nearestBody(game.creatures, eye, d, Math.min(least, reach, t));
    if (!met) continue;
    c = met.c;
    part = met.particle;
    least = met.t;
    dir.copy(d);
  }
  if (c) strikeBody(game, eye, blow, c, part, dir.clone());
  else strikeThings(game, eye, forward, blow, reachForThings(game, blow));
  return c !== null;
}

/** m ahead. Things stand as high as the fists of most people: only a giant bends down to them. */
const reachForThings = (game: Game, { move: { reach } }: Blow): number =>
  game.player.taller > 0 ? reachAlong(game, forward, reach) : reach;

function strikeBody(
  game: Game,
  eye: Vector3,
  { move, bat, hitSnd, charge, kick }: Blow,
  c: Creature,
  part: Particle,
  way: Vector3,
): void {
  const v = move.v * uniform(0.8, 1.15);
  pushPart(c, part, way, move.push);
  c.playerHitT = c.time;
  if (!bat && charge > LAUNCHES) {
    launch(c, part, way, charge, kick);
    game.melee.hitStop = 0.04 + 0.08 * charge;
    game.player.addShake(0.25 * charge * (kick ? 1.6 : 1));
  }
  const onBody = c.rag.detached[part] === 0;
  if (onBody) {
    c._applyImpact(v, part);
    c.brain?.onHit(eye, false);
  }
  game.lastTouched = c;
  game.onHumanHit(c);
  at.fromArray(c.rag.x, 3 * part);
  const crack = v > 12 && chance(0.5);
  if (!hitSnd?.(game, at, false, crack)) {
    if (bat) game.audio.bat(at, true, crack);
    else game.audio.punch(at, Math.min(1, v / 10));
  }
  game.player.addShake(bat ? 0.25 : 0.1);
}

/** The whole body flies: a push on one joint is mostly taken up by the others. */
function launch({ rag, def }: Creature, part: Particle, way: Vector3, c: number, kick: boolean): void {
  const flat = Math.hypot(way.x, way.z) || 1;
  const along = ((kick ? 7.5 : 3) * c * c) / flat;
  const rise = rag.detached[part] === 0 ? (kick ? 3 : 0.8) * c * c : 0; // a severed piece skids: `pushPart` lifts it enough
  for (const i of pieceOf(rag, part)) {
    const m = def.MASS[i];
    rag.impulse(i, m * along * way.x, m * rise, m * along * way.z, 1 / S.sim.physicsHz);
  }
}
