// pendulums.ts: what hangs on the wand, simulated as the eye sees it: points that fall, and that something holds.

import { Group, Matrix4, Quaternion, Vector3 } from 'three';
import { BALL_R, chain, H0, H1, LINK, NL, RH, RING_R, rAt, S1 } from './wand-shapes';

/** How the eye has moved in this frame, and where down is. */
export interface Carry {
  yaw: number; // rad
  pitch: number;
  readonly shift: Vector3; // m
  readonly gravity: Vector3; // m/s2
  h: number; // s of the step
  stretch: number; // x the step before: a shorter one carries less of the last movement
  still: boolean; // no time has passed
}

const AIR = 1.6; // 1/s
const SLIDES = 0.004; // m along the shaft

const X = new Vector3(1, 0, 0);
const Y = new Vector3(0, 1, 0);
const Z = new Vector3(0, 0, 1);
const v = new Vector3();
const r = new Vector3();
const ax = new Vector3();
const ay = new Vector3();
const az = new Vector3();
const basis = new Matrix4();
const turn = new Quaternion();

/** A point that falls. `p` is where it is, `was` where it was a step before. */
export interface Hanging {
  readonly p: Vector3;
  readonly was: Vector3;
}

export const hanging = (): Hanging => ({ p: new Vector3(), was: new Vector3() });

function moveWithEye(p: Vector3, { yaw, pitch, shift }: Carry): void {
  p.applyAxisAngle(Y, -yaw).applyAxisAngle(X, -pitch).add(shift);
}

/** Verlet's step: it goes on as it went, slowed by the air, and falls. */
export function fall({ p, was }: Hanging, carry: Carry, air = AIR): void {
  moveWithEye(p, carry);
  moveWithEye(was, carry);
  if (carry.still) return;
  const { h, gravity, stretch } = carry;
  v.subVectors(p, was).multiplyScalar(stretch * Math.exp(-air * h));
  was.copy(p);
  p.add(v).addScaledVector(gravity, h * h);
}

/** One thing on a stiff rod of length L. */
export class Pendulum {
  readonly group = new Group();
  private readonly end = hanging();

  constructor(private readonly L: number) {}

  step(pivot: Vector3, axis: Vector3, carry: Carry, fresh: boolean): void {
    const { p, was } = this.end;
    if (fresh) {
      p.copy(carry.gravity).setLength(this.L).add(pivot);
      was.copy(p);
    } else fall(this.end, carry);
    r.subVectors(p, pivot);
    const along = r.dot(axis);
    r.addScaledVector(axis, Math.max(-SLIDES, Math.min(SLIDES, along)) - along).setLength(this.L);
    p.copy(pivot).add(r);

    ay.copy(r).negate().normalize();
    ax.copy(axis).addScaledVector(ay, -axis.dot(ay)).normalize();
    az.crossVectors(ax, ay);
    this.group.quaternion.setFromRotationMatrix(basis.makeBasis(ax, ay, az));
    this.group.position.copy(pivot);
  }
}

const ROUNDS = 4;
const CLEAR = 0.004; // m between a link's middle and the wand
const FROM = H0 + 0.01; // the wand as a rod that nothing enters
const TO = S1 - 0.01;

const a = new Vector3();
const b = new Vector3();
const near = new Vector3();

/** A ring round the shaft, five links and a ball. */
export class ChainSwing {
  readonly group: Group;
  private readonly parts = chain();
  private readonly points = Array.from({ length: NL + 1 }, hanging); // from the ring's bottom to the ball's middle

  constructor() {
    this.group = this.parts.group;
  }

  step(wand: Matrix4, pivot: Vector3, axis: Vector3, carry: Carry, fresh: boolean): void {
    const { points } = this;
    if (fresh) {
      for (const [i, { p, was }] of points.entries()) {
        p.copy(carry.gravity)
          .setLength(RING_R + i * LINK)
          .add(pivot);
        was.copy(p);
      }
    } else for (const point of points.slice(1)) fall(point, carry);
    this.turnRing(pivot, axis, carry);
    a.set(0, 0, FROM).applyMatrix4(wand);
    b.set(0, 0, TO).applyMatrix4(wand);
    for (let n = 0; n < ROUNDS; n++) {
      this.keepLengths();
      for (let i = 1; i <= NL; i++) pushOut(points[i].p, i === NL ? BALL_R : CLEAR);
    }
    this.draw(pivot, axis, carry);
  }

  /** Its lowest point looks to the chain. */
  private turnRing(pivot: Vector3, axis: Vector3, { gravity }: Carry): void {
    const [{ p, was }, next] = this.points;
    r.subVectors(next.p, pivot);
    r.addScaledVector(axis, -r.dot(axis));
    if (r.length() < 1e-5) r.copy(gravity);
    p.copy(pivot).add(r.setLength(RING_R));
    was.copy(p);
  }

  private keepLengths(): void {
    for (let i = 1; i <= NL; i++) {
      const [upper, lower] = [this.points[i - 1].p, this.points[i].p];
      const rest = i === NL ? LINK / 2 + BALL_R : LINK;
      v.subVectors(lower, upper);
      const length = v.length() || 1e-6;
      v.multiplyScalar((length - rest) / length);
      if (i === 1) lower.sub(v);
      else {
        lower.addScaledVector(v, -0.5);
        upper.addScaledVector(v, 0.5);
      }
    }
  }

  private draw(pivot: Vector3, axis: Vector3, { gravity }: Carry): void {
    const { ring, links, ball } = this.parts;
    const { points } = this;
    ring.position.copy(pivot).addScaledVector(r.subVectors(points[0].p, pivot).normalize(), 0.002);
    ring.quaternion.setFromUnitVectors(Z, axis);
    ball.position.copy(points[NL].p);
    for (const [i, link] of links.entries()) {
      const from = points[i].p;
      near.copy(points[i + 1].p);
      if (i === NL - 1) near.addScaledVector(r.subVectors(from, near).normalize(), BALL_R);
      ay.subVectors(near, from);
      const span = ay.length() || 1e-6;
      ay.divideScalar(span);
      az.crossVectors(ay, i % 2 === 0 ? gravity : axis);
      if (az.lengthSq() < 1e-8) az.crossVectors(ay, axis);
      az.normalize();
      ax.crossVectors(ay, az);
      link.quaternion.copy(turn.setFromRotationMatrix(basis.makeBasis(ax, ay, az)));
      link.position.addVectors(from, near).multiplyScalar(0.5);
      link.scale.set(0.0042, span / 2 + 0.002, 0.0042);
    }
  }
}

/** Out of the wand between `a` and `b`. */
function pushOut(p: Vector3, clear: number): void {
  v.subVectors(b, a);
  const t = Math.max(0, Math.min(1, r.subVectors(p, a).dot(v) / v.lengthSq()));
  near.copy(a).addScaledVector(v, t);
  const z = FROM + t * (TO - FROM);
  const least = (z > H1 ? RH : rAt(z)) + clear;
  r.subVectors(p, near);
  const d = r.length();
  if (d > 0 && d < least) p.copy(near).addScaledVector(r, least / d);
}
