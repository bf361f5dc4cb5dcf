// debris.ts: what a shot leaves on the ground: the two flaps of the cartridge's ports, and coloured paper that tells whose
// it was.

import { Euler, Quaternion, Vector3 } from 'three';
import { G } from '../../core/gravity';
import { uniform } from '../../core/random';
import type { World } from '../../world/world';

/**
 * The drawing makes room for just this many flaps and papers, so neither store may outgrow its
 * limit.
 */
export const MAXDOOR = 24;
export const MAXCONF = 360;
const DOOR_LIFE = 60; // s
const PAPER_LIFE = 45;

export interface Flap {
  readonly p: Vector3;
  readonly v: Vector3;
  readonly q: Quaternion;
  readonly w: Vector3; // rad/s
  t: number; // s
  rest: boolean;
}

/**
 * Parts the two flaps: the first port's leaves upwards at 1.0 to 1.8 m/s, the second's at 0.2 to
 * 1.0.
 */
const SIDES = [1, -1];
const angles = new Euler();
const turn = new Quaternion();
const axis = new Vector3();

export class Debris {
  readonly flaps: Flap[] = []; // oldest first

  // The paper, in the first `n` slots
  n = 0;
  readonly p = new Float32Array(3 * MAXCONF); // m
  readonly v = new Float32Array(3 * MAXCONF); // m/s
  readonly r = new Float32Array(3 * MAXCONF); // rad, Euler angles
  readonly t = new Float32Array(MAXCONF); // s
  readonly look = new Uint8Array(MAXCONF); // colour
  private readonly ph = new Float32Array(MAXCONF); // rad, of its swaying
  private readonly rest = new Uint8Array(MAXCONF);

  /** Out of both ports. */
  burst(ports: readonly [Vector3, Vector3], f: Vector3, right: Vector3, up: Vector3): void {
    for (const [i, port] of ports.entries()) this.addFlap(port, f, right, up, SIDES[i]);
    // 22 to 31 pieces, taken from the two ports in turn.
    for (let k = 22 + Math.floor(uniform(0, 10)); k > 0; k--) this.addPaper(ports[k % 2], f, right, up);
  }

  step(world: World, dt: number): void {
    for (const flap of this.flaps) flutter(world, flap, dt);
    // Flaps are added at the end and all age alike, so the oldest is in front and the search can
    // stop at the first young one.
    while (this.flaps.length > 0 && this.flaps[0].t > DOOR_LIFE) this.flaps.shift();
    // Backwards, because a removal moves the last paper into slot `i`. That one has had its step
    // already; going forwards would skip it.
    for (let i = this.n - 1; i >= 0; i--) {
      this.t[i] += dt;
      if (this.t[i] >= PAPER_LIFE) this.removePaper(i);
      else if (!this.rest[i]) this.drift(world, i, dt);
    }
  }

  /** 1, and down to 0 in its last seconds. */
  sizeOf(i: number): number {
    // Full size until 43 s; at 44 s it is (45 - 44) / 2 = 0.5.
    return Math.min(1, (PAPER_LIFE - this.t[i]) / 2);
  }

  clear(): void {
    this.flaps.length = this.n = 0;
  }

  private addFlap(port: Vector3, f: Vector3, right: Vector3, up: Vector3, side: number): void {
    if (this.flaps.length >= MAXDOOR) this.flaps.shift();
    const any = () => uniform(0, 6);
    const spin = () => uniform(-30, 30);
    this.flaps.push({
      p: port.clone(),
      v: new Vector3()
        .addScaledVector(f, uniform(2.5, 4.5))
        .addScaledVector(up, uniform(0.6, 1.4) + 0.4 * side)
        .addScaledVector(right, uniform(-1.2, 1.2)),
      q: new Quaternion().setFromEuler(angles.set(any(), any(), any())),
      w: new Vector3(spin(), spin(), spin()),
      t: 0,
      rest: false,
    });
  }

  private addPaper(port: Vector3, f: Vector3, right: Vector3, up: Vector3): void {
    // When all slots are taken, a random paper gives up its place. The slot still holds the old
    // one's values, so every list has to be set anew below.
    const i = this.n < MAXCONF ? this.n++ : Math.floor(Math.random() * MAXCONF);
    port.toArray(this.p, 3 * i);
    axis
      .set(0, 0, 0)
      .addScaledVector(f, uniform(1.5, 5))
      .addScaledVector(up, uniform(-0.3, 1.3))
      .addScaledVector(right, uniform(-1.1, 1.1))
      .toArray(this.v, 3 * i);
    for (let k = 3 * i; k < 3 * i + 3; k++) this.r[k] = uniform(0, 6);
    this.ph[i] = uniform(0, 2 * Math.PI);
    this.t[i] = this.rest[i] = 0;
    this.look[i] = Math.floor(Math.random() * 6);
  }

  /** Paper falls at 0.7 m/s and sways. */
  private drift(world: World, i: number, dt: number): void {
    const { p, v, r, ph } = this;
    const [x, y, z] = [3 * i, 3 * i + 1, 3 * i + 2];
    // Share of the old speed that is left; the rest comes from the speed aimed at. From standstill
    // with `dt` = 1/60, `k` is about 0.89 and `v[y]` becomes about -0.08 m/s, nearing -0.7 within
    // a second.
    const k = Math.exp(-7 * dt);
    ph[i] += 6 * dt;
    v[x] = v[x] * k + 0.35 * Math.sin(ph[i]) * (1 - k);
    v[y] = v[y] * k - 0.7 * (1 - k);
    v[z] = v[z] * k + 0.25 * Math.cos(0.7 * ph[i]) * (1 - k);
    for (const c of [x, y, z]) p[c] += v[c] * dt;
    r[x] += 9 * dt;
    r[z] += 5 * dt;
    const low = Math.max(world.openWater(p[x], p[z]), world.groundAt(p[x], p[z], p[y] + 0.05)) + 0.0008;
    if (p[y] > low) return;
    p[y] = low;
    // Lies flat. The turn about Z is kept, so that the papers do not all point the same way.
    r[x] = Math.PI / 2;
    r[y] = 0;
    this.rest[i] = 1;
  }

  private removePaper(i: number): void {
    // The last paper fills the gap, which keeps the used slots together but not in order of age.
    // If `i` is the last, it is copied onto itself.
    const last = --this.n;
    for (const list of [this.p, this.v, this.r]) list.copyWithin(3 * i, 3 * last, 3 * last + 3);
    for (const list of [this.t, this.ph, this.look, this.rest]) list[i] = list[last];
  }
}

function flutter(world: World, flap: Flap, dt: number): void {
  const { p, v, q, w } = flap;
  // Before the return below: a flap at rest must age too, or it would never be cleared away.
  flap.t += dt;
  if (flap.rest) return;
  v.y -= G * dt;
  v.multiplyScalar(Math.exp(-1.2 * dt));
  p.addScaledVector(v, dt);
  const rate = w.length();
  if (rate > 0) q.premultiply(turn.setFromAxisAngle(axis.copy(w).divideScalar(rate), rate * dt));
  const ground = world.groundAt(p.x, p.z, p.y + 0.05) + 0.001;
  if (p.y >= ground) return;
  p.y = ground;
  // Landing at 3 m/s sends it up again at 0.9; on level ground it then comes down slower than 1
  // m/s and stays.
  if (v.y < -1) {
    v.set(0.5 * v.x, -0.3 * v.y, 0.5 * v.z);
    w.multiplyScalar(0.4);
    return;
  }
  flap.rest = true;
  q.setFromEuler(angles.set(Math.PI / 2, 0, uniform(0, 6)));
}
