// triage.ts: what is most urgent for somebody who has a pulse. Both medics share one list and never take the same thing.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { WOUND } from '../../body/creature/wound-kind';
import type { Wound } from '../../body/creature/wounds';
import type { Injury } from '../../body/health/physiology';
import { isOverWater } from '../../body/mind/edges';
import { LONG_BONES } from '../../body/skeleton/particles';
import { type ActionName, action, type EmsTeam, type Medic, type MedicAction } from './records';
import { surgTarget } from './surgery';

const LIMBS: ReadonlySet<string> = new Set(['armL', 'armR', 'legL', 'legR']);
const NEAR = 12; // m within which severed parts are looked for
const WATCH = 8; // s after TXA, to see whether it is enough

export function plan(team: EmsTeam, medic: Medic): MedicAction {
  const { patient, did } = team;
  const { phys, rag, brain, state } = patient;
  const other = team.medics[1 - medic.job.role]?.job.act ?? null;
  const free = (name: ActionName): boolean => !did.has(name) && other?.name !== name;
  const next = (name: ActionName, dur: number, more: Partial<MedicAction> = {}): MedicAction =>
    action(name, dur, more, medic.h.loco.armNormal[1].clone());

  const wound = worstWound(patient, other);
  if (wound) return next(...wound);
  const d = severedPiece(team, other?.name === 'limb' || other?.name === 'stow' ? other.d : 0);
  if (d) return next('limb', 5, { d });
  const panics = (brain?.fear ?? 0) > 0.5 || state === 'crawl' || state === 'roll' || phys.perceivedPain > 1;
  if (free('sedate') && phys.conscious > 0.5 && panics) return next('sedate', 2);
  if (free('o2') && (phys.spo2 < 94 || phys.conscious < 0.8)) return next('o2', 2);
  const pelvis = phys.injuries.some(({ key, bleed, clot }) => key === 'a.pelvis' && bleed > 0 && clot < 0.9);
  if (free('binder') && pelvis) return next('binder', 4);
  const bleeds = phys.bleedRate > 0.3 || phys.airBleed > 0.02 || phys.injuries.some(bleedsInside);
  if (free('txa') && bleeds) return next('txa', 2.5);
  const operates = surgery(team, other, next);
  if (operates) return operates;
  if (free('iv') && phys.vf < 0.9) return next('iv', 4);
  if (free('pain') && phys.pain > 0.3 && phys.conscious > 0.3) return next('pain', 2.5);
  const li = LONG_BONES.findIndex(
    ({ mid }, i) => rag.fractured[i] && !rag.detached[mid] && !team.splinted.has(i),
  );
  if (li >= 0 && other?.name !== 'splint') return next('splint', 4, { li });
  return next('vitals', 3, { idle: true });
}

const bleedsInside = ({ internal, bleed }: Injury): boolean => internal && bleed > 0.2;

type Next = (name: ActionName, dur: number, more?: Partial<MedicAction>) => MedicAction;

function surgery(team: EmsTeam, other: MedicAction | null, next: Next): MedicAction | null {
  const { patient, did, treatT, txaT } = team;
  const inj = did.has('txa') && !did.has('surgeryDone') ? surgTarget(patient) : null;
  if (!inj) return null;
  if (treatT - txaT <= WATCH) return next('vitals', 2);
  if (other?.name === 'surgery') {
    const { at, skin, cutW, w } = other;
    return next('assist', 2, {
      at,
      skin,
      w: cutW ?? w,
      point: copy(other.point),
      normal: other.normal.clone(),
    });
  }
  const aware = patient.phys.conscious > 0.35;
  if (aware && !did.has('anesth')) return other?.name === 'anesth' ? null : next('anesth', 2.5);
  return next('surgery', 16, { inj });
}

const copy = (v: Vector3 | null): Vector3 | null => v?.clone() ?? null;

// ---- wounds

/** What leaves the body through a wound, ml/s. */
const bleeding = (c: Creature, w: Wound): number =>
  c.phys.injuries.reduce(
    (sum, i) => (i.wound === w && !i.internal ? sum + i.bleed * (1 - i.clot) * (1 - i.dress) : sum),
    0,
  );

function worstWound(
  c: Creature,
  other: MedicAction | null,
): [ActionName, number, Partial<MedicAction>] | null {
  const open = c.wounds
    .filter((w) => !w.detached && !w.dressed && !w.tq && !w.mouth)
    .map((w) => ({ w, rate: bleeding(c, w) }))
    .sort((a, b) => b.rate - a.rate);
  const taken = (name: ActionName, w: Wound) => other?.name === name && other.w === w;
  const artery = open.find(
    ({ w }) =>
      LIMBS.has(c.def.regionOf(w.bone)) &&
      !taken('tourniquet', w) &&
      c.phys.injuries.some((i) => i.wound === w && i.type === 'artery' && i.dress < 1),
  );
  if (artery) return ['tourniquet', 4, { w: artery.w }];
  const worst = open.find(
    ({ w, rate }) => (rate > 0.03 || w.kind === WOUND.STUMP || w.rate > 0.02) && !taken('dress', w),
  );
  return worst ? ['dress', 3, { w: worst.w }] : null;
}

/**
 * Number of a severed part that still lies about, 0 for none. The other half of a body is no part to collect, and nobody
 * dives for one.
 */
export function severedPiece({ patient, left }: EmsTeam, skip = 0): number {
  const { rag, def, sharkEaten, world } = patient;
  const half = (def.CUT_TORSO ?? -2) + 1;
  const o = 3 * def.ROOT;
  for (let i = 0; i < def.NP; i++) {
    const d = rag.detached[i];
    if (!d || d === skip || d === half || left.has(d) || sharkEaten?.[i]) continue;
    const x = rag.x[3 * i];
    const z = rag.x[3 * i + 2];
    const near = Math.hypot(x - rag.x[o], z - rag.x[o + 2]) < NEAR;
    if (near && !isOverWater(world, x, rag.x[3 * i + 1], z)) return d;
  }
  return 0;
}
