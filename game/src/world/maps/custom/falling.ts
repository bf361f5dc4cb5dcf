// falling.ts: what a map's author has left in the air falls as soon as the map is played, and again once the player has
// had everything put back.

import { Vector3 } from 'three';
import type { Game } from '../../../game';
import type { ContainerBody } from '../../../rigs/containers/body';
import type { Course } from '../../course';
import { axesOf, overlap, UPRIGHT } from '../../loose/box-overlap';

const GAP = 0.03; // m: models are seldom drawn to the millimetre

interface Hanging {
  readonly body: ContainerBody;
  carried: boolean; // by a car, for one: it stood still there while it was awake
}

/** All others sleep where they were put: collision is coarse, and would push small things out of their shelves. */
export function letFall(): NonNullable<Course['animate']> {
  let hanging: Hanging[] | null = null;
  return (_, game) => {
    if (!game?.containers) return;
    hanging ??= game.containers.list
      .filter((body) => hangs(game, body))
      .map((body) => ({ body, carried: false }));
    for (let i = 0; i < hanging.length; i++) {
      const each = hanging[i];
      const { pos, home, asleep, sleep } = each.body;
      if (pos.y !== home.y) each.carried = false;
      else if (!asleep) each.carried ||= sleep > 0;
      else if (!each.carried) game.containers.wake(each.body);
    }
  };
}

/** Neither on something nor in it. */
function hangs({ world }: Game, { pos, quat, half, rad }: ContainerBody): boolean {
  const { x, y, z } = pos;
  const below = y - half.y - GAP;
  if (world.groundAt(x, z, y) >= below || world.segment(x, y, z, x, below, z, normal) <= 1) return false;
  // Something narrow may carry it beside its middle. Walls only touch it.
  const { boxes } = world;
  const near = new Int32Array(world.boxCount);
  const count = world.boxesIn(x - rad, z - rad, x + rad, z + rad, near);
  axesOf(quat, axes);
  room.set(half.x, half.y + GAP, half.z);
  return near.subarray(0, count).every((box) => {
    low.fromArray(boxes, 6 * box);
    high.fromArray(boxes, 6 * box + 3);
    if (high.y > y) return true;
    middle.addVectors(low, high).divideScalar(2);
    return overlap(pos, axes, room, middle, UPRIGHT, high.sub(middle), false, normal) === 0;
  });
}

const normal = new Vector3();
const axes = new Float64Array(9);
const room = new Vector3();
const low = new Vector3();
const high = new Vector3();
const middle = new Vector3();
