// hand-previews.ts: the weapon that people get when they are placed: see-through in the ghost's hand, and turning beside it.

import { Box3, type BufferGeometry, Group, Mesh, type Object3D, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Game } from '../../game';
import { isGun } from '../../weapons/carried/gun-table';
import { armPreview, templateOf } from '../../weapons/carried/models';
import type { HandItem } from '../../weapons/carried/record';
import type { Ghosts } from './ghosts';

/** The right hand of the standard body at rest. */
export const GRIP = new Vector3(-0.215, 0.8, 0.0125);

interface Built {
  readonly of: unknown; // the model's data: another once its file has arrived
  readonly shape: Group;
}

export class HandPreviews {
  private readonly held = new Map<HandItem, Built>();
  private readonly turning = new Map<HandItem, Built>();

  constructor(
    private readonly game: Game,
    private readonly ghosts: Ghosts,
  ) {}

  /** In the frame of the standard body. */
  inHand(item: HandItem): Group {
    return this.known(this.held, item, (model) => {
      const shape = new Group();
      model.updateMatrixWorld(true);
      model.traverse((part) => {
        if (!(part instanceof Mesh)) return;
        const placed: BufferGeometry = part.geometry.clone();
        shape.add(...this.ghosts.meshesOf(placed.applyMatrix4(part.matrixWorld)));
      });
      pose(shape, item);
      return shape;
    });
  }

  /** Its middle at the origin. */
  alone(item: HandItem): Group {
    return this.known(this.turning, item, (model) => {
      model.traverse((part) => {
        part.frustumCulled = false;
      });
      const box = new Box3().setFromObject(model);
      const { x, y, z } = box.getSize(new Vector3());
      model.position.sub(box.getCenter(new Vector3()));
      const shape = new Group().add(model);
      shape.scale.setScalar(clamp(0.55 / Math.max(x, y, z), 1.4, 3.2));
      return shape;
    });
  }

  private known(built: Map<HandItem, Built>, item: HandItem, build: (model: Object3D) => Group): Group {
    const of = isGun(item) ? templateOf(this.game, item)?.userData : null;
    const last = built.get(item);
    if (last && last.of === of) return last.shape;
    last?.shape.removeFromParent();
    const model = armPreview(this.game, item);
    const there = model && !new Box3().setFromObject(model).isEmpty();
    const shape = there ? build(model) : new Group();
    built.set(item, { of, shape });
    return shape;
  }
}

const UP = new Vector3(0, 1, 0);
const ahead = new Vector3();

function pose(shape: Group, item: HandItem): void {
  shape.position.copy(GRIP);
  if (item === 'frag' || item === 'molotov') return;
  if (item === 'bat') {
    ahead.set(0, -1, 0.22).normalize(); // down along the leg
    shape.quaternion.setFromUnitVectors(UP, ahead);
    shape.position.addScaledVector(ahead, -0.12);
    return;
  }
  ahead.set(0, item === 'knife' ? -0.2 : -0.9, 1).normalize();
  shape.lookAt(ahead.negate().add(GRIP)); // a group looks along its +Z
  if (item !== 'ak' && item !== 'shotgun') return;
  shape.position.addScaledVector(ahead.copy(UP).applyQuaternion(shape.quaternion), 0.035);
}
