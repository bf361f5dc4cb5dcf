// spikes.ts: rims with spikes cut whoever comes too near while they turn.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { traceShot } from '../../body/health/ballistics';
import type { Car } from '../car';
import { hubOf, sideOf } from './hub';
import { tyreBlood } from './tyre-blood';

const TURNS = 0.8; // m/s, below which they only scratch
const INSIDE = 0.03; // m from the tyre's outer face to where the spikes begin
const LONG = 0.24; // m from there outwards
const RING = 0.22; // m round the axle
const PAUSE = 0.14; // s between two cuts in one place
const STABS = 4; // m/s, from which a spike slashes
const DEEP = 0.6; // m
const BONE_COST = 40;

const hub = new Vector3();
const axle = new Vector3(); // outwards
const off = new Vector3(); // from the hub to the body part
const round = new Vector3(); // from the axle to it
const cut = new Vector3();
const from = new Vector3();
const into = new Vector3();

/** After each substep on its springs. */
export function spikes(car: Car): void {
  const { wheelEq, speed, game, spec, pos } = car;
  if (!wheelEq.spike || Math.abs(speed) < TURNS) return;
  const reach = spec.len / 2 + 1.5;
  for (const c of game.creatures) {
    const root = 3 * c.def.ROOT;
    const { x, rideCar } = c.rag;
    if (Math.abs(x[root] - pos.x) > reach || Math.abs(x[root + 2] - pos.z) > reach) continue;
    if (rideCar === car) continue;
    for (let i = 0; i < 4; i++) meet(car, c, i);
  }
}

function meet(car: Car, c: Creature, i: number): void {
  const { spec, heading, game } = car;
  const { rag, def } = c;
  const side = sideOf(car, i);
  hubOf(car, i, hub);
  axle.set(side * Math.cos(heading), 0, -side * Math.sin(heading));
  const face = spec.tw / 2;
  for (let n = 0; n < def.NP; n++) {
    if (rag.attached[n]) continue;
    const r = def.RADIUS[n];
    off.fromArray(rag.x, 3 * n).sub(hub);
    const out = off.dot(axle);
    if (!(out >= face - INSIDE && out <= face + LONG + r)) continue;
    const away = round.copy(off).addScaledVector(axle, -out).length();
    if (away > RING + r) continue;
    c._spikeT ??= new Float32Array(def.NP);
    if (game.simTime < c._spikeT[n]) continue;
    c._spikeT[n] = game.simTime + PAUSE;
    if (away > 0) round.divideScalar(away);
    else round.set(0, 1, 0);
    slash(car, c, n, i, Math.abs(car.speed) * Math.max(0.3, away / spec.wr) + 0.5);
  }
}

/** At v m/s, along the wheel's turn: rolling ahead, its top moves ahead. */
function slash(car: Car, c: Creature, n: number, i: number, v: number): void {
  const { game, speed } = car;
  const { rag, def } = c;
  cut
    .crossVectors(axle, round)
    .multiplyScalar(sideOf(car, i) * Math.sign(speed))
    .normalize();
  into.copy(off).normalize();
  from.fromArray(rag.x, 3 * n).addScaledVector(into, -def.RADIUS[n] - 0.06);
  const { x, y, z } = into;
  const res = traceShot(c, from.x, from.y, from.z, x, y, z, DEEP, 5 + 0.9 * v, BONE_COST);
  if (!res) return;
  const halfLen = 0.01 + Math.min(0.05, 0.004 * v);
  const gape = 0.0025 + Math.min(0.004, 0.0003 * v);
  const blade = { axis: cut, halfLen, gape, J: 1.5 + 0.5 * v, dir: cut, stab: v < STABS };
  if (car.driver) game.lastTouched = c;
  c.applyBlade([{ res, o: from, d: into }], blade);
  game.audio.stab(from);
  tyreBlood(car, i, hub.x, car.pos.y, hub.z, 0.4);
}
