// thrown.ts: a hard crash throws people forward in their seats.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Car } from '../car';

const HARD = 9; // m/s
const GOES_ON = 0.8; // of the speed that the car has lost
const MOST = 30; // m/s

const dv = new Vector3();

/** A landing is four crashes in one substep: they throw once. */
export function ejectRiders(car: Car, impact: number): void {
  const { riders, game, _vPre } = car;
  if (impact < HARD || riders.length === 0 || car._thrownT === game.simTime) return;
  car._thrownT = game.simTime;
  car.vel(dv).sub(_vPre).multiplyScalar(-GOES_ON);
  const lands = impact === -_vPre.y; // of that speed the springs have not taken much yet
  const v = Math.max(lands ? impact : 0, dv.length() / GOES_ON);
  const h = 1 / S.sim.physicsHz;
  for (const { c, sl } of riders) {
    const { rag, def } = c;
    const held = car._bagK(sl);
    const { px } = rag;
    for (let o = 0; o < px.length; o += 3) {
      px[o] -= held * dv.x * h;
      px[o + 1] -= held * dv.y * h;
      px[o + 2] -= held * dv.z * h;
    }
    const blow = Math.min(MOST, v * uniform(0.55, 0.9)) * held;
    if (blow > rag.hitImpact) {
      rag.hitImpact = blow;
      rag.hitPart = chance(0.5) && def.HEAD >= 0 ? def.HEAD : def.CHEST >= 0 ? def.CHEST : def.ROOT;
    }
    rag.wake();
    c.getupWait = uniform(1.5, 7.5);
    c.setState('fallen');
  }
}
