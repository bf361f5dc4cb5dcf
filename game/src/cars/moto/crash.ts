// crash.ts: a motorbike that runs into something falls over and throws its riders.

import { Vector3 } from 'three';
import { chance, either, uniform } from '../../core/random';
import { vehCrash } from '../fire/vehicle';
import { breakLight } from '../shell/broken-lamps';
import type { Moto } from './moto';
import { thrownRec } from './thrown';

const FALLS = 4; // m/s
const HEARD = 2;

/** At a point of the bike's frame, at `impact` m/s. It has no panels that dent. */
export function crash(m: Moto, lx: number, ly: number, lz: number, depth: number, impact: number): void {
  vehCrash(m, lx, ly, lz, depth, impact);
  if (impact > FALLS) m._crashDown(impact);
  else if (impact > HEARD) m.game.audio.thud(1.5 * impact, undefined, m.pos);
}

/** Onto `side`: 1 its left; to where it leans when nothing is said. */
export function crashDown(m: Moto, impact: number, side: 1 | -1 | null): void {
  if (m.down) return;
  const { audio } = m.game;
  m.down = true;
  m.downSide = side ?? (m.roll === 0 ? either(1, -1) : m.roll > 0 ? 1 : -1);
  m.spinV += uniform(-0.5, 0.5) * Math.min(4, 0.3 * impact);
  throwRiders(m, impact);
  if (impact < 3.5 || !audio.crash(0.7 * impact, m.pos)) {
    audio.thud(Math.min(20, 1.5 * impact), undefined, m.pos);
  }
  audio.clank(Math.min(1, impact / 12), m.pos);
  if (impact > 6) breakLight(m, chance(0.5) ? 0 : 1);
  m._shed((impact - 5) / 18);
}

const from = new Vector3(); // m/s, before the crash
const v = new Vector3();

function throwRiders(m: Moto, impact: number): void {
  const { riders, heading, driver } = m;
  from.copy(m._vPre);
  for (let k = riders.length - 1; k >= 0; k--) {
    const { c } = riders[k];
    const aside = uniform(-1, 1);
    v.copy(from).multiplyScalar(0.9);
    v.x += aside * Math.cos(heading);
    v.y += 1.2 + Math.min(4, 0.12 * impact);
    v.z -= aside * Math.sin(heading);
    m._dropRider(k, v);
    c.setState('fallen');
    c.rag.wake();
    m.thrown.push(thrownRec(m, c, v.length()));
  }
  if (driver) throwPlayer(m, impact);
}

const AHEAD = 0.9; // m
const ABOVE = 0.75;
const LOOKS_BACK = 0.45; // s

/** A camera that flies over the handlebar, and then looks round for the bike. */
function throwPlayer({ game, pos, heading }: Moto, impact: number): void {
  const { player, world } = game;
  game.exitCar();
  const x = pos.x + AHEAD * Math.sin(heading);
  const z = pos.z + AHEAD * Math.cos(heading);
  const free = !world.blocked(x, z, 0.35);
  player.placeAt({ x: free ? x : pos.x, y: pos.y + ABOVE, z: free ? z : pos.z });
  player.velocity.set(0.85 * from.x, 2.5 + Math.min(4, 0.1 * impact), 0.85 * from.z);
  player.onGround = false; // or the ground would brake it at once
  player.addShake(Math.min(3, 0.2 * impact));
  player.lookTo = { x: pos.x, z: pos.z, delay: LOOKS_BACK, t: 0 };
}
