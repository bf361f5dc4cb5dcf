// held-can.ts: an extinguisher in the hands of somebody who came to help. Its hose hangs beside the can, or leads to the
// nozzle in the left hand.

import { Group, type Mesh, Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { extinguisherModel, hoseModel, nozzleModel, VALVE } from './model';

const UP = new Vector3(0, 1, 0);
const AHEAD = new Vector3(0, 0, -1);
const AIMS = new Vector3(0, -0.3, -1).normalize(); // at the ground before a fire

const at = new Vector3();
const way = new Vector3();

export class HeldCan extends Group {
  private readonly resting = extinguisherModel();
  private readonly can = extinguisherModel(false);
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
  follow({ rag, game, face, loco }: Human, aims: boolean): void {
    const pose = rag.renderPose(game.physAlpha);
    const turn = (face ?? loco.heading) + Math.PI;
    this.position.fromArray(pose, 3 * P.HAND_R);
    this.rotation.set(0, turn, 0);
    this.resting.visible = !aims;
    for (const part of this.aimed) part.visible = aims;
    if (!aims) return;
    at.fromArray(pose, 3 * P.HAND_L)
      .sub(this.position)
      .applyAxisAngle(UP, -turn);
    this.nozzle.position.copy(at);
    const { position, quaternion, scale } = this.hose;
    position.copy(VALVE);
    scale.z = way.subVectors(at, VALVE).length();
    quaternion.setFromUnitVectors(AHEAD, way.divideScalar(scale.z));
  }
}
