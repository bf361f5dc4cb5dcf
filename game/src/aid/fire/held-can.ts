// held-can.ts: an extinguisher in the hands of somebody who came to help. Its hose hangs beside the can, or leads to the
// nozzle in the left hand.

import { Group, type Mesh, Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { BEND } from '../../body/motion/close-round';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { canModel, extinguisherModel, hoseModel, nozzleModel, VALVE } from './model';

const UP = new Vector3(0, 1, 0);
const AHEAD = new Vector3(0, 0, -1);
const AIMS = new Vector3(0, -0.3, -1).normalize(); // at the ground before a fire

const LEVERS = new Vector3(0, 0.018, 0.05); // m, the middle of what the hand holds

const at = new Vector3();
const way = new Vector3();

export class HeldCan extends Group {
  private readonly resting = extinguisherModel();
  private readonly can = canModel();
  private readonly hose = hoseModel();
  private readonly nozzle = nozzleModel();
  private readonly aimed: readonly Mesh[] = [this.can, this.hose, this.nozzle];

  constructor() {
    super();
    this.nozzle.quaternion.setFromUnitVectors(AHEAD, AIMS);
    this.add(this.resting, ...this.aimed);
    for (const part of this.aimed) part.visible = false;
  }

  /** Hangs from the right hand, as the body is drawn. */
  follow(h: Human, aims: boolean): void {
    const pose = h.rag.renderPose(h.game.physAlpha);
    const turn = (h.face ?? h.loco.heading) + Math.PI;
    inHand(h, 1, pose, this.position).sub(at.copy(LEVERS).applyAxisAngle(UP, turn));
    this.rotation.set(0, turn, 0);
    this.resting.visible = !aims;
    for (const part of this.aimed) part.visible = aims;
    if (!aims) return;
    inHand(h, 0, pose, at).sub(this.position).applyAxisAngle(UP, -turn);
    this.nozzle.position.copy(at);
    const { position, quaternion, scale } = this.hose;
    position.copy(VALVE);
    scale.z = way.subVectors(at, VALVE).length();
    quaternion.setFromUnitVectors(AHEAD, way.divideScalar(scale.z));
  }
}

/** The bend of the fingers of a hand in a pose. */
export function inHand({ rag }: Human, s: 0 | 1, pose: ArrayLike<number>, out: Vector3): Vector3 {
  out.fromArray(pose, 3 * (P.WRI_L + s));
  way
    .fromArray(pose, 3 * (P.HAND_L + s))
    .sub(out)
    .normalize();
  out.addScaledVector(way, BEND.along);
  way.fromArray(rag.frames, 16 * (s === 0 ? B.HAND_L : B.HAND_R)).normalize(); // to the body's left at rest
  return out.addScaledVector(way, s === 0 ? -BEND.out : BEND.out);
}
