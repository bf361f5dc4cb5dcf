// drawing.ts: hemp ropes as they are seen: strands, a loop round each tied limb, and a knot with its nail in each wall.
// Three instanced meshes draw all of them.

import {
  type BufferGeometry,
  CylinderGeometry,
  DynamicDrawUsage,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  TorusGeometry,
  type TypedArray,
  Vector3,
} from 'three';
import { Kit } from '../../world/kit';
import type { World } from '../../world/world';
import { endAt, type RopeEnd } from './ends';
import { knotOf, placeLoop, TUBE } from './loops';
import { MAXR, NV, ROPE_R, type Rope } from './rope';
import { layStrand } from './strands';

const KNOT = 0.028; // m

const Z = new Vector3(0, 0, 1);

const A = new Vector3();
const B = new Vector3();
const middle = new Vector3();
const way = new Vector3();
const size = new Vector3();
const turn = new Quaternion();
const matrix = new Matrix4();

export class RopeMeshes {
  readonly strands: InstancedMesh;
  readonly loops: InstancedMesh; // and knots
  readonly nails: InstancedMesh;

  constructor(private readonly world: World) {
    const hemp = new MeshStandardMaterial({ color: 0x8f7a52, roughness: 0.95, metalness: 0 });
    const iron = new MeshStandardMaterial({ vertexColors: true, roughness: 0.4, metalness: 0.7 });
    this.strands = instances(new CylinderGeometry(1, 1, 1, 6, 1, true), hemp, MAXR * (NV - 1));
    this.loops = instances(new TorusGeometry(1, TUBE, 6, 16), hemp, 2 * MAXR);
    this.nails = instances(nail(), iron, 2 * MAXR);
    world.scene.add(this.strands, this.loops, this.nails);
  }

  /** `alpha`: where between two substeps the frame is drawn. `h`: s of world time since the last one. */
  update(list: readonly Rope[], alpha: number, h: number): void {
    this.strands.count = this.loops.count = this.nails.count = 0;
    for (const rope of list) {
      const { a, b, L } = rope;
      const slack = Math.max(0, L - drawnAt(a, alpha, A).distanceTo(drawnAt(b, alpha, B)));
      this.drawEnd(a, A, B);
      this.drawEnd(b, B, A);
      layStrand(rope, A, B, slack, h, this.world);
      this.drawStrand(rope);
    }
    show(this.strands);
    show(this.loops);
    show(this.nails);
  }

  /** Leaves `at` where the strand begins: on a limb that is beside the loop's middle. */
  private drawEnd(end: RopeEnd, at: Vector3, other: Vector3): void {
    if (end.k === 'wand') return;
    if (end.k === 'body') {
      put(this.loops, placeLoop(end, matrix));
      knotOf(matrix, other, at);
      return;
    }
    if (end.k === 'mover') way.copy(end.ln).applyQuaternion(end.m.quat);
    else way.copy(end.n);
    turn.setFromUnitVectors(Z, way);
    middle.copy(at).addScaledVector(way, 0.3 * KNOT);
    matrix.compose(middle, turn, size.setScalar(KNOT));
    put(this.loops, matrix);
    put(this.nails, matrix);
  }

  private drawStrand({ nodes }: Rope): void {
    const { strands } = this;
    const most = strands.instanceMatrix.count;
    for (let o = 0; o < 3 * (NV - 1) && strands.count < most; o += 3) {
      if (writeSegment(nodes, o, strands.instanceMatrix.array, 16 * strands.count)) strands.count++;
    }
  }
}

/** Lays a cylinder of radius and height 1 from the point at o to the next one. False where they are one. */
function writeSegment(p: Float32Array, o: number, m: TypedArray, at: number): boolean {
  const x = p[o + 3] - p[o];
  const y = p[o + 4] - p[o + 1];
  const z = p[o + 5] - p[o + 2];
  const length = Math.sqrt(x * x + y * y + z * z);
  if (length < 1e-5) return false;
  // Any two directions across it will do: across the vertical one, or across x where it is upright.
  const upright = Math.abs(y) > 0.9 * length;
  const across = upright ? Math.sqrt(y * y + z * z) : Math.sqrt(x * x + z * z);
  const k = ROPE_R / across;
  const ux = upright ? 0 : -z * k;
  const uy = upright ? z * k : 0;
  const uz = upright ? -y * k : x * k;
  const grow = 1 + ROPE_R / length; // closes the gap at a bend
  m[at] = ux;
  m[at + 1] = uy;
  m[at + 2] = uz;
  m[at + 4] = x * grow;
  m[at + 5] = y * grow;
  m[at + 6] = z * grow;
  m[at + 8] = (uy * z - uz * y) / length;
  m[at + 9] = (uz * x - ux * z) / length;
  m[at + 10] = (ux * y - uy * x) / length;
  m[at + 12] = p[o] + x / 2;
  m[at + 13] = p[o + 1] + y / 2;
  m[at + 14] = p[o + 2] + z / 2;
  return true;
}

/** Bodies and what moves are drawn between the substep's start and its end. */
function drawnAt(end: RopeEnd, alpha: number, out: Vector3): Vector3 {
  if (end.k === 'body') return out.fromArray(end.c.rag.renderPose(alpha), 3 * end.i);
  endAt(end, out);
  return end.k === 'mover' ? out.lerp(end.p0, 1 - alpha) : out;
}

function put(mesh: InstancedMesh, at: Matrix4): void {
  if (mesh.count < mesh.instanceMatrix.count) mesh.setMatrixAt(mesh.count++, at);
}

function show(mesh: InstancedMesh): void {
  mesh.visible = mesh.count > 0;
  if (mesh.visible) mesh.instanceMatrix.needsUpdate = true;
}

function instances(geometry: BufferGeometry, look: Material, most: number): InstancedMesh {
  const mesh = new InstancedMesh(geometry, look, most);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  mesh.castShadow = mesh.receiveShadow = true;
  mesh.frustumCulled = false;
  mesh.count = 0;
  mesh.visible = false;
  return mesh;
}

/** In units of the knot: its head lies in the middle, its shank goes into the wall. */
function nail(): BufferGeometry {
  return new Kit()
    .cyl(0.32, 0.14, 0x9a9da1, 0, 0, 0.28, Math.PI / 2, 0, 0, 12)
    .cyl(0.09, 1.3, 0x7d8085, 0, 0, -0.42, Math.PI / 2, 0, 0, 8)
    .geometry();
}
