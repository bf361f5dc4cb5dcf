// bumpers.ts: bumpers follow a dented end, and hang down where one of their ends came loose.

import type { Car } from '../car';

const HANGS = 0.42; // rad, where there is room for it
const THICK = 0.04; // m from its middle to the road
const SAGS = 6; // 1/s

export function hangBumpers({ bumpers, ext, spec }: Car, dt: number): void {
  const { bumperDim, bumperOut, bumperY, wid } = spec;
  const out = bumperOut - bumperDim[2] / 2;
  const hangs = Math.min(HANGS, Math.asin((bumperY - THICK) / wid)); // its loose end drags along the road
  for (const { sg, part } of bumpers) {
    if (part.deb) continue;
    part.droop += ((part.hinge ? hangs : 0) - part.droop) * Math.min(1, SAGS * dt);
    const end = (part.hinge * wid) / 2; // about which it turns
    const a = part.droop * (Math.sign(end) || 1);
    const z = sg > 0 ? ext.f + out : -ext.b - out;
    part.mesh.position.set(end - end * Math.cos(a), bumperY - end * Math.sin(a), z);
    part.mesh.rotation.set(0, 0, a);
  }
}
