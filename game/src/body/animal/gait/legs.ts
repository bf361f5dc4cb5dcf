// legs.ts: lays each leg between the trunk and its paw.

import { Vector3 } from 'three';
import { flat, setXYZ } from '../../../core/maths';
import { ik } from '../../motion/limb-ik';
import { load, save } from '../../motion/turn';
import type { Leg, QuadLoco } from './quad-loco';
import type { Stride } from './stride';

const UP = new Vector3(0, 1, 0);
const top = new Vector3();
const goal = new Vector3(); // wrist or hock
const middle = new Vector3(); // elbow or knee
const lower = new Vector3();
const pole = new Vector3();
const paw = new Vector3();

export function placeLegs(loco: QuadLoco, stride: Stride): void {
  const { out } = loco;
  for (let i = 0; i < 4; i++) {
    const leg = loco.feet[i];
    load(top, out, leg.joints[0]);
    if (loco.drag[i]) trail(loco, leg);
    else {
      if (loco.carry[i] > 0.5) tuck(loco, leg);
      else if (!leg.swing) stayInReach(leg, stride, loco.Z.H);
      stand(loco, leg);
    }
    save(middle, out, leg.joints[1]);
    save(lower, out, leg.joints[2]);
    save(paw, out, leg.joints[3]);
  }
}

const GIVES = 0.02; // x the height, m, that a stretched leg still gives

/** A planted paw that the leg no longer reaches lifts as soon as it may, and until then follows along the ground. */
function stayInReach(leg: Leg, { moving }: Stride, H: number): void {
  const { cur, pos } = leg;
  const short = flat(flat(top.x - cur.x, top.z - cur.z), top.y - cur.y) - leg.length;
  leg.stretched = short > 0;
  if (short <= GIVES * H) return;
  const dx = top.x - cur.x;
  const dz = top.z - cur.z;
  const d = flat(dx, dz);
  const reach = Math.sqrt(Math.max(0, (leg.length + GIVES * H) ** 2 - (top.y - cur.y) ** 2));
  if (d <= reach || !moving) return;
  const share = (d - reach) / d;
  cur.x += dx * share;
  cur.z += dz * share;
  pos.x = cur.x;
  pos.z = cur.z;
}

/** Under the body: how an animal spares a leg. */
function tuck({ Z, _f }: QuadLoco, leg: Leg): void {
  const [a, b] = leg.lengths;
  leg.cur
    .copy(top)
    .addScaledVector(UP, -0.55 * (a + b))
    .addScaledVector(_f, (leg.front ? 0.05 : -0.1) * Z.H);
}

const WRIST = 0.12; // rad, that the wrist stands before the paw
const HOCK = 0.35; // and the hock behind it
const STRAIGHT = 0.75; // how far the last part points up the leg; the rest is upright

/** The last part of the leg leans as the whole leg does, and folds in the air: the wrist leads, the hock trails. */
function stand({ _f, _l, Z }: QuadLoco, { cur, front, lengths, lift, side }: Leg): void {
  const m = lengths[2];
  const fold = Math.min(1.3, lift / (0.12 * Z.H));
  const lean = front ? WRIST + 0.9 * fold : -HOCK - 0.6 * fold;
  const ahead = Math.sin(lean);
  const up = Math.cos(lean);
  let x = top.x - cur.x;
  let y = top.y - cur.y;
  let z = top.z - cur.z;
  const share = (STRAIGHT * up) / (Math.sqrt(x * x + y * y + z * z) || 1);
  x = x * share + ahead * _f.x;
  y = y * share + (1 - STRAIGHT) * up;
  z = z * share + ahead * _f.z;
  const part = m / (Math.sqrt(x * x + y * y + z * z) || 1);
  setXYZ(goal, cur.x + x * part, cur.y + y * part, cur.z + z * part);
  const way = front ? -1 : 1;
  setXYZ(pole, way * _f.x + 0.1 * side * _l.x, 0, way * _f.z + 0.1 * side * _l.z);
  ik(top, goal, lengths[0], lengths[1], pole, middle, lower);

  x = cur.x - lower.x;
  y = cur.y - lower.y;
  z = cur.z - lower.z;
  const k = m / (Math.sqrt(x * x + y * y + z * z) || 1);
  setXYZ(paw, lower.x + x * k, lower.y + y * k, lower.z + z * k);
}

/** A useless hind leg lies stretched out behind, a foreleg folded beside the chest. */
function trail({ root, Z, _f, _l }: QuadLoco, leg: Leg): void {
  const [a, b, m] = leg.lengths;
  const { front, side } = leg;
  goal.copy(top).addScaledVector(_f, (front ? 0.2 : -0.9) * (a + b));
  if (front) goal.addScaledVector(_l, side * 0.06 * Z.H);
  goal.y = root.y + Z.legR;
  if (front) pole.copy(_f).negate();
  else pole.copy(UP);
  ik(top, goal, a, b, pole, middle, lower);
  paw.copy(lower).addScaledVector(_f, -m);
  if (front) paw.y = root.y + 0.6 * Z.legR;
  leg.cur.copy(paw);
  leg.pos.set(paw.x, root.y, paw.z);
}
