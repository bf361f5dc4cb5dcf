// things.ts: what hangs on others, flies or burns comes along, when the player or a car has been put whole periods away.

import { Vector3 } from 'three';
import type { Device } from '../aid/defibrillator';
import { rootOf } from '../body/creature/points';
import { shiftFlat } from '../core/move-flat';
import { nearestCopy, toCopy } from '../core/repeating';
import type { Game } from '../game';
import { bringRopes } from '../handling/rope/carried';
import type { BulletEntry } from '../weapons/bullets/bullets';
import type { LauncherMissile } from '../weapons/rocket/missile';
import type { TaserShot } from '../weapons/taser/cartridge';
import { PERIOD } from '../world/maps/backrooms/hash';
import { bringFires } from './fires';

const by = new Vector3();
const at = new Vector3();

export function bringThings(game: Game): void {
  const { ropes, grenades, taser, bullets, launcher, ugl, hats, firstAid, player } = game;
  const { position: p } = player;
  bringRopes(ropes.list, PERIOD);
  for (const thrown of grenades.live) nearestCopy(thrown.p, p, PERIOD);
  for (const port of taser.anchor) nearestCopy(port, p, PERIOD);
  for (const shot of taser.groups) bringWires(shot, p);
  for (const bullet of bullets.list) bringBullet(bullet, p);
  for (const missile of launcher.missiles) bringMissile(missile, p);
  for (const round of ugl.rounds) nearestCopy(round.p, p, PERIOD);
  for (const { group } of hats.hats) nearestCopy(group.position, p, PERIOD);
  for (const device of firstAid.devices) bringDevice(device);
  bringFires(game, p);
}

/** Writes the way into `by`. */
function wayFrom({ x, z }: Readonly<Vector3>, to: Readonly<Vector3>): void {
  by.set(toCopy(x, to.x, PERIOD), 0, toCopy(z, to.z, PERIOD));
}

/** With its trail. */
function bringBullet({ st, start, prev, prev2, pts }: BulletEntry, to: Readonly<Vector3>): void {
  wayFrom(st.o, to);
  for (const p of [st.o, start, prev, prev2, ...(pts ?? [])]) p.add(by);
}

/** It goes on after the same target, which is beside it again. */
function bringMissile({ p, tp, glow }: LauncherMissile, to: Readonly<Vector3>): void {
  wayFrom(p, to);
  for (const place of [p, tp, glow.position]) place.add(by);
}

/** To its patient, and its cables with it. */
function bringDevice(device: Device): void {
  nearestCopy(device.model.group.position, rootOf(device.h, at), PERIOD);
  device.cableT = 0;
}

/** As a whole: a wire that is torn between two copies would break. */
function bringWires({ probes, wires, anc, drop }: TaserShot, to: Readonly<Vector3>): void {
  const [{ pos }] = probes;
  wayFrom(pos, to);
  for (const p of [...probes.map((probe) => probe.pos), ...anc, drop?.p]) p?.add(by);
  for (const { x, px } of wires) for (const strand of [x, px]) shiftFlat(strand, by);
}
