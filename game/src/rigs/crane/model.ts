// model.ts: the crane as it is drawn, between the last two substeps.

import { Group, Mesh, MeshBasicMaterial, type Scene, SphereGeometry } from 'three';
import { approach } from '../../core/maths';
import { Kit } from '../../world/kit';
import { LEVERS } from './cab';
import type { CabPane } from './cab-glass';
import type { Crane } from './crane';
import { DARK } from './paint';
import { MAGNET, PIN } from './pose';
import { CraneRopes } from './ropes';
import { boomKit, hookKit, houseKit, magnetKit } from './structure';

const LAMP = { on: 0x46ff6e, off: 0x1a3a1f };
const EASE = 14; // 1/s of the levers

/**
 * House, hook and magnet are public because the crane hands them to its colliders as what is drawn
 * for each.
 */
export class CraneModel {
  readonly house = new Group();
  private readonly boom = boomKit().mesh({ roughness: 0.55 });
  readonly hook = hookKit().mesh({ roughness: 0.5 });
  readonly magnet = magnetKit().mesh({ roughness: 0.5, metalness: 0.4 });
  /**
   * Both lamps share this one material, so a single colour change switches the two together.
   */
  private readonly lamp = new MeshBasicMaterial({ toneMapped: false });
  private readonly levers = LEVERS.z.map(lever);
  private readonly ropes = new CraneRopes();

  constructor(scene: Scene, panes: readonly CabPane[]) {
    // The boom turns about its own origin, so that is set on the pin; `phi` can then go straight
    // into its rotation.
    this.boom.position.set(PIN.x, PIN.y, 0);
    this.house.add(houseKit().mesh(), this.boom, ...this.levers, ...panes.map(({ m }) => m));
    for (const z of [-0.12, 0.12]) {
      const lamp = new Mesh(new SphereGeometry(0.05, 12, 8), this.lamp);
      lamp.position.set(0, MAGNET.y + 0.27, z);
      this.magnet.add(lamp);
    }
    // Hook, magnet and ropes stay out of the house group: their poses are already in world space,
    // and the house would turn them a second time.
    scene.add(this.house, this.hook, this.magnet, this.ropes.mesh);
  }

  /**
   * Needs `shown` blended and its tip worked out beforehand, since the ropes start from that tip.
   */
  update(C: Crane, dt: number): void {
    const { axis, shown, ctl } = C;
    this.house.position.copy(axis);
    this.house.rotation.y = shown.theta;
    this.boom.rotation.z = shown.phi;
    this.hook.position.copy(shown.H);
    this.hook.quaternion.copy(shown.magQ);
    this.magnet.position.copy(shown.magPos);
    this.magnet.quaternion.copy(shown.magQ);
    this.lamp.color.set(C.magnet ? LAMP.on : LAMP.off);
    this.ropes.lay(C);

    const [left, right] = this.levers;
    const ease = approach(EASE, dt);
    // Levers lean the way the key asks: slewing left gives `slew` 1, so the target is -0.4 rad and
    // the knob goes towards -Z, the operator's left when facing along the boom.
    left.rotation.x += (-0.4 * ctl.slew - left.rotation.x) * ease;
    left.rotation.z += (0.4 * ctl.luff - left.rotation.z) * ease;
    right.rotation.z += (-0.4 * ctl.hoist - right.rotation.z) * ease;
    this.house.updateMatrixWorld(); // bullets meet its panes before the next picture
  }
}

/** It leans from its foot. */
function lever(z: number): Mesh {
  const k = new Kit().cyl(0.014, 0.2, DARK, 0, 0.1, 0, 0, 0, 0, 8).sphere(0.038, 0xc8141e, 0, 0.21, 0, 12);
  const mesh = k.mesh();
  mesh.position.set(LEVERS.x, LEVERS.y, z);
  return mesh;
}
