// pose.ts: where the boom's tip, the hook and the magnet are at one moment.

import { Quaternion, Vector3 } from 'three';
import { FRACTION } from '../../core/maths';

export const BOOM = 32; // m, from its pin to its tip
export const PIN = { x: 1.4, y: 2.25 } as const; // in the crane's frame
export const MAGNET = { x: 1.3, y: 0.22, z: 0.8 } as const; // m, half its sizes
export const CHAIN = 1.1; // m from the hook to the magnet's top

const UP = new Vector3(0, 1, 0);
const tilt = new Quaternion();

export class CranePose {
  theta = FRACTION; // rad, of the house: the boom looks along (cos, 0, -sin)
  phi = FRACTION; // rad, of the boom over the horizontal
  readonly tip = new Vector3(); // m, where the rope leaves the boom
  readonly H = new Vector3(); // the hook
  readonly up = new Vector3(0, 1, 0); // from the hook along the rope: the magnet's up
  readonly magQ = new Quaternion();
  readonly magPos = new Vector3(); // its middle

  copy(o: CranePose): void {
    this.theta = o.theta;
    this.phi = o.phi;
    this.tip.copy(o.tip);
    this.H.copy(o.H);
    this.up.copy(o.up);
    this.magQ.copy(o.magQ);
    this.magPos.copy(o.magPos);
  }

  /** `k`: 0 as in a, 1 as in b. */
  between(a: CranePose, b: CranePose, k: number): void {
    this.theta = a.theta + (b.theta - a.theta) * k;
    this.phi = a.phi + (b.phi - a.phi) * k;
    this.H.lerpVectors(a.H, b.H, k);
    this.up.lerpVectors(a.up, b.up, k).normalize();
    poseMagnet(this);
  }
}

export function tipAt(axis: Readonly<Vector3>, { theta, phi }: CranePose, out: Vector3): Vector3 {
  const out0 = PIN.x + BOOM * Math.cos(phi) + 0.15;
  return out.set(
    axis.x + out0 * Math.cos(theta),
    axis.y + PIN.y + BOOM * Math.sin(phi) - 0.25,
    axis.z - out0 * Math.sin(theta),
  );
}

/** It hangs straight under the rope and turns with the house. */
export function poseMagnet(pose: CranePose): void {
  const { theta, H, up, magQ, magPos } = pose;
  magQ.setFromAxisAngle(UP, theta).premultiply(tilt.setFromUnitVectors(UP, up));
  magPos.copy(H).addScaledVector(up, -CHAIN - MAGNET.y);
}

/** The middle of its lower face. */
export const faceOf = ({ magPos, up }: CranePose, out: Vector3): Vector3 =>
  out.copy(magPos).addScaledVector(up, -MAGNET.y);
