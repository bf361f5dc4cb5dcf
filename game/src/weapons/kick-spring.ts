// kick-spring.ts: a shot throws what is held out of its place, and the hands bring it back.

import { FRACTION, springSteps } from '../core/maths';

export class KickSpring {
  off = FRACTION; // how far it is out of its place: m, rad, or by a measure of its user's own
  speed = FRACTION; // of that, 1/s: a kick adds to it

  constructor(
    private readonly stiffness: number, // 1/s2
    private readonly drag: number, // 1/s
  ) {}

  /** Once a frame. */
  settle(dt: number): void {
    const steps = springSteps(dt);
    const h = dt / steps;
    for (let i = 0; i < steps; i++) {
      this.speed -= (this.stiffness * this.off + this.drag * this.speed) * h;
      this.off += this.speed * h;
    }
  }
}
