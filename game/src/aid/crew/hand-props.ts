// hand-props.ts: what a paramedic holds for each thing that is done.

import { type Object3D, Vector3 } from 'three';
import { P } from '../../body/skeleton/particles';
import { HeldCan } from '../fire/held-can';
import { ivModel, maskModel } from '../props/attached';
import { aedModel } from '../props/devices';
import { followShadows } from '../props/held-shadow';
import { phoneModel } from '../props/phone';
import { openJaws, punchModel, spreaderModel } from '../props/rescue-tools';
import { DRUG, rollModel, syringeModel } from '../props/supplies';
import { scalpelModel, splintModel, zipModel } from '../props/tools';
import { tourniquetModel } from '../props/tourniquet';
import type { ActionName, Medic } from './records';

/**
 * Gives back a maker, not a model, so each syringe is built only when its entry in the table is
 * called.
 */
const syringe = (drug: keyof typeof DRUG) => () => syringeModel(DRUG[drug]);

/**
 * An action without an entry leaves the hand empty. Makers listed under several names, such as
 * rollModel, count once in heldByMedics, whose Set compares functions; the two sedative entries
 * are separate closures and both stay.
 */
const HELD: Partial<Record<ActionName, () => Object3D>> = {
  dress: rollModel,
  assist: rollModel,
  binder: rollModel,
  tourniquet: tourniquetModel,
  txa: syringe('txa'),
  pain: syringe('painkiller'),
  epi: syringe('epi'),
  sedate: syringe('sedative'),
  anesth: syringe('sedative'),
  surgery: scalpelModel,
  stow: zipModel,
  iv: ivModel,
  o2: maskModel,
  photo: phoneModel,
  splint: splintModel,
  aed: () => aedModel().group,
  ext: () => new HeldCan(),
  punch: punchModel,
  spreader: spreaderModel,
};

const BACK = new Vector3(0, 0, -1);
/**
 * Both are scratch vectors shared by all medics: each call fills them anew, and nothing may keep a
 * reference to them.
 */
const from = new Vector3();
const to = new Vector3();

/** Into the right hand, as the body is drawn. */
export function drawProp({ h, job }: Medic): void {
  const { scene } = h.world;
  const key = job.act && HELD[job.act.name] ? job.act.name : '';
  if (key !== job.propKey) {
    // dropProp also clears propKey, so the new key has to be written after it, or the prop would
    // be made anew on each call.
    dropProp({ h, job });
    job.propKey = key;
    // 'pulse' has no entry, so a medic without an action gets no maker here.
    const made = HELD[job.act?.name ?? 'pulse']?.();
    if (key && made) {
      job.prop = made;
      scene.add(made);
    }
  }
  if (!job.prop) return;
  followShadows(job.prop);
  // The can places itself, so the wrist and hand pose below is skipped for it.
  if (job.prop instanceof HeldCan) {
    job.prop.follow(h, job.ff?.aims ?? false);
    return;
  }
  const pose = h.rag.renderPose(h.game.physAlpha);
  from.fromArray(pose, 3 * P.WRI_R);
  to.fromArray(pose, 3 * P.HAND_R);
  job.prop.position.copy(to);
  // Turns the model's -z axis along the line from wrist to hand. The subtraction overwrites
  // `from`, which is free again for the left hand below.
  job.prop.quaternion.setFromUnitVectors(BACK, from.subVectors(to, from).normalize());
  if (key !== 'spreader') return;
  job.prop.position.lerp(from.fromArray(pose, 3 * P.HAND_L), 0.5); // it is held by both
  openJaws(job.prop, job.act?.open ?? 0);
}

export function dropProp({ h, job }: Medic): void {
  if (job.prop) h.world.scene.remove(job.prop);
  job.prop = null;
  job.propKey = '';
}

/** For the warm-up. */
export const heldByMedics = (): Object3D[] => [...new Set(Object.values(HELD))].map((make) => make());
