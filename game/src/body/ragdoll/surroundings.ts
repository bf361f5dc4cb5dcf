// surroundings.ts: what of the world a body can come to. Most people stay on open floor, or beside the same few boxes, for
// minutes: so this is looked up for half a metre more than a body takes up, and again only once it reaches beyond.

import { FRACTION } from '../../core/maths';
import type { World } from '../../world/world';

const ROAM = 0.5; // m
const LASTS = 60; // steps; boxes may come back, such as a luggage bin's
const MOST = 128; // boxes

export class Surroundings {
  dry = false; // nothing but floor there: neither holes nor water
  known = false; // `boxes` has them all
  count = 0;
  readonly boxes = new Int32Array(MOST);
  private left = 0; // steps until it is looked up anew
  // For which box around the body it holds, m
  private x0 = FRACTION;
  private y0 = FRACTION;
  private z0 = FRACTION;
  private x1 = FRACTION;
  private y1 = FRACTION;
  private z1 = FRACTION;

  /** `room`: least x, y, z and most x, y, z of what the body is about to take up, m. Returns whether it was looked up anew. */
  look(world: World, room: Float64Array): boolean {
    const beyond =
      room[0] < this.x0 ||
      room[1] < this.y0 ||
      room[2] < this.z0 ||
      room[3] > this.x1 ||
      room[4] > this.y1 ||
      room[5] > this.z1;
    if (!beyond && this.left-- > 0) return false;
    this.left = LASTS;
    this.x0 = room[0] - ROAM;
    this.y0 = room[1] - ROAM;
    this.z0 = room[2] - ROAM;
    this.x1 = room[3] + ROAM;
    this.y1 = room[4] + ROAM;
    this.z1 = room[5] + ROAM;
    this.lookUp(world);
    return true;
  }

  private lookUp(world: World): void {
    const { boxes: list, x0, y0, z0, x1, y1, z1 } = this;
    // Whole metres: passing integers allocates nothing.
    const west = Math.floor(x0);
    const north = Math.floor(z0);
    const east = Math.ceil(x1);
    const south = Math.ceil(z1);
    const found = world.boxesIn(west, north, east, south, list);
    this.dry = world.isFloor(west, north, east, south);
    this.known = found < MOST;
    this.count = 0;
    const { boxes } = world;
    for (let n = 0; n < found; n++) {
      const k = list[n] * 6;
      if (boxes[k] > x1 || boxes[k + 3] < x0) continue;
      if (boxes[k + 1] > y1 || boxes[k + 4] < y0) continue;
      if (boxes[k + 2] > z1 || boxes[k + 5] < z0) continue;
      list[this.count++] = list[n];
    }
  }
}
