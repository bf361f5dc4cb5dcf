// cuts.ts: glass that is left in a window's frame cuts who climbs through.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import { traceSkin } from '../../body/health/skin-crossings';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { uniform } from '../../core/random';
import type { Car } from '../car';
import { outwards } from './openings';

const TOUCHES = [P.FA_L, P.FA_R, P.ELB_L, P.ELB_R, P.CHEST, P.PELVIS, P.HAND_L, P.HAND_R];
const OUTSIDE = 0.3; // m from a particle, where no skin of its part is

const way = new Vector3();
const side = new Vector3();
const at = new Vector3();
const axis = new Vector3();

export function glassCuts(car: Car, c: Human, window: number, count: number): void {
  way.copy(outwards(car, window));
  for (let n = 0; n < count; n++) cut(c, TOUCHES[Math.floor(Math.random() * TOUCHES.length)]);
  rootOf(c, at);
  car.game.audio.glassCrack(at, 0.3);
}

/** The edge lies beside the body, along its way. */
function cut(c: Human, i: number): void {
  const { rag, phys } = c;
  side.set(uniform(-1, 1), uniform(-1, 1), uniform(-1, 1));
  side.addScaledVector(way, -side.dot(way)).normalize();
  at.fromArray(rag.x, 3 * i).addScaledVector(side, OUTSIDE);
  const [skin] = traceSkin(c, at.x, at.y, at.z, -side.x, -side.y, -side.z, OUTSIDE);
  if (!skin) return;
  at.addScaledVector(side, -skin.t);
  axis.set(uniform(-0.2, 0.2), uniform(-0.2, 0.2), uniform(-0.2, 0.2)).add(way).normalize();
  const { nx, ny, nz, bone } = skin;
  const w = c.gash(bone, at.x, at.y, at.z, nx, ny, nz, axis, uniform(0.012, 0.037), uniform(0.002, 0.005));
  phys.addBleed('tissue', 'a.laceration', uniform(0.5, 1.2), false, w, 0.35);
  c.structVer++;
}
