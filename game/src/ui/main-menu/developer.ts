// developer.ts: the developer rises from the floor with a photo for a face and a cardboard sign in both hands.

import {
  DoubleSide,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  Quaternion,
  type Scene,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  Vector3,
} from 'three';
import type { Human } from '../../body/human/human';
import { B } from '../../body/skeleton/bones';
import { REST_FRAMES } from '../../body/skeleton/frames';
import { P } from '../../body/skeleton/particles';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import { G } from '../../core/gravity';
import { uniform } from '../../core/random';
import { LAYER } from './places';

const HANDLE = 'velmar9';
const REVEAL = 0.75; // s: nobody sees him drop into the lying pose
const DRAG = 1.6; // 1/s, light cardboard
const TOUCH = 0.012; // m over the floor
const REST = 0.004; // m
const FASTEST_HAND = 3; // m/s

/** The sign on its way to the floor. */
interface Fall {
  p: Vector3;
  q: Quaternion;
  v: Vector3;
  axis: Vector3;
  spin: number; // rad/s
  rest: boolean;
}

let photo: Texture | null = null;
let card: Texture | null = null;

const bone = new Matrix4();
const centre = new Vector3();
const right = new Vector3();
const up = new Vector3(0, 1, 0);
const forward = new Vector3();
const at = new Vector3();
const one = new Vector3(1, 1, 1);
const turn = new Quaternion();

/** From the head's rest frame to the photo's place, 13 cm before the middle of the head, just clear of his nose. */
const photoOnHead = new Matrix4()
  .fromArray(REST_FRAMES, 16 * B.HEAD)
  .invert()
  .multiply(new Matrix4().makeTranslation(0, 1.665, 0.13));

export class Developer {
  private readonly photo: Mesh;
  private readonly sign: Mesh;
  private readonly signLast = new Vector3();
  private readonly signVel = new Vector3();
  private held = false; // the sign has been seen in the hands
  private fall: Fall | null = null;

  constructor(
    private readonly h: Human,
    scene: Scene,
  ) {
    photo ??= loadPhoto();
    card ??= drawnTexture(512, 352, drawSign);
    this.photo = plane(0.25, 0.25, new MeshBasicMaterial({ map: photo, toneMapped: false }));
    this.sign = plane(0.4, 0.27, new MeshStandardMaterial({ map: card, roughness: 0.9, side: DoubleSide }));
    // The menu comes before physics: placed with it, the photo would lag behind the head and the nose pierce it.
    this.photo.onBeforeRender = () => {
      this.photo.matrixWorld.multiplyMatrices(bone.fromArray(h.rag.frames, 16 * B.HEAD), photoOnHead);
    };
    scene.add(this.photo, this.sign);
    h.mesh.visible = false;
  }

  update(dt: number): void {
    const { h, sign } = this;
    if (!h.mesh.visible) h.mesh.visible = h.state !== 'fallen' || h.stateT > REVEAL;
    sign.visible = h.mesh.visible;
    this.photo.visible = sign.visible && Boolean(photo?.image); // black until it is loaded
    if (h.yoxiHair) h.yoxiHair.visible = h.mesh.visible && !h.yoxiBald;
    if (!h.mesh.visible) return;
    if (this.fall) this.dropOn(this.fall, dt);
    else this.hold(dt);
  }

  /** `dir`: of the shot. */
  dropSign(dir: Vector3): void {
    if (this.fall) return;
    const fall: Fall = {
      p: new Vector3(),
      q: new Quaternion(),
      v: this.signVel.clone().clampLength(0, FASTEST_HAND).addScaledVector(dir, 2.2),
      axis: new Vector3(uniform(-0.5, 0.5), uniform(-0.5, 0.5), uniform(-0.5, 0.5)).normalize(),
      spin: uniform(4, 10),
      rest: false,
    };
    fall.v.y += 1.2;
    this.sign.matrix.decompose(fall.p, fall.q, at);
    this.fall = fall;
  }

  dispose(): void {
    for (const mesh of [this.photo, this.sign]) {
      mesh.removeFromParent();
      mesh.geometry.dispose();
    }
    for (const { material } of [this.photo, this.sign]) if (!Array.isArray(material)) material.dispose();
  }

  /** Before all fingers, which hold it from behind. */
  private hold(dt: number): void {
    const { h, sign } = this;
    const x = h.rag.renderPose(h.game.physAlpha);
    const particle = (i: number) => at.fromArray(x, 3 * i);
    centre.copy(particle(P.WRI_L)).add(particle(P.WRI_R)).multiplyScalar(0.5);
    centre.y += 0.07;
    forward
      .fromArray(h.rag.frames, 16 * B.CHEST + 8)
      .setY(0)
      .normalize();
    right.crossVectors(up, forward).normalize();
    let ahead = -Infinity;
    for (const i of [P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R]) {
      ahead = Math.max(ahead, particle(i).sub(centre).dot(forward));
    }
    centre.addScaledVector(forward, ahead + 0.022);
    sign.matrix.makeBasis(right, up, forward).setPosition(centre);
    if (this.held && dt > 0) this.signVel.subVectors(centre, this.signLast).divideScalar(dt);
    this.signLast.copy(centre);
    this.held = true;
  }

  private dropOn(fall: Fall, dt: number): void {
    const { p, q, v, axis, spin } = fall;
    if (fall.rest) return;
    v.y -= G * dt;
    v.multiplyScalar(1 - Math.min(1, DRAG * dt));
    p.addScaledVector(v, dt);
    q.premultiply(turn.setFromAxisAngle(axis, spin * dt));
    if (p.y < TOUCH) lieFlat(fall);
    this.sign.matrix.compose(p, q, one);
  }
}

/** On the side that is nearer, without a bounce. */
function lieFlat(fall: Fall): void {
  const normal = at.set(0, 0, 1).applyQuaternion(fall.q);
  const yaw = Math.atan2(normal.x, normal.z) + 0.4 * Math.random();
  const pitch = normal.y >= 0 ? -Math.PI / 2 : Math.PI / 2;
  fall.q.setFromAxisAngle(up, yaw).multiply(turn.setFromAxisAngle(right.set(1, 0, 0), pitch));
  fall.p.y = REST;
  fall.rest = true;
}

function plane(width: number, height: number, material: MeshBasicMaterial | MeshStandardMaterial): Mesh {
  const mesh = new Mesh(new PlaneGeometry(width, height), material);
  mesh.matrixAutoUpdate = false;
  mesh.frustumCulled = false;
  mesh.visible = false;
  mesh.layers.set(LAYER);
  return mesh;
}

function loadPhoto(): Texture {
  const texture = new TextureLoader().load('assets/ui/developer.jpg');
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

/** His handle on white card, by marker pen. */
function drawSign(pen: Pen): void {
  pen.fillStyle = '#efece4';
  pen.fillRect(0, 0, 512, 352);
  pen.strokeStyle = 'rgba(0,0,0,0.12)';
  pen.lineWidth = 6;
  pen.strokeRect(3, 3, 506, 346);
  pen.translate(256, 182);
  pen.rotate(-0.04);
  pen.fillStyle = '#111';
  pen.font = "900 128px 'Marker Felt','Segoe Print','Arial Black',Arial,sans-serif";
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  pen.fillText(HANDLE, 0, 0, 470);
}
