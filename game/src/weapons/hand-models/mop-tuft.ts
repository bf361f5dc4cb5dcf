// mop-tuft.ts: eighteen strands of wet cotton in the wand's clamp.

import { Group, Matrix4, Quaternion, Vector3 } from 'three';
import { type Carry, fall, type Hanging, hanging } from './pendulums';
import { H1, MOP_N, MOP_NK, MOP_SEG, MOP_T, MOP_Z, mopStrands, rAt } from './wand-shapes';

const AIR = 3; // 1/s: wet cotton settles soon
/**
 * Where each strand is rooted: the shaft's radius at the clamp and a little more. CLEAR below
 * builds on it and is the distance from the centre line that pushOut keeps for the whole shaft.
 */
const ANCHOR = rAt(MOP_Z) + 0.0028; // m off the axis
const CLEAR = ANCHOR + MOP_T;
const ROUNDS = 3;
const CURL = 0.0022; // m by which yarn crinkles off its line

const Y = new Vector3(0, 1, 0);
/**
 * Scratch values shared by the whole module. step sets splay, a and b, and droop, hold and pushOut
 * read them, so those three work only within a step. pushOut overwrites v, r and near, so nothing
 * in these may be kept across a call to it.
 */
const radial = new Vector3();
const splay = new Vector3();
const a = new Vector3();
const b = new Vector3();
const v = new Vector3();
const r = new Vector3();
const near = new Vector3();
const upper = new Vector3();
const lower = new Vector3();
const matrix = new Matrix4();
const turn = new Quaternion();
const size = new Vector3();

export class MopTuft {
  readonly group = new Group();
  private readonly mesh = mopStrands();
  /**
   * Joint 0 of a strand is its root, which step puts back on the wand each time; joints 1 to
   * MOP_NK fall and are held.
   */
  private readonly strands = Array.from({ length: MOP_N }, () => Array.from({ length: MOP_NK + 1 }, hanging));

  constructor() {
    this.group.add(this.mesh);
  }

  step(wand: Matrix4, axis: Vector3, carry: Carry, fresh: boolean): void {
    a.set(0, 0, H1).applyMatrix4(wand);
    b.set(0, 0, MOP_Z).applyMatrix4(wand);
    for (const [s, points] of this.strands.entries()) {
      // The half keeps strands off angle zero: with eighteen, the first sits at 10° and the others
      // follow every 20°.
      const angle = ((s + 0.5) / MOP_N) * 2 * Math.PI;
      radial.set(Math.cos(angle), Math.sin(angle), 0).transformDirection(wand);
      splay.copy(radial).multiplyScalar(0.8).addScaledVector(axis, 0.6).normalize();
      const [root] = points;
      root.p.set(ANCHOR * Math.cos(angle), ANCHOR * Math.sin(angle), MOP_Z).applyMatrix4(wand);
      root.was.copy(root.p);
      // A fresh start gives `p` and `was` the same place, so no speed is left over from where the
      // tuft last hung.
      if (fresh) droop(points, carry);
      else for (let k = 1; k <= MOP_NK; k++) fall(points[k], carry, AIR);
      // Mending one piece's length spoils its neighbour's, so the rules are run through several
      // times.
      for (let n = 0; n < ROUNDS; n++) hold(points);
      this.draw(s, points);
    }
    this.mesh.instanceMatrix.needsUpdate = true;
  }

  private draw(s: number, points: readonly Hanging[]): void {
    crinkled(s, 0, points, upper);
    for (let k = 0; k < MOP_NK; k++) {
      crinkled(s, k + 1, points, lower);
      v.subVectors(lower, upper);
      const length = v.length() || 1e-6;
      turn.setFromUnitVectors(Y, v.divideScalar(length));
      near.addVectors(upper, lower).multiplyScalar(0.5);
      // The next piece starts exactly where this one ended, crinkle included, so the strand has no
      // breaks. It must come after `near` has taken the middle from the old value.
      upper.copy(lower);
      this.mesh.setMatrixAt(MOP_NK * s + k, matrix.compose(near, turn, size.set(1, 1.2 * length, 1)));
    }
  }
}

/** Where joint k is drawn: no two strands run alike, and their ends are uneven. */
function crinkled(s: number, k: number, points: readonly Hanging[], out: Vector3): void {
  out.copy(points[k].p);
  if (k === 0) return;
  // The last joint slides back towards the one before by a fraction that differs per strand: 0 for
  // s = 0, 0.618 for s = 1, 0.236 for s = 2.
  if (k === MOP_NK) out.lerp(points[k - 1].p, (0.618 * s) % 1);
  const a = 2.4 * s + 2.1 * k;
  // The offset hangs on s and k alone, so the crinkle doesn't flicker between frames, and the
  // simulated points never see it.
  out.x += CURL * Math.cos(a);
  out.z += CURL * Math.sin(a);
}

function droop(points: readonly Hanging[], { gravity }: Carry): void {
  for (let k = 1; k <= MOP_NK; k++) {
    const { p, was } = points[k];
    p.copy(points[0].p)
      .addScaledVector(splay, 0.6 * k * MOP_SEG)
      .addScaledVector(gravity, 0.08 * k * MOP_SEG);
    was.copy(p);
  }
}

/** A little stiff, or the tuft would fall into one line; each piece of its length, and outside the shaft. */
function hold(points: readonly Hanging[]): void {
  for (let k = 1; k <= MOP_NK; k++) {
    const { p } = points[k];
    const before = points[k - 1].p;
    // The first joint leans towards splay, the later ones towards the straight continuation of the
    // two joints before them.
    if (k === 1) near.copy(before).addScaledVector(splay, MOP_SEG);
    else
      near
        .copy(before)
        .multiplyScalar(2)
        .sub(points[k - 2].p);
    p.lerp(near, k === 1 ? 0.12 : 0.04);
  }
  for (let k = 1; k <= MOP_NK; k++) {
    const [upper, lower] = [points[k - 1].p, points[k].p];
    v.subVectors(lower, upper);
    const length = v.length() || 1e-6;
    v.multiplyScalar((length - MOP_SEG) / length);
    // The root must stay in the clamp, so the first joint takes the whole correction; further down
    // both ends share it. A piece stretched to 1.2 MOP_SEG has each end moved by 0.1 MOP_SEG.
    lower.addScaledVector(v, k === 1 ? -1 : -0.5);
    if (k > 1) upper.addScaledVector(v, 0.5);
  }
  for (let k = 1; k <= MOP_NK; k++) pushOut(points[k].p);
}

function pushOut(p: Vector3): void {
  v.subVectors(b, a);
  // Clamped to the rod's ends, so a joint beyond one is measured from that end and not from the
  // endless line.
  const t = Math.max(0, Math.min(1, r.subVectors(p, a).dot(v) / v.lengthSq()));
  near.copy(a).addScaledVector(v, t);
  r.subVectors(p, near);
  const d = r.length();
  // A joint exactly on the centre line has no direction to be pushed in and stays.
  if (d > 0 && d < CLEAR) p.copy(near).addScaledVector(r, CLEAR / d);
}
