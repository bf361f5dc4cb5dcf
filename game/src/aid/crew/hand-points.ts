// hand-points.ts: where on the patient the hands belong for each thing that is done.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { LONG_BONES, P } from '../../body/skeleton/particles';
import { chest, elbowNear, followSkin, newChest, skinPoint } from '../body-points';
import type { ActionName, MedicAction } from './records';

const at = newChest();

const ONE_HAND: ReadonlySet<ActionName> = new Set([
  ...(['pulse', 'vitals', 'o2', 'iv', 'pain', 'txa', 'epi', 'sedate', 'anesth', 'stow'] as const),
]);
const AT_ELBOW: ReadonlySet<ActionName> = new Set(['iv', 'pain', 'txa', 'epi', 'sedate', 'anesth']);

/** Fills in what the action needs to be seen. */
export function aimHands(c: Creature, act: MedicAction, { loco }: Human): void {
  if (act.name === 'assist') return; // at the surgeon's hands
  const { def, rag } = c;
  const { pos, fwd } = chest(c, at);
  const particle = (i: number) => new Vector3().fromArray(rag.x, 3 * i);
  act.oneHand = ONE_HAND.has(act.name);
  act.normal.copy(fwd);
  if (act.name === 'surgery') aimKnife(c, act);
  else if (act.w) {
    act.point = c.woundWorld(act.w, new Vector3());
    c.woundNormal(act.w, act.normal);
    act.at = act.point.clone();
  } else if (act.name === 'limb') {
    act.point = pieceAt(c, act.d, new Vector3());
    act.normal.set(0, 1, 0);
    act.at = act.point.clone();
  } else if (act.name === 'splint') {
    onSkin(c, act, particle(LONG_BONES[act.li].mid), fwd);
    act.at = act.point?.clone() ?? null;
  } else if (act.name === 'pulse') onSkin(c, act, particle(def.kind === 'human' ? P.NECK : def.HEAD), fwd);
  else if (act.name === 'o2' || act.name === 'bvm') onSkin(c, act, particle(def.HEAD), fwd);
  else if (act.name === 'binder') onSkin(c, act, particle(def.ROOT), fwd);
  else if (AT_ELBOW.has(act.name) && def.kind === 'human') {
    onSkin(c, act, particle(elbowNear(c, loco.root)), UP);
    act.at = act.point?.clone() ?? null; // an arm may lie far out
  } else onSkin(c, act, act.point ?? pos.clone(), fwd);
}

const UP = new Vector3(0, 1, 0);

/** The palm lies on the skin, not in the middle of the body. */
function onSkin(c: Creature, act: MedicAction, inside: Vector3, outward: Vector3): void {
  act.point = inside;
  act.skin = skinPoint(c, inside, outward);
  if (act.skin) followSkin(c, act.skin, inside, slope);
}

const slope = new Vector3();

const CHEST_SIDE: ReadonlySet<string> = new Set(['a.heart', 'a.trachea', 'a.lungs_blast']);

function aimKnife(c: Creature, act: MedicAction): void {
  const { inj } = act;
  const wound = inj?.wound;
  if (wound && wound !== -1 && !wound.detached) {
    act.point = c.woundWorld(wound, new Vector3());
    c.woundNormal(wound, act.normal);
    act.w = wound;
    act.bone = wound.bone;
  } else {
    const { pos, fwd } = chest(c, at);
    const high = Boolean(inj?.pneumo) || CHEST_SIDE.has(inj?.key ?? '');
    const inside = rootOf(c, new Vector3());
    onSkin(c, act, high ? pos.clone() : inside.lerp(pos, 0.35), fwd);
  }
  act.at = act.point?.clone() ?? null;
}

/** The middle of a severed part. */
export function pieceAt({ rag, def }: Creature, d: number, out: Vector3): Vector3 {
  out.set(0, 0, 0);
  let n = 0;
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i] !== d) continue;
    out.x += rag.x[3 * i];
    out.y += rag.x[3 * i + 1];
    out.z += rag.x[3 * i + 2];
    n++;
  }
  return n > 0 ? out.divideScalar(n) : out;
}

/** Keeps the hands on what moves. */
export function followAction(c: Creature, act: MedicAction): void {
  const wound = act.cutW ?? act.w;
  if (!act.point) return;
  if (wound) {
    c.woundWorld(wound, act.point);
    c.woundNormal(wound, act.normal);
  } else if (act.skin && act.name !== 'stow') {
    followSkin(c, act.skin, act.point, slope);
    act.normal.copy(chest(c, at).fwd);
  }
  // Whose patient rolls away moves after it, but not for every breath. A bag at the own hip would lead one away.
  if (act.name !== 'stow' && act.at && act.at.distanceToSquared(act.point) > FOLLOWS ** 2)
    act.at.copy(act.point);
}

const FOLLOWS = 0.3; // m
