// struct-damage.ts: what a bullet, a fragment or a blade does to the bones, organs, vessels and nerves on its path.

import { chance } from '../../core/random';
import { S } from '../../core/settings';
import { type AnatomyStruct, KIND } from '../anatomy/structures';
import type { StructHit } from '../health/ballistics';
import type { Physiology } from '../health/physiology';
import { openFracture } from '../health/trauma';
import type { Creature } from './creature';
import type { ShotFx } from './shots';
import type { Wound } from './wounds';

/**
 * Damages every structure of `hits` once. `pickWound` names the skin wound that blood from a depth t flows out of;
 * `seen` holds what this projectile or blow has damaged before.
 */
export function structHits(
  c: Creature,
  hits: readonly StructHit[],
  pickWound: (t: number) => Wound,
  sevK: number,
  frag: boolean,
  blade: boolean,
  fx: ShotFx,
  seen: Set<string>,
): void {
  const { phys } = c;
  // An id in `seen` is skipped, so a bone met as two segments is hurt once. The caller owns the
  // set and can pass it again to carry that over to a later call. The index goes into `hitStructs`
  // even for a skipped hit.
  for (const h of hits) {
    const { s } = h;
    c.hitStructs.add(s.index);
    // Shells never enter `seen`, so two hits on one shell add two fracture entries.
    if (s.kind !== KIND.SHELL) {
      if (seen.has(s.id)) continue; // another segment of the same bone or vessel
      seen.add(s.id);
    }
    // A hit with `close` 0.8 from a fragment at `sevK` 0.7 has severity 0.56, and the thresholds
    // below compare against that product.
    const sev = h.close * sevK;
    const w = pickWound(h.t);
    switch (s.kind) {
      case KIND.BONE:
        if (blade) phys.addPlain('tissue', `a.${s.id}`, 0.4);
        else c._boneHit(s, h, sev, frag);
        break;
      case KIND.SHELL:
        if (!blade) phys.addPlain('fracture', `a.${s.id}`, 0.6);
        break;
      case KIND.ORGAN:
        c._organHit(s, h, sev, w, frag);
        break;
      case KIND.ARTERY:
      case KIND.VEIN:
        vesselHit(phys, s, sev, w, frag);
        break;
      case KIND.NERVE:
        nerveHit(phys, s, sev);
        break;
      case KIND.CORD:
        cordHit(phys, s, sev);
        break;
    }
    // Set for shells too; applyShot reads it afterwards to choose the sound of a skull.
    if (s.bone === c.def.HEAD_BONE) fx.head = true;
  }
}

/**
 * Above 0.45 the vessel bleeds at its full rate, otherwise at 0.4 of it. With `bleed` 10, a
 * fragment at severity 0.3 gives 10 * 0.4 * 0.7 = 2.8. Only an artery that bleeds outwards marks
 * the skin wound as arterial.
 */
function vesselHit(phys: Physiology, s: AnatomyStruct, sev: number, w: Wound, frag: boolean): void {
  const cut = sev > 0.45 ? 1 : 0.4;
  const rate = (s.bleed ?? 0) * cut * (frag ? 0.7 : 1);
  const artery = s.kind === KIND.ARTERY;
  phys.addBleed(artery ? 'artery' : 'vein', `a.${s.id}`, rate, !!s.internal, w, 0.2);
  if (artery && !s.internal) w.arterial = true;
}

const sideIndex = (left: boolean) => (left ? 0 : 1);

/**
 * `left` is the share of function that remains. Math.min keeps the worst value, so a later graze
 * can't restore a cut nerve. The cauda is a single number, the others are pairs by side, and the
 * optic nerve adds nothing but the injury entry.
 */
function nerveHit(phys: Physiology, s: AnatomyStruct, sev: number): void {
  const left = sev > 0.35 ? 0 : 0.45;
  const { nerve } = phys;
  if (s.nerve === 'cauda') nerve.cauda = Math.min(nerve.cauda, left);
  else if (s.nerve && s.nerve !== 'optic') weaken(phys, s.nerve, s.side === 1, left);
  phys.addPlain('nerve', `a.${s.id}`, 0.7);
}

type PairedNerve = Exclude<keyof Physiology['nerve'], 'cauda'>;

