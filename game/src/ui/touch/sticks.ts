// sticks.ts: a stick under the thumb, where the finger comes down.

import { clamp } from '../../core/maths';
import { element } from '../elements';

const NEAR_EDGE = 1.1; // radii that its centre keeps from the window's edges

/** px that a knob can go. */
export const stickRadius = (): number => 0.13 * Math.min(innerWidth, innerHeight);

export class Stick {
  id = -1; // of the finger, -1 for none
  ox = 0; // px, its centre
  oy = 0;
  x = 0; // within the unit disc: right
  y = 0; // down
  readonly base = element('div', 'qv-stick');
  private readonly knob = element('div', 'qv-knob');

  constructor(readonly hint: HTMLElement) {
    this.base.append(this.knob);
  }

  start(id: number, x: number, y: number): void {
    const edge = NEAR_EDGE * stickRadius();
    this.id = id;
    this.ox = clamp(x, edge, innerWidth - edge);
    this.oy = clamp(y, edge, innerHeight - edge);
    this.base.style.left = `${this.ox}px`;
    this.base.style.top = `${this.oy}px`;
    this.base.style.display = 'block';
    this.hint.style.visibility = 'hidden';
    this.move(x, y);
  }

  move(x: number, y: number): void {
    const R = stickRadius();
    const [dx, dy] = [(x - this.ox) / R, (y - this.oy) / R];
    const over = Math.max(1, Math.hypot(dx, dy));
    this.x = dx / over;
    this.y = dy / over;
    this.knob.style.transform = `translate(${this.x * R}px, ${this.y * R}px)`;
  }

  release(): void {
    this.id = -1;
    this.x = this.y = 0;
    this.base.style.display = 'none';
    this.hint.style.visibility = 'visible';
  }
}
