// wounds.ts: every visible injury is one record, shared by blood, skin, first aid and minds. It rides on a skin
// bone, so it moves with the body, and keeps its place in the rest pose, where the skin is shaded.

import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Out3 } from '../../world/world';
import { CavityView } from '../insides/cavity-view';
import { BODY_LOOPS, Viscera } from '../insides/viscera';
import type { SkinBone } from '../shape/body-def';
import { xformDir, xformPoint } from '../skeleton/transform';
import { showMarks } from '../skin/marked';
import { boneToRest, worldDirToBone, worldToBone } from './bone-space';
import type { Creature } from './creature';
import { WOUND, type WoundKind } from './wound-kind';

export { WOUND, type WoundKind };

export interface Wound {
  bone: SkinBone;
  lp: Float32Array; // point and outward normal in the bone's frame
  ln: Float32Array;
  rp: Float32Array; // point in the rest pose, m
  kind: WoundKind;
  hole: number; // m, radius of the opening; half the width of a slit
  size: number; // m, as seen
  exit: boolean; // where a bullet left, also after it became a defect
  arterial: boolean; // spurts
  detached: boolean; // on a severed piece: the blood is the piece's own
  lost: number; // ml bled so far
  rate: number; // ml/s now, written after physics
  t: number; // s, when it was made
  lastBleed: number; // s
  seed: number; // 0..1, varies its look

  budget?: number; // ml that a severed piece still holds
  gutted?: boolean; // intestine hangs out already
  axis?: Float32Array; // long axis of a slit in the rest pose ...
  slitL?: number; // ... and its half length, m

  // First aid
  dressed?: 'bandaid' | 'gauze';
  soak?: number; // 0..1, how full the dressing is
  tq?: boolean; // under a tourniquet

  // Kept by the blood effects and the skin
  mouth?: boolean;
  rn?: Float32Array; // normal in the rest pose
  drip?: Float32Array; // where the blood runs, in the rest pose
  runL?: number; // m
  flow?: number; // 0..1
  washed?: number; // ml
  spill?: Float64Array; // what its blood is up to: see fx/blood/outflow.ts
}

const MOST_WOUNDS = 200; // a body
const PIECE_BLOOD = 25; // ml that a hit on a severed piece lets out

export function addWound(
  c: Creature,
  bone: SkinBone,
  px: number,
  py: number,
  pz: number,
  nx: number,
  ny: number,
  nz: number,
  kind: WoundKind,
  hole: number,
  extra?: Partial<Wound>, // `rp` where the skin's own place is known: near a joint one bone alone misses it
): Wound {
  const lp = worldToBone(c, bone, px, py, pz, new Float32Array(3));
  const w: Wound = {
    bone,
    lp,
    ln: worldDirToBone(c, bone, nx, ny, nz, new Float32Array(3)),
    rp: boneToRest(c.def, bone, lp, new Float32Array(3)),
    kind,
    hole,
    size: 1.4 * hole,
    exit: kind === WOUND.EXIT,
    arterial: false,
    detached: false,
    lost: FRACTION,
    rate: FRACTION,
    t: c.time,
    lastBleed: c.time,
    seed: Math.random(),
    // All that may come later: with records of several shapes, each number read from one is put on the heap
    ...{ budget: undefined, gutted: undefined, axis: undefined, slitL: undefined, dressed: undefined },
    ...{ soak: undefined, tq: undefined, mouth: undefined, rn: undefined, drip: undefined },
    ...{ runL: undefined, flow: FRACTION, washed: FRACTION, spill: undefined },
    ...extra,
  };
  if (!w.detached && c._onPiece(bone)) {
    w.detached = true;
    w.budget = PIECE_BLOOD;
  }
  if (c.wounds.length >= MOST_WOUNDS) c.wounds.splice(oldestSmall(c.wounds), 1);
  c.wounds.push(w);
  const region = c.def.regionOf(bone);
  c.woundCount[region] = (c.woundCount[region] ?? 0) + 1;
  c.marks.dirty = true;
  return w;
}

/** The oldest bullet or fragment hole that nobody has treated, else the oldest wound. */
function oldestSmall(wounds: readonly Wound[]): number {
  return Math.max(
    0,
    wounds.findIndex((w) => w.kind < WOUND.STUMP && !w.dressed && !w.tq),
  );
}