function weaken(phys: Physiology, name: PairedNerve, isLeft: boolean, left: number): void {
  const pair = phys.nerve[name];
  const side = sideIndex(isLeft);
  pair[side] = Math.min(pair[side], left);
}

function cordHit(phys: Physiology, s: AnatomyStruct, sev: number): void {
  const level = s.level;
  if (!level) return;
  const left = sev > 0.15 ? 0 : 0.35;
  phys.cord[level] = Math.min(phys.cord[level], left);
  // The diaphragm's nerves leave the cord high in the neck.
  if (level === 'c_high') phys.breathDrive = Math.min(phys.breathDrive, left);
  // Lower in the neck, breathing keeps 0.55 after a full cut and 0.9 after a lesser one, against 0
  // and 0.35 above.
  if (level === 'c_low') phys.breathDrive = Math.min(phys.breathDrive, 0.55 + left);
  phys.addPlain('cord', `a.cord_${level}`, 0.4);
}

/**
 * The first matching trait decides, and a bone with none of them goes to otherBoneHit. The pelvis
 * bleeds inwards with no skin wound to flow from, hence the null.
 */
export function boneHit(c: Creature, s: AnatomyStruct, h: StructHit, sev: number, frag: boolean): void {
  const { phys } = c;
  if (s.longBone !== undefined) longBoneHit(c, s, s.longBone, h, sev, frag);
  else if (s.rib) ribHit(c, s.side === 1);
  else if (s.pelvis) {
    phys.pelvisIntact = false;
    phys.addBleed('organ', 'a.pelvis', 4, true, null, 0.9);
  } else if (s.spine) phys.addPlain('fracture', `a.spine_${s.spine}`, 0.7);
  else otherBoneHit(phys, s);
}

function longBoneHit(
  c: Creature,
  s: AnatomyStruct,
  li: number,
  h: StructHit,
  sev: number,
  frag: boolean,
): void {
  const square = sev > 0.3;
  // A bullet above severity 0.3 always breaks the bone, a grazing one in 55 of 100 cases. A
  // fragment at severity 0.7 has a chance of 0.18 + 0.21 = 0.39.
  const breaks = frag ? 0.18 + 0.3 * sev : square ? 1 : 0.55;
  if (!chance(breaks)) {
    c.phys.addPlain('tissue', `a.${s.id}`, 0.5);
    return;
  }
  // A long bone may come as two halves, each with its own `u`. In half 1, `u` 0.4 becomes 0.2 +
  // 0.5 = 0.7 of the whole bone.
  const along = 0.5 * h.u + (s.half === 1 ? 0.5 : 0);
  // When the ragdoll refuses the break, no injury is recorded either.
  if (!c.rag.fracture(li, along)) return;
  c.phys.addPlain(sev > 0.55 ? 'comminuted' : 'fracture', `a.${s.id}`, 0.9);
  if (!frag && sev > 0.7 && chance(0.3)) openFracture(c, li, true);
}

function ribHit(c: Creature, left: boolean): void {
  c.phys.addPlain('fracture', left ? 'a.ribs_l' : 'a.ribs_r', 0.55);
  if (!chance(0.25)) return;
  // The broken end goes into the lung.
  const lung = left ? 'lungL' : 'lungR';
  c.phys[lung] = Math.max(0, c.phys[lung] - 0.15);
  c._pneumo.push(lung);
}

/** The nerve that runs by a small bone, and what is left of it when the bone breaks. */
const BONE_NERVES: readonly (readonly [bone: string, nerve: PairedNerve, left: number])[] = [
  ['clavicle', 'plexus', 0.6],
  ['scapula', 'plexus', 0.8],
  ['hand', 'median', 0.4],
  ['foot', 'peroneal', 0.5],
  ['patella', 'femoral', 0.3],
];

/**
 * A broken clavicle_l leaves at most 0.6 of the left plexus. An id without the ending _l counts as
 * right.
 */
function otherBoneHit(phys: Physiology, s: AnatomyStruct): void {
  for (const [bone, nerve, left] of BONE_NERVES) {
    if (s.id.startsWith(bone)) weaken(phys, nerve, s.id.endsWith('_l'), left);
  }
  phys.addPlain('fracture', `a.${s.id}`, 0.6);
}

