// ghosts.ts: the see-through body that stands where the next one will be placed.

import { type BufferGeometry, Group, Mesh, type Scene } from 'three';
import type { BodyDef } from '../../body/shape/body-def';
import type { MeshBody } from '../../body/shape/mesh-body';
import { isCutFace } from '../../body/shape/regions';
import { frontMaterial, ghostMaterial, withLines } from './ghost-skin';
import type { Place } from './placing';
import { LOW_SEAT, SEAT, seated } from './seated-shape';

const WHITE = 0xf2f2f2;
const RED = 0xc8141e;

/**
 * Counts body definitions, not shapes: one definition may hold three, one for each pose.
 */
const MOST_BODIES = 4;

export type GhostPose = 'stands' | 'sits' | 'sits low';

export class Ghosts {
  readonly group = new Group();
  private hair: Mesh[] = [];
  private hairOf: BufferGeometry | null = null;
  private readonly front = frontMaterial();
  /**
   * Shared by the meshes of bodies, hair and gear, so one colour change in `show` tints them
   * together.
   */
  private readonly skin = ghostMaterial();
  private readonly shapes = new Map<BodyDef, Partial<Record<GhostPose, Group>>>();

  constructor(scene: Scene) {
    this.group.visible = false;
    scene.add(this.group);
  }

  /** `hair`: of who has some beside the painted one. */
  show(
    def: BodyDef,
    { p, heading, valid, seat, ride, low }: Place,
    hair: BufferGeometry | null = null,
  ): void {
    const sits = low ? 'sits low' : 'sits';
    const shape = this.shape(def, (seat ?? ride) ? sits : 'stands');
    for (const other of this.group.children) other.visible = other === shape;
    // Hair keeps its standing height, while `seated` lowers a point at 1.6 to 1.6 - 0.925 + 0.54 =
    // 1.215 on an ordinary seat. Unbent hair would float 0.385 above its head.
    this.showHair(shape, (seat ?? ride) ? null : hair);
    shape.position.copy(p);
    shape.rotation.y = heading;
    this.skin.color.setHex(valid ? WHITE : RED);
    this.group.visible = true;
  }

  private showHair(shape: Group, hair: BufferGeometry | null): void {
    // Compared by identity: another geometry object, even with equal points, has the meshes built
    // anew, and null just clears them.
    if (hair !== this.hairOf) {
      for (const mesh of this.hair) {
        mesh.removeFromParent();
        mesh.geometry.dispose();
      }
      this.hair = hair ? this.meshesOf(hair) : [];
      this.hairOf = hair;
    }
    if (this.hair[0]?.parent !== shape && this.hair.length > 0) shape.add(...this.hair);
  }

  hide(): void {
    this.group.visible = false;
  }

  /** Built at its first use, and kept. */
  shape(def: BodyDef, pose: GhostPose): Group {
    const poses = this.shapes.get(def) ?? {};
    this.shapes.set(def, poses);
    if (this.shapes.size > MOST_BODIES) this.forgetOldest();
    poses[pose] ??= this.build(def, pose);
    return poses[pose];
  }

  /** A piece of gear as see-through as the body that wears it. */
  meshesOf({ attributes, index }: BufferGeometry): Mesh[] {
    // Without an index every three points in a row are a triangle, so the corners are numbered 0,
    // 1, 2 and on.
    const corners = index?.array ?? Array.from({ length: attributes.position.count }, (_, i) => i);
    return this.drawn(new Float32Array(attributes.position.array), new Uint32Array(corners));
  }

  private drawn(points: Float32Array, triangles: Uint32Array): Mesh[] {
    const geometry = withLines(points, triangles);
    return [this.front, this.skin].map((material, order) => {
      const mesh = new Mesh(geometry, material);
      mesh.frustumCulled = false;
      // The front gets 6 and the skin 6.1, so the front is drawn first.
      mesh.renderOrder = 6 + 0.1 * order;
      return mesh;
    });
  }

  /** Each change of a design is another body. That of ordinary men came first, and stays. */
  private forgetOldest(): void {
    // A Map keeps the order of first insertion, and setting a known key again does not move it.
    // With A, B, C, D and then E, it is B that goes, even if it was shown just before E.
    const [, [def, poses]] = this.shapes;
    this.shapes.delete(def);
    for (const shape of Object.values(poses)) {
      shape.removeFromParent();
      // Gear hangs here as groups, which are skipped: they are kept elsewhere and can move on to
      // another body.
      for (const child of shape.children) if (child instanceof Mesh) child.geometry.dispose();
    }
  }

  private build({ BODY, scale = 1 }: BodyDef, pose: GhostPose): Group {
    const points = pose === 'stands' ? BODY.pos : seated(BODY.pos, pose === 'sits' ? SEAT : LOW_SEAT);
    const shape = new Group().add(...this.drawn(points, outsideOf(BODY)));
    // Also scales what is hung on the shape later, so hair and gear stay in the measures of the
    // standard body.
    shape.scale.setScalar(scale);
    this.group.add(shape);
    return shape;
  }
}

/** A third of a body's triangles are cut faces inside it. */
function outsideOf({ idx, triCut, tris }: MeshBody): Uint32Array {
  const outside = new Uint32Array(idx.length);
  let count = 0;
  for (let t = 0; t < tris; t++) {
    if (isCutFace(triCut[t])) continue;
    for (let k = 3 * t; k < 3 * t + 3; k++) outside[count++] = idx[k];
  }
  // Cut to what was written: of three triangles with one cut face, 6 of 9 places are filled, and
  // the zeros behind them must not be drawn as corners.
  return outside.subarray(0, count);
}
