// muzzle-room.ts: whoever stands close to a wall keeps the gun out of it: lifts it over a low one, and before a high one
// draws it in with the muzzle down, or up where the ground is near.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { approach } from '../../core/maths';
import type { NpcWeapon } from './record';

const LIFTS = [0, 0.08, 0.2, 0.3] as const; // m
const CHEEK = 0.08; // m, as far as a stock leaves the shoulder
const UNDER = 0.1; // m that the hand and the magazine reach below the barrel
const BESIDE = 0.12; // m from the middle of the chest
const ARMS = 0.5; // m to the grip of a pistol in stretched arms
const STOCK = 0.32; // m to that of a long gun
const SPARE = 0.12; // m before the muzzle
const LEAST = 0.25; // share of the reach that always remains
const OVERHEAD = 0.3; // m that a gun fired blindly over the top is higher
const FORESEES = 0.12; // s of its holder's way
const QUICK = 14; // 1/s
const SLOW = 5; // 1/s

const from = new Vector3();
const normal = new Vector3();

// Between two looks, each of which takes up to four rays: less than half of what it foresees. Slow frames last longer
const LOOKS = 3; // frames
const SLOW_FRAME = 0.025; // s

/** Once a frame, for the pose of the next one. */
export function findRoom(h: Human, W: NpcWeapon, dt: number): void {
  const { loco } = h;
  if (dt > SLOW_FRAME || (W.frames + h.id) % LOOKS === 0) look(h, W);
  const { room } = W;
  loco.gunLift += (room[LIFT] - loco.gunLift) * approach(room[LIFT] > loco.gunLift ? QUICK : SLOW, dt);
  loco.gunIn += (room[DRAWN] - loco.gunIn) * approach(room[DRAWN] > loco.gunIn ? QUICK : SLOW, dt);
  loco.gunUp += (room[UP] - loco.gunUp) * approach(SLOW, dt);
}

// What a gun's `room` holds: where it shall go
const LIFT = 0; // m higher
const DRAWN = 1; // 0..1 in
const UP = 2; // with its muzzle up when drawn in: 1, else -1

function look({ loco, world }: Human, { mesh, room }: NpcWeapon): void {
  const { out, aimWay: way, blind, heading, root, vel } = loco;
  const muzzle: unknown = mesh?.userData.muzzle;
  const gun = (loco.aimRifle ? STOCK : ARMS) + (muzzle instanceof Vector3 ? Math.abs(muzzle.z) : 0) + SPARE;
  const reach = gun + FORESEES * Math.max(0, vel.dot(way));
  from.fromArray(out, 3 * P.SHO_L).add(normal.fromArray(out, 3 * P.SHO_R));
  from.multiplyScalar(0.5);
  from.x -= BESIDE * Math.cos(heading);
  from.z += BESIDE * Math.sin(heading);
  const up = from.y - root.y < gun;
  from.y += blind === 'up' ? OVERHEAD - UNDER : -UNDER;
  let free = 0;
  let lift = 0;
  for (let n = 0; n < LIFTS.length; n++) {
    const higher = LIFTS[n];
    if (higher > CHEEK && loco.aimRifle && !blind) break;
    const t = world.raycast(from.x, from.y + higher, from.z, way.x, way.y, way.z, reach, normal);
    if (t <= free) continue;
    free = t;
    lift = higher;
    if (t >= reach) break;
  }
  const drawn = free < reach && !blind ? 1 - Math.max(LEAST, free / reach) : 0;
  room[LIFT] = drawn > 0 || blind === 'side' ? 0 : lift; // round a corner the hand is past the wall
  room[DRAWN] = drawn;
  room[UP] = up ? 1 : -1;
}
