// damage.ts: what bullets, blasts and what it swallows do to an engine.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import type { Airbus } from '../airliner';
import type { Engine } from '../records';
import { explodes } from './trail';

const DROOP = 0.08; // rad, of what is left of it
const ASKEW = 0.025;

const at = new Vector3();

export function engHit(a: Airbus, i: number, dmg: number, kind: 'bullet' | 'blast' | 'ingest'): void {
  const e = a.eng[i];
  if (e.state === 'destroyed') return;
  e.hp -= dmg;
  if (kind === 'ingest') choke(a, e);
  else pierce(a, e, dmg, kind === 'bullet' ? 1 : 1.5);
  if (e.hp <= 0) a._engDestroy(e);
}

/** Something went through the fan. */
function choke(a: Airbus, e: Engine): void {
  e.surge = 1;
  a.turb.burst = Math.max(a.turb.burst, 0.12);
  if (e.hp < 60 || chance(0.45)) e.fire = Math.max(e.fire, 0.3);
  if (e.hp < 40 || chance(0.35)) a._engFail(e);
}

/** A line of fuel or oil may be hit, and the fan. `k`: a blast opens more lines. */
function pierce(a: Airbus, e: Engine, dmg: number, k: number): void {
  if (chance(Math.min(0.6, 0.06 + dmg / 40) * k)) e.fire = Math.max(e.fire, uniform(0.2, 0.4));
  if (chance(Math.min(0.6, 0.1 + dmg / 30))) e.surge = Math.max(e.surge, 0.5);
  if (e.hp < 55 && chance(0.3)) a._engFail(e);
}

/** It comes apart. */
export function engDestroy(a: Airbus, e: Engine): void {
  const { audio, camera, player } = a.game;
  e.state = 'destroyed';
  e.hp = 0;
  e.fire = Math.max(e.fire, 0.8);
  a.apOff();
  audio.boom(a._engPos(e.i, at).distanceTo(camera.position), at, { size: 1.4 });
  player.addShake(0.6);
  a.turb.burst = Math.max(a.turb.burst, 0.4);
  explodes(a, e.i);
  a.spec.ext.nacelles[e.i]?.group.rotation.set(uniform(-ASKEW, ASKEW), 0, DROOP);
}
