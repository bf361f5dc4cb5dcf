// things.ts: what hangs on others or was thrown comes along, when the player or a car has been put whole periods away.

import { Vector3 } from 'three';
import { shiftFlat } from '../core/move-flat';
import { nearestCopy, toCopy } from '../core/repeating';
import type { Game } from '../game';
import { bringRopes } from '../handling/rope/carried';
import type { TaserShot } from '../weapons/taser/cartridge';
import { PERIOD } from '../world/maps/backrooms/hash';

const by = new Vector3();

export function bringThings({ ropes, grenades, taser, player }: Game): void {
  const { position: p } = player;
  bringRopes(ropes.list, PERIOD);
  for (const thrown of grenades.live) nearestCopy(thrown.p, p, PERIOD);
  for (const port of taser.anchor) nearestCopy(port, p, PERIOD);
  for (const shot of taser.groups) bringWires(shot, p);
}

/** As a whole: a wire that is torn between two copies would break. */
function bringWires({ probes, wires, anc, drop }: TaserShot, to: Readonly<Vector3>): void {
  const [{ pos }] = probes;
  by.set(toCopy(pos.x, to.x, PERIOD), 0, toCopy(pos.z, to.z, PERIOD));
  for (const p of [...probes.map((probe) => probe.pos), ...anc, drop?.p]) p?.add(by);
  for (const { x, px } of wires) for (const strand of [x, px]) shiftFlat(strand, by);
}
