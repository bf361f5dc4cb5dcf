// marks.ts: marks on a pack's model for everything that the game has recognised in it by name.

import {
  Box3,
  Box3Helper,
  BoxGeometry,
  BufferGeometry,
  Group,
  Line,
  LineBasicMaterial,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  Vector3,
} from 'three';
import type { MeleeInspection, ModelInspection } from '../../packs/inspect/inspection';
import type { Marks } from './view';

const RED = 0xc8141e;
const WHITE = 0xf2f2f2;
const GREY = 0x8b8e92;
/**
 * Shared by all marked models and not entered in `owned`, so `free` leaves it for the next one.
 */
const UNKNOWN = new MeshStandardMaterial({ color: 0xd88a90, roughness: 0.7 }); // pink
const BLOODY = new MeshStandardMaterial({ color: 0x6e0d12, roughness: 0.4 });
const ON_TOP = 10; // drawn after the model, through it
const RED_POINTS = new Set(['pt_grip', 'pt_muzzle']);
const AHEAD = new Vector3(1, 0, 0);

/** Hides what only stands for a place, and parts that are not mounted. */
export function markGun({ scene, points, slots, unknown, size }: ModelInspection): Marks {
  const marks = new Marking(size);
  for (const mesh of meshesOf(scene)) {
    const name = nameOf(mesh);
    // A mesh named slot_ gives its bounds to a wire box and is then hidden. Hiding comes before
    // the test for unknown names, so a hidden part never turns pink.
    if (name.startsWith('slot_')) marks.frame(new Box3().setFromObject(mesh));
    if (/^(slot|var)_/.test(name)) mesh.visible = false;
    else if (unknown.includes(name)) mesh.material = UNKNOWN;
  }
  for (const [kind, at] of Object.entries(points)) marks.point(at, RED_POINTS.has(kind) ? RED : WHITE);
  // Slots with a size are passed over here; the wire boxes for slot_ meshes come from the loop
  // above.
  for (const { origin, size: room } of Object.values(slots)) if (!room) marks.place(origin);
  const { pt_sight_rear: rear, pt_sight_front: front, pt_muzzle: muzzle } = points;
  // One and a half times the model's diagonal, but at least 1 m: a diagonal of 0.9 gives 1.35, one
  // of 0.5 gives 1.
  const length = Math.max(1, 1.5 * size.length());
  // The clone keeps `front` as it is, since `sub` and `setLength` change their vector in place.
  if (rear && front) marks.line(rear, front.clone().sub(rear).setLength(length), RED);
  if (muzzle) marks.line(muzzle, AHEAD.clone().setLength(length), GREY);
  return marks;
}

export function markMelee({ scene, handle, tip, blood, size }: MeleeInspection): Marks {
  const marks = new Marking(size);
  for (const mesh of meshesOf(scene)) if (blood.includes(nameOf(mesh))) mesh.material = BLOODY;
  if (handle) {
    marks.point(handle, RED);
    marks.line(handle, AHEAD.clone().setLength(Math.max(0.3, 1.3 * size.length())), RED);
  }
  if (tip) marks.point(tip, WHITE);
  return marks;
}

/**
 * Collects the marks in one group and remembers what each of them holds on the graphics card.
 */
class Marking implements Marks {
  readonly group = new Group();
  private readonly side: number; // m, of a point's cube
  private readonly owned: (BufferGeometry | Material)[] = [];

  constructor(size: Vector3) {
    // 1.2% of the diagonal, but at least 6 mm: 12 mm for a model of 1 m, and the minimum for
    // anything under 0.5 m.
    this.side = Math.max(0.006, 0.012 * size.length());
  }

  point(at: Vector3, color: number): void {
    const { side } = this;
    const look = new MeshBasicMaterial({ color, depthTest: false, transparent: true });
    this.add(new Mesh(new BoxGeometry(side, side, side), look)).position.copy(at);
  }

  /** A place without a size. */
  place(at: Vector3): void {
    const side = 2.5 * this.side;
    this.frame(new Box3().setFromCenterAndSize(at, new Vector3(side, side, side)));
  }

  frame(box: Box3): void {
    // The helper keeps its own material with the depth test on, so the model hides the edges
    // behind it, unlike cubes and lines.
    this.add(new Box3Helper(box, WHITE));
  }

  line(from: Vector3, way: Vector3, color: number): void {
    // `way` is an offset from `from`, not the end point.
    const ends = new BufferGeometry().setFromPoints([from, from.clone().add(way)]);
    this.add(new Line(ends, new LineBasicMaterial({ color, depthTest: false, transparent: true })));
  }

  free(): void {
    // Leaves the group where it is; whoever added it to a scene takes it out.
    for (const thing of this.owned) thing.dispose();
  }

  private add<T extends Object3D & { geometry: BufferGeometry; material: Material | Material[] }>(
    mark: T,
  ): T {
    mark.renderOrder = ON_TOP;
    // Every mark must come through here, or `free` misses it. `flat` takes one material or a list
    // alike.
    this.owned.push(mark.geometry, ...[mark.material].flat());
    this.group.add(mark);
    return mark;
  }
}

const nameOf = ({ userData }: Object3D): string => String(userData.quvName ?? '');

function meshesOf(scene: Object3D): Mesh[] {
  const meshes: Mesh[] = [];
  // Visits hidden meshes too, so a model that is marked a second time still gets its slot boxes.
  scene.traverse((part) => {
    if (part instanceof Mesh) meshes.push(part);
  });
  return meshes;
}