export function organHit(
  c: Creature,
  s: AnatomyStruct,
  h: StructHit,
  sev: number,
  w: Wound,
  frag: boolean,
): void {
  const { phys } = c;
  const organ = s.organ ?? s.id;
  const weak = frag ? 0.6 : 1;
  // Severity 0.5 and a chord of 0.05 give 0.45 + 0.2 + 0.3 = 0.95, or 0.57 for a fragment. An
  // organ with no entry yet counts as whole, 1.
  const dmg = Math.min(1, (0.45 + 0.4 * sev + 6 * h.chord) * weak);
  phys.organ[organ] = Math.max(0, (phys.organ[organ] ?? 1) - dmg);
  c.organs?.onHit(organ, dmg, w);

  const bleed = (rate: number, internal: boolean, pain: number) =>
    phys.addBleed('organ', `a.${organ}`, rate, internal, w, pain);
  switch (organ) {
    case 'brain':
      phys.brainHit = true;
      // One hit with `dmg` of 0.75 or more reaches 1 and kills. The cerebellum adds 0.35 at most,
      // so it takes three such hits alone.
      hurtBrain(c, 'a.brain', 0.55 + 0.6 * dmg, w);
      break;
    case 'cerebellum':
      phys.ataxia = Math.min(1, phys.ataxia + 0.5 + 0.5 * dmg);
      phys.concuss = Math.min(1, Math.max(phys.concuss, 0.45 + 0.4 * dmg));
      hurtBrain(c, 'a.cerebellum', 0.15 + 0.2 * dmg, w);
      break;
    case 'brainstem':
      phys.addPlain('brain', 'a.brainstem', 0);
      // Has to come before the kill, while `dead` still tells whether this hit is the one that
      // ends the life.
      if (!phys.dead && !S.debug.godMode) openSkull(c, w);
      phys.kill('brainstem');
      break;
    case 'heart':
      // Uses severity, not `dmg`: a bullet at severity 1 takes the whole heart, a fragment 0.6 of
      // it.
      phys.heart = Math.max(0, phys.heart - (0.55 + 0.45 * sev) * weak);
      bleed((s.bleed ?? 0) * dmg, true, 0.8);
      break;
    case 'lung_l':
    case 'lung_r': {
      const lung = organ === 'lung_l' ? 'lungL' : 'lungR';
      phys[lung] = Math.max(0, phys[lung] - 0.3);
      bleed((s.bleed ?? 0) * dmg, true, 0.6).pneumo = lung;
      phys.addPlain('pneumo', `a.${organ}`, 0);
      c._pneumo.push(lung);
      break;
    }
    case 'trachea':
      phys.airway = Math.max(0, phys.airway - 0.55);
      bleed(1.5, false, 0.6);
      break;
    case 'eye_l':
    case 'eye_r': {
      const eye = organ === 'eye_l' ? 'eyeL' : 'eyeR';
      phys[eye] = Math.max(0, phys[eye] - (frag ? 0.75 : 1));
      phys.addPlain('organ', `a.${organ}`, 0.9);
      break;
    }
    default:
      bleed((s.bleed ?? 3) * dmg, true, 0.65);
  }
}

/**
 * Damage adds up over hits and death comes at 1. In god mode the damage still counts but nobody
 * dies of it. `wasDead` keeps a corpse from getting another scalp bleed.
 */
function hurtBrain(c: Creature, key: string, damage: number, w: Wound): void {
  const { phys } = c;
  const wasDead = phys.dead;
  phys.brainDamage = Math.min(1, phys.brainDamage + damage);
  phys.addPlain('brain', key, 0);
  if (phys.brainDamage < 1 || S.debug.godMode) return;
  if (!wasDead) openSkull(c, w);
  phys.dead = true;
  phys.cardiacArrest = true;
  phys.deathCause = 'brain';
}

const SKULL_BLEEDS = 10; // ml/s of a person

/** Who dies by a hit in the brain lies in a pool: the vessels of the head are open. */
function openSkull({ phys }: Creature, w: Wound): void {
  // Scaled by blood volume, so a body with half the reference volume bleeds 5 ml/s.
  phys.addBleed('artery', 'a.scalp', (SKULL_BLEEDS * phys.volume) / S.physio.bloodVolume, false, w, 0);
}
