// springs.ts: values that follow a target as if by a spring that is damped just enough never to swing past it.

export interface Spring {
  x: number;
  v: number; // 1/s of x
}

export const spring = (x = 0): Spring => ({ x, v: 0 });

/**
 * The exact solution over dt seconds, so long frames are as stable as short ones. `w` in 1/s: it has come most of the way
 * after 4 / w seconds.
 */
export function follow(s: Spring, target: number, w: number, dt: number): void {
  const e = Math.exp(-w * dt);
  const d = s.x - target;
  const c = s.v + w * d;
  s.x = target + (d + c * dt) * e;
  s.v = (s.v - w * c * dt) * e;
}
