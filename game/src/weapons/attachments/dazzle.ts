// dazzle.ts: whom the player's light shines at: people shield their eyes, and calm animals look up.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf, rootOf } from '../../body/creature/points';
import { Human } from '../../body/human/human';
import { chance, either, uniform } from '../../core/random';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import { LIGHT_ANGLE } from './beam';

const NEAREST = 0.05; // m
const FARTHEST = 1.25;
const IN_EYES = Math.cos(0.3); // from the beam's axis
const FACES = 0.25; // cosine between the face and the way to the light
const GLARE = 0.45; // s after the last look into it
const HEAD = 0.15; // m: what a ray meets so near to the head is the head's own place

const ANIMAL = { nearest: 3, farthest: 16, cone: Math.cos(0.75 * LIGHT_ANGLE), chance: 0.06, rest: 6 };

const toHead = new Vector3();

/** The light stands at o and shines along the unit vector d. */
export function dazzle(game: Game, o: Vector3, d: Vector3): void {
  for (const c of game.creatures) {
    if (c.phys.dead || c.zombie) continue;
    if (c instanceof Human) dazzlePerson(game, c, o, d);
    else startle(game, c, o, d);
  }
}

function dazzlePerson(game: Game, h: Human, o: Vector3, d: Vector3): void {
  const { rag, def } = h;
  const far = headOf(h, toHead).sub(o).length();
  if (far < NEAREST || far > FARTHEST) return;
  toHead.divideScalar(far);
  if (toHead.dot(d) < IN_EYES) return;
  const ahead = 16 * def.HEAD_BONE + 8;
  const { frames } = rag;
  const facing = frames[ahead] * toHead.x + frames[ahead + 1] * toHead.y + frames[ahead + 2] * toHead.z;
  if (-facing < FACES || !reaches(game, o, far - HEAD)) return;
  if (h.glareT <= 0) {
    h.glareHand = either(0, 1);
    h.glareSide = either(-1, 1);
  }
  h.glareFrom.copy(o);
  h.glareT = GLARE;
}

function startle(game: Game, c: Creature, o: Vector3, d: Vector3): void {
  const { brain } = c;
  if (brain?.lightT === undefined || c.state !== 'calm') return;
  if (brain.lightT > 0 || (brain._lightCD ?? 0) > game.simTime) return;
  rootOf(c, toHead).y += 0.2;
  const far = toHead.sub(o).length();
  if (far < ANIMAL.nearest || far > ANIMAL.farthest) return;
  toHead.divideScalar(far);
  if (toHead.dot(d) < ANIMAL.cone || !chance(ANIMAL.chance) || !reaches(game, o, far - 0.4)) return;
  brain.lightT = uniform(1.5, 3.5);
  brain._lightCD = game.simTime + brain.lightT + ANIMAL.rest;
}

/** Along `toHead`. */
function reaches(game: Game, o: Vector3, far: number): boolean {
  return far <= 0 || firstHit(game, o, toHead, far).t >= far;
}
