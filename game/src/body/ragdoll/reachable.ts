// reachable.ts: which of the boxes near a body each of its spheres and bones can touch. Who stands or sits beside a table
// does so for minutes: this is found out anew only once some part of the body has strayed from where it was.

import type { Ragdoll } from './ragdoll';

export const MARGIN = 0.02; // m around a sphere in which it counts as touching, without being pushed
const STRAY = 0.05; // m

const POST = 0.05; // m, the most that a desk's or a chair's leg measures across

const isPost = (boxes: ArrayLike<number>, k: number): boolean =>
  boxes[k + 3] - boxes[k] < POST && boxes[k + 5] - boxes[k + 2] < POST;

export class Reachable {
  /** Where in `boxes` those of each sphere begin, then those of each bone; the next one's beginning is their end. */
  starts = new Uint32Array(0);
  boxes = new Int32Array(64);
  /** Whether this still holds, but for the way that the body has gone since. */
  known = false;
  fresh = false; // found out anew, and whoever works with it hasn't noticed yet
  private squeezes = false; // as the body did
  private at = new Float32Array(0); // positions of which it holds

  /** Brings it up to date, if there is need. */
  look(r: Ragdoll): void {
    if (!this.known || this.squeezes !== r.squeezes || this.hasStrayed(r.x)) this.sort(r);
  }

  private hasStrayed(x: Float32Array): boolean {
    const { at } = this;
    for (let o = 0; o < x.length; o++) if (!(Math.abs(x[o] - at[o]) <= STRAY)) return true; // also what is no number
    return false;
  }

  private sort({ x, def, world, nearBoxes, nearCount, squeezes, through }: Ragdoll): void {
    const { NP, RADIUS, NSEG, SEG_A, SEG_B, SEG_R } = def;
    if (this.at.length === 0) {
      this.at = new Float32Array(x.length);
      this.starts = new Uint32Array(NP + NSEG + 1);
    }
    this.known = this.fresh = true;
    this.squeezes = squeezes;
    this.at.set(x);
    const { starts } = this;
    const { boxes } = world;
    let count = 0;
    for (let i = 0; i < NP + NSEG; i++) {
      const bone = i - NP;
      const start = bone < 0 ? i : SEG_A[bone];
      const end = bone < 0 ? i : SEG_B[bone];
      starts[i] = count;
      if (through[start] || through[end]) continue;
      const a = 3 * start;
      const b = 3 * end;
      const reach = STRAY + (bone < 0 ? RADIUS[i] + MARGIN : SEG_R[bone]);
      const x0 = Math.min(x[a], x[b]) - reach;
      const y0 = Math.min(x[a + 1], x[b + 1]) - reach;
      const z0 = Math.min(x[a + 2], x[b + 2]) - reach;
      const x1 = Math.max(x[a], x[b]) + reach;
      const y1 = Math.max(x[a + 1], x[b + 1]) + reach;
      const z1 = Math.max(x[a + 2], x[b + 2]) + reach;
      if (count + nearCount > this.boxes.length) this.grow(count + nearCount);
      for (let n = 0; n < nearCount; n++) {
        const k = nearBoxes[n] * 6;
        if (squeezes && isPost(boxes, k)) continue;
        if (boxes[k] > x1 || boxes[k + 3] < x0) continue;
        if (boxes[k + 1] > y1 || boxes[k + 4] < y0) continue;
        if (boxes[k + 2] > z1 || boxes[k + 5] < z0) continue;
        this.boxes[count++] = nearBoxes[n];
      }
    }
    starts[NP + NSEG] = count;
  }

  private grow(least: number): void {
    const more = new Int32Array(2 * least);
    more.set(this.boxes);
    this.boxes = more;
  }
}