const at = new Float32Array(3);

export function woundWorld<V extends Out3>(c: Creature, w: Wound, out: V): V {
  xformPoint(c.rag.frames, 16 * w.bone, w.lp[0], w.lp[1], w.lp[2], at, 0);
  out.set(at[0], at[1], at[2]);
  return out;
}

export function woundNormal<V extends Out3>(c: Creature, w: Wound, out: V): V {
  xformDir(c.rag.frames, 16 * w.bone, w.ln[0], w.ln[1], w.ln[2], at, 0);
  out.set(at[0], at[1], at[2]);
  return out;
}

export function addLost(c: Creature, w: Wound, ml: number): void {
  w.lost += ml;
  w.lastBleed = c.time;
}

const isDefect = (w: Wound) => w.kind >= WOUND.DEFECT;

const distance = (a: Float32Array, b: Float32Array) => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);

const FLESH_BLEED = 30; // ml/s per m that a hole grows

const NEVER_WAKES = 0.5; // damage to the brain, 0..1

/** Nobody gets up with an open skull. It ends the turned. */
const skullOpens = ({ phys, zombie }: Creature): boolean =>
  phys.dead || phys.brainDamage > NEVER_WAKES || Boolean(zombie);

/**
 * Opens the body at a wound, to a radius of `rad` m. Near an older hole, that one grows instead. Who strikes a head sees to
 * its brain first.
 */
export function addCavity(c: Creature, wound: Wound, head: boolean, wanted: number): void {
  if (head && !skullOpens(c)) return;
  if (!S.fx.skinHoles) {
    tornFlesh(c, wound, Math.max(0, wanted - wound.hole));
    return;
  }
  const near = isDefect(wound) ? undefined : defectNear(c, wound, head, wanted);
  const w = near ?? wound;
  const rad = near ? Math.min(head ? 0.075 : 0.12, Math.max(wanted, near.hole + 0.35 * wanted)) : wanted;
  const grow = isDefect(w) ? rad - w.hole : rad;
  if (grow <= 0.002) return;

  w.kind = head ? WOUND.HEAD_DEFECT : WOUND.DEFECT;
  w.hole = Math.max(w.hole, rad);
  w.size = 1.4 * w.hole;
  c.marks.dirty = true;
  tornFlesh(c, w, grow);
  showInside(c);
  if (head) return;
  if (w.hole >= 0.03 && !w.gutted && c.eviscerate(w, 0.5 + 8 * w.hole)) w.gutted = true;
  c._torsoRing(w);
}

function tornFlesh(c: Creature, w: Wound, grow: number): void {
  if (w.detached) return;
  c.phys.addBleed('tissue', 'a.muscle', FLESH_BLEED * grow, false, w, 0.3);
}

function defectNear(c: Creature, w: Wound, head: boolean, rad: number): Wound | undefined {
  const kind = head ? WOUND.HEAD_DEFECT : WOUND.DEFECT;
  return c.wounds.find(
    (q) => q !== w && q.kind === kind && !q.detached && distance(q.rp, w.rp) < q.hole + 0.5 * rad + 0.03,
  );
}

function showInside(c: Creature): void {
  showMarks(c.mats.normal, true);
  if (c.cavView) c.cavView.refresh();
  else c.cavView = new CavityView(c);
}

/** Lets intestine hang from a wound in the belly's wall. `maxLen` in m. */
export function eviscerate(c: Creature, w: Wound, maxLen: number): boolean {
  const [x, y, z] = w.rp;
  if (!c.def.gutAt?.({ x, y, z }) || !Viscera.canSpawn() || c.viscera.length >= BODY_LOOPS) return false;
  // Two of different length read as a bunch.
  c.viscera.push(new Viscera(c, w, maxLen));
  if (Viscera.canSpawn()) c.viscera.push(new Viscera(c, w, 0.7 * maxLen));
  w.hole = Math.max(w.hole, 0.011);

  const { organ } = c.phys;
  organ.intestine = Math.max(0, (organ.intestine ?? 1) - 0.4);
  c.phys.addBleed('organ', 'a.intestine', 2.5, true, w, 1.4);
  c.brain?.onTrauma(0.6);
  return true;
}
