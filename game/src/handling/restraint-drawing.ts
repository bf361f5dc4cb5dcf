// restraint-drawing.ts: what is seen of locks and weights: a faint ring on the ground, an iron cuff, a ball, and all
// chains as one mesh.

import {
  DynamicDrawUsage,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  Quaternion,
  RingGeometry,
  type Scene,
  SphereGeometry,
  type Texture,
  TorusGeometry,
  Vector3,
} from 'three';
import type { Creature } from '../body/creature/creature';
import { BALL_R, type IronWeight, LINKS } from './iron-weight';

const MOST = 16 * LINKS; // links that are drawn
const LIFT = 0.005; // m over the ground
const TOWARD_LIMB = 0.02; // m: the cuff sits on the limb, not on the joint

const FRONT = new Vector3(0, 0, 1);
const ALONG = new Vector3(0, 1, 0);
const LINK_SHAPE = new Vector3(0.8, 1.35, 0.8);

const from = new Vector3();
const to = new Vector3();
const middle = new Vector3();
const way = new Vector3();
const turned = new Quaternion();
const quarter = new Quaternion().setFromAxisAngle(ALONG, Math.PI / 2);
const matrix = new Matrix4();

export class RestraintDrawing {
  readonly chain: InstancedMesh;
  private readonly iron = new MeshStandardMaterial({ color: 0x2c2d2f, metalness: 0.85, roughness: 0.55 });
  private readonly cuffShape = new TorusGeometry(1, 0.16, 8, 20);
  private readonly ballShape = new SphereGeometry(BALL_R, 20, 14);
  private readonly ringShape = new RingGeometry(0.34, 0.36, 40).rotateX(-Math.PI / 2);
  private readonly pinned = ringLook(0xe8e8e8, 0.35);
  private readonly puppet = ringLook(0xc8141e, 0.55);
  private links = 0; // written in this frame

  constructor(
    private readonly scene: Scene,
    reflections: Texture | null,
  ) {
    this.iron.envMap = reflections;
    this.chain = new InstancedMesh(new TorusGeometry(0.02, 0.0055, 6, 12), this.iron, MOST);
    this.chain.instanceMatrix.setUsage(DynamicDrawUsage);
    this.chain.count = 0;
    this.chain.frustumCulled = false;
    this.chain.castShadow = true;
    scene.add(this.chain);
  }

  // ---- what a weight is made of

  createCuff(c: Creature, i: number): Mesh {
    const cuff = this.add(new Mesh(this.cuffShape, this.iron));
    const r = 0.95 * c.def.RADIUS[i] + 0.012;
    cuff.scale.set(r, r, 1.6 * r);
    return cuff;
  }

  createBall(): Mesh {
    return this.add(new Mesh(this.ballShape, this.iron));
  }

  private add(part: Mesh): Mesh {
    part.castShadow = true;
    this.scene.add(part);
    return part;
  }

  // ---- rings

  createRing({ def }: Creature): Mesh {
    const ring = new Mesh(this.ringShape, this.pinned);
    ring.scale.setScalar(def.kind === 'human' ? 1 : def.bodyR / 0.2);
    this.scene.add(ring);
    return ring;
  }

  redden(ring: Mesh): void {
    ring.material = this.puppet;
  }

  /** One of each thing that needs a program of its own. */
  samples(): Group {
    const ball = new Mesh(this.ballShape, this.iron);
    ball.castShadow = true;
    return new Group().add(ball, this.chain.clone(), new Mesh(this.ringShape, this.pinned));
  }

  // ---- every frame

  /** `alpha`: how far the picture is between the last two substeps. */
  drawWeights(weights: readonly IronWeight[], alpha: number): void {
    const before = this.links;
    this.links = 0;
    for (const w of weights) this.drawWeight(w, alpha);
    this.chain.count = this.links;
    if (this.links > 0 || before > 0) this.chain.instanceMatrix.needsUpdate = true;
  }

  private drawWeight(w: IronWeight, alpha: number): void {
    const { c, i, nb, cuff, ball } = w;
    const pose = c.rag.renderPose(alpha);
    from.fromArray(pose, 3 * i);
    cuff.position.copy(from);
    if (nb >= 0) {
      way
        .fromArray(pose, 3 * nb)
        .sub(from)
        .normalize();
      cuff.position.addScaledVector(way, TOWARD_LIMB);
      cuff.quaternion.setFromUnitVectors(FRONT, way);
    }
    for (let k = 0; k < LINKS; k++) {
      pointAt(w, k, alpha, to);
      this.drawLink(k);
      from.copy(to);
    }
    pointAt(w, LINKS, alpha, ball.position);
  }

  /** Every second link lies across. */
  private drawLink(k: number): void {
    if (this.links === MOST) return;
    way.subVectors(to, from);
    const length = way.length();
    if (length > 1e-6) turned.setFromUnitVectors(ALONG, way.divideScalar(length));
    if (k % 2 === 1) turned.multiply(quarter);
    matrix.compose(middle.addVectors(from, to).multiplyScalar(0.5), turned, LINK_SHAPE);
    this.chain.setMatrixAt(this.links++, matrix);
  }
}

export function placeRing(ring: Mesh, { x, y, z }: { x: number; y: number; z: number }): void {
  ring.position.set(x, y + LIFT, z);
}

function pointAt({ p, p0 }: IronWeight, k: number, alpha: number, out: Vector3): void {
  const q = 3 * k;
  out.fromArray(p0, q).lerp(middle.fromArray(p, q), alpha);
}

function ringLook(color: number, opacity: number): MeshBasicMaterial {
  return new MeshBasicMaterial({
    color,
    opacity,
    transparent: true,
    depthWrite: false,
    polygonOffset: true, // lies on the ground without a flicker
    polygonOffsetFactor: -4,
    polygonOffsetUnits: -4,
  });
}
